import type { ConceptKey } from '@/common/config/panel-concepts';
import { GYBusService } from '@/common/lib/bus-addresses';
import { firstFew } from '@/common/lib/first-few';
import { log } from '@/common/lib/log';
import { copy } from '@/common/lib/model';
import { named, withReason } from '@/common/ui/failures';
import { findItem, isSameContent } from './compare';
import { pristineOf } from './concepts';
import { combineFailures } from './errors';
import { handlingOf, isReadOnly } from './handling';
import type { Panel } from './panel';
import { refreshConcept } from './read';
import { restoreUsers, type UsersLeft } from './restore-users';
import { dropLostFavorites } from './schedules/lost-favorites';
import { forEachOf, isLinked } from './sequence';
import type { ConceptValue, ConceptValues, Item } from './types';
import { missingIn, nameOf } from './item-keys';
import { type Entity, remove, write, writeAll } from './write';

/** The old panel could not be read before, so nobody knows what was last changed at its keypad. */
export interface Unread {
  /** When the old panel was last backed up, if that is known. */
  readonly lastBackup?: string;
}

/** Where a panel's whole programming goes, and who has the codes of its users. */
export interface Destination {
  /** The programming is that of another panel, whose place this one has taken. */
  readonly isNewPanel: boolean;
  /** The cloud still has the users of the old panel, with their codes. */
  readonly hasKeptCodes: boolean;
  readonly unread?: Unread;
  /** Makes the cloud send the users that it has stored with a backup. */
  readonly sendStoredUsers?: () => Promise<void>;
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
  readonly unread?: Unread;
  readonly users: UsersLeft;
}

const valueOf = (from: object, concept: ConceptKey) => (from as Partial<Record<ConceptKey, ConceptValue>>)[concept];
const heldItems = (panel: Panel, concept: ConceptKey) => (pristineOf(panel, concept) ?? []) as Item[];
/** The system options that the panel itself has. They decide what it can have besides. */
const optionsOf = (panel: Panel) => pristineOf(panel, 'system_options') as Item | undefined;
const featureKeysOf = (panel: Panel) => (pristineOf(panel, 'feature_keys') ?? []) as string[];

/** Some of these come by themselves when the system options change. */
const BROUGHT: readonly ConceptKey[] = ['area_informations', 'zone_informations'];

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
  const isHeld = ({ number }: Item) =>
    heldItems(panel, 'profiles').some((one) => one.number === number && isLinked(one));
  const left = profiles.filter((profile) => isLinked(profile) && !isHeld(profile));
  return left.map((profile) => nameOf('profiles', profile));
}

/**
 * Empties the lists of the panel, except for what can't be added again from here, be it now or with its `next` system
 * options.
 */
async function clear(panel: Panel, lists: readonly ConceptKey[], next = optionsOf(panel)): Promise<void> {
  async function empty(concept: ConceptKey): Promise<void> {
    const going = heldItems(panel, concept).filter((item) =>
      [optionsOf(panel), next].every((options) => {
        const { isDeletable, addedBy } = handlingOf(panel, concept, item, { options });
        return isDeletable && addedBy === 'us';
      }),
    );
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
 * Sends the whole programming in `panel` to the panel, in place of all that is there: from a backup, or from a panel
 * that was replaced. Returns what the user has to know.
 */
export async function sendWhole(panel: Panel, destination: Destination): Promise<Remainder> {
  panel.device_informations_reloaded = true; // nothing must be read in between
  const content = contentOf(panel);
  const concepts = Object.keys(content) as ConceptKey[];
  const own = concepts.filter((concept) => !isReadOnly(concept));
  const lists = concepts.filter((concept) => concept !== 'feature_keys' && Array.isArray(valueOf(content, concept)));
  const ownLists = lists.filter((concept) => own.includes(concept));
  const read = (which: readonly ConceptKey[]) =>
    Promise.all(which.map((concept) => refreshConcept(panel, concept, 'pristine')));
  const refused: string[] = [];
  const send = (which: readonly ConceptKey[]) => {
    const changes = which.map((concept) => ({
      concept,
      entities: changesOf(panel, concept, valueOf(content, concept)!),
    }));
    return writeAll(changes, refused, (entity) => write(panel, entity));
  };

  await read(panel.concepts!.filter((concept) => concepts.includes(concept) || concept === 'system_options'));
  const withoutFavorites = dropLostFavorites(content, heldItems(panel, 'favorites'));
  const withoutKey = dropDoorsWithoutRoom(content, panel);
  const unlinked = unlinkedProfiles(content, panel);
  const changing = ownLists.filter((concept) => heldItems(panel, concept).length || BROUGHT.includes(concept));
  await clear(panel, ownLists, content.system_options);
  // The arming mode and the keypad bus decide which areas and zones there can be.
  const failures = await send(own.filter((concept) => concept === 'system_options'));
  await read(['system_options', ...changing]);
  failures.push(...(await send(own.filter((concept) => concept !== 'system_options'))));
  const users = await restoreUsers(panel, destination).catch((failure: unknown) => void failures.push(failure));
  if (!users || failures.length) {
    const text = withReason('error sending programming to system', firstFew(refused));
    return named(text, Promise.reject(combineFailures(failures)));
  }

  const ours = (concept: ConceptKey, items: readonly Item[]) =>
    items.filter((item) => !handlingOf(panel, concept, item, { options: optionsOf(panel) }).isOfHost);
  const sent = (concept: ConceptKey) => ours(concept, valueOf(content, concept) as Item[]);
  const held = (concept: ConceptKey) => ours(concept, heldItems(panel, concept));
  return {
    onlyAtPanel: lists.flatMap((concept) => missingIn(held(concept), sent(concept), concept)),
    tooMuch: ownLists.flatMap((concept) => missingIn(sent(concept), held(concept), concept)),
    featureKeys: (content.feature_keys ?? []).filter((key) => !featureKeysOf(panel).includes(key)),
    withoutFavorites,
    withoutKey,
    unlinked,
    unread: destination.unread,
    users,
  };
}
