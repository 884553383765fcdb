import { hasZonesOnly, hasZWaveZones } from '@/common/config/panel-models';
import { zpad } from '@/common/filters/numbers';
import { sameId } from '@/common/lib/model';
import { between } from '@/common/lib/numbers';
import { PanelCapabilitiesService, type PanelRecord } from '@/common/programming/gates';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';
import { alerts } from '@/common/ui/alerts';

/** What gates ask of a panel. A template has no record of a system, but a model and a firmware, too. */
export const entryFor = (panel: Panel): PanelRecord => ({
  hardware_family: panel.PDS?.hardwareProperties?.Family,
  hardware_model: panel.panel_model,
  software_version: panel.panel_version as PanelRecord['software_version'],
});

// What a zone of a type tells the central station: when disarmed open and short, and when armed open and short.

const MESSAGES = ['do_act_msg', 'ds_act_msg', 'ao_act_msg', 'as_act_msg'] as const;
const ALARMS: Readonly<Record<string, string>> = {
  '--': '--AA',
  NT: '--AA',
  DY: 'TTAA',
  EX: '--AA',
  FI: '--TA',
  PN: '--TA',
  EM: '--TA',
  SV: '--TA',
  FV: '--TA',
  A1: 'TATA',
  A2: 'TATA',
  CO: '--TA',
  IN: 'NNAA',
};
const SILENT = ['DY', 'FV', 'A1', 'A2'];

/** Other types leave the zone as it is. */
export function setZoneTypeDefaults(_panel: Panel, zone: Item): void {
  const tipe = String(zone.tipe);
  if (!Object.hasOwn(ALARMS, tipe)) return;
  for (const [place, field] of MESSAGES.entries()) zone[field] = ALARMS[tipe][place];
  if (SILENT.includes(tipe)) zone.chime_snd = '0';
}

// One wireless device may be several zones, each a contact of its own. Its serial number begins with its kind.

const TWO_CONTACTS = '01';
const FIRE_CO_HEAT = '07';
const FOUR_CONTACTS = '08';

const SHARED: Readonly<Record<string, { contacts: readonly string[]; words: string }>> = {
  [TWO_CONTACTS]: {
    contacts: ['0', '1'],
    words: 'Zones for type 01 devices with matching serial numbers must be sequential.',
  },
  [FOUR_CONTACTS]: {
    contacts: ['0', '1', '2', '3'],
    words: 'Zones for type 08 devices with matching serial numbers must be within 4 sequential zone numbers.',
  },
};

/** The zone takes a free contact of the device, or loses a serial number that it can't have. */
export function zoneSerialNumChange(panel: Panel, serialNumber: string | null | undefined, zone: Item): void {
  const kind = serialNumber?.slice(0, 2) ?? '';
  if (!serialNumber || serialNumber.length < 8) return;
  if (kind === FIRE_CO_HEAT) {
    const range = panel.getFieldMetaProperty('zone_informations', 'number', 'PLACEHOLDER') ?? '';
    if (PanelCapabilitiesService.supports9568(entryFor(panel)))
      zone.contact_no = panel.get07ZoneContactNum(zone, range);
    return;
  }
  const others = (panel.zone_informations ?? []).filter(
    ({ number, serial_no }) => serial_no === serialNumber && !sameId(number, zone.number),
  );
  if (!Object.hasOwn(SHARED, kind) || !others.length) return;
  const { contacts, words } = SHARED[kind];
  const numbers = [zone, ...others].map(({ number }) => Number(number));
  const isFull = others.length >= contacts.length;
  if (isFull || Math.max(...numbers) - Math.min(...numbers) >= contacts.length) {
    zone.serial_no = '';
    const text = isFull ? 'Zones have the same serial number.  Contacts must be different.' : words;
    alerts.push({ type: 'error', text });
    return;
  }
  zone.contact_no = contacts.find((contact) => !others.some(({ contact_no }) => contact_no === contact));
}

/** How many areas the panel has numbers for. */
export const maxAreasForArmingMode = (panel: Panel): number =>
  panel.placeholderToNumberRange('area_informations').length;

const isOnBus = (panel: Panel, bus: string, number: unknown) =>
  panel.system_options?.kpad_input === bus && Number(number) <= 200;
/** The zone belongs to the other maker's panel that this one sits on. */
export const zoneIsECPZone = (panel: Panel, number: unknown): boolean => isOnBus(panel, 'E', number);
export const zoneIsDSCZone = (panel: Panel, number: unknown): boolean => isOnBus(panel, 'D', number);

/** The panel itself adds Z-Wave sensors, as these zones. */
const isZwaveZone = ({ number, isNew }: Item) => between(Number(number), 5, 19) && !isNew;
/** Whether a zone is left out of the list of usual zones. */
export const omitNETVANEQZwaveZones = (panel: Panel, zone: Item): boolean =>
  hasZWaveZones(panel.panel_model) && isZwaveZone(zone);
/** Whether a zone is left out of the list of Z-Wave zones. */
export const omitNETVANEQNormalZones = (_panel: Panel, zone: Item): boolean => !isZwaveZone(zone);

const WIFI = '1';
/** By Wi-Fi one device alone can be reached over the network. */
export function disableNetworkToggle(panel: Panel, device: Item): boolean {
  if (panel.communication?.com_type !== WIFI) return false;
  const first = panel.device_informations?.find(({ network }) => network === 'Y');
  return first !== undefined && !sameId(first.number, device.number);
}

/** What an output of a communicator can be set to. */
export const outputValues = (panel: Panel): string[] => [
  '000',
  ...(hasZonesOnly(panel.panel_model) ? [] : ['001', '002']),
  ...Array.from({ length: 20 }, (_, place) => `F${zpad(place + 1, 2)}`),
];
