/*
 * Turns zones, devices and card formats into lists of name and value lines for a printed sheet.
 * Fixed label tables are paired with the stored fields of an item, and values that need the
 * field's definition are fetched through the `words` callback of the caller. Flags of the item,
 * its type and the panel model decide which lines appear, and the order in the code is the order
 * on paper. The functions only read their arguments; sheet.ts turns the resulting values into
 * text.
 */
import { commas_to_range } from '@/common/filters/numbers';
import { device_comm_type, device_type } from '@/common/filters/systems';
import { isFromVersion } from '@/common/programming/capabilities';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';
import { isWireless } from '@/common/programming/wiring';

/** A name with its value. Values are printed as they are stored, or in the words of the field's definition. */
export type Line = readonly [name: string, value: unknown];
/**
 * The caller binds it to one item, so a field name is enough to get the printed value.
 */
type Words = (field: string) => string;

/**
 * Leaves lines out, but does not delay them: the arguments are computed even if the condition is
 * false. So `contactOf` also runs for a wired zone and must cope with missing fields.
 */
const when = (condition: boolean, ...lines: Line[]): Line[] => (condition ? lines : []);
/**
 * The lines follow the order of the keys in `names`. A field that the item lacks still gets its
 * line, with an undefined value.
 */
const listed = (item: Item, names: Readonly<Record<string, string>>): Line[] =>
  Object.entries(names).map(([field, name]) => [name, item[field]]);

/**
 * The place in these two lists is the contact number, counted from 0.
 */
const INSIDE_OR_OUT = ['Internal', 'External'];
const TRANSMITTER = ['Internal (Contact 1)', 'Internal (Contact 2)', 'Contact 3', 'Contact 4'];

/** Sensors of some kinds have several contacts; the first two digits of the serial number tell the kind. */
function contactOf({ serial_no, contact_no }: Item): string {
  // A missing contact becomes NaN, which matches no place in the lists and is not 0, so the result
  // is empty.
  const contact = Number(contact_no ?? NaN);
  // For example, 08000001 becomes 8000001, and divided by a million and rounded down gives 8. The
  // leading zero does no harm.
  const kind = Math.floor(Number(serial_no) / 1_000_000);
  if (kind === 1) return INSIDE_OR_OUT[contact] ?? '';
  if (kind === 8) return TRANSMITTER[contact] ?? '';
  return contact === 0 ? '0' : '';
}

export const zoneLines = (zone: Item, words: Words): Line[] => [
  ['Zone Number', zone.number],
  ['Zone Type', words('tipe')],
  ['Zone Area', words('area_list')],
  ['Wireless', zone.wireless],
  ...when(
    zone.wireless === 'Y',
    ['Serial Number', zone.serial_no],
    ['Contact Internal/External', contactOf(zone)],
    ...when(Number(zone.contact_no) > 0, ['Contact Normally Open', zone.wl_con_no]),
    ['Supervision Time', words('supv_tm_se')],
    ['LED Operation', zone.wl_led_en],
    ['Disarm Disable', zone.wl_dis_dis],
    ['PIR Pulse Count', words('wl_pulse')],
    ['PIR Sensitivity', words('wl_sense')],
  ),
];

/**
 * Yields sitecode_1 to sitecode_8, counting from 1 although `place` begins at 0.
 */
const SITE_CODES = Object.fromEntries(
  Array.from({ length: 8 }, (_, place) => [`sitecode_${place + 1}`, `Site Code ${place + 1}`]),
);
/**
 * The order of the keys is the printed order, so the spread site codes stand between the speaker
 * and the code length.
 */
const DOOR_MODULE = {
  card_opts: 'Card Options',
  nocomwpanl: 'No Communication with Panel',
  number: 'Device Number',
  onbrd_spkr: 'Activate Onboard Speaker',
  ...SITE_CODES,
  sitecode_l: 'Site Code Length',
  sitecode_p: 'Site Code Position',
  sitecode_r: 'Require Site Code',
  usercode_d: 'User Code Digits',
  usercode_l: 'User Code Length',
  usercode_p: 'User Code Position',
  wieg_len: 'Wiegand Code Length',
  zn2_bp_t: 'Zone 2 Bypass Time',
  zn2_bypass: 'Activate Zone 2 Bypass',
  zn2_relck: 'Relock on Zone 2 Change',
  zn3_rex: 'Activate Zone 3 Request to Exit',
  zn3_rex_t: 'Zone 3 REX Strike Time',
};
const DOOR = {
  strk_delay: 'Strike Delay',
  fire_exit: 'Fire Exit Release',
  public_dr: 'Public Door',
  output_grp: 'Output Group',
  override: 'Schedule Override',
  door_rts: 'Door Real-Time Status',
  door_force: 'Send Force Message',
  prg_648: 'Program 648 Options',
};

/** On the large panels devices belong to areas. */
function accessLines(device: Item, type: string): Line[] {
  // Types are compared as text here, because `deviceLines` has already converted them.
  if (type === '4' || type === '6') return [];
  const areas: Line[] = [
    ['Display Areas', commas_to_range(device.disp_areas)],
    ['Auto Arm Force', device.auto_force],
  ];
  // Other types end with the two lines above. A door adds its own settings, but a private door
  // goes without access areas, egress areas and strike time.
  if (type !== '1') return areas;
  return [
    ...areas,
    ...when(
      device.private_door !== 'Y',
      ['Access Areas', commas_to_range(device.acc_areas)],
      ['Egress Areas', device.egr_areas],
      ['Strike Time', device.strk_time],
    ),
    ...listed(device, DOOR),
  ];
}

export function deviceLines(device: Item, words: Words, panel: Panel, hasPrivateDoors: boolean): Line[] {
  // A missing type becomes an empty string, which leaves out the line with the device type. A type
  // stored as a number compares like its text.
  const type = String((device.tipe ?? '') as string);
  const isDoor = type === '1';
  return [
    ['Device Number', device.number],
    ['Device Name', device.name],
    ...when(Boolean(device.comm_type) && type !== '6', [
      'Device Communication Type',
      device_comm_type(device.comm_type),
    ]),
    ...when(type !== '', ['Device Type', device_type(type)]),
    ...when(isDoor && hasPrivateDoors, ['Private Door', device.private_door]),
    ...(panel.isZQ580Family(panel.panel_model) ? accessLines(device, type) : []),
    ...when(
      isWireless(panel, 'device_informations', device),
      ['Serial Number', device.serial_num],
      ['Supervision Time', words('supv_time')],
    ),
    ...when(isDoor && device.prg_648 === 'Y', ...listed(device, DOOR_MODULE)),
  ];
}

const CARD = {
  number: 'Card Format Number',
  name: 'Card Format Name',
  wieg_len: 'Wiegand Length',
  sitecode_p: 'Site Code Position',
  sitecode_l: 'Site Code Length',
  usercode_p: 'User Code Position',
  usercode_l: 'User Code Length',
  sitecode_r: 'Require Site Code',
  ...SITE_CODES,
  usercode_d: 'User Code Digits',
};
/**
 * Both conditions must hold, or sheet.ts prints no section for card formats.
 */
export const hasCardFormats = (panel: Panel): boolean =>
  panel.isZQ580Family(panel.panel_model) && isFromVersion(183, panel.panel_version);
export const cardLines = (format: Item): Line[] => listed(format, CARD);
