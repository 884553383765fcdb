/*
 * Tests creating, reading, saving and deleting systems through the requests that clients send. The
 * tests work on a cloud that is set up anew each time, so they can change or delete sample systems
 * without disturbing one another. Most of them write something and then look at what the cloud
 * gives back, since it converts some values, ignores others and refuses wrong ones by the name of
 * the field.
 */
import { beforeEach, expect, test } from 'vitest';
import type { ControlSystem } from '@/common/api/systems';
import { testCloud } from '../core/testing';

/**
 * Filled here as well so that TypeScript can infer the type; beforeEach replaces it before a test
 * runs.
 */
let cloud = testCloud();
let ada: Awaited<ReturnType<typeof cloud.as>>;
beforeEach(async () => {
  cloud = testCloud();
  ada = await cloud.as('admin@example.com');
});

/**
 * A panel that is accepted as it stands, so a test can spoil one field and know what caused the
 * refusal. The account number is text and the serial number is in small letters on purpose of the
 * first test, which expects both converted.
 */
const newPanel = {
  name: 'ZN40 1-77',
  comm_type: 'persistent',
  account_prefix: '1',
  account_number: '77',
  remote_key: 'ABC',
  country_code: '',
  serial_number: '00a0beef',
  hardware_model: 'ZN40',
  software_version: '212',
  online: true,
};
/**
 * Later spreads win: create({ name: ' ' }) sends a blank name in place of "Attic", and panelFields
 * replace those of newPanel in the same way.
 */
const create = (fields: object, panelFields: object = {}) =>
  ada('POST', 'apiUrl/v2/customers/2010/control_systems', {
    control_system: { name: 'Attic', ...fields, panels_attributes: [{ ...newPanel, ...panelFields }] },
  });

test('a new system is stored as it was sent, except for fields that the cloud sets itself', async () => {
  const blank = await ada('GET', 'apiUrl/v2/customers/2010/control_systems/new');
  expect(blank.data.control_system).toMatchObject({
    id: null,
    customer_id: 2010,
    panels: [{ id: null, online: true }],
  });

  // Apart from the city, what is sent here must not be taken over: the id, the customer, the
  // unknown isNew and the arming system.
  const { data } = await create({ id: 5013, customer_id: 2002, city: 'Bend', isNew: true }, { arming_system: 'AREA' });
  const { id } = data.control_system;
  expect(id).toBe(7531);
  const again = await ada('GET', `apiUrl/v2/control_systems/${id}`);
  // Shows the conversions: "77" becomes the number 77, "00a0beef" becomes "00A0BEEF", and the
  // panel gets the id of its system.
  expect(again.data.control_system).toMatchObject({
    customer_id: 2010,
    name: 'Attic',
    city: 'Bend',
    panels: [{ id, account_number: 77, serial_number: '00A0BEEF', hardware_family: 'ZN20', arming_system: null }],
  });
  expect(again.data.control_system).not.toHaveProperty('isNew');
  expect((await ada('GET', 'apiUrl/v2/customers/2010/control_systems')).data).toHaveLength(1);
  expect((await ada('DELETE', `apiUrl/v2/control_systems/${id}`)).status).toBe(204);
  expect((await ada('GET', `apiUrl/v2/control_systems/${id}`)).status).toBe(404);
});

// A row holds the expected name of the error, then the fields of the system and those of the panel
// that differ from a valid request.
test.each<[string, object, object]>([
  ['name', { name: ' ' }, {}],
  ['installed_at', { installed_at: 'soon' }, {}],
  ['primary_installer_id', { primary_installer_id: 31100 }, {}],
  ['services_manager.geofencing_enabled', { services_manager_attributes: { geofencing_enabled: 'yes' } }, {}],
  ['panels.serial_number', {}, { serial_number: '00A05013' }],
  ['panels.serial_number', {}, { serial_number: '123' }],
  ['panels.serial_number', {}, { serial_number: null }],
  ['panels.account_number', {}, { account_number: 65536 }],
  ['panels.account_prefix', {}, { account_prefix: '' }],
  ['panels.remote_key', {}, { remote_key: null }],
  ['panels.remote_key', {}, { remote_key: '123456789' }],
  ['panels.country_code', {}, { country_code: null }],
  ['panels.hardware_model', {}, { hardware_model: 'ZN41' }],
  ['panels.comm_address', {}, { comm_type: 'network' }],
  ['panels.sim_identifier', {}, { comm_type: 'cell' }],
  ['panels.tracked_outputs', {}, { tracked_outputs_attributes: [] }],
  ['panels.tracked_outputs.number', {}, { tracked_outputs_attributes: [{ number: '', name: 'X' }] }],
])('a wrong %s is refused under its name, and nothing is saved', async (name, fields, panelFields) => {
  const { status, data } = await create(fields, panelFields);
  // Compares the full list of names, so a second error caused by the same wrong value would fail
  // the test, too.
  expect({ status, fields: Object.keys(data.errors) }).toEqual({ status: 422, fields: [name] });
  expect((await ada('GET', 'apiUrl/v2/customers/2010/control_systems')).data).toEqual([]);
});

/** A system as a client sends it after reading it: lists have other names, and empty ones are missing. */
function asSent({ panels, services_manager, ...record }: ControlSystem) {
  // Two lists are taken out to be sent under other names, and the zones are dropped altogether.
  const { device_informations, sensor_activity_zones: _, tracked_outputs, ...sent } = panels[0];
  // For an empty list, the length 0 is spread, which adds no key. Sending the empty list of
  // outputs would be refused, as the table above shows.
  return {
    control_system: {
      ...record,
      control_system_id: record.id,
      panels_attributes: [
        {
          ...sent,
          ...(device_informations.length && { device_informations_attributes: device_informations }),
          ...(tracked_outputs.length && { tracked_outputs_attributes: tracked_outputs }),
        },
      ],
      services_manager_attributes: services_manager,
    },
  };
}

test('saving any system as it was read changes nothing', async () => {
  // Gives the ids 5001 to 5024; with the ten listed below, 34 systems are read and saved.
  const ids = Array.from({ length: 24 }, (_, index) => 5001 + index);
  for (const id of [...ids, 6001, 6002, 6003, 6004, 6005, 6006, 6007, 6008, 6009, 6010]) {
    const { control_system: read } = (await ada('GET', `apiUrl/v2/control_systems/${id}`)).data;
    const path = `apiUrl/v2/customers/${read.customer_id}/control_systems/${id}`;
    const saved = await ada('PUT', path, asSent(read));
    // Left out of the comparison, so this value may differ after saving.
    const { last_hold_at: _, ...panel } = read.panels[0];
    expect(saved, `system ${id}`).toMatchObject({
      status: 200,
      data: { control_system: { ...read, panels: [panel] } },
    });
  }
});

test('the number of a modem can be sent instead of that of its SIM', async () => {
  // The modem number goes into the field meant for the SIM; the stored panel must then name the
  // SIM itself, with the sent address as its phone number.
  const { data } = await create(
    {},
    { comm_type: 'cell', sim_identifier: '355155080005001', comm_address: '5035550101' },
  );
  const { data: kept } = await ada('GET', `apiUrl/v2/control_systems/${data.control_system.id}`);
  expect(kept.control_system.panels[0].sim).toEqual({ iccid: '89148000000000005001', msisdn: '5035550101' });
});

test('outputs and zones of the app are added and removed one by one', async () => {
  const path = 'apiUrl/v2/customers/2002/control_systems/5013';
  const read = async () => (await ada('GET', `${path}/edit`)).data.control_system.panels[0];
  const before = await read();
  const [siren, porch] = before.tracked_outputs;
  const [front] = before.sensor_activity_zones;
  // Covers the three cases of such a list: an entry with _destroy is removed, one with an id is
  // changed, and one without an id, or with null, is added.
  const sent = {
    tracked_outputs_attributes: [
      { ...siren, _destroy: true },
      { ...porch, name: 'PORCH' },
      { number: '3', name: 'FAN' },
    ],
    sensor_activity_zones_attributes: [
      { ...front, _destroy: true },
      { id: null, number: '012', name: 'ZONE 12' },
    ],
  };
  await ada('PUT', path, { control_system: { panels_attributes: [sent] } });
  const after = await read();
  // The porch keeps its id under the new name, which shows that it was changed and not made anew.
  expect(after.tracked_outputs).toMatchObject([{ id: porch.id, name: 'PORCH' }, { name: 'FAN' }]);
  // The list also has zones without an id, which are not tracked by the app and are filtered out
  // here.
  const tracked = after.sensor_activity_zones.filter(({ id }: { id: number | null }) => id);
  expect(tracked.map(({ number }: { number: string }) => number)).toEqual(['002', '003', '012']);
});

test('a pre-programmed panel is online once it has a serial number, and a connected one keeps its model', async () => {
  const save = (customer: number, id: number, attributes: object) =>
    ada('PUT', `apiUrl/v2/customers/${customer}/control_systems/${id}`, {
      control_system: { panels_attributes: [attributes] },
    });
  // The path is an array because the key itself contains a dot; as plain text it would be read as
  // two nested keys.
  expect((await save(2006, 5018, { online: true })).data.errors).toHaveProperty(['panels.serial_number']);
  const { data } = await save(2006, 5018, { online: true, serial_number: '00A0FFFF' });
  expect(data.control_system.panels[0]).toMatchObject({ online: true, arming_system: null });
  // The request succeeds, but the model and version that were sent are ignored for a connected
  // panel.
  const told = await save(2002, 5013, { hardware_model: 'ZQ580', software_version: '113' });
  expect(told.data.control_system.panels[0]).toMatchObject({ hardware_model: 'ZN40', software_version: '212' });
});

// A missing right gives 403, while a system out of reach gives 404. In the last row the system
// exists for this caller, but belongs to customer 2002 and not 2001.
test.each([
  ['operator@example.com', 'DELETE', 'control_systems/5013', 403],
  ['print@example.com', 'PUT', 'customers/2002/control_systems/5013', 403],
  ['admin@example.net', 'GET', 'control_systems/5013', 404],
  ['admin@example.net', 'GET', 'customers/2501/control_systems/5013/edit', 404],
  ['admin@example.com', 'GET', 'customers/2001/control_systems/5013/edit', 404],
])('%s may not call %s %s', async (email, method, path, status) => {
  const who = await cloud.as(email);
  // An empty control_system would be refused with 422, so the expected 403 also shows that the
  // right is checked before the body.
  const body = method === 'PUT' ? { control_system: {} } : undefined;
  expect(await who(method, `apiUrl/v2/${path}`, body)).toMatchObject({ status });
});
