import type { MasterIdentifier } from '@/common/api/dealers';

type Ids = readonly MasterIdentifier[];

export function makePrimary(ids: Ids, chosen: MasterIdentifier): void {
  for (const one of ids) one.primary = one === chosen;
}

/** At least one opens the video, and one of those is in the addresses that are sent out. */
export function settle(ids: Ids): void {
  if (!ids.length) return;
  if (!ids.some(({ active }) => active)) ids[0].active = true;
  makePrimary(ids, ids.find(({ active, primary }) => active && primary) ?? ids.find(({ active }) => active)!);
}

/**
 * Two people may have made different ids the primary one, or one may have closed the id that the other chose. The last
 * choice counts, and the primary id always opens the video.
 */
export function settleMerged(ids: Ids, now: Ids): void {
  const chosen = ids.filter(({ primary }) => primary);
  const wasPrimary = ({ id }: MasterIdentifier) => now.some((one) => one.primary && one.id === id);
  const last = ids.find((one) => one.active && wasPrimary(one));
  if (!chosen.length && last) makePrimary(ids, last); // a colleague has deleted the id that was chosen here
  if (chosen.length > 1) makePrimary(ids, chosen.find((one) => !wasPrimary(one)) ?? chosen[0]);
  if (chosen.some(({ active }) => !active)) settle(ids);
}
