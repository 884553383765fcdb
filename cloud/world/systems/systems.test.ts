/*
 * Checks the systems a fresh world starts with, how a panel moves between states, and the systems
 * that `grow` adds. The first four tests share one world and its live table, so changes made by
 * one remain for the next. The state test therefore leaves panel 5013 online again, and the keypad
 * test relies on 5005 still being offline. Growth gets its own world.
 */
import { expect, test } from 'vitest';
import { switches } from '../../core/switches';
import { World } from '../../core/world';
import { panelOf } from '../../panels/panels';
import { customers } from '../people/customers';
import '../panels/programming';
import { findSims } from '../sims/sims';
import { grow } from './grow';
import { setState, stateOf, systems } from './systems';

const world = new World();
const all = world.of(systems);

test('every dealer has its systems, and each belongs to a customer', () => {
  const dealers = [...all].map(({ customer_id }) => world.of(customers).get(customer_id)?.dealer_id);
  expect(dealers.filter((dealer) => dealer === 741)).toHaveLength(1014);
  expect(dealers.filter((dealer) => dealer === 381)).toHaveLength(30);
  // 1014 + 30 = 1044, so no system is left whose customer is absent or has another dealer.
  expect(all.size).toBe(1044);
});

test.each([
  [5001, { name: 'ZQ580 1-5001', serial_number: '00A05001', sim_identifier: '89148000000000005001' }],
  [5003, { name: 'ZQ580 1-5003', hardware_model: 'ZQ380', hardware_family: 'ZQ580', comm_type: 'network' }],
  [5012, { name: null, hardware_model: 'Video Only', comm_type: null, serial_number: null }],
  [5014, { comm_address: '3505550114', arming_system: null, software_date: null, remote_key: '' }],
  [5023, { software_version: '214', software_version_modifier: 'A', software_date: '08-22-22' }],
  [6050, { hardware_model: 'ZNLP', software_version: '182', software_date: '05-08-18' }],
  [6100, { serial_number: '00036100', software_date: '11-14-18' }],
])('panel %i has the values that follow from its number', (id, fields) => {
  // Serial numbers are padded to eight characters: 6100 is a multiple of 100 above 6000, so '0003'
  // + 6100 gives 00036100, while 5001 gets 00A05001.
  expect(all.get(id)?.panels[0]).toMatchObject({ ...fields, id });
});

test('the state of a panel matches its record, and can be changed to any other state', () => {
  const states = [5013, 5020, 5005, 5014, 5018].map((id) => stateOf(all.get(id)!));
  expect(states).toEqual(['online', 'silent', 'offline', 'new', 'pre-programmed']);
  const panel = all.get(5013)!;
  // Passing through 'new' and 'pre-programmed' clears the arming system and software date. The
  // final 'online' must restore both, which the last expectation checks.
  for (const state of [...states, 'online'] as const) {
    setState(world, panel, state);
    expect(stateOf(panel)).toBe(state);
  }
  expect(panel.panels[0]).toMatchObject({ arming_system: 'AP', software_date: '10-04-21' });
});

test('back online, a panel gets what was saved meanwhile; it can also be programmed at its keypad', () => {
  const { own, copy } = panelOf(world, 5005)!;
  const nameOf = (memory: typeof own, zone: number) => memory.find('zone_informations', zone)?.name;
  switches.panel(world, { id: 5005, memory: { zone_informations: { 4: { name: 'CELLAR' } } } });
  // The keypad entry changes only the panel's own memory; the copy still says ZONE 4, and COLD
  // ROOM waits until the panel connects.
  expect([nameOf(own, 3), nameOf(own, 4), nameOf(copy, 4)]).toEqual(['ZONE 3', 'CELLAR', 'ZONE 4']);
  switches.panel(world, { id: 5005, state: 'online' });
  expect([nameOf(own, 3), nameOf(copy, 3)]).toEqual(['COLD ROOM', 'COLD ROOM']);
});

test('a dealer that grows gets systems like the others, all over the country', () => {
  const larger = new World();
  grow(larger, 741, 120);
  grow(larger, 381, 1);
  const made = larger.of(systems).filter(({ id }) => id > 200_000);
  const of = ({ customer_id }: (typeof made)[number]) => larger.of(customers).get(customer_id)!;
  expect(made.filter((system) => of(system).dealer_id === 741)).toHaveLength(120);
  expect(new Set(made.map((system) => of(system).state_province)).size).toBeGreaterThan(20);
  expect(made.filter(({ known }) => !known.position)).toHaveLength(3);

  const [, system] = made;
  expect(panelOf(larger, system.id)!.copy.list('zone_informations')).toHaveLength(8);
  // Panels without a cellular connection have no SIM number, so the search skips them.
  const cellular = made.find(({ panels: [panel] }) => panel.sim_identifier)!;
  expect(findSims(larger, cellular.panels[0].sim_identifier!)).toMatchObject([{ status_type: 'active' }]);
});
