/*
 * Checks how the service switches of a system follow from the choices in the editor: app packages,
 * automation, video, doorbells and the arming app. Each test builds an editor with only the
 * appServices part, makes choices on it and compares services_manager, which the editor changes in
 * place. The state of the SIM is not passed to the editor but set on the shared
 * ControlSystemsService, where the editor looks for it. Only the tests of the dealer's defaults
 * need answers from a server, and they replace transport.send with fixed ones.
 */
import { transport } from '@/common/api/http';
import type { ServicesManager } from '@/common/api/systems';
import { appProperties } from '@/common/config/app-properties';
import { DealerService } from '@/common/customers/dealer-service';
import { copy } from '@/common/lib/model';
import { resetServices } from '@/common/lib/service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { beforeEach, expect, test } from 'vitest';
import { nextTick } from 'vue';
import { ControlSystemsService } from '../control-systems-service';
import { appServices, type FeaturePackage } from './app-services';
import { editorWith } from './testing';

/**
 * The two differ only in the type of installation, which decides what "premium" means: the
 * doorbell for a home, the DOORS services for an office.
 */
const HOME = { system: { installation_type: 'residential' }, panel: { programming_type: 'ZQ580' } } as const;
const OFFICE = { system: { installation_type: 'commercial' }, panel: { programming_type: 'ZQ580' } } as const;
const AUTOMATION = { thermostat_control_enabled: true, light_control_enabled: true, lock_control_enabled: true };
const DOORS = { door_edit_enabled: true, real_time_events_enabled: true };

// The last test switches to another app type, so the type is set again each time, together with
// fresh services.
beforeEach(() => {
  resetServices();
  appProperties.type = 'tradewell';
});

// Only the services named in a row are compared. The third and the last row belong together: going
// from premium to "standard" takes DOORS from an office, but a home keeps them, since its own
// premium package never contained them. Automation survives "standard" but not "basic".
test.each([
  // system, its services, the package, what follows
  [HOME, {}, 'premium', { hikvision_doorbell_enabled: true, doorbell_total: 1, door_edit_enabled: false }],
  [OFFICE, {}, 'premium', { ...DOORS, door_access_level: 'all', hikvision_doorbell_enabled: false, doorbell_total: 0 }],
  [OFFICE, { ...DOORS, ...AUTOMATION }, 'standard', { door_edit_enabled: false, light_control_enabled: true }],
  [HOME, { full_app_enabled: true, ...AUTOMATION }, 'basic', { full_app_enabled: false, light_control_enabled: false }],
  [HOME, { full_app_enabled: true, geofencing_enabled: true }, 'none', { geofencing_enabled: false }],
  // What the other premium package offers was bought beside this one.
  [HOME, DOORS, 'standard', { ...DOORS, full_app_enabled: true }],
] as const)(
  'in %o with %o the package "%s" is chosen and switches its services',
  (system, services, name, expected) => {
    const editor = editorWith([appServices], { ...system, services });
    editor.selectFeaturePackage(name);
    expect(editor.controlSystem.services_manager).toMatchObject(expected);
    // Reading the plan back must give the name that was chosen, so the switches alone have to be
    // enough to tell the packages apart.
    expect(editor.selectedPlan).toBe(name);
  },
);

type Choice = (editor: ReturnType<typeof editorWith>) => void;
/**
 * Chooses the packages one after the other, as a user does who tries them out. The order matters,
 * because each choice starts from what the one before it left.
 */
const plans =
  (...names: FeaturePackage[]): Choice =>
  (editor) => {
    for (const name of names) editor.selectFeaturePackage(name);
  };
/**
 * Switches a service to its other value and back. The flag is changed first and follow is called
 * after it, since the editor's functions react to a value that is already set. After two rounds
 * the flag has its first value again.
 */
const flip =
  (name: 'hikvision_doorbell_enabled' | 'arming_app_enabled' | 'full_app_enabled', follow: Choice): Choice =>
  (editor) => {
    const { services_manager: services } = editor.controlSystem;
    for (let times = 0; times < 2; times++) {
      services[name] = !services[name];
      follow(editor);
    }
  };
/**
 * The starting point of most rows below. The user codes and the lights are lost with "basic" or
 * "none", so they show whether the way back restores them or just sets the defaults of the
 * package.
 */
const APP = { full_app_enabled: true, user_code_edit_enabled: true, light_control_enabled: true };
const FILM = { video_level: 'premium', video_service_level: 'standard_plus_eight', video_verification_enabled: true };

// Each row ends with the choice it began with, so the services must be exactly as before. That
// only works if the editor remembers what a choice has switched off, because the switches
// themselves no longer tell.
test.each<[string, Partial<ServicesManager>, Choice]>([
  ['another app', APP, plans('basic', 'standard')],
  ['each app', APP, plans('premium', 'none', 'basic', 'standard')],
  ['no app', {}, plans('premium', 'none')],
  [
    'automation',
    APP,
    (editor) => {
      for (const isOn of [false, true]) editor.toggleAutomation(isOn);
    },
  ],
  [
    'automation and then another app',
    { ...APP, zwave_node_edit_enabled: true },
    (editor) => {
      // Automation is switched off by hand here, and then goes along with the app. Returning to
      // "standard" has to bring back both, including the editing of the nodes.
      editor.toggleAutomation(false);
      plans('none', 'standard')(editor);
    },
  ],
  [
    'the editing of automation',
    { ...APP, favorite_edit_enabled: true },
    (editor) => {
      for (const isOn of [false, true]) editor.toggleAutomationEdit(isOn);
    },
  ],
  [
    'video',
    { ...APP, ...FILM } as Partial<ServicesManager>,
    (editor) => {
      // The level "none" takes the service level with it. On the way back it must be
      // "standard_plus_eight" again and not some other level of premium video.
      for (const video_level of ['none', 'premium'] as const) {
        editor.controlSystem.services_manager.video_level = video_level;
        editor.changeVideoLevel();
      }
    },
  ],
  [
    'the doorbell',
    { ...APP, hikvision_doorbell_enabled: true, doorbell_total: 3 },
    flip('hikvision_doorbell_enabled', (editor) => editor.setNumDoorbells()),
  ],
  ['the arming app', APP, flip('arming_app_enabled', (editor) => editor.switchedApp('arming_app_enabled'))],
])('who tries %s and puts it back changes no service', (_, services, work) => {
  const editor = editorWith([appServices], { ...HOME, services });
  // A copy is needed because the editor changes this object itself. Without it the object would be
  // compared with itself, and the test could not fail.
  const before = copy(editor.controlSystem.services_manager);
  work(editor);
  expect(editor.controlSystem.services_manager).toEqual(before);
});

test('a package that was chosen by mistake leaves nothing behind', () => {
  const editor = editorWith([appServices], { ...HOME, services: APP });
  // "basic" switches the lights and the user codes off. The package chosen next must start from
  // the services before that mistake, and adds its doorbell to them.
  plans('basic', 'premium')(editor);
  expect(editor.controlSystem.services_manager).toMatchObject({ ...APP, hikvision_doorbell_enabled: true });
});

test('automation and its editing follow their parts', () => {
  const editor = editorWith([appServices], HOME);
  const services = editor.controlSystem.services_manager;
  editor.toggleAutomation(true);
  expect([editor.automation, editor.automationEdit]).toEqual([true, true]);
  // Goes one way only: without editing, the lights can still be controlled.
  editor.toggleAutomationEdit(false);
  expect(services).toMatchObject({ favorite_edit_enabled: false, light_control_enabled: true });

  // One part less does not end automation as long as other parts are on. Editing, switched off
  // above, is on again after the call.
  services.light_control_enabled = false;
  editor.toggleZwaveEditAndFavorites();
  expect([editor.automation, editor.automationEdit]).toEqual([true, true]);
  // Editing can't outlast what it edits, so it goes off together with automation.
  editor.toggleAutomation(false);
  expect(editor.automationEdit).toBe(false);
});

test('without a SIM there is no arming app, but a look-up that failed takes nothing away', async () => {
  const panel = { comm_type: 'cell', sim_identifier: '89148000000000000001' } as const;
  const services = { arming_app_enabled: true };
  const editor = editorWith([appServices], { system: { isNew: true }, panel, services });
  const { cellular } = ControlSystemsService;
  cellular.sim = { isAvailable: false, status_type: 'error' };
  // The editor reacts to the new SIM state with a delay, so the plan can only be compared after
  // the next tick.
  await nextTick();
  expect([editor.showArmingApp(), editor.selectedPlan]).toEqual([false, 'basic']);
  // A status of "error" says nothing about the SIM, and the plan stays "basic". This one says that
  // there is no such SIM, and the plan falls to "none".
  cellular.sim = { isAvailable: false, status_type: 'invalid / unknown' };
  await nextTick();
  expect(editor.selectedPlan).toBe('none');
  // No tick is needed here, since showArmingApp looks at the SIM when it is called.
  cellular.sim = { isAvailable: true, status_type: 'new' };
  expect(editor.showArmingApp()).toBe(true);
});

// The status is "error" as in the test before, where the arming app was hidden for a new system.
// This system exists and came with that app, so the choice stays even after "standard" was
// selected. Otherwise there would be no way back until the SIM can be read.
test('a system with the arming app can return to it while its SIM can not be read', () => {
  const panel = { comm_type: 'cell', sim_identifier: '89148000000000005008' } as const;
  const editor = editorWith([appServices], { panel, services: { arming_app_enabled: true } });
  ControlSystemsService.cellular.sim = { isAvailable: false, status_type: 'error' };
  editor.selectFeaturePackage('standard');
  expect(editor.showArmingApp()).toBe(true);
});

// There are three answers. Without a SIM the kind of connection decides, with one its rate plan
// does. Undefined means that the plan is not known, which callers must not take for a no.
test.each([
  ['network', undefined, true],
  ['cell', 'ZN', false],
  ['cell', 'FIRSTNET BACKUP', true],
  ['cell', undefined, undefined], // the SIM could not be looked up
  ['', undefined, false],
] as const)('advanced reports by "%s" with the plan %s: %s', (comm_type, selected_rate_plan, isSupported) => {
  const editor = editorWith([appServices], { panel: { programming_type: 'ZQ580', comm_type } });
  Object.assign(ControlSystemsService.cellular.sim, { selected_rate_plan });
  expect(editor.isAdvancedReportsSupported()).toBe(isSupported);
});

test('while another SIM is looked up, the plan that the system came with counts for advanced reports', () => {
  const { cellular } = ControlSystemsService;
  // Has to be set before the editor is built, as this is the plan the system came with. The state
  // that follows has no plan, which alone would give undefined as in the table above. The false
  // shows that 313 is still what counts.
  cellular.sim = { isAvailable: true, status_type: 'active', selected_rate_plan: '313' };
  const editor = editorWith([appServices], { panel: { programming_type: 'ZQ580', comm_type: 'cell' } });
  cellular.sim = { isAvailable: false, status_type: 'Please Wait...' };
  expect(editor.isAdvancedReportsSupported()).toBe(false);
});

test('what the dealer pays for by default is shown as on, or is not there', async () => {
  transport.send = async () =>
    Response.json({ full_app_enabled: true, light_control_enabled: true, traffic_count_enabled: true });
  UserService.enterDealer(new DealerService({ dealer_id: 741 }));
  const editor = editorWith([appServices], { panel: { programming_type: 'MicroSkyvane' } });
  await editor.loadServicesDefaults();
  expect(editor.automation).toBe(true);
  // The dealer's default is true, but the result for this type of panel is false. Defaults are
  // thus not copied blindly. The lights from the same answer do arrive, and they are what turns
  // automation on.
  expect(editor.controlSystem.services_manager.traffic_count_enabled).toBe(false);
});

test("if the dealer's services for new systems can't be read, the user is told and can try again", async () => {
  // One answer for each attempt, in this order: the first fails, the one after "Try Again"
  // succeeds.
  const answers = [new Response('', { status: 503 }), Response.json({ full_app_enabled: true })];
  transport.send = async () => answers.shift()!;
  UserService.enterDealer(new DealerService({ dealer_id: 741 }));
  const editor = editorWith([appServices], HOME);
  await editor.loadServicesDefaults();
  // Takes the alerts out of the shared list, so that none is left for a later test.
  const [alert] = alerts.splice(0);
  expect(alert).toMatchObject({ type: 'error', action: { label: 'Try Again' } });
  await alert.action!.run();
  expect(editor.controlSystem.services_manager.full_app_enabled).toBe(true);
});

// Three sources meet here, and the order of precedence is what is tested: choices made during the
// reading, what belongs to the system itself, and the dealer's defaults.
test('a new system starts as its dealer wants it, with what was chosen while that was read', async () => {
  const defaults: Partial<ServicesManager> = {
    full_app_enabled: true,
    geofencing_enabled: true,
    video_level: 'premium',
    video_service_level: 'standard_plus_four',
    zwave_node_edit_enabled: true,
  };
  // The answer carries more than switches. Its id and dealer_id describe the dealer's own record:
  // the id of the system must stay null, and dealer_id must not appear in it at all. Its
  // store_user_codes is false, yet the system keeps true.
  transport.send = async () => Response.json({ id: 5, dealer_id: 741, store_user_codes: false, ...defaults });
  UserService.enterDealer(new DealerService({ dealer_id: 741 }));
  const editor = editorWith([appServices], { ...HOME, services: { id: null, store_user_codes: true } });
  const services = editor.controlSystem.services_manager;
  // Not awaited yet, so that the two lines below run while the answer is still on its way. The
  // traffic count is not in the answer and would be lost if the defaults replaced the whole
  // object.
  const reading = editor.loadServicesDefaults();
  services.geofencing_enabled = true;
  services.traffic_count_enabled = true;
  await reading;
  // The editing of favorites is on although the answer doesn't name it. It comes along with the
  // editing of the nodes.
  expect(services).toMatchObject({ ...defaults, id: null, traffic_count_enabled: true, favorite_edit_enabled: true });
  expect(services.store_user_codes).toBe(true);
  expect(services).not.toHaveProperty('dealer_id');
  appProperties.type = 'fieldkit'; // there nobody sees what may be edited without Automation
  await editor.loadServicesDefaults();
  expect(editor.automationEdit).toBe(false);

  // The defaults brought "standard_plus_four". Without video that level has to go too, or the
  // system would keep a service level for video it doesn't have.
  services.video_level = 'none';
  editor.changeVideoLevel();
  expect(services.video_service_level).toBe('no_video');
});
