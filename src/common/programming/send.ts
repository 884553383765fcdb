import { type ConceptKey, PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import { firstFew } from '@/common/lib/first-few';
import { log } from '@/common/lib/log';
import { copy, isMissing, sameId } from '@/common/lib/model';
import { alerts } from '@/common/ui/alerts';
import { named, refusal, withReason } from '@/common/ui/failures';
import { prepareArmingMode, withItsAreas } from './arming';
import { whileArriving } from './arrivals';
import { findItem, isSameContent, isStars, withoutMarks } from './compare';
import { deletedByOthers, itemsOf, pristineOf, rebase, recordOf } from './concepts';
import { combineFailures } from './errors';
import { newsOfChosen } from './identity/chosen';
import { leadsOf, takeClash, tellClash } from './identity/clashes';
import { clashError, newsOf, newsOfEdited } from './identity/news';
import { askForHolders } from './identity/holders';
import { shareSight, sightOf } from './identity/sight';
import { handlingOf, isReadOnly, isSentUnchanged } from './handling';
import { panelServices, isOffline, isOnline } from './panel-services';
import { itemKeyOf, missingIn, nameOf } from './item-keys';
import type { Panel } from './panel';
import { PanelProgrammingService } from './panel-programming-service';
import { canBeReadAlone, namedConcepts, readAgain, refreshConcept } from './read';
import { warningWith } from './remainder';
import { isHeldIn, restoreKeptCodes } from './restore-users';
import type { ConceptValue, Item } from './types';
import { toRaw } from 'vue';
import { type Entity, snapshot, write, writeAll } from './write';

/** The content and the options of one send. Determined at the start, as the user may open another panel meanwhile. */
interface Sending {
  readonly concepts: readonly ConceptKey[];
  /** The edited programming at the start. Later edits are not sent. */
  readonly edited: ReadonlyMap<ConceptKey, ConceptValue | undefined>;
  /** The whole programming is sent. */
  readonly isAll: boolean;
  /** The number, if only one item is sent. */
  readonly number?: string | number | null;
  /** Also sends unchanged parts. */
  readonly isForced: boolean;
  /** Only changes the cloud's copy, because the panel is offline. */
  readonly isSaving: boolean;
  readonly toasts: boolean;
  /** The names of items that the panel did not accept. */
  readonly refused: string[];
}

const valueOf = (panel: Panel, concept: ConceptKey) =>
  (panel as unknown as Partial<Record<ConceptKey, ConceptValue>>)[concept];

/** A copy of the edited concept. If only one item is sent, just that item, as a panel may have 10,000 user codes. */
function editedHere(panel: Panel, concept: ConceptKey, number: Sending['number']): ConceptValue | undefined {
  const value = valueOf(panel, concept);
  if (!Array.isArray(value)) return copy(value);
  const items = meant(toRaw(value) as Item[], number);
  const copies = copy(items);
  for (const [place, item] of items.entries()) if (typeof item === 'object') shareSight(item, copies[place]);
  return copies;
}
const meant = (items: Item[], number: Sending['number']) =>
  isMissing(number) ? items : items.filter((item) => sameId(item.number, number));

function begin(
  panel: Panel,
  wanted: ConceptKey | readonly ConceptKey[] | null | undefined,
  given: Pick<Sending, 'toasts' | 'isForced' | 'number'>,
): Sending {
  const all = panel.concepts ?? [];
  const requested = withItsAreas(panel, namedConcepts(panel, wanted));
  const isMeant = (concept: ConceptKey) =>
    (requested.length === 1 || !isReadOnly(concept)) && (!given.isForced || isSentUnchanged(concept));
  const concepts = requested.filter((concept) => all.includes(concept) && isMeant(concept));
  if (!concepts.length) throw new Error('Concepts parameter not valid');
  const edited = new Map(concepts.map((concept) => [concept, editedHere(panel, concept, given.number)]));
  const isSaving = PanelProgrammingService.isSaving(panel.panel_id);
  return {
    ...given,
    isSaving,
    refused: [],
    concepts,
    edited,
    isAll: isMissing(given.number) && String(requested) === String(all),
  };
}

function bannerOf({ isSaving, concepts, isAll }: Sending): string {
  const what = concepts.length === 1 ? ` ${PANEL_CONCEPTS[concepts[0]].data_name}` : isAll ? ' all' : '';
  return `${isSaving ? 'saving' : 'sending'}${what} programming to ${isSaving ? 'tradewell' : 'the system'}`;
}

/**
 * Whether the panel must be read first, because the cloud's copy may be old. Changes are found by comparing with that
 * copy.
 */
function mustAskFirst(panel: Panel, { isSaving, concepts }: Sending): boolean {
  if (lackCodes.has(toRaw(panel))) return true;
  const isConnected = panelServices.hasBeenEstablished(panel.panel_id!);
  if (isSaving || (isOnline(panel.panel_id) && isConnected)) return false;
  return !isConnected || concepts.some((concept) => concept !== 'user_codes');
}

// What is sent

function newItems({ edited, number }: Sending, concept: ConceptKey): Item[] {
  const items = edited.get(concept);
  const isMeant = (item: Item) => item.isNew && (!number || sameId(item.number, number));
  return Array.isArray(items) && concept !== 'feature_keys' ? (items as Item[]).filter(isMeant) : [];
}

/** The changed and new parts of a concept. */
function changesOf(panel: Panel, concept: ConceptKey, sending: Sending): Entity[] {
  const { isForced, number } = sending;
  const known = pristineOf(panel, concept);
  const edited = sending.edited.get(concept);
  if (!edited) return [];
  if (!Array.isArray(edited)) {
    const record = edited;
    const isNew = (known as Item | undefined)?.isNew === true;
    if (!isNew && !isForced && isSameContent(record, (known ?? {}) as Item)) return [];
    return [{ concept, sent: record, isNew }];
  }
  const items = meant(edited as Item[], number);
  if (!isMissing(number) && !items.length)
    throw new Error(
      `No concept found to update: itemIdentifierKey: number  itemIdentifierValue: ${JSON.stringify(number)}`,
    );
  // A new item with the number of another one is sent as new, so that the panel refuses it. As a change it would
  // overwrite the other one.
  const isTwin = (item: Item) =>
    item.isNew === true && items.some((one) => !one.isNew && sameId(one.number, item.number));
  return items.flatMap((item) => {
    const before = findItem(known as Item[] | undefined, 'number', item.number);
    if (before && isSameContent(item, before) && !(isForced && handlingOf(panel, concept, item).isEditable)) return [];
    return { concept, sent: item, isNew: !before || isTwin(item) };
  });
}

function goneError(names: readonly string[]): Error {
  const [were, them] = names.length === 1 ? ['was', 'it'] : ['were', 'them'];
  return new Error(`${names.join(', ')} ${were} deleted meanwhile. Send ${them} again to add ${them} anew.`);
}

/** Reads these edited items again. */
async function readEdited(panel: Panel, concept: ConceptKey, edited: readonly Item[], number: unknown): Promise<void> {
  const before = sightOf(panel);
  await readAgain(panel, concept, number);
  if (!canBeReadAlone(panel, concept, number)) return;
  // Of a long list only this item was read. The others tell whether it has moved to another number.
  const list = before[concept as 'user_codes'];
  const isOther = (item: Item) => {
    const seen = findItem(list, 'number', item.number);
    return seen && newsOf(panel, concept, seen, list);
  };
  if (edited.some(isOther)) await readAgain(panel, concept);
}

/**
 * Reads the concepts again and applies the edits to them, as a colleague may have changed other fields meanwhile.
 * Throws once for items that a colleague has deleted, because they must not be created again without the user's
 * knowledge.
 */
async function catchUp(panel: Panel, sending: Sending, concepts: readonly ConceptKey[]): Promise<Sending> {
  const edited = new Map(sending.edited);
  const gone = new Set<string>();
  const clashing = new Set<string>();
  const seen = sightOf(panel);
  const changes = new Map(concepts.map((concept) => [concept, changesOf(panel, concept, sending)]));
  const reading = concepts.map(async (concept) => {
    const value = edited.get(concept)!;
    const changed = changes.get(concept)!.flatMap(({ sent, isNew }) => (isNew ? [] : [sent]));
    const before = pristineOf(panel, concept);
    await readEdited(panel, concept, changed, sending.number);
    const now = pristineOf(panel, concept);
    if (!before || !now) return;
    const part = (whole: ConceptValue) => (Array.isArray(whole) ? meant(whole as Item[], sending.number) : whole);
    edited.set(concept, rebase(value, part(before), part(now), leadsOf(panel, concept)));
    const told = new Set<unknown>();
    const thereNow = (item: Item) => findItem(now as Item[], 'number', item.number);
    for (const item of Array.isArray(now) ? changed : []) {
      const news = newsOfEdited(panel, concept, item, seen);
      const there = thereNow(item);
      if (!news || news.is === 'gone' || (there && isSameContent(item, there))) continue;
      clashing.add(news.text);
      told.add(item.number);
    }
    // rebase() has marked these, as the cloud no longer has them.
    const addGone = (item: Item) => told.has(item.number) || gone.add(nameOf(concept, item));
    for (const item of changed) if (item.isNew) addGone(item);
    const items = meant(itemsOf(panel, concept) ?? [], sending.number);
    for (const item of items) if (deletedByOthers.delete(toRaw(item))) addGone(item);
    for (const item of [...changed, ...items]) {
      const clash = takeClash(item);
      const there = clash && !told.has(item.number) && thereNow(item);
      if (there && (clash.isDropped || !isSameContent(item, there))) clashing.add(tellClash(panel, concept, clash));
    }
  });
  const sent = new Map([...changes].map(([concept, all]) => [concept, all.map((one) => one.sent)]));
  for (const text of await newsOfChosen(panel, sent, seen, Promise.all(reading))) clashing.add(text);
  if (gone.size) throw goneError([...gone]);
  if (clashing.size) throw clashError([...clashing]);
  return { ...sending, edited };
}

/**
 * Sends the system options. After a change of the arming mode, also sends the areas that belong to it, unless the user
 * has edited areas, and waits for them.
 */
async function writeOptions(panel: Panel, entity: Entity, hasOwnAreas: boolean): Promise<void> {
  const { arm_mode, kpad_input } = (pristineOf(panel, 'system_options') ?? {}) as Item;
  const { sent } = entity;
  await write(panel, entity);
  const isOther = sent.arm_mode !== arm_mode || (sent.kpad_input ?? '') !== (kpad_input ?? '');
  if (!isOther || entity.isNew || !isOnline(panel.panel_id)) return;
  await refreshConcept(panel, 'area_informations', 'merge');
  if (!hasOwnAreas) await panel.setDefaultAreas();
}

/** Sends all changes at the same time and waits for all of them. Returns the failures. */
function sendChanges(panel: Panel, sending: Sending): Promise<unknown[]> {
  const changes = sending.concepts.map((concept) => ({ concept, entities: changesOf(panel, concept, sending) }));
  const hasOwnAreas =
    changes.some(({ concept, entities }) => concept === 'area_informations' && entities.length) ||
    (panel.area_informations !== undefined && panel.isDirty('area_informations'));
  for (const { concept } of changes) panel.forgetRefusals(concept);
  return writeAll(changes, sending.refused, (entity) =>
    entity.concept === 'system_options' ? writeOptions(panel, entity, hasOwnAreas) : write(panel, entity),
  );
}

// The end of a send

/** The system's name, for messages that may appear on any screen. */
const titleOf = ({ panel_id }: Panel) => panelServices.systemOf(panel_id!)?.name ?? undefined;

function tellSent(panel: Panel, { isSaving, isForced }: Sending): void {
  const what = isForced ? 'programming' : 'programming changes';
  const text = isSaving
    ? 'programming changes successfully saved to Tradewell'
    : `${what} successfully sent to the system`;
  alerts.push({ type: 'success', title: titleOf(panel), text, endsLongWork: !isSaving });
}

/** Adds a message to a failure, unless the screen has its own. */
function failed<T>(sending: Sending, work: Promise<T>): Promise<T> {
  if (!sending.toasts) return work;
  const text = sending.isSaving ? 'error saving programming to tradewell' : 'error sending programming to system';
  return named(withReason(text, firstFew(sending.refused)), work);
}

/** Whether the panel has gone offline since its record was read. The cloud then sends the changes when it is back. */
async function hasGoneOffline({ panel_id }: Panel, { isSaving }: Sending): Promise<boolean> {
  if (isSaving || !isOnline(panel_id)) return false;
  try {
    return !(await panelServices.isOnlineNow(panel_id!));
  } catch (failure) {
    log.debug(failure);
    return false;
  }
}
function tellKept(panel: Panel): void {
  const text = 'The panel has gone offline. The changes are kept for it, and reach it when it is back.';
  alerts.push({ type: 'warning', title: titleOf(panel), text });
}

/** New panels in place of old ones whose user codes the cloud has kept, until it has sent them. */
const lackCodes = new WeakSet<Panel>();

/**
 * Connects the panel for the first time. If it replaces another one, the cloud may still have the users of that one. It
 * sends them before anything is read from the panel, as reading the list would delete them. Unless all programming is
 * sent, the connection has done this already.
 */
async function connect(panel: Panel): Promise<void> {
  const { panel_id } = panel;
  const known = pristineOf(panel, 'user_codes') as Item[] | undefined;
  await PanelProgrammingService.reach({ panel_id }, true);
  if (!known?.length || known.some(({ stored }) => stored !== true) || !panelServices.isSendingAll(panel_id!)) return;
  const reading = PanelProgrammingService.get('user_codes', { panel_id });
  // If it is not known, the cloud sends its list. That of the panel itself does no harm.
  const { user_codes } = await reading.catch(() => ({ user_codes: known }));
  if (known.every((user) => isHeldIn(user_codes as Item[], user))) lackCodes.add(toRaw(panel));
}

async function finish(panel: Panel, sending: Sending, failures: readonly unknown[]): Promise<void> {
  const { toasts, isSaving } = sending;
  if (failures.length) await failed(sending, Promise.reject(combineFailures(failures)));
  if (toasts && (isSaving || !isOffline(panel.panel_id))) tellSent(panel, sending);
}

/** Reads the programming from the panel. Returns what can be sent to it. */
async function ask(panel: Panel, sending: Sending): Promise<Sending> {
  const wasKnown = panelServices.hasBeenEstablished(panel.panel_id!);
  const users = pristineOf(panel, 'user_codes') as Item[] | undefined;
  if (!wasKnown) await connect(panel);
  if (lackCodes.has(toRaw(panel))) {
    await restoreKeptCodes(panel.panel_id!);
    lackCodes.delete(toRaw(panel));
  }
  const existing = sending.concepts.filter((concept) => sending.edited.get(concept) !== undefined);
  const asking = existing.map((concept) => refreshConcept(panel, concept, 'pristine'));
  // Feature keys are never edited, so no edits can get lost.
  if (panel.isZQ580Family(panel.panel_model)) asking.push(refreshConcept(panel, 'feature_keys', 'merge'));
  const answers = await Promise.allSettled(asking);
  const isFirst = !wasKnown && panelServices.hasBeenEstablished(panel.panel_id!);
  const known = isFirst ? withoutForeignCodes(panel, sending, users) : sending;
  const sendable = isFirst && sending.isAll ? withoutPanelsOwn(panel, known) : known;
  if (isFirst)
    noteUnsent(panel, sendable, new Set(existing.filter((_, place) => answers[place].status === 'rejected')));
  const unread = answers.find((answer) => answer.status === 'rejected');
  if (unread) throw unread.reason;
  return sendable;
}

/**
 * Leaves out what can only be changed at the panel, and names what it lacks of that. The cloud's copy contains such
 * things if it is that of a panel which this one has replaced. Also names what the panel has besides, as it may come from
 * another customer.
 */
function withoutPanelsOwn(panel: Panel, sending: Sending): Sending {
  const [missing, besides]: [string[], string[]] = [[], []];
  function isSendable(concept: ConceptKey, item: Item): boolean {
    const held = findItem(pristineOf(panel, concept) as Item[] | undefined, 'number', item.number);
    const { isEditable, addedBy, isOfHost } = handlingOf(panel, concept, held ?? item, { hasCodes: true });
    if (held) return isEditable;
    if (addedBy === 'nobody' && !isOfHost) missing.push(nameOf(concept, item));
    return addedBy !== 'nobody';
  }
  function sendable(concept: ConceptKey, value?: ConceptValue): ConceptValue | undefined {
    if (!Array.isArray(value)) return value;
    const held = (pristineOf(panel, concept) ?? []) as Item[];
    const deletable = held.filter((item) => handlingOf(panel, concept, item).isDeletable);
    besides.push(...missingIn(value as Item[], deletable, concept));
    return (value as Item[]).filter((item) => isSendable(concept, item));
  }
  const edited = new Map([...sending.edited].map(([concept, value]) => [concept, sendable(concept, value)]));
  const textWith = (list: (names: readonly string[]) => string) =>
    [
      missing.length && `These can only be added at the panel: ${list(missing)}`,
      besides.length && `The panel also has programming of its own. Delete what should not be there: ${list(besides)}`,
    ]
      .filter(Boolean)
      .join('. ');
  if (missing.length || besides.length) alerts.push(warningWith(panel.panel_id!, textWith));
  return { ...sending, edited };
}

/**
 * Codes can't be sent from here, only the cloud may add them. If it doesn't know them, a user would get the code of
 * whoever had the same number on the panel. So such users are left out, and named.
 */
function withoutForeignCodes(panel: Panel, sending: Sending, before: readonly Item[] = []): Sending {
  const held = (pristineOf(panel, 'user_codes') ?? []) as Item[];
  const users = (sending.edited.get('user_codes') ?? []) as Item[];
  /** Whoever has the number on the panel, unless it is the same user, who may have got another name here. */
  const holderOf = (user: Item) => {
    const holder = findItem(held, 'number', user.number);
    const names = [user.name, findItem(before, 'number', user.number)?.name];
    return isStars(user.code) && !names.includes(holder?.name) ? holder : undefined;
  };
  const left = users.filter(holderOf);
  if (!left.length) return sending;
  const names = left.map((user) => nameOf('user_codes', user));
  const textWith = (list: (names: readonly string[]) => string) =>
    `The panel already has others with these numbers. Enter these users again: ${list(names)}`;
  alerts.push(warningWith(panel.panel_id!, textWith));
  panel.user_codes = panel.user_codes?.map((user) => copy(holderOf(user)) ?? user);
  return {
    ...sending,
    edited: new Map([...sending.edited, ['user_codes', users.filter((user) => !left.includes(user))]]),
  };
}

/**
 * After a first connection, the cloud's copy is the panel's own programming, and no longer what was prepared for it.
 * This marks the prepared programming as edited until it is sent, even if something fails. Of concepts that could not
 * be read, everything counts as edited.
 */
function noteUnsent(panel: Panel, sending: Sending, unread: ReadonlySet<ConceptKey>): void {
  for (const [concept, edited] of sending.edited) {
    if (unread.has(concept)) panel.setConcept(concept, Array.isArray(edited) ? [] : {}, true);
    for (const { sent } of changesOf(panel, concept, sending)) panel.touch(concept, sent.number);
  }
}

/** Prepares a send. If this fails, nothing is sent. */
async function prepare(panel: Panel, sending: Sending): Promise<Sending> {
  await prepareArmingMode(panel, sending.edited);
  const isAsked = mustAskFirst(panel, sending);
  // If the panel is read first, everything that differs from it is sent, even if it was not edited here.
  const mayBeSent = (concept: ConceptKey) =>
    isAsked ? sending.edited.get(concept) !== undefined : changesOf(panel, concept, sending).length > 0;
  // After catchUp(), items that a first connection did not accept would also count as new.
  const added = sending.concepts.map((concept) => [concept, newItems(sending, concept)] as const);
  const ready = await catchUp(panel, sending, sending.concepts.filter(mayBeSent));
  for (const [concept, items] of added) await askForHolders(panel, concept, items);
  return isAsked ? ask(panel, ready) : ready;
}

async function send(panel: Panel, sending: Sending): Promise<void> {
  const { concepts, number } = sending;
  const looking = hasGoneOffline(panel, sending);
  const failures = await sendChanges(panel, sending);
  const isNews = (await looking) && isOnline(panel.panel_id); // may have been noticed already
  if (isNews) await panelServices.systemChanged(panel.panel_id!);
  if (!failures.length) {
    if (isNews) tellKept(panel);
    // The panel may have changed names and values. Reads them and keeps text typed meanwhile. Failures don't matter, as
    // the changes were sent.
    const reading = concepts.map((concept) => readAgain(panel, concept, number).catch(log.debug));
    if (!concepts.some((concept) => canBeReadAlone(panel, concept, number))) await Promise.all(reading);
  }
  await finish(panel, sending, failures);
}

/** Sending changes to the panel. */
export const sending = {
  /**
   * Sends everything that differs from the cloud's copy: in one concept, several or all, or in one item of a list. With
   * `forceSend`, also sends what does not differ.
   */
  async sendProgramming(
    this: Panel,
    concepts?: ConceptKey | readonly ConceptKey[] | null,
    toastResult = false,
    forceSend = false,
    itemIdentifierValue?: string | number | null,
  ): Promise<void> {
    const one = begin(this, concepts, { toasts: toastResult, isForced: forceSend, number: itemIdentifierValue });
    const arriving = one.concepts.flatMap((concept) => newItems(one, concept).map((item) => ({ concept, item })));
    await this.whileAtWork({ banner: bannerOf(one), isAll: one.isAll, isSend: true }, () =>
      whileArriving(
        this,
        arriving,
        failed(one, prepare(this, one)).then((ready) => send(this, ready)),
      ),
    );
  },

  /** Saves all changes in the cloud's copy, for a panel that is offline. */
  async saveProgramming(this: Panel): Promise<void> {
    if (!isOffline(this.panel_id)) throw refusal('Unable to save programming - system is online');
    await PanelProgrammingService.whileSaving(this.panel_id, () => this.sendProgramming(undefined, true));
  },

  /**
   * Reads an item again before it is copied to several panels. Keeps the user's edits. If a colleague has deleted the
   * item, throws, and the item counts as new from then on.
   */
  async readBeforeCopy(this: Panel, concept: ConceptKey, item: Item): Promise<void> {
    if (!item.isNew) {
      const seen = sightOf(this);
      await readEdited(this, concept, [item], item.number);
      const news = newsOfEdited(this, concept, item, seen);
      if (news && news.is !== 'gone') throw clashError([news.text]);
      const clash = takeClash(item);
      if (clash) throw clashError([tellClash(this, concept, clash)]);
      if (findItem(pristineOf(this, concept) as Item[], 'number', item.number)) return;
      item.isNew = true;
    } else if (!deletedByOthers.has(toRaw(item))) return;
    deletedByOthers.delete(toRaw(item));
    throw goneError([nameOf(concept, item)]);
  },

  /** Sends one item or record, even if it is unchanged. Does not read it again. */
  async update(this: Panel, concept: ConceptKey, itemId?: string | number | null, theItem?: Item): Promise<void> {
    if (!itemsOf(this, concept) && !recordOf(this, concept))
      throw new Error(`system does not contain concept: ${concept}`);
    const item = theItem ?? findItem(itemsOf(this, concept), 'number', itemId);
    await write(this, { concept, sent: snapshot(this, concept, item), isNew: false });
  },

  /** The body for creating or updating an item, without the fields that belong to the screen. */
  getJSON(this: Panel, concept: ConceptKey, theItem: Item = recordOf(this, concept) ?? {}): Record<string, unknown> {
    const name = itemsOf(this, concept) ? (itemKeyOf(concept) ?? concept) : concept;
    return { [name]: copy(withoutMarks(theItem)) };
  },

  async sendFeatureKey(this: Panel, value: string): Promise<void> {
    const { panel_id } = this;
    this.feature_keys_busy = true;
    const order = { panel_id, returnResults: false };
    try {
      const update = PanelProgrammingService.update('feature_keys', { key_code: value }, '', order);
      await named('Error sending feature key', update);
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
