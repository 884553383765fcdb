/*
 * Checks the panel layer as its callers use it: through `panelOf`, against the demo systems of a
 * `World`. A change usually passes through `check`, which gives back the item in stored form, and
 * then goes to the panel with `write`, or waits with `save` until `takeSaved`. The tests compare
 * two memories of each panel: `own`, which is the panel's programming, and `copy`, which is what
 * the cloud knows. Expected names, counts and numbers come from the demo data, so a change to that
 * data can break tests here. Tables of cases hold the refusals, the serial numbers and the numbers
 * for new records.
 */
import { describe, expect, test } from 'vitest';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { World } from '../core/world';
import { systems } from '../world/systems/systems';
import { check } from './check';
import { conceptsOf, type ProgrammedConcept } from './definitions';
import { factoryContents } from './demo';
import { type Item, Memory } from './memory';
import { type Panel, panelOf } from './panels';

/**
 * Without a second argument each call builds a new world, so nothing written in one test is seen
 * by another. Pass a world to look at the system record behind the panel, or to take several
 * panels from the same one.
 */
const panel = (id: number, world = new World()): Panel => panelOf(world, id)!;
const nameOf = (items: Item[], number: number) => items.find((item) => Number(item.number) === number)?.name;
/**
 * Only checks and stores nothing: the caller hands the result to `write` or `save`. Without `id`
 * the item counts as new.
 */
const accepted = (one: Panel, name: ConceptKey, sent: Item, id?: unknown): Item => {
  const { item, errors } = one.check(name, sent, id);
  expect(errors).toBeUndefined();
  return item!;
};

describe('the demo world', () => {
  const world = new World();
  // Worked out while the tests are being collected, because `test.each` needs its rows before any
  // test runs.
  const ids = [...world.of(systems)].map(({ id }) => id).filter((id) => id <= 6010 && panelOf(world, id));

  /** Why a new panel of the same kind would refuse the content of a memory. */
  const refusals = (memory: Memory) =>
    (Object.keys(conceptsOf(memory.kind)) as ProgrammedConcept[]).flatMap((name) => {
      if (name === 'favorites') return []; // these are made at the panel
      const factory = (one: ProgrammedConcept) => factoryContents(memory.kind, one);
      // A fresh memory for each concept holds factory contents only, so an item is judged by the
      // kind of panel and not by its neighbours in the demo data.
      const blank = new Memory(() => memory.kind, factory);
      // `record` gives undefined for a list, so the list is taken instead; `flat` then makes an
      // array of either. A single record that was never read ends up as an empty list and adds no
      // refusals.
      const items = [memory.record(name) ?? memory.list(name)].flat();
      return items.map((item) => check(blank, name, item, item.number).errors).filter((errors) => errors);
    });

  // These two panels also have zones of another panel or of Z-Wave devices, with numbers that nobody can choose.
  test.each(ids.filter((id) => id !== 5009 && id !== 5011))('all that panel %i holds could be written to it', (id) => {
    const { own, copy } = panel(id, world);
    expect([...refusals(own), ...refusals(copy)]).toEqual([]);
  });

  test.each([
    [
      5001,
      { area_informations: 8, zone_informations: 100, device_informations: 9, user_codes: 24, time_schedules: 10 },
    ],
    [5002, { area_informations: 32, zone_informations: 500, output_informations: 50, user_codes: 2000, profiles: 20 }],
    [5009, { area_informations: 3, zone_informations: 10, device_informations: 0 }],
    [5013, { area_informations: 2, zone_informations: 12, keyfobs: 2, zwave_setups: 5, output_schedules: 2 }],
    [5016, { zone_informations: 8 }],
    [5024, { area_informations: 1, zone_informations: 4, output_informations: 0, schedules: 0 }],
  ])('panel %i has its counts', (id, counts) => {
    const one = panel(id, world);
    const found = Object.keys(counts).map((name) => [name, one.items(name as ConceptKey).length]);
    expect(Object.fromEntries(found)).toEqual(counts);
  });

  test('for a panel that was never read, the cloud has only the arming mode and empty lists', () => {
    const one = panel(5014, world);
    expect(one.read('system_options')).toMatchObject({ system_options: { arm_mode: 'N', gmt_zone: null } });
    expect(one.read('remote_options')).toBeUndefined();
    expect(one.read('zone_informations')).toEqual([]);
    // A list that the model doesn't have is empty as well.
    expect(one.read('profiles')).toEqual([]);
  });
});

describe('the panel’s own programming and the cloud’s copy', () => {
  test('a change at the panel appears only after its concept was refreshed', () => {
    const one = panel(5013);
    // Has to come before the refresh, as it shows that the copy still holds the old name.
    expect(nameOf(one.items('zone_informations'), 2)).toBe('KITCHEN DOOR');
    one.refresh('zone_informations');
    expect(nameOf(one.items('zone_informations'), 2)).toBe('BACK DOOR');
    // Refreshing the zones must leave the copy of the other concepts as it was.
    expect(one.read('system_options')).toMatchObject({ system_options: { ent_dly_1: '030' } });
  });

  test('what is saved for an offline panel reaches it when it is back', () => {
    const one = panel(5005);
    one.save('zone_informations', accepted(one, 'zone_informations', { name: 'LARDER' }, '004'));
    // The panel's own memory must still have the old name here; `takeSaved` is what brings the
    // saved one over.
    expect(nameOf(one.own.list('zone_informations'), 4)).toBe('ZONE 4');
    one.takeSaved();
    expect([3, 4].map((zone) => nameOf(one.own.list('zone_informations'), zone))).toEqual(['COLD ROOM', 'LARDER']);
  });

  test('a first connection gives the panel its account, and then its programming is read', () => {
    const world = new World();
    const one = panel(5014, world);
    // The key must be in the system record before `connect`, since `remote_options` is expected to
    // show it afterwards.
    world.of(systems).get(5014)!.panels[0].remote_key = 'K5014';
    one.save(
      'zone_informations',
      accepted(one, 'zone_informations', { name: 'SAVED ONLY', number: '009', serial_no: '02000009' }),
    );
    one.connect();
    expect(one.read('communication')).toMatchObject({ communication: { acct_num: '5014' } });
    expect(one.read('remote_options')).toMatchObject({ remote_options: { crypt_key: 'K5014' } });
    expect(one.items('zone_informations')).toHaveLength(8);
  });

  test('a panel that arms by perimeter keeps two areas, and its record says so', () => {
    const world = new World();
    const one = panel(5007, world);
    // Storing the arming mode also cuts the list of areas, because `Memory` drops those above the
    // number that is fixed for this mode.
    one.write('system_options', accepted(one, 'system_options', { arm_mode: 'A' }));
    expect(one.items('area_informations')).toHaveLength(2);
    expect(world.of(systems).get(5007)!.panels[0].arming_system).toBe('AP');
  });

  test('a backup restores user codes with all that answers hide', () => {
    const one = panel(5013);
    const { data, codes } = one.backup();
    // The codes travel apart from the readable data, which must not give them away. User 1 is then
    // deleted, so the code and PIN found at the end can only come from `codes`.
    expect(JSON.stringify(data)).not.toContain('1001');
    one.delete('user_codes', '0001');
    one.restoreCodes(codes);
    expect(one.codesOf(1)).toEqual({ code: '1001', user_pin: '9001' });
  });
});

describe('a panel checks what it is sent', () => {
  test.each<[string, number, ProgrammedConcept, number]>([
    ['a zone of the panel that it reports for', 5009, 'zone_informations', 8],
    ['a favorite', 5006, 'favorites', 1],
  ])('%s can not be deleted', (_, id, name, number) => {
    expect(panel(id).whyNotDelete(name, number)).toEqual({ number: [expect.any(String)] });
  });

  // The columns are title, panel, concept, sent fields, item (undefined for a new one) and the
  // exact errors. In the ninth schedule, number 9 is itself left out of the count: an area that it
  // gains is refused once 8 others have it. Only the first full area is named, so `area_ids` has
  // one text.
  test.each<[string, number, ConceptKey, Item, unknown, Item]>([
    ['an item called REFUSE', 5013, 'zone_informations', { name: 'REFUSE' }, 4, { name: ['was refused by the panel'] }],
    [
      'a number in use',
      5013,
      'user_codes',
      { number: '0002', name: 'EVE' },
      undefined,
      { number: [expect.any(String)] },
    ],
    [
      'a number that only the panel knows to be in use',
      5001,
      'user_codes',
      { number: '0025', name: 'EVE' },
      undefined,
      { number: ['is in use in the panel'] },
    ],
    [
      'a number of a key fob',
      5007,
      'zone_informations',
      { number: '031', name: 'ATTIC' },
      undefined,
      { number: [expect.stringContaining('Key Fobs')] },
    ],
    [
      'a number that the model lacks',
      5013,
      'zone_informations',
      { number: '100', name: 'ATTIC' },
      undefined,
      { number: [expect.any(String)] },
    ],
    ['a new zone without a name', 5013, 'zone_informations', { number: '020' }, undefined, { name: ['is missing'] }],
    ['a value that is no choice', 5013, 'zone_informations', { tipe: 'XX' }, 4, { tipe: [expect.any(String)] }],
    [
      'a delay out of range',
      5013,
      'system_options',
      { ent_dly_1: '10' },
      undefined,
      { ent_dly_1: [expect.any(String)] },
    ],
    [
      'a ninth schedule for an area',
      5001,
      'time_schedules',
      { area_ids: [1, 2] },
      9,
      { area_ids: [expect.any(String)] },
    ],
    ['a zone of the other panel', 5009, 'zone_informations', { name: 'MINE' }, 5, { number: [expect.any(String)] }],
    [
      'a concept that the model lacks',
      5013,
      'profiles',
      { name: 'STAFF' },
      undefined,
      { profiles: [expect.any(String)] },
    ],
  ])('%s is refused', (_what, id, name, sent, item, errors) => {
    expect(panel(id).check(name, sent, item).errors).toEqual(errors);
  });

  const sensor = { number: '020', name: 'ATTIC', wireless: 'Y' };
  // The last column is the only expected error text, or undefined if the record must be accepted.
  test.each<[string, number, ConceptKey, Item, unknown, string | undefined]>([
    ['without one', 5013, 'zone_informations', sensor, undefined, 'is missing'],
    ['with half of one', 5013, 'zone_informations', { ...sensor, serial_no: '12' }, undefined, 'is not valid'],
    [
      'with that of another zone',
      5013,
      'zone_informations',
      { ...sensor, serial_no: '02000003' },
      undefined,
      'is in use by zone 3, HALL MOTION',
    ],
    [
      'for the second contact of another zone',
      5001,
      'zone_informations',
      { ...sensor, number: '093', serial_no: '01501100', contact_no: '1' },
      undefined,
      undefined,
    ],
    ['for a zone that loses its wires', 5013, 'zone_informations', { wireless: 'Y' }, 1, 'is missing'],
    ['for an output', 5013, 'output_informations', { number: '033', wireless: 'Y' }, undefined, 'is missing'],
    [
      'for a device',
      5001,
      'device_informations',
      { number: '07', name: 'SHED', tipe: '1', comm_type: 'W', serial_num: '12' },
      undefined,
      'is not valid',
    ],
  ])('the serial number of something wireless, %s', (_what, id, name, sent, item, why) => {
    // Texts are compared without their field names, because zones use `serial_no` and devices
    // `serial_num`.
    const { errors = {} } = panel(id).check(name, sent, item);
    expect(Object.values(errors).flat()).toEqual(why ? [why] : []);
  });

  test('it stores only its own fields, in its own format', () => {
    const one = panel(5001);
    const zone = { number: 93, name: 'GATE  ', area_list: '2', serial_no: null, isNew: true, isOpen: true };
    expect(accepted(one, 'zone_informations', zone)).toEqual({
      number: '093',
      name: 'GATE',
      area_list: '02',
      serial_no: '',
    });
    // A masked code and an empty PIN are left out of the item. As `put` changes only the fields it
    // is given, the stored ones survive.
    expect(accepted(one, 'user_codes', { code: '****', user_pin: '', name: 'ANN' }, 1)).toEqual({
      number: '0001',
      name: 'ANN',
    });
  });

  test('a user renamed while the panel was offline keeps the code that the panel has by then', () => {
    const one = panel(5005);
    one.save('user_codes', accepted(one, 'user_codes', { name: 'CHEF', code: '' }, 2));
    // Stands for a change made at the panel between saving and reconnecting. It goes straight into
    // `own`, without a check.
    one.own.put('user_codes', { number: '0002', code: '4711' });
    one.takeSaved();
    expect(one.own.find('user_codes', 2)).toMatchObject({ name: 'CHEF', code: '4711' });
  });

  test('a door is found by its address and by its door number, and keeps what is not sent', () => {
    const one = panel(5001);
    // Door 18 is the second place on the first door bus: 18 - 17 = 1, and `BUS_ADDRESSES[1]` is
    // 500 + 1 + 4 = 505.
    one.write('device_informations', accepted(one, 'device_informations', { number: '505', door_rts: 'Y' }, 18));
    const door = one.items('device_informations').find(({ number }) => number === '505');
    expect(door).toMatchObject({ name: 'WAREHOUSE DOOR', door_rts: 'Y', gy_number: '18', hy_number: '505' });

    const device648_attributes = { number: '505', zn2_bp_t: '45', sitecode_1: '12' };
    one.write('device_informations', accepted(one, 'device_informations', { device648_attributes }, 505));
    const changed = one.items('device_informations').find(({ number }) => number === '505');
    // Site codes are filled up with spaces to eight characters, also when empty.
    expect(changed?.device648).toMatchObject({ zn2_bp_t: '45', sitecode_1: '12      ', sitecode_2: '        ' });
  });

  // Shared numbers can make the result jump. If zones 1 to 30 exist and 31 to 34 belong to key
  // fobs or outputs, the lowest number without a zone is 31, which is shared; the search then
  // stays within 31-34 and 41-44 and gives 041, not 035. Number 203 lies above 200, the last one
  // for zones of the other maker's panel.
  test.each<[number, ConceptKey, string]>([
    [5013, 'zone_informations', '013'],
    [5013, 'output_informations', '33'],
    [5007, 'zone_informations', '041'],
    [5009, 'zone_informations', '203'],
    [5001, 'user_codes', '0025'],
  ])('on panel %i a new record of %s has the next free number', (id, name, number) => {
    // The template wraps the record in an object with one key of interest, so the first entry's
    // value is taken, whatever its key.
    const [[, item]] = Object.entries(panel(id).template(name)!);
    expect(item.number).toBe(number);
  });
});
