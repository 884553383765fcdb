/*
 * Checks remote updates and panel tests against one table of models and firmware versions, with
 * the family derived from the model by the shared helper.
 */
import { getHardwareFamilyFromHardwareModel } from '@/common/config/panel-models';
import { expect, test } from 'vitest';
import { supportsPanelTests, supportsUpdate } from './panel-support';

test.each([
  ['ZN40', '99', { update: false, tests: false }],
  ['ZN40', '122', { update: false, tests: false }],
  ['ZN40', '124', { update: true, tests: false }],
  ['ZN40', '212', { update: true, tests: true }],
  ['ZQ580', '99', { update: true, tests: false }],
  ['ZQ580', '182', { update: true, tests: true }],
  ['ZQ580', '602', { update: true, tests: false }],
  ['ZQ580', null, { update: false, tests: false }],
])('a %s with firmware %s can %j', (hardware_model, software_version, can) => {
  const hardware_family = getHardwareFamilyFromHardwareModel(hardware_model);
  // All rows share one serial number and leave out the date, so only model and version make the
  // difference between them.
  const panel = { hardware_model, hardware_family, software_version, serial_number: '00A05013' };
  expect({ update: supportsUpdate(panel), tests: supportsPanelTests(panel) }).toEqual(can);
});
