import type { FieldTemplate } from '@/common/api/templates';
import { hasWirelessSwitch, isZNLPlus } from '@/common/config/panel-models';
import { VALIDATION_PATTERNS } from '@/common/config/validation-patterns';
import { twGreaterThanOrEqual } from '@/common/forms/checks';
import { twNumberToString, twZeroPad } from '@/common/forms/formats';

export type ListConcept = 'communication' | 'remote_options' | 'system_options' | 'system_reports';

/** A field that a template for small panels can set. It is a switch, unless it has choices or a text. */
export interface ListField {
  readonly name: string;
  readonly label: string;
  readonly tooltip?: string;
  readonly choices?: Readonly<Record<string, string>>;
  readonly hint?: string;
  /** The rules and the format of a text field. */
  readonly text?: (template: FieldTemplate, isIncluded: Readonly<Record<string, boolean>>) => object;
  readonly when?: (template: FieldTemplate) => boolean;
}
export interface ListCard {
  readonly title: string;
  readonly concept: ListConcept;
  readonly fields: readonly ListField[];
  readonly within?: readonly ListCard[];
}

const text = (pattern: keyof typeof VALIDATION_PATTERNS, words: string, more?: object) => () => ({
  pattern: VALIDATION_PATTERNS[pattern],
  messages: { pattern: words },
  ...more,
});
const padded = (pattern: keyof typeof VALIDATION_PATTERNS, digits: number, words: string) =>
  text(pattern, words, { format: twZeroPad(digits) });

const ip = text('IP_ADDRESS', 'Value must be a valid IP address.');
const port = () => ({ type: 'number', format: twNumberToString, pattern: String.raw`\d+`, max: 65_535 });
const phone = text('PHONE', 'Takes digits, *, #, D, P and commas.', { maxlength: 32 });
const testDays = { hint: '0-60', text: padded('TEST_DAYS', 2, 'Valid values are 0-60.') };
const entryDelay = { hint: '30-250', text: padded('ENTRY_DELAY', 3, 'Valid values are 30-250') };

const isBy =
  (...types: readonly FieldTemplate['receiver_communication'][]) =>
  ({ receiver_communication }: FieldTemplate) =>
    types.includes(receiver_communication);
const reportsByNetwork = isBy('NET', 'WIFI', 'CELL');
const hasOwnReports = ({ communication }: FieldTemplate) => communication.rec2_bkup !== 'Y';
const hasSecondPhone = ({ hardware_model, receiver_communication }: FieldTemplate) =>
  !isZNLPlus(hardware_model) && receiver_communication !== 'CELL';

const RECEIVERS: readonly ListCard[] = [
  {
    title: 'Receiver 1',
    concept: 'communication',
    fields: [
      { name: 'alarms1', label: 'Alarm Reports' },
      { name: 'supv_trbl1', label: 'Supervisory / Trouble' },
      { name: 'o_c_user1', label: 'O/C' },
      { name: 'test_timr1', label: 'Test' },
      { name: 'rec_ip', label: 'Primary IP*', text: ip },
      { name: 'rec_port', label: 'Primary Port*', text: port },
      { name: 'rec2_ip', label: 'Secondary IP*', text: ip },
      { name: 'rec2_port', label: 'Secondary Port*', text: port },
      { name: 'rec1_pri', label: 'First Phone Number', text: phone },
      { name: 'rec1_sec', label: 'Second Phone Number', text: phone },
    ],
  },
  {
    title: 'Receiver 2',
    concept: 'communication',
    fields: [
      { name: 'rec2_bkup', label: 'Receiver 2 Backup' },
      { name: 'alarms2', label: 'Alarm Reports', when: hasOwnReports },
      { name: 'supv_trbl2', label: 'Supervisory / Trouble', when: hasOwnReports },
      { name: 'o_c_user2', label: 'O/C', when: hasOwnReports },
      { name: 'test_timr2', label: 'Test' },
      { name: 'r2_pri_ip', label: 'Primary IP*', text: ip },
      { name: 'r2_pri_prt', label: 'Primary Port*', text: port },
      { name: 'r2_back_ip', label: 'Secondary IP*', text: ip },
      { name: 'r2_bck_prt', label: 'Secondary Port*', text: port },
      { name: 'rec2_pri', label: 'First Phone Number', text: phone, when: hasSecondPhone },
      { name: 'rec2_sec', label: 'Second Phone Number', text: phone, when: hasSecondPhone },
    ],
  },
];

export const LIST_CARDS: readonly ListCard[] = [
  {
    title: 'Communication',
    concept: 'communication',
    fields: [
      {
        name: 'trans_dly',
        label: 'Transmission Delay*',
        hint: '0,15-45',
        text: text('TRANS_DELAY', 'Valid values are 0,15-45.'),
      },
      { name: 'net_trbl', label: 'Send Comm Trouble' },
      { name: 'back_cell', label: 'Backup Cell', when: isBy('NET', 'WIFI', 'CID', 'DD') },
      { name: 'ntest_days', label: 'Net Test Days*', ...testDays, when: isBy('NET', 'WIFI') },
      { name: 'ctest_days', label: 'Cell Test Days*', ...testDays, when: isBy('CELL') },
      {
        name: 'chkin_min',
        label: 'Checkin Minutes*',
        hint: '0,03-240',
        text: padded('CHECKIN_TIME', 3, 'Valid values are 0,03-240.'),
        when: reportsByNetwork,
      },
      {
        name: 'fail_time',
        label: 'Fail Minutes*',
        hint: '0,03-240',
        text({ communication }, isIncluded) {
          const words = 'Valid values are 0,03-240 and value must be greater than the Checkin Minutes.';
          return {
            pattern: VALIDATION_PATTERNS.FAIL_TIME,
            format: twZeroPad(3),
            checks: twGreaterThanOrEqual(isIncluded.chkin_min ? communication.chkin_min : null),
            messages: { pattern: words, greaterThanOrEqual: words },
          };
        },
        when: reportsByNetwork,
      },
    ],
    within: RECEIVERS,
  },
  {
    title: 'Remote Options',
    concept: 'remote_options',
    fields: [
      {
        name: 'crypt_key',
        label: 'Remote Key*',
        text: () => ({ maxlength: 8, messages: { maxlength: '8-character maximum' } }),
      },
    ],
  },
  {
    title: 'System Options',
    concept: 'system_options',
    fields: [
      {
        name: 'arm_mode',
        label: 'System (Arming Mode)',
        choices: { Area: 'N', 'All/Perimeter': 'A', 'Home/Sleep/Away': 'H' },
      },
      { name: 'ent_dly_1', label: 'Entry Delay 1*', ...entryDelay },
      { name: 'ent_dly_2', label: 'Entry Delay 2*', ...entryDelay },
      {
        name: 'exit_dly',
        label: 'Exit Delay*',
        hint: '45-250',
        text: padded('EXIT_DELAY', 3, 'Valid values are 45-250'),
      },
      { name: 'time_chg', label: 'Time Change' },
      {
        name: 'gmt_zone',
        label: 'Hours from GMT*',
        hint: '0-23',
        text: padded('GMT_ZONE', 2, 'Valid values are 0-23'),
      },
      { name: 'celsius', label: 'Celsius' },
      { name: 'eol', label: 'EOL Resistor Value', choices: { '1K': '1', '2.2K': '2' } },
      {
        name: 'use_9500',
        label: 'Built-in 9500 Wireless',
        when: ({ hardware_model }) => hasWirelessSwitch(hardware_model),
      },
    ],
  },
  {
    title: 'System Reports',
    concept: 'system_reports',
    fields: [
      { name: 'zn_restorl', label: 'Zone Restoral Reports' },
      { name: 'open_clse2', label: 'Open/Close Enable Reports' },
      { name: 'abort', label: 'Abort Reports' },
      { name: 'bypass', label: 'Bypass Reports' },
      { name: 'ambush', label: 'Ambush Reports' },
      {
        name: 'chk_in_prt',
        label: 'Entry Check-In Protection',
        tooltip:
          'Requires 182 (683 International) or higher. This feature will send a message to the central station receiver when the entry delay starts. If the panel is not disarmed or go into alarm the receiver will notify your automation software',
      },
    ],
  },
];
