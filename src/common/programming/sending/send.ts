import { type ConceptKey, PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import { firstFew } from '@/common/lib/first-few';
import { log } from '@/common/lib/log';
import { copy } from '@/common/lib/model';
import { alerts } from '@/common/ui/alerts';
import { named, refusal, withReason } from '@/common/ui/failures';
import { zonesBeforeMode } from '../arming';
import { catchUp, catchUpWithItem } from './catch-up';
import { changesOf, editedLists, newItems, type Sending, settle, type Settled } from './changes';
import { findItem, withoutMarks } from '../compare';
import { itemsOf, pristineOf, recordOf } from '../concepts';
import { combineFailures } from '../errors';
import { tellAppAccess } from '../identity/app-access';
import { askForHolders } from '../identity/holders';
import { itemKeyOf } from '../item-keys';
import { connectWith } from './first-send';
import { watchOvertaking } from './overtaken';
import type { Panel } from '../panel';
import { PanelProgrammingService } from '../panel-programming-service';
import { isOffline, isOnline, panelServices } from '../panel-services';
import { canBeReadAlone, isLong, readAgain, refreshConcept, untilWhole } from '../read';
import { atOnce, holdTarget, inOrder, type Turn, turnAt } from './turns';
import type { Item } from '../types';
import { dropDeletedProfiles } from '../user-codes/chosen-profiles';
import { whileUnderWay } from './underway';
import { type Entity, snapshot, write, writeAll } from './write';

// The way from a press on a button to the panel, from top to bottom. The press has settled what is sent (`settle`).

/**
 * Sends what a press has settled: nothing that happens to the screen or to its lists changes that. From now on all screens
 * show it as it was sent. It waits for its `turn`, as the panel gets everything in the order of the presses.
 */
export async function sendSettled(
  panel: Panel,
  settled: Settled,
  turn: Turn = turnAt(panel.panel_id, editedLists(settled)),
): Promise<void> {
  const mustBeMeant = holdTarget(panel.panel_id);
  const shown = { banner: bannerOf(settled), isAll: settled.isAll, isSend: true };
  const added = settled.concepts.flatMap((concept) => newItems(settled, concept).map((item) => ({ concept, item })));
  const sendNow = () => carryOut(panel, settled, mustBeMeant);
  await panel.whileAtWork(shown, () => whileUnderWay(panel, settled, () => turn(sendNow)));
  tellAppAccess(panel, added);
}

function bannerOf({ concepts, isAll, isSaving }: Settled): string {
  const what = concepts.length === 1 ? ` ${PANEL_CONCEPTS[concepts[0]].data_name}` : isAll ? ' all' : '';
  return isSaving ? `saving${what} programming to tradewell` : `sending${what} programming to the system`;
}

/** Its time has come. */
async function carryOut(panel: Panel, settled: Settled, mustBeMeant: () => void): Promise<void> {
  // A save is sent if the panel has come online meanwhile.
  const isSaving = settled.isSaving === true && isOffline(panel.panel_id);
  const sending = { ...settled, isSaving, refused: [] };
  const ready = await withMessage(sending, prepare(panel, sending, mustBeMeant));
  // A user must not get whatever has the number of a deleted profile next.
  for (const user of (ready.edited.get('user_codes') ?? []) as Item[]) await dropDeletedProfiles(panel, user);
  mustBeMeant();
  await send(panel, ready);
}

/**
 * Joins what colleagues have changed, and connects a new panel. Returns what is left to be sent. If this fails, nothing is
 * sent.
 */
async function prepare(panel: Panel, sending: Sending, mustBeMeant: () => void): Promise<Sending> {
  // Another arming mode has other areas, and no zone may be left without one.
  if (sending.edited.get('system_options')) await untilWhole(panel, 'zone_informations');
  const zones = zonesBeforeMode(panel, sending.edited);
  if (zones) {
    const edited = new Map([['zone_informations', zones]] as const);
    await carryOut(panel, { ...sending, toasts: false, concepts: ['zone_informations'], edited }, mustBeMeant);
  }
  const { panel_id } = panel;
  const isFirst = !sending.isSaving && !panelServices.hasBeenEstablished(panel_id!);
  // While a panel is offline, it is programmed at its keypad, and the cloud does not know.
  const isOutdated = !sending.isSaving && !isFirst && !isOnline(panel_id);
  const isToRead = (concept: ConceptKey) =>
    isOutdated ? pristineOf(panel, concept) !== undefined : changesOf(panel, concept, sending).length > 0;
  // After catchUp(), items that a colleague has deleted would also count as new.
  const added = sending.concepts.map((concept) => [concept, newItems(sending, concept)] as const);
  const concepts = sending.concepts.filter(isToRead);
  if (isOutdated && panel.isZQ580Family(panel.panel_model)) concepts.push('feature_keys');
  let ready = await catchUp(panel, sending, concepts, isOutdated ? readFromPanel : readAgain);
  // A new item can have the number of a deleted one, to which others still refer. That question may be open for long.
  for (const [concept, items] of added)
    if (await askForHolders(panel, concept, items)) ready = await catchUp(panel, ready, concepts);
  if (!isFirst) return ready;
  const hasEdits = await connectWith(panel, ready);
  if (!hasEdits) return catchUp(panel, ready, concepts);
  for (const { concept, sent } of concepts.flatMap((one) => changesOf(panel, one, ready)))
    panel.noteWritten(concept, sent);
  return { ...ready, edited: new Map(), toasts: false }; // nothing is left to be sent or told
}

/** Reading a very long list from the panel takes minutes. */
const readFromPanel: typeof readAgain = (panel, concept, number) =>
  isLong(panel, concept) ? readAgain(panel, concept, number) : refreshConcept(panel, concept, 'merge');

/** Writes everything, reads it back, and tells the end. */
async function send(panel: Panel, sending: Sending): Promise<void> {
  const { concepts, number } = sending;
  const noteEnd = watchOvertaking(panel, sending);
  const looking = hasGoneOffline(panel, sending);
  const failures = await sendChanges(panel, sending);
  const tellIfOvertaken = noteEnd();
  const hasJustGone = (await looking) && isOnline(panel.panel_id); // its record may say so already
  if (hasJustGone) await panelServices.systemChanged(panel.panel_id!);
  if (!failures.length) {
    if (hasJustGone) tellKept(panel);
    // The panel may have changed names and values. Reads them and keeps text typed meanwhile. Failures don't matter, as
    // the changes were sent.
    const reading = Promise.all(concepts.map((concept) => readAgain(panel, concept, number).catch(log.debug)));
    // Nobody waits for a very long list.
    if (!concepts.some((concept) => canBeReadAlone(panel, concept, number))) await reading;
    if (isOnline(panel.panel_id)) reading.then(tellIfOvertaken).catch(log.debug);
  }
  await finish(panel, sending, failures);
}

/** Sends all changes at the same time and waits for all of them. Returns the failures. */
function sendChanges(panel: Panel, sending: Sending): Promise<unknown[]> {
  const { isSaving } = sending;
  const changes = sending.concepts.map((concept) => ({ concept, entities: changesOf(panel, concept, sending) }));
  /** Also if these are only typed so far. */
  const hasOwnAreas =
    changes.some(({ concept, entities }) => concept === 'area_informations' && entities.length) ||
    (panel.area_informations !== undefined && panel.isDirty('area_informations'));
  for (const { concept } of changes) panel.forgetRefusals(concept);
  return writeAll(changes, sending.refused, (entity) =>
    entity.concept === 'system_options'
      ? writeOptions(panel, entity, isSaving, hasOwnAreas)
      : write(panel, entity, isSaving),
  );
}

/**
 * Sends the system options. After a change of the arming mode, also sends the areas that belong to it, unless the user has
 * edited areas, and waits for them.
 */
async function writeOptions(panel: Panel, entity: Entity, isSaving: boolean, hasOwnAreas: boolean): Promise<void> {
  const { arm_mode, kpad_input } = (pristineOf(panel, 'system_options') ?? {}) as Item;
  const { sent } = entity;
  await write(panel, entity, isSaving);
  const isOther = sent.arm_mode !== arm_mode || (sent.kpad_input ?? '') !== (kpad_input ?? '');
  if (!isOther || entity.isNew || !isOnline(panel.panel_id)) return;
  await refreshConcept(panel, 'area_informations', 'merge');
  if (hasOwnAreas || !panel.setDefaultAreas()) return;
  await sendSettled(panel, settle(panel, 'area_informations'), atOnce).catch(log.debug);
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

/** Gives a failure a message, unless the screen has its own. */
function withMessage<T>(sending: Sending, work: Promise<T>): Promise<T> {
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

async function finish(panel: Panel, sending: Sending, failures: readonly unknown[]): Promise<void> {
  const { toasts, isSaving } = sending;
  if (failures.length) await withMessage(sending, Promise.reject(combineFailures(failures)));
  if (toasts && (isSaving || !isOffline(panel.panel_id))) tellSent(panel, sending);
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
    const given = { toasts: toastResult, isForced: forceSend, number: itemIdentifierValue };
    await sendSettled(this, settle(this, concepts, given));
  },

  /** Saves all changes in the cloud's copy, for a panel that is offline. */
  async saveProgramming(this: Panel): Promise<void> {
    if (!isOffline(this.panel_id)) throw refusal('Unable to save programming - system is online');
    await sendSettled(this, settle(this, undefined, { toasts: true, isSaving: true }));
  },

  /**
   * Reads an item again before it is copied to several panels. Keeps the user's edits. If a colleague has deleted the
   * item, throws, and the item counts as new from then on. `opened` changes what no editor shows.
   */
  async readBeforeCopy(this: Panel, concept: ConceptKey, item: Item, opened?: (now: Item) => unknown): Promise<void> {
    await catchUpWithItem(this, concept, item, opened);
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
      const update = () => PanelProgrammingService.update('feature_keys', { key_code: value }, '', order);
      await named('Error sending feature key', inOrder(panel_id, ['feature_keys'], update));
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
