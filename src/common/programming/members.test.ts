/*
 * Checks a panel held in memory: how it numbers and counts its items, converts devices between the
 * cloud's form and its own, and keeps what the cloud refuses. panelWith turns range texts into a
 * definition and then fills the lists, so a case states little more than the model and the numbers
 * in use. The gates and the one-line error texts are called directly, without a panel. Panels are
 * built anew for each test, but the panel services are shared, so the group on refusals sets them
 * back after each of its tests.
 */
import { HttpFailure } from '@/common/api/http';
import { afterEach, describe, expect, test } from 'vitest';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { toDefinition } from './definitions';
import { extractAndFormatVLAPIErrors } from './errors';
import { providePanelServices } from './panel-services';
import { PanelCapabilitiesService } from './capabilities';
import { Panel } from './panel';
import type { Item } from './types';

/**
 * Zones and key fobs overlap in eight numbers, 31-34 and 41-44. This overlap is what tells models
 * that share numbers from those that don't. Zones have 30 + 4 + 4 + 14 = 52 numbers.
 */
const RANGES = {
  zone_informations: '1-30, 31-34, 41-44, 51-64',
  keyfobs: '31-34, 41-44',
  output_informations: '1-4, 31-34, 41-44',
  device_informations: '1-16 or any GY address',
};
/** A panel that holds items with these numbers. */
function panelWith(
  model: string,
  held: Partial<Record<ConceptKey, number[]>>,
  ranges: object = {},
  version = 212,
): Panel {
  // Ranges given by a case are spread last, so they replace the default of the same list and leave
  // the others.
  const texts = Object.entries<string>({ ...RANGES, ...ranges });
  const CONCEPTS = Object.fromEntries(
    texts.map(([key, PLACEHOLDER]) => [
      key,
      { DISPLAY: { isArray: true }, number: { DISPLAY: { PLACEHOLDER, ZEROPAD: 3 } } },
    ]),
  );
  const panel = new Panel(null, model, version, undefined, toDefinition({ panel_def: { CONCEPTS } }));
  // Numbers are held as text padded to the three digits of ZEROPAD, so 5 becomes "005". Cases that
  // look up or add "005" or "031" rely on this.
  for (const [key, numbers] of Object.entries(held))
    panel.setConcept(
      key as ConceptKey,
      numbers!.map((number) => ({ number: String(number).padStart(3, '0') })),
    );
  return panel;
}
/**
 * The last number comes first in the call and both ends are included: upTo(34, 31) gives 31, 32,
 * 33, 34.
 */
const upTo = (last: number, first = 1) => Array.from({ length: last - first + 1 }, (_, i) => first + i);
const SHARED = [...upTo(34, 31), ...upTo(44, 41)];

describe('the next number', () => {
  // The second to fourth cases have zones 1 to 30 in use. With key fobs on 31 to 34, ZN20 goes on
  // at 41, and with all eight shared numbers taken at 51. ZQ580 ignores the same key fobs and
  // answers 31. Answers are not padded, so "2" and not "002".
  test.each<[string, string, Partial<Record<ConceptKey, number[]>>, string | null]>([
    ['is the lowest free one', 'ZQ580', { zone_informations: [1, 3] }, '2'],
    ['jumps over what key fobs took', 'ZN20', { zone_informations: upTo(30), keyfobs: upTo(34, 31) }, '41'],
    ['lies beyond when all shared ones are taken', 'ZN20', { zone_informations: upTo(30), keyfobs: SHARED }, '51'],
    ['shares nothing on a large panel', 'ZQ580', { zone_informations: upTo(30), keyfobs: SHARED }, '31'],
    [
      'is none when the list is full',
      'ZQ580',
      { zone_informations: [...upTo(34), ...upTo(44, 41), ...upTo(64, 51)] },
      null,
    ],
  ])('%s', (_, model, held, expected) => {
    expect(panelWith(model, held).getNextManUp('zone_informations')).toBe(expected);
  });
});

test('a communicator on the keypad bus of another panel has zones 201 to 203 only', () => {
  const panel = panelWith('SkyvaneV', { zone_informations: [1, 2, 201] }, { zone_informations: '1-8, 201-203' }, 200);
  panel.setConcept('system_options', { kpad_input: 'E' });
  // Zones 3 to 8 are free in the range as well, but must not be offered here. That leaves 202 and
  // 203.
  expect(panel.getNextManUp('zone_informations')).toBe('202');
  expect(panel.itemsAvailable('zone_informations')).toBe(2);
});

test('zones that Z-Wave sensors have become take no room from the others', () => {
  const panel = panelWith('NetvaneQ', { zone_informations: [1, 5, 20, 21] }, { zone_informations: '1-4, 21-24' });
  // The ranges hold eight numbers. Zones 1 and 21 use two of them, while 5 and 20 lie outside and
  // must not be subtracted: 8 - 2 = 6, not 4.
  expect(panel.itemsAvailable('zone_informations')).toBe(6);
});

test('the door add-ons make room on the bus; until they are read nobody knows how much there is', () => {
  const panel = panelWith('ZQ580', { device_informations: [1, 501] });
  // This has to come before the first call of room, which sets the feature keys. Unknown room is
  // undefined, not 0.
  expect(panel.itemsAvailable('device_informations')).toBeUndefined();
  const room = (keys: string[]) => {
    panel.setConcept('feature_keys', keys);
    return panel.itemsAvailable('device_informations');
  };
  // Each add-on brings 32 more places: 30, 62, 94.
  expect([room([]), room(['door_add_on_a']), room(['door_add_on_a', 'door_add_on_b'])]).toEqual([30, 62, 94]);
});

test('a full list takes no item, and above all none with the number of another', () => {
  const panel = panelWith('ZQ580', { keyfobs: SHARED });
  expect(panel.addItemToConcept('keyfobs', { number: '031' })).toBe(false);
  expect(panel.keyfobs).toHaveLength(8);
});

describe('gates', () => {
  // The gates are taken off the service and called on their own, so they can't rely on "this".
  const { userCodeSupportsTempOption, supportsRemotePanic, supportsVideoAnalytics, canSendAmbushNotifications } =
    PanelCapabilitiesService;
  // Support doesn't simply begin at one version: the first gate is open at 599, closed from 600 to
  // 690 in the versions tried, and open again at 691.
  test.each([
    [userCodeSupportsTempOption, 'ZQ380', { 190: false, 191: true, 599: true, 600: false, 690: false, 691: true }],
    [supportsRemotePanic, 'ZQ580', { 192: false, 193: true, 600: true, 601: false, 691: false, 692: true }],
    [supportsVideoAnalytics, 'ZQ580', { 192: false, 193: true, 692: false, 693: true }],
    [canSendAmbushNotifications, 'ZQ380', { 200: false }],
  ])('%o', (gateOf, hardware_model, versions) => {
    const answers = Object.keys(versions).map((software_version) => [
      software_version,
      gateOf({ hardware_family: 'ZQ580', hardware_model, software_version }),
    ]);
    expect(Object.fromEntries(answers)).toEqual(versions);
  });
});

describe('devices of the large panels', () => {
  const panel = () => panelWith('ZQ580', {});
  test('carry the options of their door module plainly, and give them back as the cloud takes them', () => {
    const one = panel();
    // The nested record is merged into the device and texts are trimmed, so " 5 " becomes "5" and
    // a text of blanks becomes empty.
    one.setConcept('device_informations', [
      {
        number: '001',
        tipe: '1',
        strk_time: ' 5 ',
        device648: { zn2_bypass: 'Y', sitecode_1: '123 ', sitecode_2: '   ' },
      },
    ]);
    const [device] = one.device_informations!;
    expect(device).toEqual({
      number: '001',
      tipe: '1',
      strk_time: '5',
      zn2_bypass: 'Y',
      sitecode_1: '123',
      sitecode_2: '',
    });
    // The number 1 has to find the item "001". On the way out the door options are nested again,
    // under another name and with the number of the device repeated.
    expect(one.getVLAPIReadyObject('device_informations', 'number', 1)).toEqual({
      number: '001',
      tipe: '1',
      strk_time: '5',
      device648_attributes: { number: '001', zn2_bypass: 'Y', sitecode_1: '123', sitecode_2: '' },
    });
    // The conversion must not take the options from the device that the panel holds.
    expect(device).toHaveProperty('zn2_bypass');
  });
  test('a V-Plex bus has no dashes', () => {
    // What replaces a dash depends on the field: "K" for comm_type, "N" for door_rts, and nothing
    // for the serial number.
    const bus: Item = { tipe: '6', comm_type: '-', serial_num: '--------', door_rts: '-' };
    expect(panel().format580VplexDevice(bus)).toEqual({ tipe: '6', comm_type: 'K', serial_num: '', door_rts: 'N' });
  });
});

test('three zones of one device are fire, carbon monoxide and temperature', () => {
  const panel = panelWith('ZN20', { zone_informations: [8, 11, 12] });
  // All three share the serial number before the first contact is asked for. Zones 8, 11 and 12
  // follow each other in the range given below, despite the gap.
  for (const zone of panel.zone_informations!) zone.serial_no = '07000001';
  const contacts = panel.zone_informations!.map((zone) => panel.get07ZoneContactNum(zone, '1-8, 11-20'));
  expect(contacts).toEqual(['0', '1', '2']);
});

describe('what the cloud refuses', () => {
  afterEach(() => providePanelServices({ systemOf: () => undefined }));
  const refusal = (errors: object) => new HttpFailure(422, undefined, { errors });

  test('stands at the field and marks all above it, until the item is gone', () => {
    const panel = panelWith('ZQ580', { zone_informations: [5, 6] });
    for (const number of ['005', '006']) panel.initializeSessionData('zone_informations', number);
    for (const number of ['005', '006'])
      panel.handleError(refusal({ name: ['is too long'] }), 'zone_informations', { number });
    expect(panel.errors).toEqual({
      zone_informations: { '005': { name: ['is too long'] }, '006': { name: ['is too long'] } },
    });
    // Read anew at each call, as the mark belongs to the whole list: removing the errors of 005
    // must not clear it while 006 still has some.
    const isMarked = () => panel.session.CONCEPTS!.zone_informations!.invalidForm;
    expect(isMarked()).toBe(true);
    panel.removeBubbleUpErrors('zone_informations', '005');
    expect(isMarked()).toBe(true);
    panel.removeBubbleUpErrors('zone_informations', '006');
    expect(isMarked()).toBe(false);
  });

  test('says nothing about a text that was typed since', () => {
    const panel = panelWith('ZQ580', { zone_informations: [5] });
    const [zone] = panel.zone_informations!;
    // Passes a copy of the zone as it was sent, with the name HALL. The refusal counts only while
    // the zone still has that name, so PORCH leaves the list of errors empty.
    const refuse = () =>
      panel.handleError(refusal({ name: ['is taken'] }), 'zone_informations', { ...zone, name: 'HALL' });
    zone.name = 'PORCH';
    refuse();
    expect(panel.errors!.zone_informations).toEqual({});
    zone.name = 'HALL';
    refuse();
    expect(panel.errors!.zone_informations).toEqual({ '005': { name: ['is taken'] } });
  });

  // Refused fields displace the bare status 502, and a cancellation adds no text. In the third
  // case eight failures name seven different fields; five are written out, which leaves "2 more".
  test.each([
    [
      'fields before all else',
      [refusal({ name: ['is missing'], number: ['is taken'] }), new HttpFailure(502)],
      ' - Name is missing, Number is taken',
    ],
    [
      'each status once',
      [new HttpFailure(404), new HttpFailure(404), 'USER_CANCELLED', new HttpFailure(502)],
      ' - Not Found, Bad Gateway',
    ],
    [
      'only the first of many, each once',
      ['a', 'a', 'b', 'c', 'd', 'e', 'f', 'g'].map((field) => refusal({ [field]: ['is in use'] })),
      ' - A is in use, B is in use, C is in use, D is in use, E is in use, and 2 more',
    ],
    ['nothing', ['system is not offline'], ''],
  ])('in one line: %s', (_, failures, line) => {
    expect(extractAndFormatVLAPIErrors(failures)).toBe(line);
  });
});
