import type { ConceptKey } from '@/common/config/panel-concepts';
import { notYet } from './not-yet';
import type { Panel } from './panel';

/** Which numbers the items of a list may have, which are free, and what a number says of its item. */
export const numbering = {
  placeholderToNumberRange(this: Panel, _concept: ConceptKey): number[] {
    throw notYet('placeholderToNumberRange');
  },
  isValidNumber(this: Panel, _concept: ConceptKey, _number: string | number): boolean {
    throw notYet('isValidNumber');
  },
  getWirelessConceptNumbers(this: Panel, _concept: ConceptKey): number[] {
    throw notYet('getWirelessConceptNumbers');
  },
  /** The next free number; null when the list is full. */
  getNextManUp(this: Panel, _concept: ConceptKey, _wireless?: boolean): string | null {
    throw notYet('getNextManUp');
  },
  isSharedConcept(this: Panel, _concept: ConceptKey): boolean {
    throw notYet('isSharedConcept');
  },
  getOverlapMask(this: Panel): number[] {
    throw notYet('getOverlapMask');
  },
  getUsedOverlapNumbers(this: Panel, _mask: readonly number[], _concepts: readonly ConceptKey[]): number[] {
    throw notYet('getUsedOverlapNumbers');
  },
  /** How many more items the list takes; nothing for one that was not read. */
  itemsAvailable(this: Panel, _concept: ConceptKey): number | undefined {
    throw notYet('itemsAvailable');
  },
  updateItemsAvailable(this: Panel, _concept: ConceptKey): void {
    throw notYet('updateItemsAvailable');
  },
  isVplexNumber(this: Panel, _number: string | number): boolean {
    throw notYet('isVplexNumber');
  },
  isVplexZone(this: Panel, _number: string | number): boolean {
    throw notYet('isVplexZone');
  },
  keypadOrGYBus(this: Panel, _number: string | number): 'Keypad Bus' | 'GY Bus' | undefined {
    throw notYet('keypadOrGYBus');
  },
  isWiredOutput(this: Panel, _number: string | number): boolean {
    throw notYet('isWiredOutput');
  },
};
