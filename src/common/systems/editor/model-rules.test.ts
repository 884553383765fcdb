/*
 * Drives the rules for system type and connection type without a form. `editorOf` gives the stored
 * and the edited panel the same values; the tests then choose models or connections in turn and
 * compare the edited record with fixed values or with its earlier state. The order of the choices
 * matters, because the rules weigh the previous type as well as the stored one.
 */
import { noServices } from '../../../../cloud/world/systems/services';
import { appProperties } from '@/common/config/app-properties';
import { programmingCloud } from '@/common/programming/testing';
import { copy } from '@/common/lib/model';
import { resetServices } from '@/common/lib/service';
import { beforeEach, expect, test } from 'vitest';
import type { LoadedPanel } from '../control-system-model';
import { ControlSystemsService } from '../control-systems-service';
import { editorWith } from './testing';

// Editors write to shared services, such as the SIM in `ControlSystemsService`, so a plan set by
// one test could otherwise reach the next.
beforeEach(resetServices);

/** The editor of a panel, with Auto Program ticked. */
function editorOf(panel: Partial<LoadedPanel>, services = {}) {
  const others = () => ({
    autoProg: { isChecked: true },
    // `selectedType` calls this for every choice and does not wait for it.
    getDefaults: async () => {},
    pristineControlSystem: { panel: { online: true, ...panel }, services_manager: { ...noServices(), ...services } },
    pristinePanelIsVideoOnly: () => false,
  });
  return editorWith([others], { panel: { online: true, ...panel }, services });
}
/**
 * The model has to be written first: `selectedType` reads the choice from `hardware_model`, while
 * `programming_type` still holds the previous type.
 */
function choose(editor: ReturnType<typeof editorOf>, model: string) {
  editor.panel.hardware_model = model;
  editor.selectedType();
}

const ZN20 = { hardware_model: 'ZN20', programming_type: 'ZN20', hardware_model_name: null };
const TOUCH = { hardware_model: 'ZNLP', programming_type: 'ZNLP', hardware_model_name: 'ZNLtouch' } as const;

// The building is suggested from the first letters, ZN or ZQ, so Twinvane gets null. "ZNLP" on a
// ZNLtouch gets null too, because that is the stored model and its record has no building. A
// cellular backup is dropped for a ZN40, though all connections are possible there, as only models
// with `keepsBackup` retain it.
test.each([
  // before, what is chosen, after, its kind of building
  [ZN20, 'ZQ180', { programming_type: 'ZQ580', hardware_model: 'ZQ180' }, 'commercial'],
  [ZN20, 'ZNLT', TOUCH, 'residential'],
  [TOUCH, 'ZNLPlus', { ...TOUCH, hardware_model_name: null }, 'residential'],
  [TOUCH, 'ZNLP', TOUCH, null],
  [{ ...ZN20, comm_type: 'persistent_w_cell_backup' }, 'ZN40', { comm_type: null }, 'residential'],
  [{ ...ZN20, comm_type: 'persistent_w_cell_backup' }, 'Twinvane', { comm_type: 'persistent_w_cell_backup' }, null],
  [{ ...ZN20, comm_type: 'network' }, 'ZN40', { comm_type: 'network' }, 'residential'],
  [{ ...ZN20, comm_type: 'persistent' }, 'ZQ520', { comm_type: null }, 'commercial'],
  // The address of one kind of connection is none of another.
  [
    { ...ZN20, comm_type: 'cell', comm_address: '35055501' },
    'NetvaneV',
    { comm_type: 'persistent', comm_address: '' },
    null,
  ],
  [
    { ...ZN20, comm_type: 'cell', comm_address: '35055501' },
    'SkyvaneV',
    { comm_type: 'cell', comm_address: '35055501' },
    null,
  ],
  [{ ...ZN20, online: false }, 'MicroSkyvane', { comm_type: 'cell', online: true }, null],
] as const)('from %o to "%s" the panel becomes %o', (before, model, after, installation) => {
  const editor = editorOf(before);
  choose(editor, model);
  expect(editor.panel).toMatchObject(after);
  expect(editor.controlSystem.installation_type ?? null).toBe(installation);
});

const CELL = { ...ZN20, comm_type: 'cell', comm_address: '5035550101' } as const;
const PERSISTENT = { ...ZN20, comm_type: 'persistent_w_cell_backup', comm_address: '5035550101' } as const;
const READY = { sensor_activity_enabled: true, traffic_count_enabled: true, lock_control_enabled: true };

// Going from ZN20 to NetvaneV turns "cell" into "persistent" and drops the number. On the way
// back, "persistent" is just what NetvaneV makes of the stored "cell", so it does not count as the
// user's choice, and the stored connection returns with its number.
test.each([
  [CELL, ['NetvaneV', 'ZN20']],
  [CELL, ['ZQ520', 'MicroSkyvane', 'ZN20']],
  [PERSISTENT, ['ZN40', 'ZN20']],
  [TOUCH, ['MicroSkyvane', 'ZNLT']],
  [{ ...CELL, hardware_model: 'MicroSkyvane', programming_type: 'MicroSkyvane' }, ['NetvaneV', 'MicroSkyvane']],
] as const)('a system with %o is as it was after %o were chosen', async (panel, models) => {
  const editor = editorOf(panel, READY);
  // The editor changes both objects in place, so the comparison needs a copy.
  const before = copy([editor.panel, editor.controlSystem]);
  for (const model of models) choose(editor, model);
  expect([editor.panel, editor.controlSystem]).toMatchObject(before);
  // `toMatchObject` ignores properties that the copy lacks, so a leftover suggestion for the
  // building would go unnoticed above.
  expect([editor.controlSystem.installation_type ?? null, editor.microSkyvanePlanChanged]).toEqual([null, false]);
});

test('a model that was chosen by mistake leaves nothing behind', () => {
  const editor = editorOf(PERSISTENT, READY);
  // MicroSkyvane forces "cell". Twinvane then starts again from the stored backup connection,
  // which it may keep, and not from that "cell".
  for (const model of ['MicroSkyvane', 'Twinvane']) choose(editor, model);
  expect(editor.panel).toMatchObject({ comm_type: 'persistent_w_cell_backup', comm_address: '5035550101' });
  expect(editor.controlSystem.services_manager).toMatchObject(READY);
});

test.each([
  ['persistent', '', '5035550101'],
  ['network', '', '5035550101'],
  ['persistent_w_cell_backup', '5035550199', '5035550199'],
] as const)(
  'a phone number that was typed, with another connection (%s), and after it was put back',
  (way, then, end) => {
    const editor = editorOf(CELL);
    if (then) editor.panel.comm_address = then;
    // The setter also runs `selectedCommType`. Both cellular connections share one kind of
    // address, so a typed number survives the change between them; any other change of kind brings
    // back the stored address only if its kind fits.
    editor.commType = way;
    expect(editor.panel.comm_address).toBe(then);
    editor.commType = 'cell';
    expect(editor.panel.comm_address).toBe(end);
  },
);

test('a model keeps only the services and the programming that it has', () => {
  const services = { full_app_enabled: true, sensor_activity_enabled: true, ring_enabled: true };
  const editor = editorOf(ZN20, services);
  choose(editor, 'MicroSkyvane');
  expect(editor.controlSystem.services_manager).toMatchObject({ ...services, sensor_activity_enabled: false });
  expect(editor.autoProg.isChecked).toBe(false);
  expect(ControlSystemsService.sim).toMatchObject({ selected_rate_plan: 'SkyvaneV', selected_text_plan: '0' });
  // An old ZQ loses every service that is a flag, except those in `SERVICES_OF_ZQ520`. So
  // `ring_enabled`, which MicroSkyvane had left on, goes now.
  choose(editor, 'ZQ520');
  expect(editor.controlSystem.services_manager).toMatchObject({ full_app_enabled: true, ring_enabled: false });
  const cameras = { video_level: 'premium', open_eye_enabled: true };
  Object.assign(editor.controlSystem.services_manager, { ...cameras, light_control_enabled: true });
  choose(editor, 'Video Only');
  expect(editor.controlSystem.services_manager).toMatchObject({ ...cameras, light_control_enabled: false });
});

test('each front end offers its types, and what is stored besides', () => {
  // Makes a new editor for each call, since the list is computed and an existing editor could keep
  // the one of the other front end.
  const labels = () => editorOf({ ...TOUCH, hardware_model: 'ZQ380' }).systemTypes.map(({ label }) => label);
  appProperties.type = 'tradewell';
  expect(labels()).toEqual(expect.arrayContaining(['ZQ Series (120/520)', 'ZQ380']));
  appProperties.type = 'fieldkit';
  expect(labels()).not.toContain('ZQ Series (120/520)');
  // SkyvaneV allows only "cell", but the panel's current connection stays in the list.
  const ways = editorOf({ programming_type: 'SkyvaneV', comm_type: 'network' }).commTypes;
  expect(ways.map(({ label }) => label)).toEqual(['Cellular', 'Network']);
});

test('a panel that is programmed beforehand is offered the five newest versions of its firmware', async () => {
  await programmingCloud();
  // Versions are read only for a panel whose `online` is false; `editorOf` would otherwise set it
  // to true.
  const editor = editorOf({ ...ZN20, online: false, software_version: '100' });
  await editor.updateVersions();
  // Each reading assigns a new array, so this one keeps the ZN20 versions for the comparison at
  // the end.
  const { versions } = editor.preProgram;
  expect(versions).toHaveLength(5);
  // Compared as numbers, because as text "99" would come before "100".
  expect(versions).toEqual(versions.toSorted((one, other) => Number(other) - Number(one)));
  expect(editor.panel.software_version).toBe('100');
  choose(editor, 'ZQ580');
  // Choosing a model starts the reading without waiting for it. The version is cleared only once
  // the list for the ZQ580 has arrived and lacks "100".
  await expect.poll(() => editor.panel.software_version).toBeNull();
  choose(editor, 'ZN20');
  await expect.poll(() => editor.preProgram.versions).toEqual(versions);
  expect(editor.panel.software_version).toBe('100');
});
