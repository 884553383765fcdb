import { isUnanswered } from '@/common/api/http';
import { type ConceptKey, PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { showFailureAfterLeaving, untilArrived } from '@/common/forms/failed-saves';
import type { Form } from '@/common/forms/form';
import { showRefusals } from '@/common/forms/refusals';
import { copy } from '@/common/lib/model';
import { log } from '@/common/lib/log';
import { lastRun } from '@/common/lib/last-run';
import { singleFlight } from '@/common/lib/single-flight';
import { findItem, isSameContent } from '@/common/programming/compare';
import { itemsOf, merging } from '@/common/programming/concepts';
import { handlingOf, NOT_ADDED_AGAIN } from '@/common/programming/handling';
import { lossesOf } from '@/common/programming/identity/holders';
import { noteReturn } from '@/common/programming/identity/sight';
import { isOffline, isOnline } from '@/common/programming/panel-services';
import type { Panel } from '@/common/programming/panel';
import { isLong, readAgain, viewableConcepts } from '@/common/programming/read';
import type { CopyJob } from '@/common/programming/multi-panel/copy-jobs';
import { mustNotBePending } from '@/common/programming/multi-panel/pending-jobs';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { type ItemEdits, applyEdits, editsOfItem, withoutSecrets } from '@/common/programming/item-edits';
import type { Item } from '@/common/programming/types';
import { UserService } from '@/common/session/user-service';
import { outsideHoursReason } from '@/common/session/working-hours';
import { ClientEventsService } from '@/common/connections/client-events';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { useSystemScreen } from '@/common/systems/editor/screen';
import { askToDrop, unfinished } from '@/common/systems/unsent-panels';
import { showFailureOf } from '@/common/systems/use-system';
import { named, refusal, showFailure, withReason } from '@/common/ui/failures';
import { guardUnsaved, mayLeave, notePlace, takeDrafts } from '@/common/ui/leaving';
import { dropErrors, Popups } from '@/common/ui/popups';
import { whenBack } from '@/common/ui/when-back';
import { useEventListener } from '@vueuse/core';
import { computed, reactive, ref, shallowReactive, shallowRef, toRaw, watch } from 'vue';
import { scanSerial } from '../shell/scan-serial';

interface Kind {
  readonly concept: ConceptKey;
  /** Other lists that share their numbers with this one, and so are refreshed with it. */
  readonly alsoRefreshed?: readonly ConceptKey[];
  /** New items are wireless, as long as there are free numbers for wireless ones. */
  readonly beginsWireless?: boolean;
  /** After an item was sent or deleted, the list is read from the panel again, as the panel changes it. */
  readonly refreshesAfter?: boolean;
  /** For lists that need more than the right to edit programming. */
  readonly mayEdit?: (item: Item) => boolean;
  /** The reason why this item can't be deleted, or undefined if it can. */
  readonly whyNotDeletable?: (item: Item) => string | undefined;
  /** Completes the item before it is sent. */
  readonly finish?: (item: Item) => void;
  /** A job that copies such an item from other systems. */
  readonly copiedBy?: CopyJob;
  /** Called before the item is sent. Throws "USER_CANCELLED" if the user thinks better of it. */
  readonly ask?: (item: Item) => Promise<unknown>;
  /** Called before the item is sent. Returns what is to be done once the panel has accepted it. */
  readonly whenSent?: (item: Item) => (() => unknown) | undefined;
  readonly opened?: (item: Item) => void;
}

const STILL_SENDING = 'The saved programming is still being sent to the panel. Try again when that has ended.';
const UNFINISHED = 'Not all that was prepared for this panel has reached it. Send or discard the rest first.';
const WAITING = () => {}; // closing the message ends the waiting, not the work

const nameOf = ({ number = '', name = '' }: Item) => `${number} ${String(name).trim()}`.trim();

/** A list of a panel's programming. One item at a time can be edited, and is sent alone. */
export function useItems(panel: Panel, kind: Kind) {
  const { concept, alsoRefreshed = [], beginsWireless } = kind;
  const { panel_id } = panel;
  const name = PANEL_CONCEPTS[concept].single_name!;
  const small = name.toLowerCase();
  const current = shallowRef<Item>();
  const isOpen = ref(false);
  const title = ref('');
  /** What has just been done, for screen readers. */
  const announcement = ref('');
  /** Counts the openings. Each one gets a new dialog, even if the previous one is still sliding away. */
  const opened = ref(0);
  const startOpening = lastRun();
  const isLeft = lastRun()();
  /** The open item as it was when its form was ready. What differs was typed since. */
  let begun: Item = {};
  /** The items that are being sent, and what was typed into them. */
  const underway = shallowReactive(new Map<Item, ItemEdits>());
  /** What was typed into items that could not be sent, and whose editor was closed by then. */
  const refused: ItemEdits[] = [];
  let toRestore: Item | undefined;
  /**
   * The user was away while an item was open, or nobody knows whether the panel has got it: the list is read again when
   * it closes.
   */
  let isBehind = false;

  /**
   * Shows a message while work runs, but not before the panel's first connection: that may ask a question, which the
   * message would cover.
   */
  const shown = <T>(work: Promise<T>, message: string) => (isConnected() ? Popups.busy(work, message, WAITING) : work);

  /**
   * Whether the open item can be edited. This stays true when the hours of the user's role end, so that typed text
   * stays.
   */
  const isEdited = ref(false);
  const titleOf = (item: Item) =>
    item.isNew ? `New ${name}` : `${isEdited.value ? 'Editing' : 'Viewing'} ${(item.name ?? '') as string}`;

  const isConnected = () => isOnline(panel_id) && ClientEventsService.initialConnection.hasBeenEstablished(panel_id);
  /** All that was prepared for the panel, or that its predecessor had, is being sent. */
  const isSendingAll = () => isConnected() && PanelProgrammingService.isSendingAll(panel_id);
  /** A part of that did not reach the panel. What is added before would be overwritten by it. */
  const isUnfinished = () => unfinished.sends[panel_id!] !== undefined;
  const whyLocked = () => (isSendingAll() ? STILL_SENDING : isUnfinished() ? UNFINISHED : undefined);
  const mayEdit = (item: Item): boolean =>
    UserService.canEditProgramming() && kind.mayEdit?.(item) !== false && !whyLocked();

  function open(item: Item, typed?: Item): void {
    startOpening(); // an item that is still being created must not replace this one
    item.isOpen = true;
    kind.opened?.(item);
    isEdited.value = Boolean(typed) || mayEdit(item);
    title.value = titleOf(item); // keeps the old name while a new one is typed
    begun = copy(item);
    toRestore = typed;
    current.value = item;
    opened.value++;
    isOpen.value = true;
  }
  /** Called when the form of the open item is ready, and has filled in the fields that depend on others. */
  function ready(): void {
    const item = current.value!;
    begun = toRestore ? {} : copy(item);
    if (toRestore) merging(() => Object.assign(item, toRestore));
  }

  /** Whether the open item is being sent. */
  const isSending = computed(
    () => isOpen.value && [...underway.keys()].some(({ number }) => number === current.value?.number),
  );
  const isSent = (item: Item) => [...underway.keys()].some((sent) => isSameContent(sent, item));
  function isTyped(): boolean {
    const item = current.value;
    if (!isOpen.value || !item || !isEdited.value) return false;
    return panel.isDirty(concept, 'number', item.number) && !isSameContent(item, begun) && !isSent(item);
  }
  const isUnsaved = () => isTyped() || isSending.value;
  /** Discards unsent changes. Items that are being sent keep their new values. */
  function close(): void {
    dropErrors();
    isOpen.value = false;
    panel.cancelEdit(concept);
    if (isOnline(panel_id)) for (const typed of underway.values()) applyEdits(panel, typed);
  }
  async function leave(): Promise<void> {
    if (await mayLeave(isUnsaved)) close();
  }
  guardUnsaved({
    isUnsaved,
    keep: {
      name: () => concept,
      // Includes items that are being sent, as that may fail.
      take: () =>
        [...refused, ...underway.values(), ...(isTyped() ? [editsOfItem(panel, concept, current.value!)] : [])].map(
          (typed) => withoutSecrets(panel, typed),
        ),
    },
    discard: close,
    isSaving: () => isSending.value && !isTyped(),
  });
  // Sending goes on when the user opens another screen, but not after a reload.
  useEventListener('beforeunload', (event) => {
    if (underway.size) event.preventDefault();
  });

  function closed(): void {
    if (isOpen.value) return;
    current.value = undefined;
    reopen();
    if (isBehind && !isOpen.value) catchUp().catch(log.debug);
  }
  /** Opens an item that could not be sent, unless another one is open. */
  function reopen(): void {
    if (current.value || !refused.length) return;
    const { number, fields, was } = refused.shift()!;
    const items = itemsOf(panel, concept)!;
    const known = findItem(fields.isNew ? items.filter(({ isNew }) => isNew) : items, 'number', number);
    if (!known) items.push({ ...fields, number, isNew: true });
    else noteReturn(panel, concept, known, was, fields.name);
    open(known ?? items.at(-1)!, fields);
  }

  /** The panel may have been replaced meanwhile, and need a first connection again. */
  function askConnection(): void {
    if (isOnline(panel_id)) ClientEventsService.initialConnection.getEvents(panel_id!).catch(log.debug);
  }
  async function refresh(): Promise<void> {
    const reading = panel.refresh([concept, ...alsoRefreshed], false, 'open');
    const isCovered = !isOpen.value; // an open editor must not be covered
    const ended = isCovered ? shown(reading, `Refreshing ${name} List...`) : reading;
    try {
      await named(`Error refreshing ${small}s.`, ended);
    } catch (failure) {
      askConnection();
      throw failure;
    }
  }

  async function add(): Promise<void> {
    const isLate = startOpening();
    const creating = panel.newItem(concept, beginsWireless, false);
    try {
      const item = await Popups.busy(creating, `Creating ${name}...`, startOpening);
      if (isLate()) await panel.deleteItem(concept, item, false);
      else open(item);
    } catch (failure) {
      if (!isLate()) showFailure(failure, `Error creating ${small}.`);
    }
  }

  /** A copy that is still on its way from another system would replace the change. */
  const mustNotBeCopied = async ({ number }: Item): Promise<void> => {
    if (kind.copiedBy) await mustNotBePending(panel_id!, kind.copiedBy, number);
  };

  /** Sends the item. For an offline panel it is only saved in the cloud, and the editor closes at once. */
  async function send({ number }: Item): Promise<void> {
    if (isOnline(panel_id)) return shown(panel.sendProgramming(concept, false, false, number), `Saving ${name}...`);
    const saving = panel.saveProgramming();
    if (isOffline(panel_id)) close();
    return saving;
  }

  /** Sends the open item. Meanwhile the user may close the editor, continue typing or open another item. */
  async function save(form: Form): Promise<void> {
    const item = current.value;
    if (!item || !isOpen.value) return; // a tap while the editor is already closing
    const lock = whyLocked();
    if (lock) throw refusal(lock);
    kind.finish?.(item);
    const sent = copy(item);
    const typed = editsOfItem(panel, concept, sent);
    const whenSent = kind.whenSent?.(item);
    const isStillOpen = () => isOpen.value && toRaw(current.value) === toRaw(item);
    const system = ControlSystemsService.systemOf(panel_id!)?.name;
    underway.set(sent, typed);
    const comeBack = notePlace();
    announcement.value = '';
    try {
      await mustNotBeCopied(item);
      await kind.ask?.(item);
      await send(item);
    } catch (failure) {
      isBehind ||= isUnanswered(failure);
      askConnection();
      await untilArrived();
      if (isLeft())
        return showFailureAfterLeaving(failure, `${name} ${nameOf(sent)} of ${system} could not be saved`, comeBack);
      if (isStillOpen() && showRefusals(form, failure)) return void form.check();
      showFailure(failure, `Error saving ${small}${isStillOpen() ? '' : ` ${nameOf(sent)}`}.`);
      if (isStillOpen()) return;
      refused.push(typed);
      return reopen();
    } finally {
      underway.delete(sent);
    }
    whenSent?.();
    announcement.value = `${name} ${nameOf(sent)} ${isOffline(panel_id) ? 'saved' : 'sent'}`;
    if (isStillOpen() && !panel.isDirty(concept, 'number', item.number)) close();
    if (kind.refreshesAfter && isOnline(panel_id)) await refresh();
  }

  async function remove(item: Item): Promise<void> {
    const reason = whyLocked() ?? kind.whyNotDeletable?.(item);
    if (reason) return Popups.tell(String(item.name), reason);
    const isLost = handlingOf(panel, concept, item, { hasCodes: true }).addedBy === 'nobody';
    const isLate = startOpening();
    const losses = await Popups.busy(lossesOf(panel, concept, item), `Checking ${name}...`, startOpening);
    if (isLate()) return;
    const words = [`${name} ${nameOf(item)} will be deleted from the panel.`, isLost && NOT_ADDED_AGAIN, losses];
    if (!(await Popups.confirm(`Delete ${name}`, words.filter(Boolean).join(' '), 'Delete', { danger: true }))) return;
    announcement.value = '';
    const deleting = mustNotBeCopied(item).then(() => panel.deleteItem(concept, item, false));
    const removing = shown(deleting, `Removing ${name}...`);
    try {
      await named(withReason(`Error removing ${small}`, item.name as string), removing);
    } catch (failure) {
      if (!isLeft()) throw failure;
      return showFailureOf(panel_id!, failure);
    }
    announcement.value = `${name} ${nameOf(item)} deleted`;
    if (kind.refreshesAfter && isOnline(panel_id)) await refresh();
  }

  let isScanning = false;
  async function scan(field: string): Promise<void> {
    if (isScanning) throw refusal('An error occurred while scanning the barcode.');
    isScanning = true;
    const serial = await scanSerial();
    isScanning = false;
    if (serial && current.value) current.value[field] = serial;
  }

  /** For reads, whose failures mean nothing on other screens. */
  const showHere: typeof showFailure = (...failure) => {
    if (!isLeft()) showFailure(...failure);
  };
  const isConnecting = ref(false);
  /** Connects to the panel for the first time, then reads its system and programming. */
  async function triggerInitialConnect(): Promise<void> {
    isConnecting.value = true;
    await PanelProgrammingService.refresh('system_options', { panel_id, additionalParams: { tracked: true } }).catch(
      (failure) => showHere(failure, 'The first connection failed.'),
    );
    await readConnected().finally(() => (isConnecting.value = false));
  }
  /** Keeps what is being typed. */
  const readWhole = () => Promise.all(viewableConcepts(panel.concepts ?? []).map((one) => readAgain(panel, one)));
  /** Before its first connection the cloud knew nothing about the panel, so system and programming are read again. */
  const readConnected = singleFlight(
    () => 'connected',
    async () => {
      const { customer_id } = ControlSystemsService.systemOf(panel_id!)!;
      await ControlSystemsService.getControlSystem(panel_id!, customer_id!).catch((failure) =>
        showHere(failure, 'Error refreshing system status.'),
      );
      if (!isConnected() || isLeft() || isSendingAll()) return;
      const reading = itemsOf(panel, concept) ? readWhole() : panel.fetchAllConcepts();
      await reading.catch((failure) => showHere(failure, 'error retrieving programming from the server'));
    },
  );

  // Who has lost the right can't send the text, so it goes on waiting. Outside the hours of a role it only has to wait.
  if (mayEdit({}) || outsideHoursReason()) refused.push(...takeDrafts<ItemEdits>(concept));
  reopen();

  /** While all is being sent, the panel has less than the list shows. So the list is read again afterwards. */
  watch(isSendingAll, (now) => !now && isConnected() && readWhole().catch(log.debug));
  /** Waits for a first connection that began on another screen or with a template, then reads the programming. */
  async function takeUpConnection(): Promise<void> {
    if (!isOnline(panel_id) || isConnected()) return;
    const page = useSystemScreen();
    await InitialConnectionService.checkForRunningJob(panel_id!);
    if (!isConnected()) await page.checkAutoProgStatus();
    await readConnected();
  }
  takeUpConnection().catch(log.debug); // a failed connection has already shown its message
  // Who has stopped waiting for the connection stays on this screen while it ends.
  watch(isConnected, (now) => now && readConnected().catch(log.debug));
  /** While the user was away, the panel may have been connected or programmed, also by the user on the site. */
  async function catchUp(): Promise<void> {
    isBehind = false;
    const mustConnect = isOnline(panel_id) && !isConnected();
    if (mustConnect && !InitialConnectionService.isAtWork(panel_id!)) await readConnected();
    else if (!mustConnect && !panel.isBusy(concept) && !isLong(panel, concept)) await readAgain(panel, concept);
  }
  whenBack(async () => {
    if (isOpen.value) isBehind = true;
    else await catchUp();
  });

  return reactive({
    panel,
    concept,
    name,
    items: computed(() => itemsOf(panel, concept) ?? []),
    /** False while the rest of a long list is being read. */
    isWhole: computed(() => !panel.rest[concept]),
    readSoFar: computed(() => panel.readSoFar[concept]),
    /** How many more items can be added. Undefined until that is known. */
    available: computed(() => panel.itemsAvailable(concept)),
    current,
    isOpen,
    opened,
    isSending,
    title,
    announcement,
    mayAdd: computed(
      () =>
        UserService.canAddProgramming() &&
        kind.mayEdit?.({}) !== false &&
        (panel.itemsAvailable(concept) ?? 0) > 0 &&
        !whyLocked() &&
        (isConnected() || isOffline(panel_id)),
    ),
    isConnected: computed(isConnected),
    isSendingAll: computed(isSendingAll),
    isUnfinished: computed(() => !isSendingAll() && isUnfinished()),
    sendRest: () => unfinished.sends[panel_id!]?.(),
    dropRest: () => askToDrop(panel_id!, ControlSystemsService.systemOf(panel_id!)?.name ?? 'this panel'),
    mayDelete: computed(() => UserService.canDeleteProgramming() && kind.mayEdit?.({}) !== false),
    mayEdit: isEdited,
    /**
     * Whether the panel is online, but needs its first connection before it can be programmed. Until its programming was
     * read, nothing can be added.
     */
    mustConnect: computed(() => isOnline(panel_id) && (isConnecting.value || !isConnected())),
    sends: computed(() => !isOffline(panel_id)),
    open,
    close,
    leave,
    ready,
    closed,
    nameOf,
    refresh,
    add,
    save,
    remove,
    scan,
    triggerInitialConnect,
  });
}
export type Items = ReturnType<typeof useItems>;
