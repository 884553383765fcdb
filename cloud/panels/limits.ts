import type { FieldErrors } from './check';
import type { ProgrammedConcept } from './definitions';
import type { Item, Memory } from './memory';

const SCHEDULED = { area_ids: 'area', door_ids: 'door', output_ids: 'output', favorite_ids: 'favorite' };
const PRIVATE_DOORS = 4;

const membersOf = (item: Item | undefined, key: string): number[] => (item?.[key] as number[] | undefined) ?? [];

/** How many schedules each area, door, output and favorite takes. */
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

/** What a panel has no room for. */
export function limitsOf(memory: Memory, name: ProgrammedConcept, after: Item, before: Item | undefined): FieldErrors {
  if (name === 'time_schedules') return schedules(memory, after, before);
  if (name === 'profiles' && membersOf(after, 'private_doors').length > PRIVATE_DOORS)
    return { private_doors: [`has more than ${PRIVATE_DOORS} doors`] };
  if (name === 'card_formats' && Number(after.number) === 8 && !memory.kind.since(192))
    return { number: ['can not be changed before firmware 192'] };
  return {};
}
