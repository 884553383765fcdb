import type { MasterIdentifier } from '@/common/api/dealers';

type Ids = readonly MasterIdentifier[];

export function makePrimary(ids: Ids, chosen: MasterIdentifier): void {
  for (const one of ids) one.primary = one === chosen;
}

/**
 * Makes sure that at least one id opens the video, and that one of these is the primary one, which is used in links.
 */
export function settle(ids: Ids): void {
  if (!ids.length) return;
  if (!ids.some(({ active }) => active)) ids[0].active = true;
  makePrimary(ids, ids.find(({ active, primary }) => active && primary) ?? ids.find(({ active }) => active)!);
}

/**
 * Like `settle`, after merging the changes of two people, who may have chosen different primary ids, or closed the one
 * that the other has chosen. The last choice counts.
 */
export function settleMerged(ids: Ids, now: Ids): void {
  const chosen = ids.filter(({ primary }) => primary);
  const wasPrimary = ({ id }: MasterIdentifier) => now.some((one) => one.primary && one.id === id);
  const last = ids.find((one) => one.active && wasPrimary(one));
  if (!chosen.length && last) makePrimary(ids, last); // a colleague has deleted the id that was chosen here
  if (chosen.length > 1) makePrimary(ids, chosen.find((one) => !wasPrimary(one)) ?? chosen[0]);
  if (chosen.some(({ active }) => !active)) settle(ids);
}
