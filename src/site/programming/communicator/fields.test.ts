/*
 * Checks which fields the short form offers for a model, a firmware version and a way to connect.
 * Labels are compared as whole lists, so the tests also fix the order of the fields.
 */
import type { Panel } from '@/common/programming/panel';
import { expect, test } from 'vitest';
import { networkOf, outputsOf, settingsOf } from './fields';

/**
 * The cast hides that all other properties are missing. Code that starts to read another one finds
 * undefined here.
 */
const panelOf = (panel_model: string, panel_version: number, communication = {}) =>
  ({ panel_model, panel_version, communication }) as unknown as Panel;

const RECEIVERS = ['First Receiver IP', 'First Receiver Port', 'Second Receiver IP', 'Second Receiver Port'];
const REPORTS = ['Check-in Minutes', 'Fail Time'];
const GMT = 'Hours From GMT';
const ZIP = 'Weather ZIP Code';
const TWIN = ['Test Time', 'Cell Test Days', 'Net Test Days', ...REPORTS];

// The versions lie at the limits: 171 and 172 for the weather of SkyvaneV, 191 and 212 on both
// sides of the house code. SkyvaneV 600 has no ZIP field again.
test.each([
  ['SkyvaneV', 171, {}, ['Test Time', 'Test Days', ...REPORTS, ...RECEIVERS, GMT]],
  ['SkyvaneV', 172, {}, ['Test Time', 'Test Days', ...REPORTS, ...RECEIVERS, GMT, ZIP]],
  ['SkyvaneV', 600, {}, ['Test Time', 'Test Days', ...REPORTS, ...RECEIVERS, GMT]],
  ['MicroSkyvane', 172, {}, ['Test Time', 'Test Days', ...RECEIVERS, GMT]],
  ['NetvaneQ', 191, { com_type: '6' }, ['Communication Type', 'Test Time', ...RECEIVERS, GMT, ZIP]],
  [
    'NetvaneQ',
    212,
    { com_type: '7' },
    ['Communication Type', 'Backup Cell', 'Test Time', ...RECEIVERS, 'House Code', GMT, ZIP],
  ],
  ['Twinvane', 212, { com_type: '6', back_cell: 'Y' }, ['Communication Type', ...TWIN, ...RECEIVERS, GMT, ZIP]],
  [
    'Twinvane',
    212,
    { com_type: '1', back_cell: 'Y' },
    [
      'Communication Type',
      'Backup Cell',
      ...TWIN,
      'Backup Check-in Minutes',
      'Backup Fail Time',
      ...RECEIVERS,
      GMT,
      ZIP,
    ],
  ],
])('a %s %i with %o has its own settings', (model, version, communication, labels) => {
  expect(settingsOf(panelOf(model, version, communication)).map(({ label }) => label)).toEqual(labels);
});

test('international firmware has another field for the ZIP code', () => {
  // Relies on the weather field being the last of the settings.
  const nameFor = (version: number) => settingsOf(panelOf('Twinvane', version)).at(-1)?.name;
  expect([nameFor(599), nameFor(600)]).toEqual(['weather', 'weather_in']);
});

test('only communicators in a network have network options', () => {
  const has = (model: string, comm_type: 'cell' | 'network') =>
    networkOf(panelOf(model, 212), { comm_type }).length > 0;
  // NetvaneQ has the options even with "cell", because it can connect in several ways.
  expect([has('SkyvaneV', 'cell'), has('SkyvaneV', 'network'), has('NetvaneQ', 'cell')]).toEqual([false, true, true]);
});

test('a MicroSkyvane offers no outputs of its own', () => {
  // Without `comm_fail`, the armed output comes first.
  const [armed, ...others] = outputsOf(panelOf('MicroSkyvane', 172));
  expect(armed.label).toBe('Armed Output');
  expect(armed.options).not.toContain('001');
  expect(others.map(({ label }) => label)).toEqual(['Disarmed Output']);
});
