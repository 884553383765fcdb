import type { ConceptKey, PanelConcept } from '@/common/config/panel-concepts';
import { SENSOR_STATUS_READABLE } from '@/common/config/panel-concepts';
import { isPelkit, isSkyvane, isZQ580Family } from '@/common/config/panel-models';
import { log } from '@/common/lib/log';
import { copy, same, sameId, isMissing } from '@/common/lib/model';
import { markRaw, toRaw } from 'vue';
import { arrivalsAt } from './sending/arrivals';
import { CREDENTIAL_MARK, findItem, isSameContent, withoutMarks } from './compare';
import { tiesOf } from './identity/ties';
import { isOnlyOpen, noteSeen, sightWith } from './identity/sight';
import { isOwn } from './identity/whereabouts';
import { byNumber, isItems, mergeEdited, mergeFields, mergeItems, numbered } from './sending/merge';
import { expectedOf, isBeingAdded, itemsUnderWay, noteOrigin, wasWhenSent, withOthers } from './sending/underway';
import type { Panel } from './panel';
import { scheduleUtilService } from './schedules/schedule-util';
import { listAreas } from './user-codes/user-code';
import type { ConceptValue, Item, PanelWork, ZoneStatus } from './types';

type Values = Partial<Record<ConceptKey, ConceptValue>>;
const valuesOf = (panel: Panel) => panel as unknown as Values;

const SITE_CODES = Array.from({ length: 8 }, (_, place) => `sitecode_${place + 1}`);

function trim(item: Item, ...fields: string[]): void {
  for (const field of fields) {
    const value = item[field];
    if (typeof value === 'string') item[field] = value.trim();
  }
}

/**
 * Converts the cloud's form of a concept into the one that is edited here. Changes the value in place. All other code only
 * ever sees the second form: `lookUp` and `askPanel` return it, too.
 */
export function inEditedForm(panel: Panel, concept: ConceptKey, value: ConceptValue): ConceptValue {
  if (!isItems(value)) return value;
  let items = value;
  if (concept === 'device_informations' && panel.isZQ580Family(panel.panel_model)) {
    for (const device of items) trim(device, 'strk_time');
    items = panel.format580DeviceInformationsFromVLAPI(items);
  }
  if (concept === 'card_formats') for (const format of items) trim(format, ...SITE_CODES);
  if (concept === 'user_codes') for (const user of items) listAreas(user);
  scheduleUtilService.manuallySetDays(concept, items);
  return items.sort(byNumber);
}

/** New items that already have their default values. These are never written again, over what the user has typed. */
export const itemsWithDefaults = new WeakSet<Item>();

/**
 * While `isMerging`, changes come from the cloud and not from the user, so the panel's rules don't write default
 * values.
 */
export const incoming = { isMerging: false };
export function merging(work: () => void): void {
  incoming.isMerging = true;
  try {
    work();
  } finally {
    incoming.isMerging = false;
  }
}

/** The two copies of each concept, and the functions that change and compare them. */
export const concepts = {
  init(this: Panel): void {
    if (!this.PDS) return;
    if (!this.concepts?.length) this.concepts = this.PDS.getConcepts();
    this.conceptsWithDisplay = this.PDS.getConceptsWithDisplay();
    this.fullProgrammingConceptsWithDisplay = this.conceptsWithDisplay.filter(({ FULL }) => FULL === 'Y');
    this.initializeSessionData();
    const known = this.PDS.panel_def?.CONCEPTS ?? {};
    const unknown = this.concepts.filter((concept) => !(concept in known) && concept !== 'feature_keys');
    if (unknown.length) log.debug(`The definition of the ${this.panel_model} lacks ${unknown.join(', ')}`);
    if (this.concepts.includes('feature_keys')) this.feature_keys = [];
  },

  /**
   * Stores a concept as the cloud has sent it, in both copies or only in the pristine one. This drops the user's edits
   * of it. A screen also shows what is being sent from other screens; who reads to send or to compare must not get that.
   */
  setConcept(this: Panel, concept: ConceptKey, value: unknown, pristineOnly = false, isShown = false): void {
    if (!concept || isMissing(value)) return;
    const stored = inEditedForm(this, concept, value as ConceptValue);
    const now = isShown ? withOthers(this, concept, stored) : stored;
    (this.pristine as Values)[concept] = markRaw(now);
    if (pristineOnly) return;
    valuesOf(this)[concept] = copy(now);
    this.forgetMarks(concept);
  },

  /**
   * Stores a concept as the cloud has sent it, but keeps the user's unsent edits: fields that differ from the pristine
   * copy, and items that exist only here. For reads in the background, and after sends and deletions.
   */
  mergeConcept(this: Panel, concept: ConceptKey, value: unknown): void {
    const local = valuesOf(this)[concept];
    const before = (this.pristine as Values)[concept];
    if (!local || !before || typeof value !== 'object' || value === null) return this.setConcept(concept, value);
    const now = inEditedForm(this, concept, value as ConceptValue);
    (this.pristine as Values)[concept] = markRaw(now);
    merging(() => {
      if (isItems(now) && isItems(local)) {
        const adding = local.filter((item) => !item.isNew && isBeingAdded(this, concept, item));
        const isMine = (item: Item) => isOwn(this, concept, item);
        valuesOf(this)[concept] = mergeItems(local, before as Item[], now, tiesOf(this, concept), isMine);
        for (const item of adding) delete item.isNew; // the cloud's list lacks it only for now
      } else if (Array.isArray(now)) valuesOf(this)[concept] = copy(now);
      else mergeEdited(local as Item, before as Item, now, tiesOf(this, concept));
    });
  },

  /** Like `mergeConcept`, for one item that exists in both copies, in the form that is edited here. */
  mergeItem(this: Panel, concept: ConceptKey, now: Item): void {
    const before = pristineOf(this, concept) as Item[];
    const known = before.find(({ number }) => sameId(number, now.number));
    (this.pristine as Values)[concept] = markRaw(before.map((one) => (one === known ? now : one)));
    const mine = localItem(this, concept, { number: now.number });
    if (mine) merging(() => mergeEdited(mine, known, now, tiesOf(this, concept)));
  },

  /**
   * To be called when the panel has accepted an item (or record). Puts it into the pristine copy at once, so that a
   * second try does not send it again. `sent` is in the form that is edited here, as it was when it was sent.
   */
  noteWritten(this: Panel, concept: ConceptKey, sent: Item): void {
    const { [CREDENTIAL_MARK]: _, ...written } = copy(withoutMarks(sent)) as Item;
    const before = (this.pristine as Values)[concept];
    const isList = Array.isArray(valuesOf(this)[concept] ?? before);
    const others = isList ? ((before ?? []) as Item[]).filter(({ number }) => !sameId(number, sent.number)) : [];
    const now = isList ? [...others, written].sort(byNumber) : written;
    (this.pristine as Values)[concept] = markRaw(now);
    const mine = isList ? localItem(this, concept, sent) : recordOf(this, concept);
    if (!mine) {
      // A new item whose editor was closed meanwhile.
      itemsOf(this, concept)?.push(copy(written));
      return;
    }
    for (const mark of ['isNew', CREDENTIAL_MARK]) delete mine[mark];
    const sight = sightWith(mine);
    if (sight) noteSeen(this, mine, { ...sight, [concept]: now });
    const stored = isList
      ? findItem(before as Item[] | undefined, 'number', sent.number)
      : (before as Item | undefined);
    const known = wasWhenSent(sent, mine) ?? stored; // what differs from that was typed since
    if (known) merging(() => mergeFields(mine, known, written));
  },

  /**
   * To be called when the panel has deleted an item. Removes it from the pristine copy; if it still exists here, it
   * counts as new.
   */
  noteDeleted(this: Panel, concept: ConceptKey, number: unknown): void {
    const before = (this.pristine as Values)[concept];
    if (isItems(before))
      (this.pristine as Values)[concept] = markRaw(before.filter((item) => !sameId(item.number, number)));
    const mine = findItem(itemsOf(this, concept), 'number', number);
    if (mine) mine.isNew = true;
  },

  /** Takes back all edits of the concept, except those that are being sent. */
  cancelEdit(this: Panel, concept: ConceptKey): void {
    const now = expectedOf(this, concept);
    if (!now) return;
    valuesOf(this)[concept] = copy(now);
    for (const sent of itemsUnderWay(this, concept)) {
      const mine = localItem(this, concept, sent) ?? recordOf(this, concept);
      if (!mine) continue; // it was deleted after that
      delete mine.isOpen;
      noteOrigin(sent, mine);
    }
    this.forgetRefusals(concept);
    this.forgetMarks(concept);
  },

  /** Gives a concept that was never read an empty copy, and counts it as busy until `markIdle`. */
  ensureInitAndMarkBusy(this: Panel, concept: ConceptKey): void {
    const isList = this.PDS?.panel_def?.CONCEPTS[concept]?.DISPLAY.isArray === true;
    if (concept !== 'zone_statuses') valuesOf(this)[concept] ??= isList ? [] : {};
    this.busy[concept] = (this.busy[concept] ?? 0) + 1;
  },

  markIdle(this: Panel, concept: ConceptKey): void {
    this.busy[concept] = Math.max(0, (this.busy[concept] ?? 0) - 1);
  },

  /** Counts the concept as busy until the work has ended or failed. */
  async whileBusy<T>(this: Panel, concept: ConceptKey, work: () => Promise<T>): Promise<T> {
    this.ensureInitAndMarkBusy(concept);
    try {
      return await work();
    } finally {
      this.markIdle(concept);
    }
  },

  /** Shows the banner of a read or a send until it has ended or failed. */
  async whileAtWork(this: Panel, one: PanelWork, work: () => Promise<void>): Promise<void> {
    this.works.push(one);
    try {
      await work();
    } finally {
      this.works.splice(this.works.indexOf(one), 1);
    }
  },

  /** Whether the concept, or the item whose field has that value, differs from the cloud's copy. */
  isDirty(this: Panel, concept: ConceptKey, itemIdentifierKey?: string, itemIdentifierValue?: unknown): boolean {
    const local = valuesOf(this)[concept];
    const now = (this.pristine as Values)[concept];
    if (!local) return true;
    if (!Array.isArray(local)) return !isSameContent(local, (now ?? {}) as Item);
    if (!isItems(local) || !isItems(now)) return !same(local, now);
    if (itemIdentifierKey) {
      const [mine, theirs] = [local, now].map((items) => findItem(items, itemIdentifierKey, itemIdentifierValue));
      return !mine || !theirs || !isSameContent(mine, theirs);
    }
    if (local.length !== now.length) return true;
    const theirs = numbered(now);
    return local.some((item) => {
      const known = theirs.get(Number(item.number));
      return !known || !isSameContent(item, known);
    });
  },

  /**
   * Notes that an item's form was opened, or that another form has changed the item. Only such items are checked for
   * edits.
   */
  touch(this: Panel, concept: ConceptKey, number: unknown): void {
    (this.touched[concept] ??= new Set()).add(Number(number));
  },

  /**
   * The items that were changed or added here and are not on the panel yet. Fast enough to be called at each keystroke.
   */
  changed(this: Panel, concept: ConceptKey): Item[] {
    if (concept === 'feature_keys' || !valuesOf(this)[concept] || !pristineOf(this, concept)) return [];
    const items = itemsOf(this, concept);
    if (!items) return this.isDirty(concept) ? [recordOf(this, concept)!] : [];
    // The raw list is faster to read. Only the length of the other one tells a computed when an item is added.
    const all = toRaw(items).slice(0, items.length);
    const added = all.flatMap((item, place) => (item.isNew && !isOnlyOpen(items[place]) ? [items[place]] : []));
    const opened = [...(this.touched[concept] ?? [])].map((number) => findItem(items, 'number', number));
    const isChanged = (item?: Item) => item && !item.isNew && this.isDirty(concept, 'number', item.number);
    return [...added, ...(opened.filter(isChanged) as Item[])];
  },
  changesOf(this: Panel, concept: ConceptKey): number {
    return this.changed(concept).length;
  },

  /** Whether work is under way for a concept, or for any. */
  isBusy(this: Panel, concept?: ConceptKey): boolean {
    if (concept) return (this.busy[concept] ?? 0) > 0;
    return (this.concepts ?? []).some((one) => (this.busy[one] ?? 0) > 0);
  },

  setStatus(this: Panel, name: 'zone_statuses', value?: ZoneStatus[]): void {
    if (value) this.statuses[name] = value.sort(byNumber);
  },

  /** The status in words. "Unknown" while the statuses are being read. */
  getZoneStatus(this: Panel, zoneNumber: string): string | undefined {
    if (this.isBusy('zone_statuses')) return 'Unknown';
    const found = this.statuses.zone_statuses?.find(({ number }) => number === zoneNumber);
    return found ? SENSOR_STATUS_READABLE[found.status] : 'Unknown';
  },

  conceptsLoaded(this: Panel, entries: readonly PanelConcept[]): boolean {
    return entries.every(({ api_name }) => valuesOf(this)[api_name] !== undefined && !this.isBusy(api_name));
  },

  isZQ580Family,
  isSkyvane,
  isPelkit,
};

/** The local copy, if it is a list of items. */
export function itemsOf(panel: Panel, concept: ConceptKey): Item[] | undefined {
  const value = valuesOf(panel)[concept];
  return Array.isArray(value) && concept !== 'feature_keys' ? (value as Item[]) : undefined;
}

/** The local item that was sent, and not a new item with the same number. */
function localItem(panel: Panel, concept: ConceptKey, { number, isNew }: Item): Item | undefined {
  const items = itemsOf(panel, concept) ?? [];
  const index = toRaw(items).findIndex((item) => !item.isNew && sameId(item.number, number));
  return isNew || index < 0 ? findItem(items, 'number', number) : items[index];
}

/** All items whose numbers are taken: those of the list, and new ones that are being sent to the panel. */
export function takenItems(panel: Panel, concept: ConceptKey): Item[] {
  const items = itemsOf(panel, concept) ?? [];
  const arriving = arrivalsAt(panel, concept);
  return [...items, ...arriving.filter(({ number }) => !items.some((item) => sameId(item.number, number)))];
}

/** The local copy, if it is one record. */
export function recordOf(panel: Panel, concept: ConceptKey): Item | undefined {
  const value = valuesOf(panel)[concept];
  return Array.isArray(value) ? undefined : value;
}

/** The cloud's copy. Don't change it. */
export const pristineOf = (panel: Panel, concept: ConceptKey): ConceptValue | undefined =>
  toRaw((panel.pristine as Values)[concept]);
