import { type ConceptKey, PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import { scanBarcode } from '@/common/device/device';
import { itemsOf } from '@/common/programming/concepts';
import { isOffline, isOnline } from '@/common/programming/gate';
import type { Panel } from '@/common/programming/panel';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import type { Item } from '@/common/programming/types';
import { UserService } from '@/common/session/user-service';
import { ClientEventsService } from '@/common/systems/client-events';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { alerts } from '@/common/ui/alerts';
import { Popups } from '@/common/ui/popups';
import { computed, reactive, ref, shallowRef } from 'vue';

interface Kind {
  readonly concept: ConceptKey;
  /** What is asked of the panel along with the list, as it shares its numbers. */
  readonly alsoRefreshed?: readonly ConceptKey[];
  /** New items take their number from the wireless ones, and begin with these fields. */
  readonly begins: { readonly wireless: boolean; readonly fields: Item };
  /** What the panel made of a sent or deleted item is asked of the panel itself. */
  readonly refreshesAfter?: boolean;
  /** Items can be added before the panel is there. */
  readonly addsOffline?: boolean;
  /** Before it is sent. */
  readonly finish?: (item: Item) => void;
  readonly opened?: (item: Item) => void;
}

const WAITING = () => {}; // closing the message ends the waiting, not the work

/** A list of a panel's programming, of which one item at a time is open: edited in place, sent alone, or taken back. */
export function useItems(panel: Panel, kind: Kind) {
  const { concept, alsoRefreshed = [], begins } = kind;
  const { panel_id } = panel;
  const name = PANEL_CONCEPTS[concept].single_name!;
  const small = name.toLowerCase();
  const error = (text: string, json?: unknown) => void alerts.push({ type: 'error', text, json });
  const current = shallowRef<Item>();
  const isOpen = ref(false);
  const title = ref('');

  /** A panel that is not connected may ask something first: no message lies over the question. */
  const shown = <T>(work: Promise<T>, message: string) =>
    UserService.panelConnected ? Popups.busy(work, message, WAITING) : work;

  const titleOf = ({ isNew, name: called = '' }: Item) =>
    isNew ? `New ${name}` : `${UserService.canEditProgramming() ? 'Editing' : 'Viewing'} ${called as string}`;

  function open(item: Item): void {
    kind.opened?.(item);
    title.value = titleOf(item); // as it was called before
    current.value = item;
    isOpen.value = true;
  }
  const close = () => {
    isOpen.value = false;
  };
  /** However it was closed: what was not sent is taken back. */
  function closed(): void {
    panel.cancelEdit(concept);
    current.value = undefined;
  }

  async function refresh(): Promise<void> {
    try {
      await shown(panel.refresh([concept, ...alsoRefreshed], false), `Refreshing ${name} List...`);
    } catch (failure) {
      error(`Error refreshing ${small}s.`, failure);
    }
  }

  async function add(): Promise<void> {
    try {
      const item = await Popups.busy(panel.newItem(concept, begins.wireless), `Creating ${name}...`, WAITING);
      open(Object.assign(item, begins.fields));
    } catch (failure) {
      error(`Error creating ${small}.`, failure);
    }
  }

  async function save(): Promise<void> {
    const item = current.value!;
    kind.finish?.(item);
    if (!isOnline(panel_id)) {
      const saving = panel.saveProgramming();
      if (isOffline(panel_id)) close(); // what was typed is on its way
      await saving.catch(() => {}); // told by the panel
      return;
    }
    try {
      await shown(panel.sendProgramming(concept, false, false, item.number), `Saving ${name}...`);
    } catch (failure) {
      return error(`Error saving ${small}.`, failure);
    }
    close();
    if (kind.refreshesAfter) await refresh();
  }

  async function remove(item: Item): Promise<void> {
    try {
      await shown(panel.deleteItem(concept, item, false), `Removing ${name}...`);
    } catch (failure) {
      return error(`Error removing ${small}: ${item.name as string}`, failure);
    }
    if (kind.refreshesAfter) await refresh();
  }

  let isScanning = false;
  async function scan(field: string): Promise<void> {
    if (isScanning) return error('An error occurred while scanning the barcode.');
    isScanning = true;
    try {
      const { cancelled, invalidBarcode, result } = await scanBarcode();
      if (cancelled || !current.value) return;
      if (invalidBarcode) error('Invalid barcode scanned.');
      else current.value[field] = result;
    } catch (failure) {
      error('Error scanning barcode.', failure);
    } finally {
      isScanning = false;
    }
  }

  /** Reaches the panel for the first time, and reads what is known of its system since. */
  async function triggerInitialConnect(): Promise<void> {
    try {
      await PanelProgrammingService.refresh('system_options', { panel_id, additionalParams: { tracked: true } });
    } catch (failure) {
      error('The panel could not be connected.', failure);
    }
    const { id, customer_id } = ControlSystemsService.currentControlSystem;
    await ControlSystemsService.getControlSystem(id!, customer_id!).catch((failure) =>
      error('Error refreshing system status.', failure),
    );
  }

  const isConnected = () => isOnline(panel_id) && ClientEventsService.initialConnection.hasBeenEstablished(panel_id);
  return reactive({
    panel,
    concept,
    name,
    items: computed(() => itemsOf(panel, concept) ?? []),
    available: computed(() => panel.itemsAvailable(concept) ?? 0),
    current,
    isOpen,
    title,
    mayAdd: computed(
      () =>
        UserService.canAddProgramming() &&
        (panel.itemsAvailable(concept) ?? 0) > 0 &&
        (isConnected() || (kind.addsOffline === true && isOffline(panel_id))),
    ),
    isConnected: computed(isConnected),
    /** It answers only once it has been connected. */
    mustConnect: computed(() => isOnline(panel_id) && !isConnected()),
    sends: computed(() => !isOffline(panel_id)),
    open,
    close,
    closed,
    refresh,
    add,
    save,
    remove,
    scan,
    triggerInitialConnect,
  });
}
export type Items = ReturnType<typeof useItems>;
