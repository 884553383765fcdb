import type { Id } from '@/common/api/odata';
import type { PanelEntry } from '@/common/api/systems';
import {
  isLargePanel,
  isLargestZQ,
  isProgrammedAsZQ,
  isSkyvane,
  isSmallPanel,
  isZNFamily,
} from '@/common/config/panel-models';
import { between } from '@/common/lib/numbers';
import { panelServices } from './panel-services';
import type { Panel } from './panel';
import { PanelProgrammingService } from './panel-programming-service';
import type { Item } from './types';

/** What is asked of a panel. A row of the list of systems holds enough, too. */
export type PanelRecord = Partial<Omit<PanelEntry, 'sensor_activity_zones'>>;

const LAST_DOMESTIC = 599;
/** The international firmware counts from 600, and has each feature 500 later. */
const INTERNATIONAL = 500;

/** The version that brought a feature, as the firmware of this panel counts. */
export const firstFor = (version: unknown, first: number): number =>
  Number(version) > LAST_DOMESTIC ? first + INTERNATIONAL : first;
export const isFrom = (first: number, version: unknown): boolean =>
  version !== null && version !== undefined && Number(version) >= firstFor(version, first);

const since =
  (first: number, isMeant: (panel?: PanelRecord) => boolean = () => true) =>
  (panel?: PanelRecord): boolean =>
    isMeant(panel) && isFrom(first, panel?.software_version);

const KEYPAD_BUSES = ['E', 'D'];
const LAST_HOST_ZONE = 200;
/** A communicator on the keypad bus of another maker's panel, for which it reports. */
export const isOnHostBus = (panel: { panel_model?: string | null; system_options?: Item }): boolean =>
  isSkyvane(panel.panel_model) && KEYPAD_BUSES.includes(String(panel.system_options?.kpad_input));
/** The zone is programmed at the panel that the communicator reports for. */
export const isHostZone = (panel: Panel, { number }: Item): boolean =>
  isOnHostBus(panel) && Number(number) <= LAST_HOST_ZONE;
export const WHOSE_ZONE = 'This zone is programmed at the panel that the communicator reports for.';

const WIRELESS_FORMAT = 8;
/** Before that firmware the panel keeps the card format of its wireless locks to itself. */
export const isFixedFormat = ({ panel_version }: Panel, { number }: Item): boolean =>
  Number(number) === WIRELESS_FORMAT && !isFrom(192, panel_version);

/** Year, month and day of the oldest build that can update its modem. */
const FIRST_MODEM_BUILD = '18-05-25';

/** How the panel is armed and built in, as the cloud has it. */
async function optionsOf(panel_id: Id): Promise<Item> {
  const key = PanelProgrammingService.getSessionKey();
  const { system_options } = await PanelProgrammingService.get('system_options', { panel_id, key });
  return system_options as Item;
}

interface LockRange {
  capable?: boolean;
  user_number_range?: { min: number; max: number } | null;
}

/** Which panels can do what. */
export const PanelCapabilitiesService = {
  canSendAmbushNotifications: (panel?: PanelRecord): boolean =>
    isLargestZQ(panel?.hardware_model) && isFrom(191, panel?.software_version),
  userCodeSupportsTempOption: since(191, isLargePanel),
  supports16DoorSchedules: since(191, isLargePanel),
  supportsHourlyData: since(191),
  supports9568: since(192),
  supportsVideoAnalytics: since(193, isLargePanel),
  /** The first international version has it, the next ones have not. */
  supportsRemotePanic(panel?: PanelRecord): boolean {
    const version = Number(panel?.software_version ?? NaN);
    return between(version, 193, 600) || version >= 692;
  },
  supportsZNDoors: since(202, isSmallPanel),
  supportsPrivateDoors: since(202, isLargePanel),
  /** The end-user app can open its doors. */
  supportsDoorControl({ programming_type: type, software_version }: PanelRecord & { programming_type?: string }) {
    return isProgrammedAsZQ(type) || (isZNFamily(type) && isFrom(202, software_version));
  },
  /** The firmware of its cellular modem can be updated from afar. */
  supportsModemUpdate({ hardware_model, software_version, software_date }: PanelRecord): boolean {
    const build = software_date?.replace(/^(\d\d-\d\d)-(\d\d)$/, '$2-$1') ?? '';
    return isZNFamily(hardware_model) && isFrom(172, software_version) && build >= FIRST_MODEM_BUILD;
  },

  canSendCodeToLocks(panel: Panel | undefined, { number }: Item): boolean {
    const { capable, user_number_range: range } = (panel?.capabilities?.send_codes_to_locks ?? {}) as LockRange;
    if (!panel || !range || !number || capable !== true) return false;
    const hasLocks = panelServices.systemOf(panel.panel_id!)?.services_manager.lock_control_enabled === true;
    return hasLocks && between(parseInt(String(number), 10), range.min, range.max);
  },

  async supportsPirWalkTest(panel: PanelRecord & { id?: Id | null }): Promise<boolean> {
    const { id, software_version } = panel;
    const isKnown = id !== undefined && id !== null && (isLargePanel(panel) || isSmallPanel(panel));
    if (!isKnown || !isFrom(202, software_version)) return false;
    return Number((await optionsOf(id)).house_code) > 0;
  },
  /** `isOnHostBus` for a panel whose programming is not open. */
  async isEcpOrDsc({ id, hardware_model }: PanelRecord): Promise<boolean> {
    if (id === undefined || id === null || !isSkyvane(hardware_model)) return false;
    return isOnHostBus({ panel_model: hardware_model, system_options: await optionsOf(id) });
  },
};
