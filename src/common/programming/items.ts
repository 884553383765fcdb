import { allEnded } from '@/common/lib/all-ended';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import { hasWirelessSwitch, isLargePanel, isZNLPlus, isZQ580Family } from '@/common/config/panel-models';
import { log } from '@/common/lib/log';
import { isMissing, sameId } from '@/common/lib/model';
import { getRandomIntInclusive, pad } from '@/common/lib/numbers';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { named, refusal } from '@/common/ui/failures';
import { toRaw } from 'vue';
import { areasOfMode } from './arming';
import { findItem } from './compare';
import { itemsOf, pristineOf } from './concepts';
import { newsOfChosen } from './identity/chosen';
import { newsOf } from './identity/news';
import { REFERENCES } from './identity/references';
import { sightOf, sightWith } from './identity/sight';
import { isSame } from './identity/whereabouts';
import { isPrepared, panelEntryOf, panelServices } from './panel-services';
import type { PanelRecord } from './capabilities';
import { whileDeleting } from './deleting';
import { itemKeyOf } from './item-keys';
import type { Panel } from './panel';
import { PanelProgrammingService } from './panel-programming-service';
import { fetchConcept, isFresh, isLong, readAgain, refreshConcept, untilWhole } from './read';
import type { FieldErrors, FieldMeta, Item } from './types';
import { beginConnected } from './wiring';
import { arrivalsAt } from './sending/arrivals';
import { holdTarget, type Turn, turnAt } from './sending/turns';
import { whileUnderWay } from './sending/underway';
import { remove, snapshot, write } from './sending/write';

/** The panel's record in its system. Templates have no panel of their own, so the current one is used. */
const entryOf = ({ panel_id }: Panel): PanelRecord | undefined =>
  panel_id === null ? (UserService.activePanel as PanelRecord | undefined) : panelEntryOf(panel_id);

/** Adds values to a new item that come from the system's record. */
function complete(panel: Panel, concept: ConceptKey, item: Item): void {
  const entry = entryOf(panel);
  const { account_number, remote_key, comm_type } = entry ?? {};
  const isPersistent = comm_type === 'persistent' || comm_type === 'persistent_w_cell_backup';
  const rules: Partial<Record<ConceptKey, () => unknown>> = {
    area_informations: () => isLargePanel(entry) && { acct_num: account_number },
    communication: () => ({ acct_num: account_number }),
    communication_paths: () => ({ acct_num: account_number, comm_type: 'D', path_type: 'B' }),
    device_informations: () => panel.isZQ580Family(panel.panel_model) && panel.format580VLAPIDevice(item, true),
    remote_options: () => ({
      crypt_key: remote_key,
      ...(isPersistent && { app_key: UserService.dealerInfo?.app_key }),
    }),
    system_area_information: () => item.morn_ambsh === 'N' && { morn_ambsh: 0 },
    system_options: () => ({
      house_code: pad(panel.modelHasRandomHouseCode() ? getRandomIntInclusive(1, 50) : 0, 3),
    }),
    zone_informations: () => ({
      wl_dis_dis: 'N',
      area_list: panel.padNumber('area_informations', (item.area_list ?? '') as string),
      folow_area: '00',
      rptareaacc: '00',
    }),
  };
  Object.assign(item, rules[concept]?.());
}

/** Reads the list again after a deletion. Ignores failures, as the deletion itself has succeeded. */
async function readBack(panel: Panel, concept: ConceptKey): Promise<void> {
  if (!isLong(panel, concept)) await fetchConcept(panel, concept, undefined, 'merge').catch(log.debug);
}

/** What the user saw: an item that was replaced meanwhile is no longer in the list, but still in their question. */
function seenAs(panel: Panel, concept: ConceptKey, item: Item, list: readonly Item[]): Item | undefined {
  const isListed = toRaw(itemsOf(panel, concept) ?? []).some((one) => toRaw(one) === toRaw(item));
  return isListed || sightWith(item) ? findItem(list, 'number', item.number) : item;
}

/** Reads the item again, and returns what the user has to know if its number belongs to something else by now. */
export async function freshNewsOf(
  panel: Panel,
  concept: ConceptKey,
  item: Item,
  read = readAgain,
): Promise<ReturnType<typeof newsOf>> {
  if (item.isNew) return undefined;
  const list = (sightWith(item)?.[concept as 'user_codes'] ?? pristineOf(panel, concept) ?? []) as readonly Item[];
  const seen = seenAs(panel, concept, item, list);
  await read(panel, concept, item.number);
  return seen && newsOf(panel, concept, seen, list);
}

/**
 * Panels are also programmed at their keypads, which the cloud may learn late. So the panel itself is asked before
 * something is deleted, unless that takes minutes, or it has just told its list.
 */
const readForDeletion: typeof readAgain = (panel, concept, number) =>
  panelEntryOf(panel.panel_id) &&
  panelServices.hasBeenEstablished(panel.panel_id!) &&
  !isLong(panel, concept) &&
  !isFresh(panel, concept)
    ? refreshConcept(panel, concept, 'merge')
    : readAgain(panel, concept, number);

/** What was told about an item that could not be deleted. Its unsent edits are still for whom they were meant. */
const toldAbout = new WeakMap<Item, string>();

/** Throws once if the number belongs to something else by now than what the user saw. */
export async function mustStillBe(panel: Panel, concept: ConceptKey, item: Item, otherwise: string): Promise<void> {
  // The schedule of an output is known by its output.
  const isPart = REFERENCES.some((one) => one.from === concept && one.isPart);
  const others = isPart ? await newsOfChosen(panel, new Map([[concept, [item]]]), sightOf(panel)) : [];
  if (others.length) throw refusal(`${others.join(', ')}. ${otherwise}`);
  const news = await freshNewsOf(panel, concept, item, readForDeletion);
  if (!news || news.is === 'gone') return;
  if (sightWith(item)) {
    if (toldAbout.get(toRaw(item)) === news.text) return;
    toldAbout.set(toRaw(item), news.text);
  }
  throw refusal(`${news.text}. ${otherwise}`);
}

async function removeItem(panel: Panel, concept: ConceptKey, item: Item): Promise<void> {
  const { number, isNew } = item;
  if (!isNew) await remove(panel, concept, number!);
  panel.removeBubbleUpErrors(concept, number!);
  panel.clearErrors(concept, String(number));
  // A new item may have the number of another one, which must stay.
  const items = itemsOf(panel, concept) ?? [];
  const place = toRaw(items).findIndex((one) => toRaw(one) === toRaw(item) || (!isNew && sameId(one.number, number)));
  if (place >= 0) items.splice(place, 1);
}

/** Another free number for a new item, if the panel has refused this one because something has it by now. */
export async function numberInsteadOf(
  panel: Panel,
  concept: ConceptKey,
  number: Item['number'],
): Promise<Item['number']> {
  const refused = panel.errors?.[concept]?.[number!] as FieldErrors | undefined;
  if (!refused?.number) return number;
  await refreshConcept(panel, concept, 'merge'); // it may have been added at the keypad
  const next = panel.getNextManUp(concept);
  return next === null ? number : panel.padNumber(concept, next);
}

async function makeItem(panel: Panel, concept: ConceptKey, wireless: boolean): Promise<Item> {
  const isList = itemsOf(panel, concept) !== undefined;
  await untilWhole(panel, concept);
  const answer = await PanelProgrammingService.new(concept, { panel_id: panel.panel_id });
  const item = answer[isList ? itemKeyOf(concept)! : concept] as Item;
  panel.applyDefaultValues(concept, item);
  complete(panel, concept, item);
  Object.assign(item, { isNew: true, isOpen: true });
  if (!isList) return item;
  if (panel.addItemToConcept(concept, item, wireless) === false)
    throw refusal(`There is no free number for another ${PANEL_CONCEPTS[concept].single_name?.toLowerCase()}.`);
  return itemsOf(panel, concept)!.at(-1)!;
}

/** Creating and deleting items. Without `toast` no message is shown, and the caller has to tell the result. */
export const items = {
  /** Creates an item with its first values. An item of a list gets a number and is added to the local copy. */
  newItem(this: Panel, concept: ConceptKey, wireless = false, toast = true): Promise<Item> {
    const making = makeItem(this, concept, wireless);
    return toast && itemsOf(this, concept) ? named(`Error adding Item for ${concept}`, making) : making;
  },

  applyDefaultValues(this: Panel, concept: ConceptKey, item: Item): void {
    for (const [field, meta] of Object.entries<FieldMeta>(this.PDS?.panel_def?.CONCEPTS[concept] ?? {})) {
      const first = meta.DISPLAY?.Default_Value;
      if (first !== undefined && field in item && item[field] !== String(first as string)) item[field] = first;
    }
  },

  /** False if the item was not added, because the concept is not a list or the list is full. */
  addItemToConcept(this: Panel, concept: ConceptKey, item: Item, wireless = false): false | void {
    const list = itemsOf(this, concept);
    if (!list) return false;
    const next = this.getNextManUp(concept, wireless) ?? this.getNextManUp(concept);
    // If the definition has no range of numbers, the cloud has already given the item one.
    const number = next ?? (this.placeholderToNumberRange(concept).length ? undefined : item.number);
    if (isMissing(number)) return false;
    item.number = this.padNumber(concept, number);
    beginConnected(this, concept, item, wireless);
    list.push(item);
  },

  /** Creates it on the panel; reads nothing back. */
  async create(this: Panel, concept: ConceptKey, item?: Item): Promise<void> {
    await write(this, { concept, sent: snapshot(this, concept, item), isNew: true });
  },

  async deleteItem(
    this: Panel,
    concept: ConceptKey,
    item: Item,
    toast = true,
    turn: Turn = turnAt(this.panel_id, [concept]),
  ): Promise<void> {
    const { number } = item;
    const isOnlyHere = item.isNew && !findItem(arrivalsAt(this, concept), 'number', number);
    if (isOnlyHere) return removeItem(this, concept, item);
    const mustBeMeant = holdTarget(this.panel_id);
    const deleteNow = async () => {
      // It may have been added since the press, while another copy of it took its place in the list.
      const stored = findItem(pristineOf(this, concept) as Item[] | undefined, 'number', number);
      if (item.isNew && stored && isSame(stored, item)) delete item.isNew;
      // A first connection can be that of another board, where somebody else has the number.
      if (!isPrepared(this.panel_id) && !panelServices.hasBeenEstablished(this.panel_id!))
        await PanelProgrammingService.reach({ panel_id: this.panel_id }, true);
      await mustStillBe(this, concept, item, 'Nothing was deleted.');
      mustBeMeant();
      await removeItem(this, concept, item);
    };
    // Screens that read the list meanwhile read it again after that.
    const sent = { edited: new Map([[concept, []]]), seen: {} };
    const removing = whileDeleting(this, concept, item, () => whileUnderWay(this, sent, () => turn(deleteNow)));
    await (toast ? named(`Error Deleting Item for ${concept}`, removing) : removing);
    const name = PANEL_CONCEPTS[concept].single_name;
    if (toast) alerts.push({ type: 'success', text: `${name} ${number} was deleted from the system` });
    await readBack(this, concept);
  },

  async deleteAllItemsFromConcept(this: Panel, concept: ConceptKey): Promise<void> {
    const all = [...(itemsOf(this, concept) ?? [])];
    const removing = allEnded(all.map((item) => removeItem(this, concept, item)));
    try {
      await named(`Error Deleting Item for ${concept}`, removing);
    } finally {
      if (all.some(({ isNew }) => !isNew)) await readBack(this, concept);
    }
  },

  modelHasRandomHouseCode(this: Panel): boolean {
    return isZNLPlus(this.panel_model) || (hasWirelessSwitch(this.panel_model) && Number(this.panel_version) >= 119);
  },

  /** Gives the panel the areas that belong to its arming mode, to be sent. False if it creates them by itself. */
  setDefaultAreas(this: Panel): boolean {
    const areas = isZQ580Family(this.panel_model) ? [] : areasOfMode(this);
    const begin = ({ name, ...area }: Item) => ({
      ...area,
      ...(!findItem(this.pristine.area_informations, 'number', area.number) && { isNew: true }),
      name: String(name).padEnd(16),
      auto_arm: 'N',
      auto_disrm: 'N',
    });
    if (areas.length) this.area_informations = areas.map(begin);
    return areas.length > 0;
  },

  permanentScheduleHasTimes(this: Panel): boolean {
    const { number: _, isNew: _new, isOpen: _open, ...times } = this.schedules?.[0] ?? {};
    return Object.values(times).some((time) => time !== '');
  },
};
