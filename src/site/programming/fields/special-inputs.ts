import type { ConceptKey } from '@/common/config/panel-concepts';
import { isSmallestZQ } from '@/common/config/panel-models';
import { twCapitalize } from '@/common/forms/formats';
import { between } from '@/common/lib/numbers';
import type { Choices } from '@/common/programming/form/entity';
import { isFrom, PanelCapabilitiesService } from '@/common/programming/gates';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';
import { maySeeRemoteKey } from '../remote-key';
import { disableNetworkToggle, entryFor } from './zone-rules';

/** Where a field is not simply what the definition makes of it. */
export interface Input {
  /** There is nothing to enter. */
  readonly isAbsent?: boolean;
  readonly choices?: Choices;
  readonly isLocked?: boolean;
  /** Can be changed whatever the rules of the definition say. */
  readonly isFree?: boolean;
  /** The only value that makes sense. It is shown, and written once something is changed that leads to it. */
  readonly value?: string;
  /** Rules and formats of a text. */
  readonly text?: object;
}

interface Case {
  /** None: for every field of the concept. */
  readonly field?: string;
  readonly when?: (item: Item, panel: Panel) => boolean;
  readonly input: Input | ((item: Item, panel: Panel) => Input);
}

const absent: Input = { isAbsent: true };
const choice = (choices: Choices, more?: Omit<Input, 'choices'>): Input => ({ choices, ...more });

// Supervision

const SLOW = { None: '0', '60 min': '2', '240 min': '3' };
const QUICK = { None: '0', '3 min': '1', '60 min': '2', '240 min': '3' };
const WATCHED_CLOSELY = ['FI', 'FV', 'SV'];

// Devices of the large panels, which are reached in different ways

const DOOR = '1';
const KEYPAD = '3';
const ZONE_EXPANDER = '4';
const BUS = { 'Keypad Bus': 'K' };
const WIRELESS = { Wireless: 'W' };
const NETWORK = { Network: 'N' };
const DOORS = { Door: DOOR, 'Zone Expander': ZONE_EXPANDER };
const V_PLEX = { 'V-Plex': '6' };

const { canHaveWirelessDoors, supportsNetworkKeypad, supportsVplex, supportsZoneExpander } = PanelCapabilitiesService;
const onDoorBus = ({ number }: Item, panel: Panel) => panel.keypadOrGYBus(number!) === 'GY Bus';
const isVplex = ({ number }: Item, panel: Panel) => supportsVplex(entryFor(panel)) && panel.isVplexNumber(number!);
/** No keypad has such an address. */
const instead = ({ tipe }: Item, value: string) => (tipe === KEYPAD ? { value } : {});

// Zones

const ofWireless = { pattern: String.raw`(0[1-46-9]|1[0-3])\d{6}`, maxlength: 8 };
const areas = (panel: Panel, none?: string): Choices => [
  ...(none ? [{ label: '-', value: none }] : []),
  ...(panel.area_informations ?? []).map(({ number, name }) => {
    const value = panel.padNumber('area_informations', number!);
    return { label: String((name ?? '') as string).trim() || value, value };
  }),
];

/** The first case that holds counts. What has none is drawn as the definition says. */
const CASES: Partial<Record<ConceptKey, readonly Case[]>> = {
  remote_options: [{ field: 'crypt_key', when: () => !maySeeRemoteKey(), input: absent }],
  output_informations: [
    {
      field: 'out_supv',
      when: ({ serial_num }) => between(Number(serial_num), 15_200_000, 15_999_999),
      input: choice(QUICK),
    },
    { field: 'out_supv', input: choice(SLOW) },
  ],
  device_informations: [
    { field: 'comm_type', when: (_, panel) => !panel.isZQ580Family(panel.panel_model), input: absent },
    {
      field: 'comm_type',
      when: (item, panel) => item.tipe === DOOR && onDoorBus(item, panel),
      input: choice({ 'GY Bus': 'K', ...NETWORK }),
    },
    {
      field: 'comm_type',
      when: ({ tipe }, panel) => tipe === DOOR && canHaveWirelessDoors(entryFor(panel)),
      input: choice({ ...BUS, ...NETWORK, ...WIRELESS }),
    },
    {
      field: 'comm_type',
      when: (item, panel) => item.tipe === ZONE_EXPANDER && onDoorBus(item, panel),
      input: choice(NETWORK, { isLocked: true, value: 'N' }),
    },
    {
      field: 'comm_type',
      when: ({ tipe }) => tipe === DOOR || tipe === ZONE_EXPANDER,
      input: choice({ ...BUS, ...NETWORK }),
    },
    {
      field: 'comm_type',
      when: (_, panel) => !supportsNetworkKeypad(entryFor(panel)),
      input: choice({ ...BUS, ...WIRELESS }),
    },
    { field: 'comm_type', when: ({ number }) => Number(number) === 1, input: choice(BUS) },
    { field: 'comm_type', input: choice({ ...BUS, ...WIRELESS, ...NETWORK }) },

    {
      field: 'tipe',
      when: (item, panel) => isVplex(item, panel) && isSmallestZQ(panel.panel_model),
      input: choice(V_PLEX, { isLocked: true, value: V_PLEX['V-Plex'] }),
    },
    {
      field: 'tipe',
      when: (item, panel) => isVplex(item, panel) && supportsZoneExpander(entryFor(panel)),
      input: (item) => choice({ ...DOORS, ...V_PLEX }, instead(item, DOOR)),
    },
    {
      field: 'tipe',
      when: (item, panel) =>
        !isVplex(item, panel) &&
        onDoorBus(item, panel) &&
        !isSmallestZQ(panel.panel_model) &&
        supportsZoneExpander(entryFor(panel)),
      input: (item) => choice(DOORS, instead(item, DOOR)),
    },
    {
      field: 'tipe',
      when: (item, panel) => supportsVplex(entryFor(panel)) && (isVplex(item, panel) || onDoorBus(item, panel)),
      input: absent,
    },

    { field: 'network', input: (item, panel) => ({ isLocked: disableNetworkToggle(panel, item) }) },
  ],
  card_formats: [
    {
      when: ({ number }, panel) => Number(number) === 8 && isFrom(192, panel.panel_version),
      input: { isFree: true },
    },
  ],
  zone_informations: [
    {
      field: 'contact_no',
      when: ({ serial_no }, panel) => panel.zoneHasExternalInternalContacts(serial_no),
      input: choice({ Internal: '0', External: '1' }),
    },
    {
      field: 'contact_no',
      when: ({ serial_no }, panel) => panel.zoneHasFourInternalContacts(serial_no),
      input: choice({
        'Internal (Contact 1)': '0',
        'Internal (Contact 2)': '1',
        'Contact 3': '2',
        'Contact 4': '3',
      }),
    },
    {
      field: 'contact_no',
      when: ({ serial_no }, panel) => panel.zoneHasThreeContacts9568(serial_no, entryFor(panel)),
      input: ({ contact_no }) =>
        contact_no === '0' ? choice({ Fire: '0' }, { isLocked: true }) : choice({ CO: '1', Temp: '2' }),
    },
    {
      field: 'contact_no',
      when: ({ serial_no }, panel) => panel.zoneHasOneContact(serial_no),
      input: { isLocked: true, value: '1' },
    },
    { field: 'contact_no', input: { isLocked: true } },
    {
      field: 'supv_tm_se',
      when: ({ tipe }) => WATCHED_CLOSELY.includes(String(tipe)),
      input: choice(QUICK),
    },
    { field: 'supv_tm_se', input: choice(SLOW) },
    { field: 'area_list', input: (_, panel) => choice(areas(panel)) },
    { field: 'folow_area', input: (_, panel) => choice(areas(panel, '00')) },
    { field: 'rptareaacc', input: (_, panel) => choice(areas(panel, '00')) },
    { field: 'serial_no', when: ({ wireless }) => wireless !== 'Y', input: absent },
    { field: 'serial_no', input: { text: ofWireless } },
  ],
};

export function inputFor(panel: Panel, concept: ConceptKey, field: string, item: Item): Input {
  const found = CASES[concept]?.find((one) => (one.field ?? field) === field && (!one.when || one.when(item, panel)));
  if (!found) return {};
  return typeof found.input === 'function' ? found.input(item, panel) : found.input;
}

/** Of a zone on a V-Plex loop: a letter or a zero, then a number of up to twenty bits. */
export const V_PLEX_SERIAL = {
  pattern: String.raw`[A0](0\d{6}|10([0-3]\d{4}|4([0-7]\d{3}|8([0-4]\d\d|5([0-6]\d|7[0-5])))))`,
  maxlength: 8,
  required: true,
  format: twCapitalize,
  messages: { pattern: 'Must be a valid V-Plex serial number' },
};

const SENSORS: Readonly<Record<string, string>> = {
  '01': 'Universal Transmitter',
  '02': 'PIR / Recessed Door',
  '03': 'Glassbreak',
  '04': 'Hold-Up',
  '06': 'Smoke',
  '07': 'Smoke',
  '08': 'Wireless Four Zone Expander',
  '09': 'Wireless PIR',
  '13': '9500R Repeater',
};
/** What a wireless sensor is, by its serial number. */
export const sensorType = ({ serial_no }: Item): string =>
  SENSORS[String((serial_no ?? '') as string).slice(0, 2)] ?? 'Unknown Device';

export const PASSPHRASE = {
  pattern: '[A-Z0-9 .*#-]{8,16}',
  maxlength: 16,
  type: 'password',
  autocomplete: 'new-password',
  secret: true,
  placeholder: 'A-Z 0-9 .*#-',
  messages: Object.fromEntries(
    ['pattern', 'maxlength'].map((key) => [key, 'Accepts 8 to 16 characters: A-Z 0-9 .*#-']),
  ),
};
