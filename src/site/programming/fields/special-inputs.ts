import type { ConceptKey } from '@/common/config/panel-concepts';
import { twCapitalize } from '@/common/forms/formats';
import { between } from '@/common/lib/numbers';
import { areaChoices } from '@/common/programming/arming';
import type { Choices } from '@/common/programming/form/entity';
import { isFrom } from '@/common/programming/gates';
import type { Panel } from '@/common/programming/panel';
import { contactsOf } from '@/common/programming/sensors';
import type { Item } from '@/common/programming/types';
import { type Limits, limitsOf } from '@/common/programming/wiring';
import { maySeeRemoteKey } from '../remote-key';

export interface Input extends Limits {
  /** Can be changed whatever the rules of the definition say. */
  readonly isFree?: boolean;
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
const choice = (choices: Choices): Input => ({ choices });

// Supervision

const SLOW = { None: '0', '60 min': '2', '240 min': '3' };
const QUICK = { None: '0', '3 min': '1', '60 min': '2', '240 min': '3' };
const WATCHED_CLOSELY = ['FI', 'FV', 'SV'];

// Zones

const NO_AREA = { label: '-', value: '00' };
const ofWireless = { pattern: String.raw`(0[1-46-9]|1[0-3])\d{6}`, maxlength: 8 };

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
  card_formats: [
    {
      when: ({ number }, panel) => Number(number) === 8 && isFrom(192, panel.panel_version),
      input: { isFree: true },
    },
  ],
  zone_informations: [
    { field: 'contact_no', input: (zone, panel) => contactsOf(panel, zone) },
    {
      field: 'supv_tm_se',
      when: ({ tipe }) => WATCHED_CLOSELY.includes(String(tipe)),
      input: choice(QUICK),
    },
    { field: 'supv_tm_se', input: choice(SLOW) },
    { field: 'area_list', input: (_, panel) => choice(areaChoices(panel)) },
    { field: 'folow_area', input: (_, panel) => choice([NO_AREA, ...areaChoices(panel)]) },
    { field: 'rptareaacc', input: (_, panel) => choice([NO_AREA, ...areaChoices(panel)]) },
    { field: 'serial_no', when: ({ wireless }) => wireless !== 'Y', input: absent },
    { field: 'serial_no', input: { text: ofWireless } },
  ],
};

export function inputFor(panel: Panel, concept: ConceptKey, field: string, item: Item): Input {
  const found = CASES[concept]?.find((one) => (one.field ?? field) === field && (!one.when || one.when(item, panel)));
  if (!found) return limitsOf(panel, concept, field, item);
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
