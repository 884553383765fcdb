import { REFERENCES, targetOf } from '@/common/programming/identity/references';
import { nameIn } from '@/common/programming/item-keys';
import type { Item } from '@/common/programming/types';
import { SLOTS } from '@/common/programming/user-codes/user-code';
import type { World } from '../../cloud/core/world';
import { conceptsOf, type ProgrammedConcept } from '../../cloud/panels/definitions';
import { blankOf } from '../../cloud/panels/memory';
import { panelOf } from '../../cloud/panels/panels';

// What a panel holds, as people speak of it: by names. A number never says who or what is meant.

/** The values of an item. A value that refers to others names them: a profile has the door "MAIN DOOR", not 2. */
export type Fields = Readonly<Record<string, string>>;
/** All that a panel holds, by list and name, like "user_codes TOM HALL". */
export type Programming = ReadonlyMap<string, Fields>;
type Lists = Readonly<Record<string, unknown>>;

/** "1,3-5" and [5, 4, 3, 1] are the same areas. */
function plain(value: unknown): string {
  const text = Array.isArray(value) ? value.map(Number).join() : String((value ?? '') as string).trim();
  if (!/^\d+([,-]\d+)+$/.test(text)) return text;
  const numbers = text.split(',').flatMap((part) => {
    const [first, last = first] = part.split('-').map(Number);
    return Array.from({ length: last - first + 1 }, (_, place) => first + place);
  });
  return numbers.sort((one, other) => one - other).join();
}

/** Names in one text, in any order the same. */
export const joined = (names: readonly string[]): string => names.filter(Boolean).sort().join(', ');

/** One value of an item of `list`. `lists` has the items to which it can refer: a number that nobody has means nothing. */
export function valueOf(list: string, field: string, value: unknown, lists: Lists): string {
  const targets = REFERENCES.filter(({ from, isPart }) => from === list && !isPart).flatMap((reference) =>
    reference
      .numbers({ [field]: value })
      .map((number) => targetOf(reference, (lists[reference.to] ?? []) as Item[], number)),
  );
  return targets.length ? joined(targets.map((target) => (target ? nameIn(target) : ''))) : plain(value);
}

/** How people call it: by its name, or by its number if such things have no names. */
export const callOf = (list: string, item: Item): string => `${list} ${nameIn(item) || Number(item.number)}`;

/** Looks into the panel's own memory, without a call that would change what the cloud knows. */
export function programmingOf(world: World, id: number): Programming {
  world.clock.catchUp(); // does what is due, which else waits for the next call
  const { own } = panelOf(world, id)!;
  const all = Object.entries(conceptsOf(own.kind));
  const lists = Object.fromEntries(all.map(([name]) => [name, own.list(name as ProgrammedConcept)]));
  const whole = new Map<string, Fields>();
  for (const [name, concept] of all) {
    const items = concept.list ? lists[name] : [own.record(name as ProgrammedConcept) ?? {}];
    const fields = Object.keys(concept.fields).filter((field) => field !== 'number' && !SLOTS.includes(field));
    for (const item of items) {
      const stored: Item = { ...blankOf(concept), ...item };
      const values = fields.map((field) => [field, valueOf(name, field, stored[field], lists)]);
      if (name === 'user_codes')
        values.push(['profiles', joined(SLOTS.map((slot) => valueOf(name, slot, stored[slot], lists)))]);
      const call = concept.list ? callOf(name, stored) : name;
      // Two things with one name are told apart by their numbers.
      whole.set(whole.has(call) ? `${call} #${Number(stored.number)}` : call, Object.fromEntries(values));
    }
  }
  return whole;
}
