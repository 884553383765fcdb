/*
 * Decides which fields the short form of a communicator shows, and with which rules, formats and
 * choices. `COMMUNICATORS` holds what differs between the models; `settingsOf`, `networkOf` and
 * `outputsOf` combine this with the panel's version and values into flat lists of `Field`. Each
 * field names the place it edits, so whoever draws the list needn't know the models. Some fields
 * depend on values that other fields edit, such as `com_type`, `back_cell` and `dhcp`, so the
 * lists must be derived again when these change.
 */
import type { PanelEntry } from '@/common/api/systems';
import { hasSeveralConnectionTypes, isSkyvane, type ModelOf } from '@/common/config/panel-models';
import { VALIDATION_PATTERNS as PATTERNS } from '@/common/config/validation-patterns';
import type { Format } from '@/common/forms/format';
import { padded, twZeroPad } from '@/common/forms/formats';
import type { Rules } from '@/common/forms/rules';
import { isFromVersion } from '@/common/programming/capabilities';
import type { Panel } from '@/common/programming/panel';
import { outputValues } from '../fields/zone-rules';

type Concept = 'communication' | 'system_options' | 'network_options' | 'output_options' | 'remote_options';
type Entry = Pick<PanelEntry, 'comm_type'>;

interface Text extends Rules {
  readonly placeholder?: string;
  readonly format?: Format;
  readonly inputmode?: 'numeric';
  readonly autocomplete?: string;
}
export interface Field {
  readonly concept: Concept;
  /**
   * The property within the concept: `communication` with `rec_ip` stands for
   * `panel.communication.rec_ip`.
   */
  readonly name: string;
  readonly label: string;
  readonly kind: 'text' | 'choice' | 'switch' | 'time';
  readonly text?: Text;
  readonly options?: Readonly<Record<string, string>> | readonly string[];
  readonly isLocked?: boolean;
}

/**
 * These three are values of `com_type`. They are texts and are compared strictly, so a number 6
 * would not count as `CELL`.
 */
const CELL = '6';
const NETWORK = '7';
const WIFI = '1';

/**
 * The keys are the names in `output_options`, and `lacksOutputs` refers to them.
 */
const OUTPUTS = {
  comm_fail: 'Communication Failure Output',
  arm: 'Armed Output',
  r_arm_out: 'Remote Arming Output',
  disarm_out: 'Disarmed Output',
};

/**
 * A property left out means that the model lacks the feature, except for `lacksOutputs`: without
 * it, the model offers all four outputs.
 */
interface Communicator {
  /** The label for the way in which it is connected. */
  readonly connection: 'Connection Type' | 'Communication Type';
  /** The ways in which it can report, if there is a choice. */
  readonly ways?: Readonly<Record<string, string>>;
  /** The labels of the fields for the days between two tests, as far as there are such fields. */
  readonly tests?: { readonly ctest_days?: string; readonly ntest_days?: string };
  readonly hasWeather?: (version: unknown) => boolean;
  readonly hasHouseCode?: (version: unknown) => boolean;
  readonly lacksOutputs?: readonly string[];
}

/**
 * The key type demands an entry for each model of both groups, so a model added there doesn't
 * compile until it is described here.
 */
const COMMUNICATORS: Readonly<Record<ModelOf<'Skyvane' | 'simple'>, Communicator>> = {
  SkyvaneV: {
    connection: 'Connection Type',
    tests: { ctest_days: 'Test Days' },
    // More than a comparison of numbers: the tests expect the field for version 172, but neither
    // for 171 nor for 600.
    hasWeather: (version) => isFromVersion(172, version),
  },
  NetvaneV: {
    connection: 'Communication Type',
    tests: { ntest_days: 'Test Days' },
    lacksOutputs: ['disarm_out'],
  },
  Twinvane: {
    connection: 'Connection Type',
    ways: { Cell: CELL, Network: NETWORK, Wifi: WIFI },
    tests: { ctest_days: 'Cell Test Days', ntest_days: 'Net Test Days' },
    hasWeather: () => true,
  },
  MicroSkyvane: {
    connection: 'Communication Type',
    tests: { ctest_days: 'Test Days' },
    lacksOutputs: ['comm_fail', 'r_arm_out'],
  },
  NetvaneQ: {
    connection: 'Connection Type',
    ways: { Cell: CELL, Network: NETWORK },
    hasWeather: () => true,
    // Begins after 191: version 191 has no house code, 212 has one. A version that isn't a number
    // becomes NaN, which gives false.
    hasHouseCode: (version) => Number(version) > 191,
    lacksOutputs: ['r_arm_out'],
  },
};
/** Only communicators use this form. */
export const communicatorOf = ({ panel_model }: Panel): Communicator =>
  COMMUNICATORS[panel_model as keyof typeof COMMUNICATORS];

/**
 * Ties a pattern to the words for a value that doesn't match it. The constants below spread the
 * result and add to it.
 */
const right = (pattern: string, words: string): Text => ({ pattern, messages: { pattern: words } });
const DAYS: Text = {
  ...right(PATTERNS.TEST_DAYS, 'Valid values are 0-60'),
  placeholder: '(00-60 days)',
  format: twZeroPad(2),
};
const CHECK_IN: Text = { ...right(PATTERNS.CHECKIN_TIME, 'Valid values are 0,3-240'), inputmode: 'numeric' };
const FAIL: Text = { ...right(PATTERNS.FAIL_TIME, 'Valid values are 0,3-240'), inputmode: 'numeric' };
const ADDRESS: Text = {
  ...right(PATTERNS.IP_ADDRESS, 'Please enter a valid IP address'),
  placeholder: 'iP4 Address',
};
/**
 * `required` holds for the ports of both receivers, whether or not an address is entered.
 */
const PORT: Text = {
  ...right(PATTERNS.PORT, 'Please enter a valid port (0-65535)'),
  required: true,
  placeholder: 'up to 5 digits',
  format: padded(5),
};
const HOUSE_CODE: Text = {
  ...right(PATTERNS.HOUSE_CODE, 'Please enter a valid number (0-50)'),
  placeholder: '0-50',
  inputmode: 'numeric',
};
const HOURS: Text = {
  ...right(PATTERNS.GMT_ZONE, 'Please enter a valid number (0-23 hours)'),
  placeholder: '(0-23 hours)',
  inputmode: 'numeric',
};
/** A panel without a ZIP code contains zeros. */
const ZIP: Text = {
  ...right(String.raw`\d{5}|0+`, 'Must be 5 digits'),
  format: { show: (value) => (/^0+$/.test(String(value)) ? '' : value) },
  inputmode: 'numeric',
};
/**
 * The first international firmware. It has a field of its own for postal codes, which can be longer and contain
 * letters.
 */
const FIRST_INTERNATIONAL = 600;
/**
 * Replaces what doesn't suit letters: the pattern, its message and the numeric keyboard. The
 * `format` of `ZIP` stays, so a code of zeros still shows as empty. "K1A0B6" matches, but a space
 * or a hyphen doesn't.
 */
const POSTAL_CODE: Text = { ...ZIP, pattern: '[0-9A-Za-z]{0,10}', messages: {}, inputmode: undefined };

/**
 * Takes the concept first, so that the helpers below can be made once for each. The kind is
 * `text`; a field of another kind spreads the result and then sets its own `kind`, which has to
 * come after the spread.
 */
const fieldsIn =
  (concept: Concept) =>
  (name: string, label: string, text: Text = {}): Field => ({ concept, name, label, kind: 'text', text });
const communication = fieldsIn('communication');
const system = fieldsIn('system_options');
const network = fieldsIn('network_options');

/**
 * Made for spreading into a list, where an empty array adds nothing. Its fields are built even if
 * the condition fails, so building them must not depend on it. An undefined condition counts as
 * false, which suits calls like `hasHouseCode?.()`.
 */
const when = (condition: boolean | undefined, ...fields: Field[]): Field[] => (condition ? fields : []);

/** What brings a communicator into service: how it reports, and when. */
export function settingsOf(panel: Panel): Field[] {
  const { panel_model, panel_version, communication: reporting } = panel;
  const { ways, tests = {}, hasWeather, hasHouseCode } = communicatorOf(panel);
  // `isSkyvane` decides this, not the sound of the name: by the tests, Twinvane has the check-in
  // fields and MicroSkyvane has none.
  const checksIn = isSkyvane(panel_model);
  // Cell can only back up some other way, so the current way must be one of the model's and not
  // Cell. NetvaneQ offers a backup with "7" but not with "6"; SkyvaneV has no `ways`, so there it
  // is false.
  const mayBackUp = Object.values(ways ?? {}).some((way) => way !== CELL && way === reporting?.com_type);
  // Version 599 still gets the field `weather`, while 600 gets `weather_in`. Both have the same
  // label, so only the name tells them apart.
  const isInternational = Number(panel_version) >= FIRST_INTERNATIONAL;
  return [
    ...when(ways !== undefined, {
      ...communication('com_type', 'Communication Type'),
      kind: 'choice',
      options: ways,
    }),
    ...when(mayBackUp, { ...communication('back_cell', 'Backup Cell'), kind: 'switch' }),
    { ...communication('a_recl_tm', 'Test Time'), kind: 'time' },
    ...Object.entries(tests).map(([name, label]) => communication(name, label, DAYS)),
    ...when(
      checksIn,
      communication('chkin_min', 'Check-in Minutes', CHECK_IN),
      communication('fail_time', 'Fail Time', FAIL),
    ),
    ...when(
      checksIn && mayBackUp && reporting?.back_cell === 'Y',
      communication('bckp_chkin', 'Backup Check-in Minutes'),
      communication('bckp_fail', 'Backup Fail Time'),
    ),
    communication('rec_ip', 'First Receiver IP', ADDRESS),
    communication('rec_port', 'First Receiver Port', PORT),
    communication('rec2_ip', 'Second Receiver IP', ADDRESS),
    communication('rec2_port', 'Second Receiver Port', PORT),
    ...when(hasHouseCode?.(panel_version), system('house_code', 'House Code', HOUSE_CODE)),
    system('gmt_zone', 'Hours From GMT', HOURS),
    ...when(
      hasWeather?.(panel_version),
      isInternational
        ? system('weather_in', 'Weather ZIP Code', POSTAL_CODE)
        : system('weather', 'Weather ZIP Code', ZIP),
    ),
  ];
}

/** Its settings in the customer's own network. */
export function networkOf(panel: Panel, { comm_type }: Entry): Field[] {
  // A model with several ways to connect keeps these fields even if its entry says "cell". A
  // SkyvaneV, which has one way, gets them only if its entry says "network".
  if (comm_type !== 'network' && !hasSeveralConnectionTypes(panel.panel_model)) return [];
  // Locks the four address fields, which stay visible. The programming port and the app key can be
  // edited either way.
  const isLocked = panel.network_options?.dhcp === 'Y'; // then the router assigns the addresses
  return [
    { ...network('dhcp', 'DHCP Enabled?'), kind: 'switch' },
    { ...network('local_ip', 'Local IP'), isLocked },
    { ...network('gateway', 'Gateway'), isLocked },
    { ...network('netmask', 'Subnet Mask'), isLocked },
    { ...network('dns_server', 'DNS Server'), isLocked },
    network('prog_port', 'Programming Port'),
    fieldsIn('remote_options')('app_key', 'App Key', { type: 'password', autocomplete: 'new-password' }),
  ];
}

/** The outputs that follow the communicator's state. */
export function outputsOf(panel: Panel): Field[] {
  const { lacksOutputs = [] } = communicatorOf(panel);
  const options = outputValues(panel);
  // Keeps the order of `OUTPUTS`. For MicroSkyvane, `comm_fail` and `r_arm_out` drop out, which
  // leaves the armed and the disarmed output.
  return Object.entries(OUTPUTS)
    .filter(([name]) => !lacksOutputs.includes(name))
    .map(([name, label]) => ({ concept: 'output_options', name, label, kind: 'choice', options }));
}
