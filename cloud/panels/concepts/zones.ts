/*
 * Describes the form for zones, in which the type decides much of the rest. ZONE_TYPES holds the
 * first values per type; byType turns one of its properties into a rule that follows tipe, and
 * state builds the message, output and output action for each of four states. Other rules hide the
 * area, the disarmed states and the wireless settings where they do not apply, or follow the
 * arming mode and keypad bus in system_options.
 */
import type { Describe } from '../concept';
import {
  choice,
  defaultBy,
  disable,
  each,
  type Fields,
  flag,
  group,
  hide,
  is,
  isNot,
  itemNumber,
  itemRange,
  overrideBy,
  sensorSerial,
  text,
  unlike,
  type Values,
  when,
} from '../fields';
import { hasWiredZones, type Kind, mayJoinKeypadBus } from '../models';
import { nameLength } from '../concept';
import { outputNumber } from './outputs';

/**
 * A property left out means that the type has no say: byType makes no entry for it.
 */
interface ZoneType {
  readonly label: string;
  /** The first value of this field in a zone of the type. */
  readonly chime_snd?: string;
  readonly do_act_msg?: string;
  readonly ds_act_msg?: string;
  readonly ao_act_msg?: string;
  readonly as_act_msg?: string;
}
/**
 * Day passes T, T, A, A: trouble while disarmed, whether open or short, and alarm while armed.
 */
const messages = (disarmedOpen: string, disarmedShort: string, armedOpen: string, armedShort: string) => ({
  do_act_msg: disarmedOpen,
  ds_act_msg: disarmedShort,
  ao_act_msg: armedOpen,
  as_act_msg: armedShort,
});
const burglary = messages('-', '-', 'A', 'A');
const emergency = messages('-', '-', 'T', 'A');
const auxiliary = { chime_snd: '0', ...messages('T', 'A', 'T', 'A') };

/**
 * The keys are the stored values of tipe. AR has no messages, and its armed short field takes a
 * style instead. NT has to stay, because new zones begin with it and state takes its defaults from
 * it.
 */
export const ZONE_TYPES: Readonly<Record<string, ZoneType>> = {
  NT: { label: 'Night', ...burglary },
  EX: { label: 'Exit', ...burglary },
  DY: { label: 'Day', chime_snd: '0', ...messages('T', 'T', 'A', 'A') },
  IN: { label: 'Instant', ...messages('N', 'N', 'A', 'A') },
  FI: { label: 'Fire', ...emergency },
  FV: { label: 'Fire Verify', chime_snd: '0', ...emergency },
  PN: { label: 'Panic', ...emergency },
  EM: { label: 'Emergency', ...emergency },
  SV: { label: 'Supervisory', ...emergency },
  CO: { label: 'Carbon Monoxide', ...emergency },
  A1: { label: 'Auxiliary 1', ...auxiliary },
  A2: { label: 'Auxiliary 2', ...auxiliary },
  AR: { label: 'Arming' },
  '--': { label: 'Blank', ...burglary },
};
/** Zones of these types watch day and night, whether or not their area is armed. */
const ALWAYS_ARMED = ['FI', 'PN', 'EM', 'SV', 'FV'];
/**
 * Has CO, A1 and A2 beyond ALWAYS_ARMED, so these lose their area but keep the disarmed fields.
 * Through areaByType, going from NT to FI sets area_list to '--' and going back gives '01', while
 * NT to EX leaves an area such as '03' alone.
 */
export const OUTSIDE_AREAS = ['FI', 'FV', 'PN', 'EM', 'SV', 'CO', 'A1', 'A2'];

/** A zone that joins no area loses its own. Once it can be in one again, it begins in the first. */
const areaByType = [
  defaultBy('tipe', Object.fromEntries(OUTSIDE_AREAS.map((tipe) => [tipe, '--']))),
  defaultBy(
    'tipe',
    Object.fromEntries(Object.keys(ZONE_TYPES).flatMap((tipe) => (OUTSIDE_AREAS.includes(tipe) ? [] : [[tipe, '01']]))),
    is('area_list', '--'),
  ),
];

/**
 * For chime_snd the map has '0' under DY, FV, A1 and A2 and no other entry, so a change to NT
 * brings no new chime.
 */
const byType = (field: Exclude<keyof ZoneType, 'label'>) =>
  defaultBy(
    'tipe',
    Object.fromEntries(
      Object.entries(ZONE_TYPES).flatMap(([tipe, one]) => (one[field] === undefined ? [] : [[tipe, one[field]]])),
    ),
  );

const MESSAGES: Values = { None: '-', Alarm: 'A', Trouble: 'T', Ignore: 'N' };
/**
 * Replaces MESSAGES on the armed short field of AR zones. The letters overlap, with T as Toggle
 * here and Trouble there, so a stored value can be read only together with the type.
 */
const STYLES: Values = { Toggle: 'T', Arm: 'A', Disarm: 'D', Step: 'S', Maintain: 'M' };
const OUTPUT_ACTIONS: Values = { None: '-', Steady: 'S', Pulse: 'P', Momentary: 'M' };
export const SUPERVISION: Values = { None: '0', '3 min': '1', '60 min': '2', '240 min': '3' };

/** The fields for what a zone does in one of its four states. */
const state = (kind: Kind, key: 'do' | 'ds' | 'ao' | 'as', title: string): Fields => {
  const begins = ZONE_TYPES.NT[`${key}_act_msg`] ?? '-';
  // All types but AR are joined into one key, so that leaving AR brings the normal messages back;
  // an override does not end by itself.
  const styles = overrideBy('tipe', {
    AR: { DISPLAY: { NAME: 'Style' }, VALUES: STYLES },
    [Object.keys(ZONE_TYPES)
      .filter((tipe) => tipe !== 'AR')
      .join('|')]: { DISPLAY: {}, VALUES: MESSAGES },
  });
  return group(title, {
    [`${key}_act_msg`]: choice(
      'Message',
      MESSAGES,
      begins,
      byType(`${key}_act_msg`),
      ...(key === 'as' ? [styles] : []),
    ),
    [`${key}_out_num`]: outputNumber(kind, 'Output'),
    [`${key}_out_act`]: choice('Output Action', OUTPUT_ACTIONS, '-', hide(is(`${key}_out_num`, '000'))),
  });
};

const areaChoice = (name: string) =>
  text(name, 2, { ZEROPAD: 2, Default_Value: '00' }, disable(is('system_options.arm_mode', 'A', 'H', 'G')));

export const ON_KEYPAD_BUS = ['E', 'D'];
export const OWN_BUS_ZONES = '201-203';

const zoneNumber = (kind: Kind) => {
  // On the bus, zones 201 to 203 join the range of the kind, and the N entry leads back to the
  // plain range. The condition below keeps this rule away from kinds that have no kpad_input.
  const onBus = { DISPLAY: itemRange(`${kind.zones}, ${OWN_BUS_ZONES}`, 3) };
  const byBus = overrideBy('system_options.kpad_input', { N: { DISPLAY: {} }, [ON_KEYPAD_BUS.join('|')]: onBus });
  return itemNumber(kind.zones, 3, ...(mayJoinKeypadBus(kind) && kind.since(193) ? [byBus] : []));
};

/**
 * Without wired zones there is no wireless field, so initial sets 'Y' and the wireless settings
 * are not hidden. The PIR settings have a further condition: the serial number must begin with 02
 * or 09.
 */
export const zone_informations: Describe = (kind) => ({
  order: 120,
  full: true,
  list: true,
  fields: {
    number: zoneNumber(kind),
    name: text('Name', nameLength(kind)),
    tipe: choice(
      'Zone Type',
      Object.fromEntries(Object.entries(ZONE_TYPES).map(([tipe, { label }]) => [label, tipe])),
      'NT',
    ),
    area_list: text('Area', 2, { ZEROPAD: 2, Default_Value: '01' }, hide(is('tipe', ...OUTSIDE_AREAS)), ...areaByType),
    folow_area: areaChoice('Follow Area'),
    ...when(kind.family === 'ZQ', { rptareaacc: areaChoice('Report Area Account') }),
    ...when(hasWiredZones(kind), { wireless: flag('Wireless') }),
    chime_snd: choice(
      'Chime Sound',
      { None: '0', 'Chime 1': '1', 'Chime 2': '2', 'Chime 3': '3' },
      '0',
      byType('chime_snd'),
    ),
    ...group('Wireless', {
      serial_no: sensorSerial(),
      ...each(
        {
          contact_no: choice('Contact', { 0: '0', 1: '1', 2: '2', 3: '3' }, '0'),
          supv_tm_se: choice('Supervision Time', SUPERVISION, '3'),
          wl_con_no: flag('Contact Normally Open', 'N', hide(is('contact_no', '0'))),
          wl_led_en: flag('LED Operation', 'Y'),
          wl_dis_dis: flag('Disarm Disable'),
          ...each(
            {
              wl_pulse: choice('PIR Pulse Count', { 1: '1', 2: '2', 3: '3', 4: '4' }, '2'),
              wl_sense: choice('PIR Sensitivity', { Low: 'L', High: 'H' }, 'L'),
            },
            hide(unlike('serial_no', '(02|09).*')),
          ),
        },
        hide(isNot('wireless', 'Y')),
      ),
    }),
    ...each(
      { ...state(kind, 'do', 'Disarmed Open'), ...state(kind, 'ds', 'Disarmed Short') },
      hide(is('tipe', ...ALWAYS_ARMED)),
    ),
    ...state(kind, 'ao', 'Armed Open'),
    ...state(kind, 'as', 'Armed Short'),
  },
  initial: { wireless: hasWiredZones(kind) ? 'N' : 'Y' },
});
