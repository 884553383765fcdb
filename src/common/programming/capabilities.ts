import { isMissing } from '@/common/lib/model';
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

/** The record of a panel, as far as these questions need it. A row of the list of systems is enough, too. */
export type PanelRecord = Partial<Omit<PanelEntry, 'sensor_activity_zones'>>;

const LAST_DOMESTIC = 599;
/** International firmware begins at 600. It gets a feature in the version that is 500 higher. */
const INTERNATIONAL = 500;

/** The first version with a feature, for domestic or international firmware. */
export const firstFor = (version: unknown, first: number): number =>
  Number(version) > LAST_DOMESTIC ? first + INTERNATIONAL : first;
export const isFromVersion = (first: number, version: unknown): boolean =>
  !isMissing(version) && Number(version) >= firstFor(version, first);

const since =
  (first: number, isMeant: (panel?: PanelRecord) => boolean = () => true) =>
  (panel?: PanelRecord): boolean =>
    isMeant(panel) && isFromVersion(first, panel?.software_version);

const KEYPAD_BUSES = ['E', 'D'];
const LAST_HOST_ZONE = 200;
/** Whether this is a communicator on the keypad bus of another maker's panel, for which it reports. */
export const isOnHostBus = (panel: { panel_model?: string | null; system_options?: Item }): boolean =>
  isSkyvane(panel.panel_model) && KEYPAD_BUSES.includes(String(panel.system_options?.kpad_input));
/** Whether the zone is programmed at the panel for which the communicator reports. */
export const isHostZone = (panel: Parameters<typeof isOnHostBus>[0], { number }: Item): boolean =>
  isOnHostBus(panel) && Number(number) <= LAST_HOST_ZONE;
export const WHOSE_ZONE = 'This zone is programmed at the panel that the communicator reports for.';

const WIRELESS_FORMAT = 8;
/** Older firmware does not allow changes to the card format of the wireless locks. */
export const isFixedFormat = ({ panel_version }: Panel, { number }: Item): boolean =>
  Number(number) === WIRELESS_FORMAT && !isFromVersion(192, panel_version);

/** Year, month and day of the oldest build that can update its modem. */
const FIRST_MODEM_BUILD = '18-05-25';

/** The panel's system options, as the cloud has them. */
async function optionsOf(panel_id: Id): Promise<Item> {
  const key = PanelProgrammingService.getSessionKey();
  const { system_options } = await PanelProgrammingService.get('system_options', { panel_id, key });
  return system_options as Item;
}

interface LockRange {
  capable?: boolean;
  user_number_range?: { min: number; max: number } | null;
}

/** What panels can do, depending on model and firmware. */
export const PanelCapabilitiesService = {
  canSendAmbushNotifications: (panel?: PanelRecord): boolean =>
    isLargestZQ(panel?.hardware_model) && isFromVersion(191, panel?.software_version),
  userCodeSupportsTempOption: since(191, isLargePanel),
  supports16DoorSchedules: since(191, isLargePanel),
  supportsHourlyData: since(191),
  supports9568: since(192),
  supportsVideoAnalytics: since(193, isLargePanel),
  /** The first international version supports it, the next ones don't. */
  supportsRemotePanic(panel?: PanelRecord): boolean {
    const version = Number(panel?.software_version ?? NaN);
    return between(version, 193, 600) || version >= 692;
  },
  supportsZNDoors: since(202, isSmallPanel),
  supportsPrivateDoors: since(202, isLargePanel),
  /** Whether the end-user app can open the panel's doors. */
  supportsDoorControl({ programming_type: type, software_version }: PanelRecord & { programming_type?: string }) {
    return isProgrammedAsZQ(type) || (isZNFamily(type) && isFromVersion(202, software_version));
  },
  /** Whether the firmware of the panel's cellular modem can be updated remotely. */
  supportsModemUpdate({ hardware_model, software_version, software_date }: PanelRecord): boolean {
    const build = software_date?.replace(/^(\d\d-\d\d)-(\d\d)$/, '$2-$1') ?? '';
    return isZNFamily(hardware_model) && isFromVersion(172, software_version) && build >= FIRST_MODEM_BUILD;
  },

  canSendCodeToLocks(panel: Panel | undefined, { number }: Item): boolean {
    const { capable, user_number_range: range } = (panel?.capabilities?.send_codes_to_locks ?? {}) as LockRange;
    if (!panel || !range || !number || capable !== true) return false;
    const hasLocks = panelServices.systemOf(panel.panel_id!)?.services_manager.lock_control_enabled === true;
    return hasLocks && between(parseInt(String(number), 10), range.min, range.max);
  },

  async supportsPirWalkTest(panel: PanelRecord & { id?: Id | null }): Promise<boolean> {
    const { id, software_version } = panel;
    const isKnown = !isMissing(id) && (isLargePanel(panel) || isSmallPanel(panel));
    if (!isKnown || !isFromVersion(202, software_version)) return false;
    return Number((await optionsOf(id)).house_code) > 0;
  },
  /** `isOnHostBus` for a panel whose programming is not open. */
  async isEcpOrDsc({ id, hardware_model }: PanelRecord): Promise<boolean> {
    if (isMissing(id) || !isSkyvane(hardware_model)) return false;
    return isOnHostBus({ panel_model: hardware_model, system_options: await optionsOf(id) });
  },
};
