import { hasStatus } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { isVideoOnly } from '@/common/config/panel-models';
import { DealerReceiversService } from '@/common/customers/dealer-receivers-service';
import type { PersonEntry } from '@/common/customers/dealer-service';
import { followChoice } from '@/common/lib/follow-choice';
import { lastRun } from '@/common/lib/last-run';
import { updateFrom } from '@/common/lib/live-record';
import { log } from '@/common/lib/log';
import { copy, sameId } from '@/common/lib/model';
import { PanelCapabilitiesService } from '@/common/programming/capabilities';
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { UserService } from '@/common/session/user-service';
import { named } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { computed, ref, shallowRef } from 'vue';
import { ClientEventsService } from '@/common/connections/client-events';
import type { controlSystemModel, LoadedPanel } from '../control-system-model';
import type { ControlSystemEditor } from './editor';
import { storedSystem } from './stored';

export interface FieldRules {
  /** The dealer's receivers, as choices for the panel's `account_prefix`. */
  readonly receivers: readonly { readonly label: string; readonly value: LoadedPanel['account_prefix'] }[];
  personnel: readonly PersonEntry[];
  readonly duplicateAccountNumberFound: boolean;
  /** For a new system, whether it has its customer's address. */
  useBilling: { show: boolean };
  /** Whether the receiver is chosen from a list. Otherwise its number is typed. */
  showReceiverSelect(): boolean;
  /** Whether receiver and account number can still be changed. */
  readonly mayChangeAccount: boolean;
  showDoorControl(): boolean;
  /** To be called after "Advanced Reports" was switched on or off. */
  setDoorAccessLevelDefault(): void;
  pristinePanelIsVideoOnly(): boolean;
  /** The zones that can report their activity, sorted by number. */
  readonly offeredZones: LoadedPanel['sensor_activity_zones'];
  /** To be called when the user leaves the field for the receiver or the account number. */
  checkDuplicateAccountNumber(): Promise<void>;
  /**
   * Gives the system its customer's address, but for what is typed meanwhile. Rejects if that can't be read. With
   * `isFirst` the address is what a new system begins with, and no edit.
   */
  copyAddress(isFirst?: boolean): Promise<void>;
  /** To be called after another country was chosen. */
  clearZipAndState(): void;
  loadReceivers(): Promise<void>;
  getPersonnelData(): Promise<void>;
}

/** On another maker's keypad bus, only zones above this number belong to the communicator. */
const LAST_ZONE_OF_PANEL = 200;

type Account = Pick<LoadedPanel, 'id' | 'account_prefix' | 'account_number'>;
const isDigits = (value: number | string | null) => /^\d+$/.test(String(value ?? ''));

type Holder = Awaited<ReturnType<typeof DashboardDataService.getPanelsByAccountNumberForDealer>>[number];
/** The panels of the dealer with this account. Only used for hints and questions, so failures are not shown. */
async function holdersOf(dealer_id: Id, panel: Account): Promise<readonly Holder[]> {
  const [receiver, number] = [panel.account_prefix, panel.account_number].map((value) =>
    isDigits(value) ? Number(value) : 0,
  );
  if (!receiver || !number) return [];
  try {
    return await DashboardDataService.getPanelsByAccountNumberForDealer(dealer_id, receiver, number);
  } catch (failure) {
    log.debug('Whether the account number is taken is not known', failure);
    return [];
  }
}
const otherThan = (panel: Account, holders: readonly Holder[]) => holders.find(({ id }) => !sameId(id, panel.id));

/** The name of another system of the dealer whose panel has this account. Undefined if there is none. */
export async function holderOfAccount(dealer_id: Id, panel: Account): Promise<string | undefined> {
  const holder = otherThan(panel, await holdersOf(dealer_id, panel));
  return holder && (holder.control_system?.name || 'another system');
}
export const isAccountTaken = async (dealer_id: Id, panel: Account): Promise<boolean> =>
  (await holderOfAccount(dealer_id, panel)) !== undefined;

/** The rules and choices of single fields. */
export function fieldRules(editor: ControlSystemEditor): FieldRules {
  const { customerInfo: customer, dealerInfo: dealer } = UserService;
  const dealer_id = UserService.dealer_id!;
  const begin = lastRun();
  const dealerReceivers = useReading('receivers', () => DealerReceiversService.getAll(dealer_id), {
    failed: 'error retrieving receivers',
    isLater: true,
  });
  const isDealersReceiver = () =>
    dealerReceivers.value?.some(({ receiver_number }) => sameId(receiver_number, editor.panel.account_prefix)) === true;
  // The record may hold the receiver's number as text. The list then uses the same value, so that the field finds it.
  const receivers = computed(() => {
    const { account_prefix: prefix } = editor.panel;
    return (dealerReceivers.value ?? []).map(({ name: label, receiver_number: number }) => ({
      label,
      value: sameId(number, prefix) ? prefix : number,
    }));
  });

  const holders = shallowRef<readonly Holder[]>([]);
  const isOnHostBus = ref(false);
  if (!editor.controlSystem.isNew) {
    PanelCapabilitiesService.isEcpOrDsc(editor.panel).then(
      (is) => (isOnHostBus.value = is),
      (failure) => log.debug('All zones are offered', failure),
    );
  }
  /** Computed only when zones are added or removed, as a panel may have 500. */
  const offeredZones = computed(() => {
    const { panel } = editor;
    return panel.sensor_activity_zones
      .filter(({ number }) => !isOnHostBus.value || Number(number) > LAST_ZONE_OF_PANEL)
      .toSorted((one, other) => Number(one.number) - Number(other.number));
  });

  return {
    personnel: [],
    get duplicateAccountNumberFound() {
      const { panel, controlSystem, sysForm } = editor;
      const mayBeThisOne = controlSystem.mayBeTried() || (controlSystem.isNew && sysForm.isReadonly);
      return !mayBeThisOne && otherThan(panel, holders.value) !== undefined;
    },
    useBilling: { show: true },
    get receivers() {
      return receivers.value;
    },
    showReceiverSelect: () => (editor.controlSystem.isNew ? receivers.value.length > 0 : isDealersReceiver()),
    get mayChangeAccount() {
      return editor.controlSystem.isNew || editor.pristinePanelIsVideoOnly();
    },
    pristinePanelIsVideoOnly: () => isVideoOnly(editor.pristineControlSystem.panel?.hardware_model),
    get offeredZones() {
      return offeredZones.value;
    },

    showDoorControl: () => PanelCapabilitiesService.supportsDoorControl(editor.panel),
    setDoorAccessLevelDefault() {
      const { controlSystem, panel } = editor;
      const services = controlSystem.services_manager;
      const { services_manager: stored } = storedSystem(editor);
      const { real_time_events_enabled: isOn, door_access_level } = services;
      const isStored = stored?.real_time_events_enabled === isOn;
      followChoice(services, {
        stored,
        isStored,
        sets: { door_access_level: door_access_level ?? (isOn ? 'all' : null) },
      });
      if (!isOn) return;
      const canBeAsked = panel.online && ClientEventsService.initialConnection.hasBeenEstablished(panel.id);
      if (canBeAsked) void editor.readDoors();
    },

    async checkDuplicateAccountNumber() {
      const isLate = begin();
      const found = await holdersOf(dealer_id, editor.panel);
      if (!isLate()) holders.value = found;
    },
    async copyAddress(isFirst = false) {
      if (!customer) return;
      const { pristineControlSystem: begun } = editor;
      const before = copy(isFirst ? begun : editor.controlSystem);
      try {
        // A colleague may have corrected it since this screen was opened.
        await named("The customer's address could not be read", customer.get(customer.id!));
      } catch (failure) {
        if (!hasStatus(failure, 403)) throw failure;
        return; // not everybody may see customers
      }
      const { address1: address_1, address2: address_2, city, state_province: state, postal_code, country } = customer;
      const address = { address_1, address_2, city, state, postal_code, country };
      updateFrom<Partial<typeof before>>(editor.controlSystem, address, before);
      if (isFirst) Object.assign(begun, address);
    },
    clearZipAndState() {
      const { controlSystem } = editor;
      const stored = storedSystem(editor);
      const isStored = stored.country === controlSystem.country;
      followChoice<Partial<controlSystemModel>>(controlSystem, {
        stored,
        isStored,
        sets: { state: '', postal_code: '' },
      });
    },

    async loadReceivers() {
      await dealerReceivers.read();
      const [first] = dealerReceivers.value ?? [];
      if (!first || !editor.controlSystem.isNew || isDealersReceiver()) return;
      for (const { panel } of [editor, editor.pristineControlSystem]) panel!.account_prefix = first.receiver_number;
    },
    async getPersonnelData() {
      try {
        editor.personnel = (await dealer?.getPersonnelNames()) ?? [];
      } catch (failure) {
        log.error('The people of the dealer could not be read', failure);
      }
    },
  };
}
