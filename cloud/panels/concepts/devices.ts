/*
 * Describes the keypads, doors and other modules connected to a panel, and the card formats its
 * readers understand. The ZQ family gets a rich record in which the device type, the way of
 * connection and the firmware version decide what is offered; the ZN family gets a short one, and
 * the Com family none. The card layout is shared: a door's own module uses it for custom cards,
 * and a separate list stores it as named formats.
 */
import { type Concept, type Describe, nameLength } from '../concept';
import {
  choice,
  each,
  type Fields,
  flag,
  group,
  hide,
  is,
  isNot,
  itemNumber,
  itemRange,
  like,
  number,
  serial,
  text,
  type Values,
  when,
  within,
} from '../fields';
import { BUS_ADDRESSES, type Kind } from '../models';
import { patternOfRange } from '../range-pattern';
import { SUPERVISION } from './zones';

/**
 * Stored values of `tipe`, which the conditions below compare with.
 */
export const DOOR = '1';
export const ZONE_EXPANDER = '4';
export const VPLEX = '6';
/**
 * Matches the three-digit numbers from 500 to 999, and so the bus addresses such as 501. Display
 * areas are hidden for them.
 */
const ON_BUS = '[5-9][0-9][0-9]';

/**
 * Gives the keys sitecode_1 to sitecode_8, which are also the names of the stored fields.
 */
export const SITE_CODES = Array.from({ length: 8 }, (_, place) => `sitecode_${place + 1}`);

/** How a card is read: the positions and lengths of the numbers in its bits. */
const cardLayout = (lengthName: string): Fields => ({
  wieg_len: number(lengthName, { MAXLENGTH: 3, ...within('0-255'), Default_Value: '26' }),
  sitecode_p: number('Site Code Position', { MAXLENGTH: 3, ...within('0-255'), Default_Value: '1' }),
  sitecode_l: number('Site Code Length', { MAXLENGTH: 3, ...within('0-255'), Default_Value: '8' }),
  usercode_p: number('User Code Position', { MAXLENGTH: 3, ...within('0-255'), Default_Value: '9' }),
  usercode_l: number('User Code Length', { MAXLENGTH: 3, ...within('0-255'), Default_Value: '16' }),
  usercode_d: number('User Code Digits', { MAXLENGTH: 2, ...within('0-12'), Default_Value: '5' }),
  sitecode_r: flag('Require Site Code'),
  ...Object.fromEntries(
    SITE_CODES.map((key, place) => [
      key,
      number(`Site Code ${place + 1}`, {
        MAXLENGTH: 8,
        PATTERN: '([0-9]{0,8})',
        VALIDATION_MSG: 'Enter up to 8 digits.',
        Default_Value: '',
      }),
    ]),
  ),
});

/**
 * The limit sets the range but not the length: a strike delay of at most 30 still has a MAXLENGTH
 * of 3.
 */
const seconds = (name: string, most: number, Default_Value: string) =>
  number(name, { MAXLENGTH: 3, ...within(`0-${most}`), Default_Value });

/** The options of a door's own module. They are sent in a separate record. */
const doorModule: Fields = group(
  '648 Options',
  {
    zn2_bypass: flag('Activate Zone 2 Bypass'),
    zn2_relck: flag('Relock on Zone 2 Change'),
    zn2_bp_t: seconds('Zone 2 Bypass Time', 240, '30'),
    zn3_rex: flag('Activate Zone 3 Request to Exit'),
    zn3_rex_t: seconds('Zone 3 REX Strike Time', 240, '5'),
    onbrd_spkr: flag('Activate Onboard Speaker', 'Y'),
    nocomwpanl: flag('No Communication with Panel'),
    card_opts: choice('Card Options', { Standard: 'S', Custom: 'C' }, 'S'),
    ...each(cardLayout('Wiegand Code Length'), hide(isNot('card_opts', 'C'))),
  },
  hide(isNot('prg_648', 'Y')),
);
/**
 * Includes the keys of the card layout. Code that splits a device into its two records can rely on
 * this list staying in step with the fields above.
 */
export const DOOR_MODULE = Object.keys(doorModule);

/**
 * For a panel with eight areas this is "1-8", so a new device starts with all of them.
 */
const allAreas = (kind: Kind) => `1-${kind.areas}`;

/**
 * Accepts single numbers and ranges separated by commas. "1,3-5" passes and "1," doesn't. The
 * outer question mark allows an empty list, which is the default for egress areas.
 */
const areaList = (name: string, Default_Value: string) =>
  text(name, 100, {
    PATTERN: '([0-9]+(-[0-9]+)?(,[0-9]+(-[0-9]+)?)*)?',
    VALIDATION_MSG: 'Enter areas like 1,3-5.',
    Default_Value,
  });

/**
 * The numbers a device can have. Most models get a range with a few extra addresses, the ZQ580 a
 * pattern that joins 1-16 with its bus addresses. There the keys after the spread replace those of
 * `itemRange`, so they have to stay below it to allow three digits.
 */
const largeNumber = (kind: Kind) => {
  if (kind.model === 'ZQ580') {
    const addresses = patternOfRange(BUS_ADDRESSES.join(','));
    return number('Number', {
      ...itemRange('1-16', 2),
      PLACEHOLDER: '1-16 or any GY address',
      MAXLENGTH: 3,
      PATTERN: `(${patternOfRange('1-16')}|${addresses})`,
      VALIDATION_MSG: 'Valid values are 1-16 and the GY addresses 501-961.',
    });
  }
  // With a device range of "1-8", a ZQ380 from version 191 on gets "1-8, 501, 601, 701". Older
  // versions get the range alone.
  const addresses = kind.model === 'ZQ380' ? ', 501, 601, 701' : ', 501';
  return itemNumber(`${kind.devices}${kind.since(191) ? addresses : ''}`, 2);
};

/**
 * The choices grow with the version: spreading `false` adds nothing, so an older panel doesn't
 * offer the type and `check` refuses its code.
 */
const large = (kind: Kind): Concept => {
  const types: Values = {
    Door: DOOR,
    Fire: '2',
    Keypad: '3',
    ...(kind.since(193) && { 'Zone Expander': ZONE_EXPANDER }),
    ...(kind.since(191) && { 'V-Plex': VPLEX }),
  };
  const ways: Values = {
    'Keypad Bus': 'K',
    ...(kind.since(191) && { Wireless: 'W' }),
    ...(kind.since(201) && { Network: 'N' }),
  };
  // Hides the radio settings, serial number and supervision time, unless the device is wireless.
  const wired = hide(isNot('comm_type', 'W'));
  // Zone expanders and V-Plex modules have no areas to show or arm.
  const noAreas = hide(is('tipe', ZONE_EXPANDER, VPLEX));
  // `tracked` has no form. Its blank value is a boolean, so `check` stores true when exactly
  // `true` was sent, and false for other values except those it may keep as null.
  return {
    order: 100,
    full: true,
    list: true,
    fields: {
      number: largeNumber(kind),
      name: text('Name', nameLength(kind)),
      tipe: choice('Device Type', types, '3'),
      comm_type: choice('Communication Type', ways, 'K'),
      serial_num: serial(wired),
      supv_time: choice('Supervision Time', SUPERVISION, '3', wired),
      ...when(kind.since(202), { private_door: flag('Private Door', 'N', hide(isNot('tipe', DOOR))) }),
      ...each({ disp_areas: areaList('Display Areas', allAreas(kind)) }, noAreas, hide(like('number', ON_BUS))),
      auto_force: flag('Auto Arm Force', 'N', noAreas),
      ...each(
        {
          ...each(
            {
              acc_areas: areaList('Access Areas', allAreas(kind)),
              egr_areas: areaList('Egress Areas', ''),
              strk_time: seconds('Strike Time', 240, '5'),
            },
            hide(is('private_door', 'Y')),
          ),
          strk_delay: seconds('Strike Delay', 30, '0'),
          fire_exit: flag('Fire Exit Release'),
          public_dr: flag('Public Door'),
          output_grp: flag('Output Group'),
          override: flag('Schedule Override'),
          door_rts: flag('Door Real-Time Status'),
          door_force: flag('Send Force Message'),
          prg_648: flag('Program 648 Options'),
        },
        hide(isNot('tipe', DOOR)),
      ),
      ...doorModule,
    },
    initial: { tracked: false },
  };
};

/**
 * A panel without wired outputs has no wireless switch, and its devices start as "Y", which keeps
 * the serial number visible. With wired outputs the switch appears and starts at "N", which hides
 * it.
 */
const small = (kind: Kind): Concept => {
  const wired = hide(is('wireless', 'N'));
  return {
    order: 100,
    full: true,
    list: true,
    fields: {
      number: itemNumber(kind.devices ?? '', 2),
      name: text('Name', nameLength(kind)),
      ...when(kind.wiredOutputs > 0, { wireless: flag('Wireless') }),
      ...when(kind.since(202), { door: flag('Door'), network: flag('Network') }),
      serial_num: serial(wired),
      supv_time: choice('Supervision Time', SUPERVISION, '3', wired),
    },
    initial: { wireless: kind.wiredOutputs > 0 ? 'N' : 'Y' },
  };
};

/**
 * The families differ in their fields but share the concept name, so readers of a device can't
 * count on `tipe` or `wireless` being there.
 */
export const device_informations: Describe = (kind) => {
  if (kind.family === 'Com') return undefined;
  return kind.family === 'ZQ' ? large(kind) : small(kind);
};

/**
 * Needs a ZQ panel of version 183 or later. The number has one digit here, unlike the two digits
 * of devices.
 */
export const card_formats: Describe = (kind) =>
  kind.family === 'ZQ' && kind.since(183)
    ? {
        order: 101,
        full: true,
        list: true,
        fields: { number: itemNumber('1-8', 1), name: text('Name', nameLength(kind)), ...cardLayout('Wiegand Length') },
      }
    : undefined;
