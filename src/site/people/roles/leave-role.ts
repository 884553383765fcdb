import type { UserRecord } from '@/common/api/people';
import { inTurn } from '@/common/api/save-edits';
import { log } from '@/common/lib/log';
import type { CustomRole } from '@/common/session/custom-role';
import { CustomRolesService } from '@/common/session/custom-roles-service';
import { readAlert } from '@/common/ui/alert-text';
import { alerts } from '@/common/ui/alerts';
import { openDialog, whileAsking } from '@/common/ui/popups';
import { takeRole } from '../role-holders';
import NextRoles from './next-roles.vue';

export type Holder = Pick<UserRecord, 'id' | 'email'>;

/**
 * Changes all these people. A failure doesn't stop the others. At the end an error names everybody who was not changed,
 * with the cloud's reasons.
 */
export async function forEachHolder<H extends Holder>(
  holders: readonly H[],
  change: (holder: H) => Promise<void>,
): Promise<void> {
  const failed: string[] = [];
  const reasons = new Set<string | undefined>();
  async function attempt(holder: H): Promise<void> {
    try {
      await inTurn(`personnel ${holder.id}`, () => change(holder));
    } catch (failure) {
      log.debug(failure);
      failed.push(holder.email);
      reasons.add(readAlert({ type: 'error', json: failure })?.text);
    }
  }
  await Promise.all(holders.map(attempt));
  if (failed.length) throw new Error(`Not changed: ${failed.join(', ')}. ${[...reasons].join(' ')}`);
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
