import type { ConceptKey } from '@/common/config/panel-concepts';
import type { PanelRecord } from './gates';
import { notYet } from './not-yet';
import type { Panel } from './panel';
import type { Item } from './types';

export interface ZoneDefaults {
  readonly description: string;
  readonly area: string;
  readonly tipe: string;
  readonly contact_no: string;
}

/** New items, their first values, and deleting. */
export const items = {
  /** An item with its first values. One of a list has its number and stands in the local copy. */
  async newItem(this: Panel, _concept: ConceptKey, _wireless?: boolean): Promise<Item> {
    throw notYet('newItem');
  },
  applyDefaultValues(this: Panel, _concept: ConceptKey, _item: Item): void {
    throw notYet('applyDefaultValues');
  },
  addItemToConcept(this: Panel, _concept: ConceptKey, _item: Item, _wireless?: boolean): false | void {
    throw notYet('addItemToConcept');
  },
  /** Creates it on the panel; reads nothing back. */
  async create(this: Panel, _concept: ConceptKey, _item?: Item): Promise<void> {
    throw notYet('create');
  },
  async deleteItem(this: Panel, _concept: ConceptKey, _item: Item, _toast = true): Promise<void> {
    throw notYet('deleteItem');
  },
  async deleteAllItemsFromConcept(this: Panel, _concept: ConceptKey): Promise<void> {
    throw notYet('deleteAllItemsFromConcept');
  },
  modelHasRandomHouseCode(this: Panel): boolean {
    throw notYet('modelHasRandomHouseCode');
  },
  getZoneDefaults(this: Panel, _zone: Item): ZoneDefaults {
    throw notYet('getZoneDefaults');
  },
  get07ZoneContactNum(this: Panel, _zone: Item, _numberRange: string): '0' | '1' | '2' {
    throw notYet('get07ZoneContactNum');
  },
  zoneHasExternalInternalContacts(_serial: unknown): boolean {
    throw notYet('zoneHasExternalInternalContacts');
  },
  zoneHasOneContact(_serial: unknown): boolean {
    throw notYet('zoneHasOneContact');
  },
  zoneHasThreeContacts9568(_serial: unknown, _panel?: PanelRecord): boolean {
    throw notYet('zoneHasThreeContacts9568');
  },
  zoneHasFourInternalContacts(_serial: unknown): boolean {
    throw notYet('zoneHasFourInternalContacts');
  },
  zoneHasNoContacts(_serial: unknown, _panel?: PanelRecord): boolean {
    throw notYet('zoneHasNoContacts');
  },
  /** The areas that belong to the arming mode, sent at once. False for models that have none of their own. */
  setDefaultAreas(this: Panel): false | void {
    throw notYet('setDefaultAreas');
  },
  permanentScheduleHasTimes(this: Panel): boolean {
    throw notYet('permanentScheduleHasTimes');
  },
};
