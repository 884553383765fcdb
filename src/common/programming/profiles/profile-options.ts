import { isLargestZQ } from '@/common/config/panel-models';
import { isFromVersion, PanelCapabilitiesService, type PanelRecord } from '../capabilities';
import type { Item } from '../types';

type FrontEnd = 'phone' | 'site';

/** A switch of a profile, for a permission or for the way users are treated. */
interface Option {
  readonly field: string;
  readonly label: string;
  /** The position on the site, which has two columns, and the label there if it differs. */
  readonly site: readonly [place: number, label?: string];
  /** Whether the panel has this option. By default all have it. */
  readonly isShown?: (panel: PanelRecord, profile: Item, where: FrontEnd) => boolean;
}

const since =
  (first: number) =>
  ({ software_version }: PanelRecord): boolean =>
    isFromVersion(first, software_version);

/** In the phone's order. */
const OPTIONS: readonly Option[] = [
  { field: 'arm', label: 'Arm', site: [1] },
  { field: 'disarm', label: 'Disarm', site: [3] },
  { field: 'alrm_silnc', label: 'Alarm Silence', site: [5] },
  { field: 'snsr_reset', label: 'Sensor Reset', site: [7] },
  { field: 'lckdwn', label: 'Lockdown', site: [9] },
  { field: 'd_lck_ulck', label: 'Door Lock/Unlock', site: [11, 'Door Lock / Unlock'] },
  { field: 'door_accss', label: 'Door Access', site: [13] },
  { field: 'arm_areas', label: 'Armed Areas', site: [15] },
  { field: 'outputs_on', label: 'Outputs On/Off', site: [17, 'Output On / Off'] },
  { field: 'zone_stat', label: 'Zone Status', site: [19] },
  { field: 'bypass', label: 'Bypass Zones', site: [21] },
  { field: 'zone_monit', label: 'Zone Monitor', site: [23] },
  { field: 'systm_stat', label: 'System Status', site: [25] },
  { field: 'systm_test', label: 'System Test', site: [27] },
  { field: 'profiles', label: 'Profiles', site: [2] },
  { field: 'user_codes', label: 'User Codes', site: [4] },
  { field: 'xtend', label: 'Extend', site: [8] },
  { field: 'scheds', label: 'Schedules', site: [6] },
  { field: 'set_time', label: 'Set Time', site: [10, 'Time'] },
  { field: 'disp_event', label: 'Display Events', site: [12] },
  { field: 'srvc_req', label: 'Service Request', site: [14] },
  { field: 'fire_drill', label: 'Fire Drill', site: [16] },
  {
    field: 'temp_code',
    label: 'Temp Code',
    site: [18],
    // Newer firmware has these dates in each user code.
    isShown: (panel) => !PanelCapabilitiesService.userCodeSupportsTempOption(panel),
  },
  { field: 'anti_pass', label: 'Anti-Passback', site: [20] },
  { field: 'easy_arm', label: 'Easy Arm/Disarm', site: [22, 'Easy Arm / Disarm'] },
  { field: 'sec_lang', label: 'Use Secondary Language', site: [24] },
  { field: 'card_p_pin', label: 'Card Plus PIN', site: [26], isShown: (_, profile) => 'card_p_pin' in profile },
  { field: 'wifi_setup', label: 'WiFi Setup', site: [28], isShown: (_, profile) => 'wifi_setup' in profile },
  { field: 'tech_user', label: 'Tech User', site: [29, 'Technician User'], isShown: since(171) },
  {
    field: 'lkdn_ovrrd',
    label: 'Lockdown Override',
    site: [30],
    isShown: (panel, profile, where) => (where === 'site' ? 'lkdn_ovrrd' in profile : since(181)(panel)),
  },
  {
    field: 'dual_auth',
    label: 'Dual Authority',
    site: [31],
    isShown: (panel, _, where) => since(182)(panel) && (where === 'phone' || isLargestZQ(panel.hardware_model)),
  },
];

/** The switches of a profile, with the order and the labels of the front end. */
export function profileOptions(
  where: FrontEnd,
  panel: PanelRecord,
  profile: Item,
): { readonly field: string; readonly label: string }[] {
  const shown = OPTIONS.filter(({ isShown }) => isShown?.(panel, profile, where) ?? true);
  if (where === 'phone') return shown;
  return shown
    .toSorted((one, other) => one.site[0] - other.site[0])
    .map(({ field, label, site: [, words] }) => ({ field, label: words ?? label }));
}
