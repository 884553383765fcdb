import type { UserRecord } from '@/common/api/people';
import { log } from '@/common/lib/log';
import type { CustomRole } from '@/common/session/custom-role';
import { CustomRolesService } from '@/common/session/custom-roles-service';
import { alerts } from '@/common/ui/alerts';
import { openDialog, whileAsking } from '@/common/ui/popups';
import { takeRole } from '../role-holders';
import NextRoles from './next-roles.vue';

export type Holder = Pick<UserRecord, 'id' | 'email'>;

/**
 * Changes all these people. A failure doesn't stop the others. At the end an error names everybody who was not changed.
 */
export async function forEachHolder<H extends Holder>(
  holders: readonly H[],
  change: (holder: H) => Promise<void>,
): Promise<void> {
  const results = await Promise.allSettled(holders.map(change));
  const failed = holders.filter((_, place) => results[place].status === 'rejected');
  if (!failed.length) return;
  log.debug(results);
  throw new Error(`Not changed: ${failed.map(({ email }) => email).join(', ')}`);
}

/**
 * Takes a custom role from these people. `next` holds the dealer role for each of them. If a colleague has given
 * somebody another role meanwhile, that stays.
 */
export async function takeFrom<H extends Holder>(
  role: CustomRole,
  holders: readonly H[],
  next: Readonly<Record<number, string>>,
  done?: (holder: H) => void,
): Promise<void> {
  if (!holders.length) return;
  const now = new Set((await CustomRolesService.getRoleAssignees(role)).map(({ user }) => user.id));
  await forEachHolder(holders, async (holder) => {
    if (now.has(holder.id)) await takeRole(role, holder.id, next[holder.id]);
    else {
      const text = `${holder.email} did not hold the role ${role.name} any more, and was not changed.`;
      alerts.push({ type: 'warning', text, stays: true });
    }
    done?.(holder);
  });
}

/**
 * Without a custom role only the dealer role counts. So this asks which one each person gets, and returns a function
 * that then takes the custom role from them.
 */
export async function askToLeave<H extends Holder>(role: CustomRole, holders: readonly H[]) {
  const next = holders.length
    ? await whileAsking(openDialog<Readonly<Record<number, string>>>(NextRoles, { role: role.name, holders }))
    : {};
  if (!next) throw 'USER_CANCELLED';
  return (done?: (holder: H) => void) => takeFrom(role, holders, next, done);
}
