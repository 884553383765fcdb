import type { ConceptKey } from '@/common/config/panel-concepts';
import { copy } from '@/common/lib/model';
import { alerts } from '@/common/ui/alerts';
import { toRaw } from 'vue';
import { changesOf, type Sending } from './changes';
import { findItem, isStars } from '../compare';
import { pristineOf } from '../concepts';
import { handlingOf } from '../handling';
import { isSame, nameLength } from '../identity/whereabouts';
import { missingIn, nameOf } from '../item-keys';
import type { Panel } from '../panel';
import { PanelProgrammingService } from '../panel-programming-service';
import { panelServices } from '../panel-services';
import { refreshConcept } from '../read';
import { warningWith } from '../restoring/remainder';
import { hasKeptUsers, restoreKeptCodes } from '../restoring/restore-users';
import type { ConceptValue, Item } from '../types';

// A panel that has to be connected and read before anything is sent to it: it is new, or has replaced another one.

/** Whether the panel is to get all that was prepared for it, or what its predecessor had. */
export const isFirstSend = (panel: Panel, isSaving: boolean): boolean =>
  lackCodes.has(toRaw(panel)) || (!isSaving && !panelServices.hasBeenEstablished(panel.panel_id!));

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
  if (panelServices.isSendingAll(panel_id!) && (await hasKeptUsers(panel_id!, known))) lackCodes.add(toRaw(panel));
}

/** Reads the programming from the panel. Returns what can be sent to it. */
export async function askPanel(panel: Panel, sending: Sending): Promise<Sending> {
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
    if (!holder || !isStars(user.code)) return undefined;
    const known = [user, findItem(before, 'number', user.number) ?? user];
    return known.some((one) => isSame(one, holder, nameLength(panel, 'user_codes'))) ? undefined : holder;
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
