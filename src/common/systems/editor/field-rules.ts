import type { Id } from '@/common/api/odata';
import { isVideoOnly } from '@/common/config/panel-models';
import { DealerReceiversService } from '@/common/customers/dealer-receivers-service';
import type { PersonEntry } from '@/common/customers/dealer-service';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { PanelCapabilitiesService } from '@/common/programming/capabilities';
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { UserService } from '@/common/session/user-service';
import { useReading } from '@/common/ui/reading';
import { computed, ref } from 'vue';
import { ClientEventsService } from '@/common/connections/client-events';
import type { LoadedPanel } from '../control-system-model';
import type { ControlSystemEditor } from './editor';

export interface FieldRules {
  /** The dealer's receivers, to choose the panel's "account_prefix" from. */
  readonly receivers: readonly { readonly label: string; readonly value: LoadedPanel['account_prefix'] }[];
  personnel: readonly PersonEntry[];
  readonly duplicateAccountNumberFound: boolean;
  /** A new system has the address of its customer. */
  useBilling: { show: boolean };
  /** A receiver is chosen; else its number is typed. */
  showReceiverSelect(): boolean;
  /** Receiver and account number can still be changed. */
  readonly mayChangeAccount: boolean;
  showDoorControl(): boolean;
  /** After "Advanced Reports" was switched. */
  setDoorAccessLevelDefault(): void;
  pristinePanelIsVideoOnly(): boolean;
  /** The zones that can report their activity, by number. */
  readonly offeredZones: LoadedPanel['sensor_activity_zones'];
  /** When one of the two numbers is left. */
  checkDuplicateAccountNumber(): Promise<void>;
  copyAddress(): void;
  /** After another country was chosen. */
  clearZipAndState(): void;
  loadReceivers(): Promise<void>;
  getPersonnelData(): Promise<void>;
}

/** On another maker's keypad bus only the zones above it are the communicator's own. */
const LAST_ZONE_OF_PANEL = 200;

type Account = Pick<LoadedPanel, 'id' | 'account_prefix' | 'account_number'>;
const isDigits = (value: number | string | null) => /^\d+$/.test(String(value ?? ''));

/** Another panel of the dealer has this account. That is only a hint: nobody is told when it can't be found out. */
export async function isAccountTaken(dealer_id: Id, panel: Account): Promise<boolean> {
  const [receiver, number] = [panel.account_prefix, panel.account_number].map((value) =>
    isDigits(value) ? Number(value) : 0,
  );
  if (!receiver || !number) return false;
  try {
    const holders = await DashboardDataService.getPanelsByAccountNumberForDealer(dealer_id, receiver, number);
    return holders.some(({ id }) => !sameId(id, panel.id));
  } catch (failure) {
    log.debug('Whether the account number is taken is not known', failure);
    return false;
  }
}

/** What follows from single fields, and what is chosen for them. */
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
  // The number may be held as a text. What is chosen is found by the very value that the record holds.
  const receivers = computed(() => {
    const { account_prefix: held } = editor.panel;
    return (dealerReceivers.value ?? []).map(({ name: label, receiver_number: number }) => ({
      label,
      value: sameId(number, held) ? held : number,
    }));
  });

  const isNumberHeld = ref(false);
  const isOnHostBus = ref(false);
  if (!editor.controlSystem.isNew) {
    PanelCapabilitiesService.isEcpOrDsc(editor.panel).then(
      (is) => (isOnHostBus.value = is),
      (failure) => log.debug('All zones are offered', failure),
    );
  }
  /** Kept until a zone comes or goes: a panel may have 500. */
  const offeredZones = computed(() => {
    const { panel } = editor;
    return panel.sensor_activity_zones
      .filter(({ number }) => !isOnHostBus.value || Number(number) > LAST_ZONE_OF_PANEL)
      .toSorted((one, other) => Number(one.number) - Number(other.number));
  });

  return {
    personnel: [],
    get duplicateAccountNumberFound() {
      return isNumberHeld.value && !editor.controlSystem.mayBeTried(); // its holder may be this very system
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
      if (!services.real_time_events_enabled) return;
      services.door_access_level ??= 'all';
      const canBeAsked = panel.online && ClientEventsService.initialConnection.hasBeenEstablished(panel.id);
      if (canBeAsked) void editor.readDoors();
    },

    async checkDuplicateAccountNumber() {
      const isLate = begin();
      const isTaken = await isAccountTaken(dealer_id, editor.panel);
      if (!isLate()) isNumberHeld.value = isTaken;
    },
    copyAddress() {
      if (!customer?.id) return; // not read yet
      const { address1: address_1, address2: address_2, city, state_province: state, postal_code, country } = customer;
      Object.assign(editor.controlSystem, { address_1, address_2, city, state, postal_code, country });
    },
    clearZipAndState() {
      Object.assign(editor.controlSystem, { state: '', postal_code: '' });
    },

    async loadReceivers() {
      await dealerReceivers.read();
      const [first] = dealerReceivers.value ?? [];
      if (first && editor.controlSystem.isNew && !isDealersReceiver())
        editor.panel.account_prefix = first.receiver_number;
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
