import type { FieldErrors } from './check';
import type { ProgrammedConcept } from './definitions';
import type { Item, Memory } from './memory';
import type { Kind } from './models';

const SCHEDULED = { area_ids: 'area', door_ids: 'door', output_ids: 'output', favorite_ids: 'favorite' };
const PRIVATE_DOORS = 4;

/** Whether schedules can begin at sunrise or sunset. */
export const followsSun = (kind: Kind): boolean => kind.since(171);

const membersOf = (item: Item | undefined, key: string): number[] => (item?.[key] as number[] | undefined) ?? [];

/** Refuses areas, doors, outputs and favorites that are in too many schedules already. */
function schedules(memory: Memory, after: Item, before: Item | undefined): FieldErrors {
  const others = memory.list('time_schedules').filter((one) => one !== before);
  const errors: FieldErrors = {};
  for (const [key, what] of Object.entries(SCHEDULED)) {
    const most = key === 'door_ids' && memory.kind.since(191) ? 16 : 8;
    const full = membersOf(after, key).find(
      (member) =>
        !membersOf(before, key).includes(member) &&
        others.filter((one) => membersOf(one, key).includes(member)).length >= most,
    );
    if (full !== undefined) errors[key] = [`has ${what} ${full}, which is in ${most} schedules already`];
  }
  return errors;
}

/** Refuses times that follow the sun, if the firmware doesn't support them. */
function sunTimes({ kind }: Memory, after: Item, before: Item | undefined): FieldErrors {
  if (followsSun(kind)) return {};
  const keys = Object.keys(after).filter((key) => key.endsWith('_use_twilight_scheduling'));
  const wanted = keys.filter((key) => after[key] === true && before?.[key] !== true);
  return Object.fromEntries(wanted.map((key) => [key, ['needs a newer firmware']]));
}

/** Refuses what a panel has no room for, or for which its firmware is too old. */
export function limitsOf(memory: Memory, name: ProgrammedConcept, after: Item, before: Item | undefined): FieldErrors {
  if (name === 'time_schedules') return { ...schedules(memory, after, before), ...sunTimes(memory, after, before) };
  if (name === 'favorite_schedules' || name === 'output_schedules') return sunTimes(memory, after, before);
  if (name === 'profiles' && membersOf(after, 'private_doors').length > PRIVATE_DOORS)
    return { private_doors: [`has more than ${PRIVATE_DOORS} doors`] };
  if (name === 'card_formats' && Number(after.number) === 8 && !memory.kind.since(192))
    return { number: ['can not be changed before firmware 192'] };
  return {};
}
