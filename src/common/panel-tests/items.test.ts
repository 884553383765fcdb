/*
 * Checks what the screens show of a test: the paths offered, the step and result of a path, the
 * result of a device, and the reasons why no test can be run. The functions derive all this from
 * plain values, so each table row describes one state and what has to be shown for it.
 */
import { PANEL_TEST_TYPES as TYPES, type PanelTestStatus, type PanelTestType } from '@/common/config/panel-tests';
import { expect, test } from 'vitest';
import { needsUpdate, whyNoTests } from './why-no-tests';
import { deviceResult, pathResult, pathsOf, stepOf } from './items';
import { PanelTest } from './panel-test';

/**
 * Sets the status directly, so that a running or stopped test can be checked without starting one
 * on a panel.
 */
const testOf = (type: PanelTestType, status: PanelTestStatus) =>
  Object.assign(new PanelTest(741, 5001, type), { status });

// Large panels are read from `communication_paths`, the others from `communication`. There
// `back_cell` adds a path: the ZN40 has a network type, yet offers "C" as well because of its "Y".
test.each([
  ['ZQ380', { communication_paths: [{ comm_type: 'W' }, { comm_type: 'L' }] }, ['N', 'C']],
  ['ZQ580', { communication_paths: [{ comm_type: 'D' }] }, []],
  ['ZN40', { communication: { com_type: '7', back_cell: 'Y' } }, ['N', 'C']],
  ['ZN20', { communication: { com_type: '6', back_cell: 'N' } }, ['C']],
  ['ZNLP', { communication: { com_type: '5', back_cell: 'N' } }, []],
])('%s with %j offers the paths %j', (panel_model, programming, paths) => {
  expect(pathsOf({ panel_model, communication: undefined, communication_paths: undefined, ...programming })).toEqual(
    paths,
  );
});

// A cell path is good at 6, so 5 is still on the way and has no result once the test has stopped.
// A network path at 5 is already past its good status and has failed, even while the test runs. A
// new path ignores its status, but shows as running while it is tested.
test.each([
  ['RUNNING', 'N', 5, false, 'Link Error', 'failed'],
  ['RUNNING', 'C', 0, false, 'Please Wait', 'running'],
  ['RUNNING', 'C', 6, false, 'Comm Path Good', 'passed'],
  ['RUNNING', 'N', 4, true, '', 'running'], // of an earlier panel's test
  ['STOPPED', 'C', 0, false, '', undefined],
  ['STOPPED', 'C', 5, false, 'APN Accepted', undefined],
] as const)('%s, a path %s at %i (new: %s) says "%s": %s', (now, connectionType, status, isNew, step, result) => {
  const path = { connectionType, status, isNew, testing: true };
  const running = testOf(TYPES.COMM_TEST, now);
  expect([stepOf(running, path), pathResult(running, path)]).toEqual([step, result]);
});

// Missing replies count as failed only when the device is no longer being tested: 7 of 10 is
// "running" at first and "failed" after the stop. Three of three is too few to pass, but nothing
// was missed, so there is no result.
test.each([
  ['RUNNING', { requests: 10, replies: 7, testing: true }, 'running'],
  ['STOPPED', { requests: 10, replies: 7, testing: true }, 'failed'],
  ['RUNNING', { requests: 10, replies: 7 }, 'failed'], // of an earlier test
  ['STOPPED', { requests: 10, replies: 10 }, 'passed'],
  ['STOPPED', { requests: 3, replies: 3, testing: true }, undefined], // ended early
  ['STOPPED', { requests: 0, replies: 0 }, undefined],
] as const)('while the test is %s, a device with %j is %s', (status, counts, result) => {
  expect(deviceResult(testOf(TYPES.ZWAVE_DIAGNOSTICS_TEST, status), { isNew: false, ...counts })).toBe(result);
});

test.each([
  ['ZQ580', '171', '182'],
  ['ZQ580', '182', undefined],
  ['ZQ380', '681', '682'],
  ['ZQ380', '682', undefined],
  ['ZN20', '99', '125'],
  ['ZN20', '125', undefined],
])('%s with firmware %s needs %s', (panel_model, panel_version, least) => {
  expect(needsUpdate({ panel_model, panel_version })?.match(/\d+/)?.[0]).toBe(least);
});

test('an update is recommended only for models that have system tests', () => {
  expect(whyNoTests({ panel_model: 'ZN20', panel_version: '123' })).toMatch('at least version 125');
  expect(whyNoTests({ panel_model: 'ZQ520', panel_version: '' })).toBe('This model has no system tests.');
});
