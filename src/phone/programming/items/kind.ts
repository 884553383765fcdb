import { type ConceptKey, PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import type { Item } from '@/common/programming/types';

/** What is special about the items of one list. */
export interface ItemKind {
  readonly concept: ConceptKey;
  /** Other lists that share their numbers with this one, and so are refreshed with it. */
  readonly alsoRefreshed?: readonly ConceptKey[];
  /** New items are wireless, as long as there are free numbers for wireless ones. */
  readonly beginsWireless?: boolean;
  /** After an item was sent or deleted, the list is read from the panel again, as the panel changes it. */
  readonly refreshesAfter?: boolean;
  /** For lists that need more than the right to edit programming. */
  readonly mayEdit?: (item: Item) => boolean;
  /** The reason why this item can't be deleted, or undefined if it can. */
  readonly whyNotDeletable?: (item: Item) => string | undefined;
  /** Completes the item before it is sent. */
  readonly finish?: (item: Item) => void;
  /** Called before the item is sent. Returns what is to be done once the panel has accepted it. */
  readonly whenSent?: (item: Item) => (() => unknown) | undefined;
  readonly opened?: (item: Item) => void;
}

/** What one item of the list is called: "Zone". */
export const singleName = (concept: ConceptKey): string => PANEL_CONCEPTS[concept].single_name!;
/** Names the item in messages: "005 BACK DOOR". */
export const nameOf = ({ number = '', name = '' }: Item): string => `${number} ${String(name).trim()}`.trim();
