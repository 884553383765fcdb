import type { Format } from '@/common/forms/format';
import { twCapitalize } from '@/common/forms/formats';
import type { Rules } from '@/common/forms/rules';
import { sameId } from '@/common/lib/model';
import { between } from '@/common/lib/numbers';
import { numberRangeToCSV } from '@/common/lib/slots';
import { alerts } from '@/common/ui/alerts';
import type { Choices } from './form/entity';
import { PanelCapabilitiesService } from './capabilities';
import type { Panel } from './panel';
import type { Item } from './types';
import { isWireless } from './wiring';

// Wireless sensors. The first two digits of the serial number say which kind of sensor it is.

interface ZoneDefaults {
  readonly description: string;
  readonly area: string;
  readonly tipe: string;
  readonly contact_no: string;
}

const TWO_CONTACTS = '01';
const FIRE_CO_HEAT = '07';
const FOUR_CONTACTS = '08';
const WIRELESS: Readonly<Record<string, ZoneDefaults>> = {
  [TWO_CONTACTS]: { description: 'Universal Transmitter', area: '01', tipe: 'EX', contact_no: '0' },
  '02': { description: 'PIR / Recessed Door', area: '02', tipe: 'NT', contact_no: '0' },
  '03': { description: 'Glassbreak', area: '02', tipe: 'DY', contact_no: '1' },
  '04': { description: 'Hold-Up', area: '--', tipe: 'EM', contact_no: '0' },
  '06': { description: 'Smoke', area: '--', tipe: 'FI', contact_no: '0' },
  [FIRE_CO_HEAT]: { description: 'Smoke', area: '--', tipe: 'FI', contact_no: '0' },
  [FOUR_CONTACTS]: { description: 'Wireless Four Zone Expander', area: '--', tipe: 'NT', contact_no: '0' },
  '09': { description: 'Wireless PIR', area: '02', tipe: 'NT', contact_no: '0' },
  '13': { description: '9500R Repeater', area: '--', tipe: 'A1', contact_no: '0' },
};
const UNKNOWN: ZoneDefaults = { description: 'Unknown Device', area: '--', tipe: '--', contact_no: '0' };

const serialOf = ({ serial_no }: Item) => String((serial_no ?? '') as string);
const kindOf = (zone: Item) => serialOf(zone).slice(0, 2);
const isInThree = ({ panel_version }: Panel, zone: Item) =>
  kindOf(zone) === FIRE_CO_HEAT && PanelCapabilitiesService.supports9568({ software_version: String(panel_version) });

// Serial numbers

/** A panel may write zeros or a dash where a zone has no serial number. */
const MISSING: Format = { show: (serial) => (['00000000', '-'].includes(String(serial)) ? '' : serial) };

/** Serial numbers of sensors. Those that begin with "05" belong to key fobs. */
const SENSOR = /(0[1-46-9]|1[0-3])\d{6}/;
export const NO_SENSOR = 'Must be the 8 digits of a wireless sensor';
export const isSensor = (serial: string): boolean => serial.length === 8 && SENSOR.test(serial);

type SerialRules = Pick<Rules, 'pattern' | 'maxlength' | 'messages'> & { readonly format: readonly Format[] };
const OF_RADIO: SerialRules = {
  pattern: SENSOR,
  maxlength: 8,
  format: [MISSING],
  messages: { pattern: NO_SENSOR },
};
/** A letter or a zero, then a number of up to twenty bits. */
const OF_LOOP: SerialRules = {
  pattern: String.raw`[A0](0\d{6}|10([0-3]\d{4}|4([0-7]\d{3}|8([0-4]\d\d|5([0-6]\d|7[0-5])))))`,
  maxlength: 8,
  format: [MISSING, twCapitalize],
  messages: { pattern: 'Must be a valid V-Plex serial number' },
};
/** The rules for the serial number of a zone. Undefined if the zone has none. */
export function serialRulesOf(panel: Panel, zone: Item): SerialRules | undefined {
  if (isWireless(panel, 'zone_informations', zone)) return OF_RADIO;
  return panel.isVplexZone(zone.number!) ? OF_LOOP : undefined;
}

const SLOW = { None: '0', '60 min': '2', '240 min': '3' };
const QUICK = { None: '0', '3 min': '1', '60 min': '2', '240 min': '3' };
const WATCHED_CLOSELY = ['FI', 'FV', 'SV'];
/** How often a wireless zone or output can be made to report. */
export function supervisionOf({ tipe, serial_num }: Item): Choices {
  const isQuick = WATCHED_CLOSELY.includes(String(tipe)) || between(Number(serial_num), 15_200_000, 15_999_999);
  return isQuick ? QUICK : SLOW;
}

// Some sensors have several contacts, each of them a zone of its own.

interface Shared {
  readonly contacts: Readonly<Record<string, string>>;
  /** The message if the numbers of these zones are too far apart. */
  readonly tooFar: string;
}
const SHARED: Readonly<Record<string, Shared>> = {
  [TWO_CONTACTS]: {
    contacts: { Internal: '0', External: '1' },
    tooFar: 'Zones for type 01 devices with matching serial numbers must be sequential.',
  },
  [FOUR_CONTACTS]: {
    contacts: { 'Internal (Contact 1)': '0', 'Internal (Contact 2)': '1', 'Contact 3': '2', 'Contact 4': '3' },
    tooFar: 'Zones for type 08 devices with matching serial numbers must be within 4 sequential zone numbers.',
  },
};
const FULL = 'Zones have the same serial number.  Contacts must be different.';

/** What can be chosen as the contact of a wireless zone. */
export function contactsOf(panel: Panel, zone: Item): { choices?: Choices; isLocked?: boolean } {
  const shared = SHARED[kindOf(zone)];
  if (shared) return { choices: shared.contacts };
  if (!isInThree(panel, zone)) return { isLocked: true };
  return zone.contact_no === '0' ? { choices: { Fire: '0' }, isLocked: true } : { choices: { CO: '1', Temp: '2' } };
}

/**
 * To be called after the user has typed a zone's serial number. Gives the zone a free contact of that sensor. If there
 * is none, clears the serial number and tells the user why.
 */
export function zoneSerialNumChange(panel: Panel, zone: Item): void {
  const serial = serialOf(zone);
  if (serial.length < 8) return;
  const shared = SHARED[kindOf(zone)];
  if (!shared) {
    if (zone.wireless === 'Y') zone.contact_no = panel.getZoneDefaults(zone).contact_no;
    return;
  }
  const contacts = Object.values(shared.contacts);
  const others = (panel.zone_informations ?? []).filter(
    ({ number, serial_no }) => serial_no === serial && !sameId(number, zone.number),
  );
  if (!others.length && contacts.includes(String(zone.contact_no))) return;
  const numbers = [zone, ...others].map(({ number }) => Number(number));
  const isFull = others.length >= contacts.length;
  if (isFull || Math.max(...numbers) - Math.min(...numbers) >= contacts.length) {
    zone.serial_no = '';
    alerts.push({ type: 'error', text: isFull ? FULL : shared.tooFar });
    return;
  }
  zone.contact_no = contacts.find((contact) => !others.some(({ contact_no }) => contact_no === contact));
}

export const sensors = {
  /** The usual settings of a zone for its kind of sensor. */
  getZoneDefaults(this: Panel, zone: Item): ZoneDefaults {
    const defaults = WIRELESS[kindOf(zone)] ?? UNKNOWN;
    if (!isInThree(this, zone)) return defaults;
    const range = this.getFieldMetaProperty('zone_informations', 'number', 'PLACEHOLDER') ?? '';
    return { ...defaults, contact_no: this.get07ZoneContactNum(zone, range) };
  },
  /** One device takes up to three zones in a row: fire, carbon monoxide, temperature. */
  get07ZoneContactNum(this: Panel, zone: Item, numberRange: string): '0' | '1' | '2' {
    const numbers = numberRangeToCSV(numberRange);
    const place = numbers.indexOf(Number(zone.number));
    const isThere = (back: number) =>
      place >= back &&
      (this.zone_informations ?? []).some(
        ({ number, serial_no }) => serial_no === zone.serial_no && Number(number) === numbers[place - back],
      );
    if (!isThere(1)) return '0';
    return isThere(2) ? '2' : '1';
  },
};
