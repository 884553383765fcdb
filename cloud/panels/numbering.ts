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

/** The numbers that a list shares with others: each belongs to one item of them all. */
const sharedOf = (memory: Memory, name: ProgrammedConcept): number[] =>
  SHARING.includes(name) ? numberRangeToCSV(sharedNumbers(memory.kind)) : [];

/** Where a number is in use: in its own list, or in one that shares it. */
export const holderOf = (memory: Memory, name: ProgrammedConcept, number: number): ProgrammedConcept | undefined =>
  (sharedOf(memory, name).includes(number) ? SHARING : [name]).find((list) =>
    memory.list(list).some((item) => Number(item.number) === number),
  );

const usedIn = (memory: Memory, lists: readonly ProgrammedConcept[]) =>
  new Set(lists.flatMap((list) => memory.list(list).map(({ number }) => Number(number))));

/**
 * The number of a new item: the lowest that is free. From the first shared number on, the shared ones are used up before
 * those between and behind them. With none left it is the first one, though it is taken.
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
