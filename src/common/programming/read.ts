import { hasStatus } from '@/common/api/http';
import type { Progress } from '@/common/api/job-service';
import type { UntypedRecord } from '@/common/api/resource';
import { type ConceptKey, PANEL_CONCEPTS, PANEL_NULL_EXCLUSION_LIST } from '@/common/config/panel-concepts';
import { log } from '@/common/lib/log';
import { copy, isMissing } from '@/common/lib/model';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { toRaw } from 'vue';
import { inEditedForm, pristineOf, recordOf } from './concepts';
import { panelServices } from './panel-services';
import { itemKeyOf } from './item-keys';
import type { Panel } from './panel';
import { PanelProgrammingService } from './panel-programming-service';
import { untilReturned } from './restoring/returning-users';
import { untilOthersEnd } from './sending/underway';
import type { ConceptValue, Item, ZoneStatus } from './types';
import { findItem, withoutMarks } from './compare';

const isKnown = (concept: unknown): concept is ConceptKey => Object.hasOwn(PANEL_CONCEPTS, String(concept));
const valueOf = (panel: Panel, concept: ConceptKey) =>
  (panel as unknown as Record<string, ConceptValue | undefined>)[concept];

/**
 * How an answer is stored: in both copies, only in the pristine one, or merged with the user's edits. "open" merges for
 * a screen, whose read ends when the user leaves it; "merge" belongs to a change.
 */
type Storing = 'both' | 'pristine' | 'merge' | 'open';

function store(panel: Panel, concept: ConceptKey, value: unknown, storing: Storing): void {
  if (storing === 'merge' || storing === 'open') panel.mergeConcept(concept, value);
  else panel.setConcept(concept, value, storing === 'pristine', storing === 'both');
  if (storing === 'both') panel.forgetRefusals(concept);
}

/** Whether to create a new record, because the cloud has none that was read from the panel. */
function mayHaveNewItem(panel: Panel, failure: unknown, concept: ConceptKey): boolean {
  const described = panel.PDS?.panel_def?.CONCEPTS[concept]?.DISPLAY;
  const isRecord = described ? described.isArray === false : concept === 'capabilities' || !itemKeyOf(concept);
  return isRecord && hasStatus(failure, 404);
}

async function readOrBegin(panel: Panel, concept: ConceptKey, reading: Promise<UntypedRecord>): Promise<unknown> {
  try {
    return (await reading)[concept];
  } catch (failure) {
    if (!mayHaveNewItem(panel, failure, concept)) throw failure;
    return panel.newItem(concept);
  }
}

/**
 * Marks the concept as busy while it is read. If the first read fails, the concept is missing again, and not an empty
 * list.
 */
async function whileReading(panel: Panel, concept: ConceptKey, work: () => Promise<void>): Promise<void> {
  try {
    await panel.whileBusy(concept, work);
  } catch (failure) {
    const isHeld = pristineOf(panel, concept) !== undefined || Object.keys(valueOf(panel, concept) ?? {}).length > 0;
    if (!isHeld && !panel.isBusy(concept)) delete (panel as unknown as Record<string, unknown>)[concept];
    throw failure;
  }
}

/** Reads for a screen end when the user leaves it. Reads for sending always continue. */
const keyFor = (storing: Storing) =>
  storing === 'both' || storing === 'open' ? PanelProgrammingService.getSessionKey() : undefined;

/**
 * Reads the cloud's copy of a concept. After sending, use `merge`, which keeps text typed meanwhile. If `begun` is
 * given, a long list can be used after its first page, and the other pages are merged into it later.
 */
export async function fetchConcept(
  panel: Panel,
  concept: ConceptKey,
  additionalParams?: UntypedRecord,
  storing: Storing = 'both',
  begun?: () => void,
): Promise<void> {
  if (!isKnown(concept)) throw new Error(`There is no concept ${String(concept)}`);
  const { panel_id } = panel;
  const onProgress = ({ data }: Progress) => {
    if (!begun || !data) return;
    panel.readSoFar[concept] = data.length;
    if (panel.rest[concept]) return;
    panel.setConcept(concept, copy(data), false, true);
    panel.rest[concept] = work;
    begun();
  };
  const work = whileReading(panel, concept, async () => {
    const options = { panel_id, additionalParams, key: keyFor(storing), onProgress };
    const value = await readOrBegin(panel, concept, PanelProgrammingService.get(concept, options));
    store(panel, concept, value, panel.rest[concept] ? 'merge' : storing);
    delete panel.rest[concept];
    if (concept === 'user_codes') awaitReturning(panel);
    const arriving = storing === 'both' ? untilOthersEnd(panel, concept) : undefined;
    void arriving?.then(() => fetchConcept(panel, concept, undefined, 'merge')).catch(log.debug);
  });
  return work;
}

/** Users of a backup that are still on their way to the panel are a rest of its list, too. */
function awaitReturning(panel: Panel): void {
  const rest = panel.panel_id === null ? undefined : untilReturned(panel.panel_id);
  if (!rest) return;
  panel.rest.user_codes = rest
    .then(() => fetchConcept(panel, 'user_codes', undefined, 'merge'))
    .catch(log.debug)
    .finally(() => delete panel.rest.user_codes);
}

const LONG = 500;
const NEIGHBOURS = 50;
/** Whether the list is so long that, for one item, only this item is read again. */
export const isLong = (panel: Panel, concept: ConceptKey): boolean => {
  const items = pristineOf(panel, concept);
  return Array.isArray(items) && items.length >= LONG;
};

/**
 * Reads a list or a record as the cloud has it now, and keeps nothing of it. If only some `items` of a long list are meant,
 * reads the pages on which they were.
 */
export async function lookUp(panel: Panel, concept: ConceptKey, items?: readonly Item[]): Promise<Item[]> {
  const { panel_id } = panel;
  function pages(): object[] {
    if (!items || !isLong(panel, concept)) return [{}];
    const places = new Map((pristineOf(panel, concept) as Item[]).map(({ number }, place) => [Number(number), place]));
    const pageOf = ({ number }: Item) => Math.floor(places.get(Number(number))! / NEIGHBOURS) + 1;
    return [...new Set(items.map(pageOf))].map((pageNumber) => ({ pageNumber, pageSize: NEIGHBOURS }));
  }
  const answers = await Promise.all(pages().map((page) => PanelProgrammingService.get(concept, { panel_id, ...page })));
  return answers.flatMap((answer) => inEditedForm(panel, concept, answer[concept] as ConceptValue) as Item[]);
}

/** Makes the panel itself tell its list, and keeps nothing of it. */
export async function askPanel(panel: Panel, concept: ConceptKey): Promise<Item[]> {
  const answer = await PanelProgrammingService.refresh(concept, { panel_id: panel.panel_id });
  return inEditedForm(panel, concept, (answer as UntypedRecord)[concept] as Item[]) as Item[];
}

/**
 * Reads one item of a long list again, and keeps the user's edits. Does nothing for an item that the cloud doesn't have
 * yet.
 */
async function fetchItem(panel: Panel, concept: ConceptKey, number: unknown): Promise<void> {
  const known = findItem(pristineOf(panel, concept) as Item[], 'number', number);
  if (!known) return;
  const item = findItem(await lookUp(panel, concept, [known]), 'number', number);
  // Items before it may have been added or deleted.
  if (item) panel.mergeItem(concept, item);
  else await fetchConcept(panel, concept, undefined, 'merge');
}

/** Whether this item can be read without the rest of its list. */
export const canBeReadAlone = (panel: Panel, concept: ConceptKey, number: unknown): boolean =>
  !isMissing(number) && isLong(panel, concept);

/** Resolves when the rest of a long list was read. What a screen reads ends with it: others then read the list themselves. */
export async function untilWhole(panel: Panel, concept: ConceptKey): Promise<void> {
  await panel.rest[concept]?.catch(() => fetchConcept(panel, concept, undefined, 'merge'));
}

/** Reads a concept again, or only one item of a long list. Keeps the user's edits. */
export async function readAgain(panel: Panel, concept: ConceptKey, number?: unknown): Promise<void> {
  await untilWhole(panel, concept);
  if (canBeReadAlone(panel, concept, number)) await fetchItem(panel, concept, number);
  else await fetchConcept(panel, concept, undefined, 'merge');
}

/** When each `Panel` last got a concept from the panel itself. */
const answers = new WeakMap<Panel, Map<ConceptKey, number>>();
/** In this time nobody programs something else at the keypad. */
const JUST_NOW = 5000;
/** Whether the panel itself has just told a concept. */
export const isFresh = (panel: Panel, concept: ConceptKey): boolean =>
  Date.now() - (answers.get(toRaw(panel))?.get(concept) ?? 0) < JUST_NOW;
function noteAnswer(panel: Panel, concept: ConceptKey): void {
  const own = toRaw(panel);
  answers.set(own, (answers.get(own) ?? new Map<ConceptKey, number>()).set(concept, Date.now()));
}

/** Makes the cloud ask the panel for a concept, and reads it. Shows no messages. */
export async function refreshConcept(
  panel: Panel,
  concept: ConceptKey,
  storing: Storing = 'both',
  bypass = false,
): Promise<void> {
  if (concept === 'capabilities') return; // panels never report these
  const { panel_id } = panel;
  const isStatus = concept === 'zone_statuses';
  const isFirst = valueOf(panel, concept) === undefined;
  await panel.rest[concept]?.catch(log.debug); // a failure was shown there
  await whileReading(panel, concept, async () => {
    const reading = PanelProgrammingService.refresh(concept, {
      panel_id,
      additionalParams: isStatus ? { include_24_hour_zones: true } : undefined,
      key: keyFor(storing),
      bypass,
      hasTurn: storing === 'merge',
    }) as Promise<UntypedRecord>;
    if (isStatus) panel.setStatus(concept, (await reading)[concept] as ZoneStatus[]);
    else store(panel, concept, await readOrBegin(panel, concept, reading), isFirst ? 'both' : storing);
    noteAnswer(panel, concept);
    delete panel.rest[concept];
  });
}

/** Before a panel's first connection, the cloud may know only its arming mode. This adds the other options. */
async function completeOptions(panel: Panel): Promise<void> {
  const options = recordOf(panel, 'system_options');
  if (!options || panelServices.hasBeenEstablished(panel.panel_id!)) return;
  const known = Object.entries(withoutMarks(options)).filter(([, value]) => !isMissing(value));
  if (known.length !== 1 || known[0][0] !== 'arm_mode') return;
  const missing: ConceptKey[] = ['system_options', 'remote_options'];
  await Promise.all(missing.map((concept) => refreshConcept(panel, concept, 'both', true)));
}

/** The concepts to work on: one, several, or by default all. */
export function namedConcepts(panel: Panel, wanted?: ConceptKey | readonly ConceptKey[] | null): ConceptKey[] {
  // A click event is no list of concepts.
  if (typeof wanted === 'object' && wanted !== null && !Array.isArray(wanted)) return [];
  const list = typeof wanted === 'string' ? [wanted] : wanted?.length ? wanted : (panel.concepts ?? []);
  return [...list];
}

/** Not `canViewUserCodes`, because that also checks the model of the current panel. */
const mayReadCodes = () =>
  (UserService.isAdmin() || UserService.isDealerAccessible()) && UserService.customRoleAllows('user_codes_view');

/** The concepts that the user may see. */
export const viewableConcepts = (concepts: readonly ConceptKey[]): ConceptKey[] =>
  concepts.filter((concept) => concept !== 'user_codes' || mayReadCodes());

/**
 * Reads the cloud's copy of all programming, also of what the screen doesn't need, and keeps the user's edits. To be
 * called before a first connection, which replaces the copy by the panel's own programming.
 */
export async function readWhole(panel: Panel): Promise<void> {
  const all = panel.PDS!.getConcepts();
  const reading = viewableConcepts(all).map((concept) => readAgain(panel, concept));
  await named('error retrieving programming from the server', Promise.all(reading));
  panel.concepts = all;
}

/** Reading a panel's programming: the cloud's copy, the panel itself, a backup. */
export const reading = {
  /**
   * Reads the cloud's copy of all concepts, or of those given. `begun` is called when everything but the rest of long
   * lists was read.
   */
  async fetchAllConcepts(this: Panel, begun?: () => void, concepts?: readonly ConceptKey[]): Promise<void> {
    const wanted = viewableConcepts(concepts ?? this.concepts ?? []);
    const missing = new Set(wanted);
    const note = (concept: ConceptKey) => {
      if (missing.delete(concept) && !missing.size && Object.keys(this.rest).length) begun?.();
    };
    const read = async (concept: ConceptKey) => {
      await fetchConcept(this, concept, undefined, 'both', begun && (() => note(concept)));
      note(concept);
    };
    await Promise.all(wanted.map(read));
    await completeOptions(this);
  },

  /** Reads the cloud's copy of one concept. */
  fetch(this: Panel, concept: ConceptKey, params?: UntypedRecord): Promise<void> {
    return fetchConcept(this, concept, params);
  },

  /**
   * Makes the cloud ask the panel for one concept, several or all, and reads them. This drops the user's edits, unless
   * they are merged. Without `toastResult` no message is shown, and the caller has to tell the result.
   */
  async refresh(
    this: Panel,
    wanted?: ConceptKey | readonly ConceptKey[],
    toastResult = true,
    storing: 'both' | 'open' = 'both',
  ): Promise<void> {
    const list = namedConcepts(this, wanted).filter(isKnown);
    if (!list.length) {
      log.debug('Nothing to refresh', wanted);
      throw new Error('Concepts parameter not valid');
    }
    const isAll = String(list) === String(this.concepts);
    const name = list.length === 1 ? `${PANEL_CONCEPTS[list[0]].data_name} ` : '';
    const banner = `retrieving ${name || (isAll ? 'all ' : '')}programming from the system`;
    await this.whileAtWork({ banner, isAll }, async () => {
      const refreshing = Promise.all(list.map((concept) => refreshConcept(this, concept, storing)));
      await (toastResult ? named('error retrieving programming from the system', refreshing) : refreshing);
      if (toastResult) alerts.push({ type: 'success', text: `${name}programming retrieved from the system` });
    });
  },

  /** Reads the cloud's copy. If that is empty or incomplete, asks the panel. */
  async get(this: Panel, concept: ConceptKey, params?: UntypedRecord): Promise<ConceptValue | undefined> {
    let isUnknown = false;
    try {
      await this.fetch(concept, params);
    } catch (failure) {
      if (!hasStatus(failure, 404)) throw failure;
      isUnknown = true;
    }
    const value = valueOf(this, concept);
    const isEmpty = Array.isArray(value) && !value.length;
    if (isUnknown || isEmpty || this.conceptHasNullProperty(concept, value)) await refreshConcept(this, concept);
    return valueOf(this, concept);
  },

  conceptHasNullProperty(this: Panel, concept: ConceptKey, value: unknown): boolean {
    if (Array.isArray(value)) return value.some((item) => this.conceptHasNullProperty(concept, item));
    if (typeof value !== 'object' || value === null) return false;
    const mayBeNull = PANEL_NULL_EXCLUSION_LIST[concept] ?? [];
    return Object.entries(value as Item).some(
      ([name, one]) => isMissing(one) && !mayBeNull.some((part) => name.includes(part)),
    );
  },

  /** Fills the concepts with the data of a backup, by default of the open one. */
  async loadProgBackup(this: Panel, data = panelServices.backupOf(this.panel_id!)): Promise<void> {
    this.device_informations_reloaded = true; // the devices of a backup must not change
    for (const concept of this.concepts ?? []) this.setConcept(concept, copy(data?.[concept]));
  },

  /** Makes the cloud end its connection to this panel. */
  disconnect(this: Panel): Promise<unknown> {
    const { panel_id } = this;
    return named('Error disconnecting from the system.', PanelProgrammingService.disconnect({ panel_id }));
  },
};
