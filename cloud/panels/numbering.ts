import { PANEL_SHARED_CONCEPTS } from '@/common/config/panel-concepts';
import { numberRangeToCSV } from '@/common/lib/slots';
import type { ProgrammedConcept } from './definitions';
import type { Field } from './fields';
import { formNow } from './forms';
import type { Memory } from './memory';
import { BUS_ADDRESSES, sharedNumbers } from './models';

const SHARING = PANEL_SHARED_CONCEPTS as readonly ProgrammedConcept[];

function numbersIn({ DISPLAY }: Field): number[] {
  const [range, besides] = (DISPLAY.PLACEHOLDER ?? '').split(' or ');
  return [...numberRangeToCSV(range), ...(besides ? BUS_ADDRESSES : [])];
}

/** The numbers that a list shares with others. Only one item in all these lists can have each of them. */
const sharedOf = (memory: Memory, name: ProgrammedConcept): number[] =>
  SHARING.includes(name) ? numberRangeToCSV(sharedNumbers(memory.kind)) : [];

/** The list in which a number is in use: its own list, or one that shares the number. */
export const holderOf = (memory: Memory, name: ProgrammedConcept, number: number): ProgrammedConcept | undefined =>
  (sharedOf(memory, name).includes(number) ? SHARING : [name]).find((list) =>
    memory.list(list).some((item) => Number(item.number) === number),
  );

const usedIn = (memory: Memory, lists: readonly ProgrammedConcept[]) =>
  new Set(lists.flatMap((list) => memory.list(list).map(({ number }) => Number(number))));

/**
 * The number of a new item: the lowest free one. Once the first shared number is reached, all shared ones are used
 * before the others. If none is free, it is the first number, although that is in use.
 */
export function nextNumber(memory: Memory, name: ProgrammedConcept): string {
  const concept = memory.concept(name);
  if (!concept?.list) return '';
  const numbers = numbersIn(formNow(concept.fields.number, memory));
  const shared = sharedOf(memory, name);
  const [used, usedAnywhere] = [usedIn(memory, [name]), usedIn(memory, SHARING)];
  const isFree = (number: number) => !(shared.includes(number) ? usedAnywhere : used).has(number);
  const lowest = numbers.find((number) => !used.has(number));
  const next = lowest !== undefined && shared.includes(lowest) ? shared.find(isFree) : undefined;
  return String(next ?? numbers.find(isFree) ?? numbers[0]);
}
