import { type ConceptKey, PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { tellBehind } from '@/common/forms/editor';
import type { Form } from '@/common/forms/form';
import { showRefusals } from '@/common/forms/refusals';
import { copy } from '@/common/lib/model';
import { log } from '@/common/lib/log';
import { lastRun } from '@/common/lib/last-run';
import { findItem, isSameContent } from '@/common/programming/compare';
import { itemsOf, merging } from '@/common/programming/concepts';
import { isOffline, isOnline } from '@/common/programming/panel-services';
import type { Panel } from '@/common/programming/panel';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { type Typed, typeAgain, typedInto, withoutSecrets } from '@/common/programming/typed';
import type { Item } from '@/common/programming/types';
import { UserService } from '@/common/session/user-service';
import { ClientEventsService } from '@/common/connections/client-events';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { useSystemScreen } from '@/common/systems/editor/screen';
import { named, refusal, tell, withReason } from '@/common/ui/failures';
import { guardUnsaved, mayLeave, notePlace, typedBefore } from '@/common/ui/leaving';
import { dropErrors, Popups } from '@/common/ui/popups';
import { useEventListener } from '@vueuse/core';
import { computed, reactive, ref, shallowReactive, shallowRef, toRaw } from 'vue';
import { scanSerial } from '../shell/scan-serial';

interface Kind {
  readonly concept: ConceptKey;
  /** What is asked of the panel along with the list, as it shares its numbers. */
  readonly alsoRefreshed?: readonly ConceptKey[];
  /** New items are wireless ones, as long as there are numbers for them. */
  readonly beginsWireless?: boolean;
  /** What the panel made of a sent or deleted item is asked of the panel itself. */
  readonly refreshesAfter?: boolean;
  /** Where changing an item takes more than the right to program. */
  readonly mayEdit?: (item: Item) => boolean;
  /** Why this one can't be deleted. */
  readonly keeps?: (item: Item) => string | undefined;
  /** Before it is sent. */
  readonly finish?: (item: Item) => void;
  /** Asked before it is sent: what is to be done once the panel has it. */
  readonly whenSent?: (item: Item) => (() => unknown) | undefined;
  readonly opened?: (item: Item) => void;
}

const WAITING = () => {}; // closing the message ends the waiting, not the work

const nameOf = ({ number = '', name = '' }: Item) => `${number} ${String(name).trim()}`.trim();

/** A list of a panel's programming, of which one item at a time is open: edited in place, sent alone, or taken back. */
export function useItems(panel: Panel, kind: Kind) {
  const { concept, alsoRefreshed = [], beginsWireless } = kind;
  const { panel_id } = panel;
  const name = PANEL_CONCEPTS[concept].single_name!;
  const small = name.toLowerCase();
  const current = shallowRef<Item>();
  const isOpen = ref(false);
  const title = ref('');
  /** What has just happened, for those who don't see the list change. */
  const told = ref('');
  /** Each opening has a dialog of its own, also where the one before is still sliding away. */
  const opened = ref(0);
  const startOpening = lastRun();
  const isLeft = lastRun()();
  /** The open item as it was when its form stood: what differs since was typed. */
  let begun: Item = {};
  /** What is being sent, and what was typed into it. */
  const underway = shallowReactive(new Map<Item, Typed>());
  /** What was typed into items that the panel did not take, and whose editor was closed by then. */
  const refused: Typed[] = [];
  let toRestore: Item | undefined;

  /** A panel that is not connected may ask something first: no message lies over the question. */
  const shown = <T>(work: Promise<T>, message: string) => (isConnected() ? Popups.busy(work, message, WAITING) : work);

  /** The open item can be changed. What was typed into it stays when the hours of the user's role end. */
  const isEdited = ref(false);
  const titleOf = (item: Item) =>
    item.isNew ? `New ${name}` : `${isEdited.value ? 'Editing' : 'Viewing'} ${(item.name ?? '') as string}`;

  function open(item: Item, typed?: Item): void {
    startOpening(); // a new item that comes late doesn't take its place
    item.isOpen = true;
    kind.opened?.(item);
    isEdited.value = Boolean(typed) || (UserService.canEditProgramming() && kind.mayEdit?.(item) !== false);
    title.value = titleOf(item); // as it was called before
    begun = copy(item);
    toRestore = typed;
    current.value = item;
    opened.value++;
    isOpen.value = true;
  }
  /** The form of the open item stands, and has filled in what follows from the rest. */
  function ready(): void {
    const item = current.value!;
    begun = toRestore ? {} : copy(item);
    if (toRestore) merging(() => Object.assign(item, toRestore));
  }

  /** The open item is on its way to the panel. */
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
  /** What was not sent is taken back. What is on its way to the panel stays as it will be there. */
  function close(): void {
    dropErrors();
    isOpen.value = false;
    panel.cancelEdit(concept);
    if (isOnline(panel_id)) for (const typed of underway.values()) typeAgain(panel, typed);
  }
  async function leave(): Promise<void> {
    if (await mayLeave(isUnsaved)) close();
  }
  guardUnsaved({
    isUnsaved,
    keep: {
      name: () => concept,
      // With what is being sent: it may not arrive.
      take: () =>
        [...refused, ...underway.values(), ...(isTyped() ? [typedInto(panel, concept, current.value!)] : [])].map(
          (typed) => withoutSecrets(panel, typed),
        ),
    },
    discard: close,
    isSaving: () => isSending.value && !isTyped(),
  });
  // Another screen doesn't end a send, a reload does.
  useEventListener('beforeunload', (event) => {
    if (underway.size) event.preventDefault();
  });

  function closed(): void {
    if (isOpen.value) return;
    current.value = undefined;
    reopen();
  }
  /** Opens what was refused, when no other item is open. */
  function reopen(): void {
    if (current.value || !refused.length) return;
    const { number, fields } = refused.shift()!;
    const items = itemsOf(panel, concept)!;
    const known = findItem(fields.isNew ? items.filter(({ isNew }) => isNew) : items, 'number', number);
    if (!known) items.push({ ...fields, number, isNew: true });
    open(known ?? items.at(-1)!, fields);
  }

  async function refresh(): Promise<void> {
    const reading = panel.refresh([concept, ...alsoRefreshed], false, 'open');
    const isCovered = !isOpen.value; // an open editor isn't
    await named(`Error refreshing ${small}s.`, isCovered ? shown(reading, `Refreshing ${name} List...`) : reading);
  }

  async function add(): Promise<void> {
    const isLate = startOpening();
    const creating = panel.newItem(concept, beginsWireless, false);
    try {
      const item = await Popups.busy(creating, `Creating ${name}...`, startOpening);
      if (isLate()) await panel.deleteItem(concept, item, false);
      else open(item);
    } catch (failure) {
      if (!isLate()) tell(failure, `Error creating ${small}.`);
    }
  }

  /** Sends the item. Offline it is saved for the panel, and its editor closes at once. */
  async function send({ number }: Item): Promise<void> {
    if (isOnline(panel_id)) return shown(panel.sendProgramming(concept, false, false, number), `Saving ${name}...`);
    const saving = panel.saveProgramming();
    if (isOffline(panel_id)) close();
    return saving;
  }

  /** The user may have closed the editor by the end of it, typed on, or opened another item. */
  async function save(form: Form): Promise<void> {
    const item = current.value;
    if (!item || !isOpen.value) return; // a tap on the editor that slides away
    kind.finish?.(item);
    const sent = copy(item);
    const typed = typedInto(panel, concept, sent);
    const whenSent = kind.whenSent?.(item);
    const isStillOpen = () => isOpen.value && toRaw(current.value) === toRaw(item);
    const system = ControlSystemsService.systemOf(panel_id!)?.name;
    underway.set(sent, typed);
    const comeBack = notePlace();
    told.value = '';
    try {
      await send(item);
    } catch (failure) {
      if (isLeft()) return tellBehind(failure, `${name} ${nameOf(sent)} of ${system} could not be saved`, comeBack);
      if (isStillOpen() && showRefusals(form, failure)) return void form.check();
      tell(failure, `Error saving ${small}${isStillOpen() ? '' : ` ${nameOf(sent)}`}.`);
      if (isStillOpen()) return;
      refused.push(typed);
      return reopen();
    } finally {
      underway.delete(sent);
    }
    whenSent?.();
    told.value = `${name} ${nameOf(sent)} ${isOffline(panel_id) ? 'saved' : 'sent'}`;
    if (isStillOpen() && !panel.isDirty(concept, 'number', item.number)) close();
    if (kind.refreshesAfter && isOnline(panel_id)) await refresh();
  }

  async function remove(item: Item): Promise<void> {
    const reason = kind.keeps?.(item);
    if (reason) return Popups.tell(String(item.name), reason);
    const words = `${name} ${nameOf(item)} will be deleted from the panel.`;
    if (!(await Popups.confirm(`Delete ${name}`, words, 'Delete', { danger: true }))) return;
    told.value = '';
    const removing = shown(panel.deleteItem(concept, item, false), `Removing ${name}...`);
    await named(withReason(`Error removing ${small}`, item.name as string), removing);
    told.value = `${name} ${nameOf(item)} deleted`;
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

  /** Reaches the panel for the first time, and reads what is known of its system since. */
  async function triggerInitialConnect(): Promise<void> {
    await PanelProgrammingService.refresh('system_options', { panel_id, additionalParams: { tracked: true } }).catch(
      (failure) => tell(failure, 'The first connection failed.'),
    );
    await readConnected();
  }
  /** The cloud knew nothing of a panel before its first connection. */
  async function readConnected(): Promise<void> {
    const { customer_id } = ControlSystemsService.systemOf(panel_id!)!;
    await ControlSystemsService.getControlSystem(panel_id!, customer_id!).catch((failure) =>
      tell(failure, 'Error refreshing system status.'),
    );
    if (!isConnected() || isLeft()) return;
    await panel.fetchAllConcepts().catch((failure) => tell(failure, 'error retrieving programming from the server'));
  }

  refused.push(...typedBefore<Typed>(concept));
  reopen();

  const isConnected = () => isOnline(panel_id) && ClientEventsService.initialConnection.hasBeenEstablished(panel_id);
  /** A first connection goes on without the screen that began it, and a template on its way makes one. */
  async function takeUpConnection(): Promise<void> {
    if (!isOnline(panel_id) || isConnected()) return;
    const page = useSystemScreen();
    await InitialConnectionService.checkForRunningJob(panel_id!);
    if (!isConnected()) await page.checkAutoProgStatus();
    await readConnected();
  }
  takeUpConnection().catch(log.debug); // its own screen has told the end

  return reactive({
    panel,
    concept,
    name,
    items: computed(() => itemsOf(panel, concept) ?? []),
    /** Else more of the list is on its way. */
    isWhole: computed(() => !panel.rest[concept]),
    readSoFar: computed(() => panel.readSoFar[concept]),
    /** How many more there can be, as soon as that is known. */
    available: computed(() => panel.itemsAvailable(concept)),
    current,
    isOpen,
    opened,
    isSending,
    title,
    told,
    mayAdd: computed(
      () =>
        UserService.canAddProgramming() &&
        kind.mayEdit?.({}) !== false &&
        (panel.itemsAvailable(concept) ?? 0) > 0 &&
        (isConnected() || isOffline(panel_id)),
    ),
    isConnected: computed(isConnected),
    mayDelete: computed(() => UserService.canDeleteProgramming() && kind.mayEdit?.({}) !== false),
    mayEdit: isEdited,
    /** It answers only once it has been connected. */
    mustConnect: computed(() => isOnline(panel_id) && !isConnected()),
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
