import type { ConceptKey } from '@/common/config/panel-concepts';
import { beginPart, noteAllSent, noteItemDone } from '@/common/connections/progress-of-sending';
import { allEnded } from '@/common/lib/all-ended';
import { GYBusService } from '@/common/lib/bus-addresses';
import { firstFew } from '@/common/lib/first-few';
import { log } from '@/common/lib/log';
import { copy } from '@/common/lib/model';
import { named, withReason } from '@/common/ui/failures';
import { findItem, isSameContent } from '../compare';
import { pristineOf } from '../concepts';
import { combineFailures } from '../errors';
import { handlingOf, isReadOnly } from '../handling';
import { lostBetween, stayingIn } from '../identity/pairs';
import { sightOf } from '../identity/sight';
import { followMoves, joinNewcomers, makeRoom, type Newcomers } from './newcomers';
import type { Panel } from '../panel';
import { askPanel, fetchConcept, refreshConcept } from '../read';
import { type Effects, effectsOf, NO_EFFECTS } from './restore-effects';
import { restoreKeptCodes, restoreUsers, type UsersLeft } from './restore-users';
import { dropLostFavorites } from '../schedules/lost-favorites';
import { forEachOf, isLinked } from '../sending/sequence';
import type { ConceptValue, ConceptValues, Item } from '../types';
import { nameOf } from '../item-keys';
import { type Entity, remove, write, writeAll } from '../sending/write';

/** The old panel could not be read before, so nobody knows what was last changed at its keypad. */
export interface Unread {
  /** When the old panel was last backed up, if that is known. */
  readonly lastBackup?: string;
}

/** Where a panel's whole programming goes, and who has the codes of its users. */
export interface Destination {
  /** The programming is not that of this panel: it was prepared for it, or is that of another one whose place it has taken. */
  readonly isNewPanel: boolean;
  /** The panel keeps what it has besides, as nobody has decided about that. */
  readonly keepsRest?: boolean;
  /** It is sent once more, so others may have added people since. */
  readonly isAgain?: boolean;
  /** The cloud still has the users of the old panel, with their codes. */
  readonly hasKeptCodes: boolean;
  readonly unread?: Unread;
  /** Makes the cloud send the users that it has stored with a backup. */
  readonly sendStoredUsers?: () => Promise<void>;
  /**
   * Told what changes for people on a panel that gets an older programming of its own, before anything does. After a failure
   * also told what others have lost, as the next try would not notice.
   */
  readonly noteEffects?: (effects: Effects) => void;
}

/** What the panel lacks, or has too much, after its whole programming was sent. Items are given by their names. */
export interface Remainder {
  /** Can only be added at the panel. */
  readonly onlyAtPanel: readonly string[];
  /** Schedules whose favorites are missing. */
  readonly withoutFavorites: readonly string[];
  /** The old panel had these feature keys. They must be entered again. */
  readonly featureKeys: readonly string[];
  /** Doors for which the panel lacks a feature key. */
  readonly withoutKey: readonly string[];
  /** Profiles that were managed elsewhere, and aren't any more. */
  readonly unlinked: readonly string[];
  /** Was not sent, and could not be deleted. */
  readonly tooMuch: readonly string[];
  readonly newcomers: Newcomers;
  readonly unread?: Unread;
  readonly users: UsersLeft;
}

const valueOf = (from: object, concept: ConceptKey) => (from as Partial<Record<ConceptKey, ConceptValue>>)[concept];
const heldItems = (panel: Panel, concept: ConceptKey) => (pristineOf(panel, concept) ?? []) as Item[];
/** The system options that the panel itself has. They decide what it can have besides. */
const optionsOf = (panel: Panel) => pristineOf(panel, 'system_options') as Item | undefined;
const featureKeysOf = (panel: Panel) => (pristineOf(panel, 'feature_keys') ?? []) as string[];

/**
 * Some items of these lists come by themselves when this system option changes: areas with another arming mode, and zones
 * when the panel joins or leaves a keypad bus.
 */
const BRINGING: Partial<Record<ConceptKey, string>> = {
  area_informations: 'arm_mode',
  zone_informations: 'kpad_input',
};

/** A copy of all that is in `panel`, but for its users. */
function contentOf(panel: Panel): ConceptValues {
  const isMeant = (concept: ConceptKey) => {
    const value = valueOf(panel, concept);
    if (!value || concept === 'user_codes' || concept === 'capabilities') return false;
    return concept === 'feature_keys' || !isReadOnly(concept) || (value as Item[]).length > 0;
  };
  const concepts = panel.concepts!.filter(isMeant);
  return Object.fromEntries(concepts.map((concept) => [concept, copy(valueOf(panel, concept))]));
}

/**
 * Without the feature keys of the old panel, a new one has less room for doors. Removes those that don't fit, and
 * returns their names.
 */
function dropDoorsWithoutRoom(content: ConceptValues, panel: Panel): string[] {
  const { device_informations: devices, feature_keys } = content;
  if (!devices || !feature_keys) return [];
  const keys = featureKeysOf(panel);
  const room = GYBusService.getNumDevices(keys.includes('door_add_on_a'), keys.includes('door_add_on_b'));
  const onBus = devices.filter(({ number }) => GYBusService.GYBusNumbers.includes(Number(number)));
  const left = onBus.slice(room);
  content.device_informations = devices.filter((device) => !left.includes(device));
  return left.map((device) => nameOf('device_informations', device));
}

/** The names of profiles that the panel can't get with their link. */
function unlinkedProfiles({ profiles = [] }: ConceptValues, panel: Panel): string[] {
  const staying = stayingIn('profiles', profiles, heldItems(panel, 'profiles').filter(isLinked));
  const left = profiles.filter((profile) => isLinked(profile) && !staying.has(profile));
  return left.map((profile) => nameOf('profiles', profile));
}

/**
 * Whether it goes if the restored programming lacks it. What can't be added again from here stays, be it now or with the
 * `next` system options.
 */
export const isCleared = (panel: Panel, concept: ConceptKey, item: Item, next = optionsOf(panel)): boolean =>
  [optionsOf(panel), next].every((options) => {
    const { isDeletable, addedBy } = handlingOf(panel, concept, item, { options });
    return isDeletable && addedBy === 'us';
  });

/** Empties the lists of the panel, except for what must stay. */
async function clear(panel: Panel, lists: readonly ConceptKey[], next?: Item): Promise<void> {
  async function empty(concept: ConceptKey): Promise<void> {
    const going = heldItems(panel, concept).filter((item) => isCleared(panel, concept, item, next));
    // What stays although it was to be deleted is changed later.
    await forEachOf(concept, going, ({ number }) => remove(panel, concept, number!).catch(log.debug));
  }
  await Promise.all(lists.map(empty));
}

/** What is to be written, now that the panel has been cleared. */
function changesOf(panel: Panel, concept: ConceptKey, value: ConceptValue): Entity[] {
  if (!Array.isArray(value)) {
    const held = (pristineOf(panel, concept) ?? {}) as Item;
    const isNew = held.isNew === true;
    return isNew || !isSameContent(value, held) ? [{ concept, sent: value, isNew }] : [];
  }
  return (value as Item[]).flatMap((sent) => {
    const held = findItem(heldItems(panel, concept), 'number', sent.number);
    const { isEditable, addedBy } = handlingOf(panel, concept, held ?? sent, { options: optionsOf(panel) });
    const isSent = held ? isEditable && !isSameContent(sent, held) : addedBy === 'us';
    return isSent ? { concept, sent, isNew: !held } : [];
  });
}

/**
 * What the programming in `content` changes for people. `panel` has what is on the panel itself as its pristine copy, and
 * `users` are those of the panel. Without codes nobody's user is touched.
 */
export function effectsOn(panel: Panel, content: ConceptValues, users: Item[], hasCodes: boolean): Effects {
  const after = { ...content, user_codes: (hasCodes && content.user_codes) || users };
  const isDeleted = (concept: ConceptKey, item: Item) => isCleared(panel, concept, item, content.system_options);
  return effectsOf({ ...sightOf(panel), user_codes: users }, after, isDeleted);
}

const ownOf = (content: ConceptValues) =>
  (Object.keys(content) as ConceptKey[]).filter((concept) => !isReadOnly(concept));
const listsOf = (content: ConceptValues) =>
  (Object.keys(content) as ConceptKey[]).filter(
    (concept) => concept !== 'feature_keys' && Array.isArray(valueOf(content, concept)),
  );
const readFrom = (panel: Panel, which: readonly ConceptKey[]) =>
  allEnded(which.map((concept) => refreshConcept(panel, concept, 'pristine')));
/** What the cloud knows of a panel. What that has besides comes from others. */
const readKnown = (panel: Panel, which: readonly ConceptKey[]) =>
  allEnded(which.map((concept) => fetchConcept(panel, concept, undefined, 'pristine')));

interface Sent {
  readonly failures: unknown[];
  /** The names of what the panel did not accept. */
  readonly refused: readonly string[];
  readonly newcomers: Newcomers;
}
/**
 * Puts `content` in place of what is on the panel, but for its `users`, or beside it. Adds to it what others send meanwhile.
 */
async function replaceContent(
  panel: Panel,
  content: ConceptValues,
  keepsRest = false,
  users?: readonly Item[],
): Promise<Sent> {
  const own = ownOf(content);
  const lists = listsOf(content).filter((concept) => own.includes(concept));
  const refused: string[] = [];
  const send = (which: readonly ConceptKey[]) => {
    const changes = which.map((concept) => ({
      concept,
      entities: changesOf(panel, concept, valueOf(content, concept)!),
    }));
    return writeAll(changes, refused, (entity) => write(panel, entity).finally(() => noteItemDone(panel.panel_id!)));
  };
  const others: Newcomers[] = [];
  /** Reads `lists` again, and makes room where others have used their numbers. Returns whether that was necessary. */
  async function welcome(isBrought: (concept: ConceptKey) => boolean = () => false): Promise<boolean> {
    const before = sightOf(panel);
    await readFrom(panel, ['system_options', ...lists]);
    const found = await Promise.all(
      lists
        .filter((concept) => !isBrought(concept))
        .map((concept) =>
          makeRoom(panel, concept, (valueOf(before, concept) ?? []) as Item[], valueOf(content, concept) as Item[]),
        ),
    );
    others.push(...found);
    if (users) await followMoves(panel, users, joinNewcomers(found).moved);
    return found.some(({ moved, displaced }) => moved.length + displaced.length > 0);
  }

  if (!keepsRest) await clear(panel, lists, content.system_options);
  const toSend = own.flatMap((concept) => changesOf(panel, concept, valueOf(content, concept)!));
  beginPart(panel.panel_id!, 'programming', toSend.length);
  // The arming mode and the keypad bus decide which areas and zones there can be.
  const options = optionsOf(panel);
  const failures = await send(own.filter((concept) => concept === 'system_options'));
  const isChanged = (option?: string) =>
    option !== undefined && (options?.[option] ?? '') !== (optionsOf(panel)?.[option] ?? '');
  await welcome((concept) => isChanged(BRINGING[concept]));
  const rest = own.filter((concept) => concept !== 'system_options');
  const refusedBefore = refused.length;
  let unsent = await send(rest);
  if (unsent.length && (await welcome())) {
    refused.splice(refusedBefore);
    unsent = await send(rest);
  }
  return { failures: [...failures, ...unsent], refused, newcomers: joinNewcomers(others) };
}

/**
 * Sends the whole programming in `panel` to the panel, in place of all that is there: from a backup, or from a panel
 * that was replaced. Returns what the user has to know.
 */
export async function sendWhole(panel: Panel, destination: Destination): Promise<Remainder> {
  beginPart(panel.panel_id!, 'panel');
  const { isNewPanel, keepsRest } = destination;
  panel.device_informations_reloaded = true; // nothing must be read in between
  const content = contentOf(panel);
  // The cloud has these codes only until somebody has the users of the new panel read. So they come first.
  const bringing = destination.hasKeptCodes ? restoreKeptCodes(panel.panel_id!) : Promise.resolve();
  const askForThem = () => panel.user_codes && askPanel(panel, 'user_codes');
  const compared = panel.concepts!.filter((concept) => concept in content || concept === 'system_options');
  const [usersBefore] = await Promise.all([
    bringing.then(askForThem, () => undefined), // that failure is told with the others in the end
    isNewPanel && readKnown(panel, compared), // the cloud has read it at the end of its first connection
  ]);
  if (!isNewPanel) await readFrom(panel, compared);
  // Favorites can still be made on a panel for which their schedules were prepared.
  const withoutFavorites = keepsRest ? [] : dropLostFavorites(content, heldItems(panel, 'favorites'));
  const withoutKey = dropDoorsWithoutRoom(content, panel);
  const unlinked = unlinkedProfiles(content, panel);
  if (!isNewPanel) {
    const { user_codes } = panel;
    const hasCodes = destination.sendStoredUsers !== undefined;
    destination.noteEffects?.(effectsOn(panel, { ...content, user_codes }, usersBefore ?? [], hasCodes));
  }

  const { failures, refused, newcomers } = await replaceContent(
    panel,
    content,
    keepsRest,
    usersBefore ?? (pristineOf(panel, 'user_codes') as Item[] | undefined),
  );
  if (!failures.length) beginPart(panel.panel_id!, 'users');
  const users = await bringing
    .then(() => restoreUsers(panel, destination, usersBefore))
    .catch((failure: unknown) => void failures.push(failure));
  if (!users || failures.length) {
    destination.noteEffects?.({ ...NO_EFFECTS, dropped: newcomers.displaced });
    const text = withReason('error sending programming to system', firstFew(refused));
    return named(text, Promise.reject(combineFailures(failures)));
  }

  noteAllSent(panel.panel_id!);
  const ours = (concept: ConceptKey, items: readonly Item[]) =>
    items.filter((item) => !handlingOf(panel, concept, item, { options: optionsOf(panel) }).isOfHost);
  const sent = (concept: ConceptKey) => ours(concept, valueOf(content, concept) as Item[]);
  const held = (concept: ConceptKey) => ours(concept, heldItems(panel, concept));
  /** Who keeps it need not hear of what belongs to each panel. */
  const besides = (concept: ConceptKey) =>
    held(concept).filter((item) => !keepsRest || isCleared(panel, concept, item));
  const lost = (concept: ConceptKey, from: readonly Item[], to: readonly Item[]) =>
    lostBetween(concept, from, to).map(({ item }) => nameOf(concept, item));
  const lists = listsOf(content);
  return {
    onlyAtPanel: lists.flatMap((concept) => lost(concept, sent(concept), held(concept))),
    tooMuch: lists
      .filter((concept) => !isReadOnly(concept))
      .flatMap((concept) => lost(concept, besides(concept), sent(concept))),
    newcomers: joinNewcomers([newcomers, users.newcomers]),
    featureKeys: (content.feature_keys ?? []).filter((key) => !featureKeysOf(panel).includes(key)),
    withoutFavorites,
    withoutKey,
    unlinked,
    unread: destination.unread,
    users,
  };
}
