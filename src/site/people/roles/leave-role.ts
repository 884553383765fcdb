import type { UserRecord } from '@/common/api/people';
import { log } from '@/common/lib/log';
import type { CustomRole } from '@/common/session/custom-role';
import { openDialog } from '@/common/ui/popups';
import { takeRole } from '../role-holders';
import NextRoles from './next-roles.vue';

export type Holder = Pick<UserRecord, 'id' | 'email'>;

/** One who fails doesn't hold up the others. All who did are named. */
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
 * Who leaves a custom role is what the dealer role says, so somebody has to choose that. The answer takes the role from
 * them.
 */
export async function askToLeave<H extends Holder>(role: CustomRole, holders: readonly H[]) {
  const next = holders.length
    ? await openDialog<Readonly<Record<number, string>>>(NextRoles, { role: role.name, holders })
    : {};
  if (!next) throw 'USER_CANCELLED';
  return (done?: (holder: H) => void) =>
    forEachHolder(holders, async (holder) => {
      await takeRole(role, holder.id, next[holder.id]);
      done?.(holder);
    });
}
