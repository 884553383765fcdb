import { type ConceptKey, PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import { log } from '@/common/lib/log';
import { copy, sameId } from '@/common/lib/model';
import { alerts } from '@/common/ui/alerts';
import { named, refusal, tell } from '@/common/ui/failures';
import { makeWayForMode, withItsAreas } from './arming';
import { whileArriving } from './arrivals';
import { findItem, isSameContent, withoutMarks } from './compare';
import { itemsOf, pristineOf, rebase, recordOf } from './concepts';
import { asOne } from './errors';
import { panelServices, isOffline, isOnline, type OpenBackup } from './panel-services';
import { isOnHostBus } from './capabilities';
import { itemKeyOf } from './item-keys';
import type { Panel } from './panel';
import { PanelProgrammingService } from './panel-programming-service';
import { isOneOfMany, namedConcepts, readAgain, refreshConcept } from './read';
import { inTurn, isLinked, prepForRestore, throttledConcepts } from './sequence';
import type { ConceptValue, Item } from './types';
import { toRaw } from 'vue';
import { type Entity, snapshot, write } from './write';

/** What is sent, and why. Read once at the start: the user may go on to another panel meanwhile. */
interface Sending {
  readonly concepts: readonly ConceptKey[];
  /** The edits as they stood then: what is typed or taken back since is not sent. */
  readonly edited: ReadonlyMap<ConceptKey, ConceptValue | undefined>;
  /** All of the panel's programming. */
  readonly isAll: boolean;
  /** One item of the only concept. */
  readonly number?: string | number | null;
  /** Also what is not changed. */
  readonly isForced: boolean;
  /** Only to the cloud's copy, for a panel that is offline. */
  readonly isSaving: boolean;
  /** It becomes the panel's programming, whatever that holds. */
  readonly backup?: OpenBackup;
  readonly toasts: boolean;
  /** The items that were not taken, as the user knows them. */
  readonly refused: string[];
}

/** The panel tells these of itself. A Z-Wave device is only added by the button on it, and favorites are made of such. */
const ONLY_READ: readonly ConceptKey[] = ['feature_keys', 'capabilities', 'favorites', 'zwave_setups'];

const LEFT_BY_FORCE: readonly ConceptKey[] = [
  'user_codes',
  'holiday_dates',
  'profiles',
  'time_schedules',
  'output_schedules',
  'favorite_schedules',
  'schedules',
];

function isLeftOut(concept: ConceptKey, { backup, isForced }: Pick<Sending, 'backup' | 'isForced'>): boolean {
  if (!backup && !isForced) return false;
  if (concept === 'user_codes' && backup?.goesTo === 'a new panel') return true;
  return isForced && LEFT_BY_FORCE.includes(concept);
}

const valueOf = (panel: Panel, concept: ConceptKey) =>
  (panel as unknown as Partial<Record<ConceptKey, ConceptValue>>)[concept];

/** As it is edited here. Of a list of which one item is sent only that one: a panel may have 10,000 user codes. */
function editedHere(panel: Panel, concept: ConceptKey, number: Sending['number']): ConceptValue | undefined {
  const value = valueOf(panel, concept);
  if (!Array.isArray(value)) return copy(value);
  return copy(meant(toRaw(value) as Item[], number));
}
const meant = (items: Item[], number: Sending['number']) =>
  number === undefined || number === null ? items : items.filter((item) => sameId(item.number, number));

function begin(
  panel: Panel,
  wanted: ConceptKey | readonly ConceptKey[] | null | undefined,
  given: Pick<Sending, 'toasts' | 'isForced' | 'number'>,
): Sending {
  const all = panel.concepts ?? [];
  const named = withItsAreas(panel, namedConcepts(panel, wanted));
  const panelId = panel.panel_id!;
  const backup = panelServices.backupOf(panelId);
  const sending = {
    ...given,
    isSaving: PanelProgrammingService.isSaving(panelId),
    backup: backup?.goesTo ? backup : undefined,
    refused: [],
  };
  const concepts = named.filter(
    (concept) =>
      all.includes(concept) && (named.length === 1 || !ONLY_READ.includes(concept)) && !isLeftOut(concept, sending),
  );
  if (!concepts.length) throw new Error('Concepts parameter not valid');
  const edited = new Map(concepts.map((concept) => [concept, editedHere(panel, concept, given.number)]));
  return { ...sending, concepts, edited, isAll: String(named) === String(all) };
}

function bannerOf({ isSaving, concepts, isAll }: Sending): string {
  const what = concepts.length === 1 ? ` ${PANEL_CONCEPTS[concepts[0]].data_name}` : isAll ? ' all' : '';
  return `${isSaving ? 'saving' : 'sending'}${what} programming to ${isSaving ? 'tradewell' : 'the system'}`;
}

/** The cloud's copy may differ from what the panel holds: then the panel is asked, so that the right things are sent. */
function mustAskFirst(panel: Panel, { backup, isSaving, concepts }: Sending): boolean {
  if (backup) return true;
  if (isSaving || (isOnline(panel.panel_id) && panelServices.hasBeenEstablished(panel.panel_id!))) return false;
  return concepts.some((concept) => concept !== 'user_codes');
}

// What is sent

/** The zones that a communicator has on the keypad bus of another panel. */
const BUS_ZONES = [201, 202, 203, 204];

const heldAs = (panel: Panel, concept: ConceptKey, { number }: Item): Item =>
  findItem(pristineOf(panel, concept) as Item[] | undefined, 'number', number) ?? {};

function itemsToSend(panel: Panel, concept: ConceptKey, items: Item[], { number, isForced, backup }: Sending): Item[] {
  if (number !== undefined && number !== null) return meant(items, number);
  if (concept === 'profiles' && backup) return items.filter((item) => !isLinked(heldAs(panel, concept, item)));
  if (concept === 'zone_informations' && isForced && isOnHostBus(panel))
    return items.filter((item) => BUS_ZONES.includes(Number(item.number)));
  return items;
}

/** User codes come back by the cloud's own means, and the linked profiles that the panel has stay as they are. */
const PARTLY_RESTORED: readonly ConceptKey[] = ['user_codes', 'profiles'];

function newItems({ edited, number }: Sending, concept: ConceptKey): Item[] {
  const items = edited.get(concept);
  const isMeant = (item: Item) => item.isNew && (!number || sameId(item.number, number));
  return Array.isArray(items) && concept !== 'feature_keys' ? (items as Item[]).filter(isMeant) : [];
}

/** The changed and new parts of a concept, as they are at this moment. */
function changesOf(panel: Panel, concept: ConceptKey, sending: Sending): Entity[] {
  const { backup, isForced, number } = sending;
  // These come back by the cloud's own means.
  if (concept === 'user_codes' && backup) return [];
  const known = pristineOf(panel, concept);
  const edited = sending.edited.get(concept);
  if (!edited) return [];
  if (!Array.isArray(edited)) {
    const record = edited;
    const isNew = (known as Item | undefined)?.isNew === true;
    if (!isNew && !isForced && isSameContent(record, (known ?? {}) as Item)) return [];
    return [{ concept, sent: record, isNew }];
  }
  const items = itemsToSend(panel, concept, edited as Item[], sending);
  if (number !== undefined && number !== null && !items.length)
    throw new Error(
      `No concept found to update: itemIdentifierKey: number  itemIdentifierValue: ${JSON.stringify(number)}`,
    );
  // A new item that was given the number of another is for the panel to refuse: as a change it would overwrite that one.
  const isTwin = (item: Item) =>
    item.isNew === true && items.some((one) => !one.isNew && sameId(one.number, item.number));
  return items.flatMap((item) => {
    const before = findItem(known as Item[] | undefined, 'number', item.number);
    if (before && !isForced && isSameContent(item, before)) return [];
    return { concept, sent: item, isNew: !before || isTwin(item) };
  });
}

const goneError = (gone: Entity) => new Error(`${nameOf(gone)} was deleted meanwhile. Send it again to add it anew.`);

/**
 * The edits on what the cloud has by now: a colleague may have changed other fields since it was read here. What is gone
 * meanwhile is not added again behind the user's back.
 */
async function catchUp(panel: Panel, sending: Sending, concepts: readonly ConceptKey[]): Promise<Sending> {
  const edited = new Map(sending.edited);
  const reading = concepts.map(async (concept) => {
    const value = edited.get(concept)!;
    const known = changesOf(panel, concept, sending).filter(({ isNew }) => !isNew);
    const before = pristineOf(panel, concept);
    await readAgain(panel, concept, sending.number);
    const now = pristineOf(panel, concept);
    if (!before || !now) return;
    const part = (whole: ConceptValue) => (Array.isArray(whole) ? meant(whole as Item[], sending.number) : whole);
    edited.set(concept, rebase(value, part(before), part(now)));
    const gone = known.find(({ sent }) => sent.isNew); // rebase() has marked it, as the cloud no longer has it
    if (gone) throw goneError(gone);
  });
  await Promise.all(reading);
  return { ...sending, edited };
}

const nameOf = ({ concept, sent: { number = '', name = '' } }: Entity) =>
  [PANEL_CONCEPTS[concept].single_name ?? PANEL_CONCEPTS[concept].data_name, number, String(name).trim()]
    .filter(Boolean)
    .join(' ');

/** Another way of arming brings other areas with it, unless there are typed ones. What is sent next must not overtake them. */
async function writeOptions(panel: Panel, entity: Entity, sending: Sending, hasOwnAreas: boolean): Promise<void> {
  const { arm_mode, kpad_input } = (pristineOf(panel, 'system_options') ?? {}) as Item;
  const { sent } = entity;
  await write(panel, entity);
  const isOther = sent.arm_mode !== arm_mode || (sent.kpad_input ?? '') !== (kpad_input ?? '');
  if (!isOther || entity.isNew || sending.backup || !isOnline(panel.panel_id)) return;
  await refreshConcept(panel, 'area_informations', 'merge');
  if (!hasOwnAreas) await panel.setDefaultAreas();
}

/** Writes all at once and waits for all. Answers what failed. */
async function writeAll(panel: Panel, sending: Sending): Promise<unknown[]> {
  const changes = sending.concepts.map((concept) => ({ concept, entities: changesOf(panel, concept, sending) }));
  const hasOwnAreas =
    changes.some(({ concept, entities }) => concept === 'area_informations' && entities.length) ||
    (panel.area_informations !== undefined && panel.isDirty('area_informations'));
  async function attempt(entity: Entity): Promise<unknown[]> {
    const isOptions = entity.concept === 'system_options';
    try {
      await (isOptions ? writeOptions(panel, entity, sending, hasOwnAreas) : write(panel, entity));
      return [];
    } catch (failure) {
      sending.refused.push(nameOf(entity));
      return [failure];
    }
  }
  const work = changes.map(({ concept, entities }) => {
    panel.forgetRefusals(concept);
    return throttledConcepts.includes(concept) ? inTurn(entities, attempt) : Promise.all(entities.map(attempt));
  });
  return (await Promise.all(work)).flat(2);
}

// How it ends

function tellSent({ isSaving, isForced }: Sending): void {
  const what = isForced ? 'programming' : 'programming changes';
  const text = isSaving
    ? 'programming changes successfully saved to Tradewell'
    : `${what} successfully sent to the system`;
  alerts.push({ type: 'success', text });
}

/** Gives what failed its words, unless the screen has better ones. */
function failed<T>(sending: Sending, work: Promise<T>): Promise<T> {
  if (!sending.toasts && !sending.backup) return work;
  const text = sending.isSaving ? 'error saving programming to tradewell' : 'error sending programming to system';
  const which = sending.refused.length ? `: ${sending.refused.join(', ')}` : '';
  return named(text + which, work);
}

async function putCodesBack({ finalize }: OpenBackup): Promise<void> {
  if (!finalize) return;
  await named('error restoring user codes', finalize());
  alerts.push({ type: 'success', text: 'any user codes stored are being sent to the system' });
}

/** Since its record was read. The cloud then keeps what is sent, until the panel is back. */
async function hasGoneOffline({ panel_id }: Panel, { isSaving, backup }: Sending): Promise<boolean> {
  if (isSaving || backup || !isOnline(panel_id)) return false;
  try {
    return !(await panelServices.isOnlineNow(panel_id!));
  } catch (failure) {
    log.debug(failure);
    return false;
  }
}
function tellKept({ panel_id }: Panel): void {
  const text = 'The panel has gone offline. The changes are kept for it, and reach it when it is back.';
  alerts.push({ type: 'warning', title: panelServices.systemOf(panel_id!)?.name ?? undefined, text });
}

async function finish(panel: Panel, sending: Sending, failures: readonly unknown[]): Promise<void> {
  const { backup, toasts, isSaving } = sending;
  const restoring = backup && putCodesBack(backup);
  if (failures.length) {
    await restoring?.catch(tell);
    await failed(sending, Promise.reject(asOne(failures)));
  }
  await restoring;
  if (toasts && !backup && (isSaving || !isOffline(panel.panel_id))) tellSent(sending);
}

/** Reads what the panel holds. */
async function ask(panel: Panel, sending: Sending): Promise<void> {
  const wasKnown = panelServices.hasBeenEstablished(panel.panel_id!);
  const held = sending.concepts.filter((concept) => sending.edited.get(concept) !== undefined);
  const asking = held.map((concept) => refreshConcept(panel, concept, 'pristine'));
  // Nobody edits these, so there is nothing to keep.
  if (panel.isZQ580Family(panel.panel_model)) asking.push(refreshConcept(panel, 'feature_keys', 'merge'));
  const answers = await Promise.allSettled(asking);
  const isFirst = !wasKnown && panelServices.hasBeenEstablished(panel.panel_id!);
  if (isFirst) noteUnsent(panel, sending, new Set(held.filter((_, place) => answers[place].status === 'rejected')));
  const failed = answers.find((answer) => answer.status === 'rejected');
  if (failed) throw failed.reason;
}

/**
 * A first connection has put the panel's own programming in place of what was saved for it. Until that is sent it counts as
 * edited here, whatever fails; of concepts that could not be read all of it.
 */
function noteUnsent(panel: Panel, sending: Sending, unread: ReadonlySet<ConceptKey>): void {
  for (const [concept, edited] of sending.edited) {
    if (unread.has(concept)) panel.setConcept(concept, Array.isArray(edited) ? [] : {}, true);
    for (const { sent } of changesOf(panel, concept, sending)) panel.touch(concept, sent.number);
  }
}

/** Where this fails nothing is sent. */
async function prepare(panel: Panel, sending: Sending): Promise<Sending> {
  if (!sending.backup) await makeWayForMode(panel, sending.edited);
  const isAsked = mustAskFirst(panel, sending);
  // Where the panel is asked, all that differs from it is sent, edited here or not.
  const mayBeSent = (concept: ConceptKey) =>
    isAsked ? sending.edited.get(concept) !== undefined : changesOf(panel, concept, sending).length > 0;
  const ready = sending.backup ? sending : await catchUp(panel, sending, sending.concepts.filter(mayBeSent));
  if (isAsked) await ask(panel, ready);
  return ready;
}

async function send(panel: Panel, sending: Sending): Promise<void> {
  const { concepts, number } = sending;
  if (sending.backup && (number === undefined || number === null)) {
    // A list that the backup does not know would be gone for good.
    const held = concepts.filter((concept) => sending.edited.get(concept) !== undefined);
    await prepForRestore(panel, held);
  }
  const looking = hasGoneOffline(panel, sending);
  const failures = await writeAll(panel, sending);
  const isNews = (await looking) && isOnline(panel.panel_id); // a send within this one may have told it
  if (isNews) await panelServices.systemChanged(panel.panel_id!);
  if (!failures.length) {
    if (isNews) tellKept(panel);
    // Of these not all was sent: they are as the panel has them, or the next send would write the backup's after all.
    if (sending.backup) for (const concept of PARTLY_RESTORED) panel.cancelEdit(concept);
    // The panel may have made other names and values of it. What was typed since stays. It is sent, whether that can be
    // read or not.
    const reading = concepts.map((concept) => readAgain(panel, concept, number).catch(log.debug));
    if (!concepts.some((concept) => isOneOfMany(panel, concept, number))) await Promise.all(reading);
  }
  await finish(panel, sending, failures);
}

/** Sending what was changed, and nothing else. */
export const sending = {
  /**
   * Sends what differs from the cloud's copy: of one concept, of several, of all; or one item of a list. `forceSend`
   * sends what does not differ too.
   */
  async sendProgramming(
    this: Panel,
    concepts?: ConceptKey | readonly ConceptKey[] | null,
    toastResult = false,
    forceSend = false,
    itemIdentifierValue?: string | number | null,
  ): Promise<void> {
    const one = begin(this, concepts, { toasts: toastResult, isForced: forceSend, number: itemIdentifierValue });
    this.allConceptsBusy ||= one.isAll;
    this.busyBanner = bannerOf(one);
    const arriving = one.concepts.flatMap((concept) => newItems(one, concept).map((item) => ({ concept, item })));
    this.sends++;
    try {
      await whileArriving(
        this,
        arriving,
        failed(one, prepare(this, one)).then((ready) => send(this, ready)),
      );
    } finally {
      this.sends--;
      this.busyBanner = '';
      this.allConceptsBusy = false;
    }
  },

  /** Keeps all changes in the cloud's copy for a panel that is offline. */
  async saveProgramming(this: Panel): Promise<void> {
    if (!isOffline(this.panel_id)) throw refusal('Unable to save programming - system is online');
    await PanelProgrammingService.whileSaving(this.panel_id, () => this.sendProgramming(undefined, true));
  },

  /**
   * Reads an item again before copies of it go to several panels. What is edited in it stays. If a colleague has deleted
   * it, this fails with that message, and the item counts as new from then on.
   */
  async readBeforeCopy(this: Panel, concept: ConceptKey, item: Item): Promise<void> {
    if (item.isNew) return;
    await readAgain(this, concept, item.number);
    if (findItem(pristineOf(this, concept) as Item[], 'number', item.number)) return;
    item.isNew = true;
    throw goneError({ concept, sent: item, isNew: true });
  },

  /** Writes one item or record, whatever it was, and reads nothing back. */
  async update(this: Panel, concept: ConceptKey, itemId?: string | number | null, theItem?: Item): Promise<void> {
    if (!itemsOf(this, concept) && !recordOf(this, concept))
      throw new Error(`system does not contain concept: ${concept}`);
    const item = theItem ?? findItem(itemsOf(this, concept), 'number', itemId);
    await write(this, { concept, sent: snapshot(this, concept, item), isNew: false });
  },

  /** What a create or an update sends: without the marks that are only ours. */
  getJSON(this: Panel, concept: ConceptKey, theItem: Item = recordOf(this, concept) ?? {}): Record<string, unknown> {
    const name = itemsOf(this, concept) ? (itemKeyOf(concept) ?? concept) : concept;
    return { [name]: copy(withoutMarks(theItem)) };
  },

  async sendFeatureKey(this: Panel, value: string): Promise<void> {
    const { panel_id } = this;
    this.feature_keys_busy = true;
    const order = { panel_id, returnResults: false };
    try {
      const sending = PanelProgrammingService.update('feature_keys', { key_code: value }, '', order);
      await named('Error sending feature key', sending);
    } finally {
      this.feature_keys_busy = false;
    }
    this.feature_key_value = null;
    alerts.push({ type: 'success', text: 'successfully sent feature key' });
    await this.get('feature_keys').catch(log.debug);
  },
  async retrieveFeatureKeys(this: Panel): Promise<void> {
    this.feature_keys_busy = true;
    try {
      await this.refresh('feature_keys');
    } finally {
      this.feature_keys_busy = false;
    }
  },
};
