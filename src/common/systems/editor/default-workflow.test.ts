/*
 * Checks which step follows the choice of a template, then walks through those steps with an
 * editor on a simulated cloud. `choose` opens a system, builds its editor and selects a template
 * by name, and the tests press the same buttons as the dialogs. They compare the editor with the
 * cloud or the panel's memory, because a key or a plan must not differ between them after a
 * refusal.
 */
import type { ProgrammingTemplate } from '@/common/api/templates';
import type { Form } from '@/common/forms/form';
import { programmingCloud } from '@/common/programming/testing';
import { useRouter } from '@/common/router/current';
import { openSystem } from '../testing';
import { alerts } from '@/common/ui/alerts';
import { collectDrafts, restoreDrafts } from '@/common/ui/leaving';
import { mount } from '@vue/test-utils';
import { Dialog, Quasar } from 'quasar';
import { expect, test, vi } from 'vitest';
import { effectScope } from 'vue';
import { ControlSystemsService } from '../control-systems-service';
import { useActivationSteps } from './activation-steps';
import { ProgramDefaultWorkflowService } from './default-workflow';
import { useControlSystemEditor } from './editor';
import { useTemplateSteps } from './template-steps';

// The first condition that holds decides. NET on a cell panel, without a rate plan or an active
// SIM, falls through to 'Back', and a rate plan turns that into 'Activation'. On a persistent
// panel an active SIM is not enough, as the template has no text plan. 'active-pending' counts as
// active. Without a connection type there is no step.
test.each([
  ['cell', { receiver_communication: 'NET' }, 'new', 'Back'],
  ['cell', { receiver_communication: 'WIFI', rate_plan: '313' }, 'new', 'Activation'],
  ['persistent', { receiver_communication: 'CELL', rate_plan: '313' }, 'active', 'Send Default:Activation'],
  ['network', { receiver_communication: 'CELL' }, 'active-pending', 'Send Default'],
  ['', { receiver_communication: 'CELL' }, 'active', ''],
] as const)('a panel on "%s", a template %j and a SIM that is "%s": "%s"', (comm_type, template, status_type, step) => {
  const { whereToNextDefault } = ProgramDefaultWorkflowService;
  expect(whereToNextDefault(template as ProgrammingTemplate, { comm_type }, { status_type })).toBe(step);
});

/** The editor of a system, and the steps of a template that was chosen there. */
async function choose(name: string, id: number | 'new', customerId: number, panel = {}) {
  const cloud = await programmingCloud();
  useRouter({ current: { value: { params: {} } }, rename() {} });
  await openSystem(id, customerId);
  // Stands in for the page's form: it has no edits, finds no fields and passes its check.
  const form = { dirty: false, edits: () => [], pristine() {}, set() {}, control() {}, check: () => true };
  // The editor sets up watchers, which the scope owns here because there is no component.
  const editor = effectScope().run(() => useControlSystemEditor(form as never as Form))!;
  Object.assign(editor.panel, panel);
  // Awaited, since the template is looked up in `available_defaults` right after.
  await editor.getDefaults();
  const steps = useTemplateSteps(editor);
  steps.selectedDefault = editor.available_defaults.find((template) => template.name === name);
  // Reads the panel's id at each call, because a new system has none when this function is made.
  const memoryOf = async () => (await cloud.call('GET', `console/memory?panel=${editor.panel.id}`)).data;
  return { cloud, editor, steps, memoryOf };
}

test('a SIM gets the plans that were chosen before the template goes to its panel', async () => {
  const panel = { hardware_model: 'ZN40', programming_type: 'ZN40', comm_type: 'cell', account_number: 77 };
  const { editor, steps, memoryOf } = await choose('Home Standard', 'new', 2002, panel);
  editor.controlSystem.name = 'Barn';
  const left = await steps.defaultScreenButtonClick();
  const sim = useActivationSteps(editor, steps, left!);
  sim.number = '89148000000000000001';
  // The first press only reads the SIM's status. The result `false` means that the dialog is not
  // finished.
  expect([sim.cellButtonText, await sim.cellButtonFunction()]).toEqual(['Get Status', false]);
  // The rate plan is already filled in from the template, but the text plan is left to the user.
  expect([sim.cellButtonText, sim.choosesPlans, sim.ratePlan, sim.textPlan]).toEqual([
    'Activate',
    true,
    '313',
    undefined,
  ]);
  sim.textPlan = '1';
  await sim.cellButtonFunction();
  // Both plans reach the SIM as one value: rate plan '313' and text plan '1' become '313-T1'.
  expect(ControlSystemsService.sim).toMatchObject({ rate_subplan: '313-T1' });
  // The SIM is activated while the system itself is still unsaved. Only the next press sends the
  // template.
  expect([sim.cellButtonText, editor.controlSystem.isNew]).toEqual(['Send Default', true]);
  expect(await sim.cellButtonFunction()).toBe(true);
  // The key in the panel's memory must equal the system's `remote_key`, or the two could not work
  // together. It ends in 77, the account number given above.
  expect(await memoryOf()).toContainEqual({ concept: 'remote_options', fields: { crypt_key: 'HOME77' } });
  expect(editor.panel).toMatchObject({ remote_key: 'HOME77', sim_identifier: expect.stringMatching(/0001$/) });
});

test('a refused order leaves the system with the key that its panel has', async () => {
  const { cloud, editor, steps } = await choose('Home Standard', 5013, 2002);
  const { remote_key } = editor.panel;
  // Only the order of the template fails.
  await cloud.turn('calls', { path: 'AutoActivate', method: 'POST', status: 503 });
  alerts.length = 0;
  await steps.defaultScreenButtonClick();
  expect(alerts.map(({ text }) => text)).toEqual(['The template could not be sent']);
  const { data } = await cloud.me('GET', 'apiUrl/v2/control_systems/5013');
  // Both the editor and the cloud's record must have the old key. Checking one alone would miss a
  // key that was changed on one side.
  expect([editor.panel.remote_key, data.control_system.panels[0].remote_key]).toEqual([remote_key, remote_key]);
});

test('a template is not ordered if the panel refuses the key that comes with it', async () => {
  const { cloud, editor, steps } = await choose('Home Standard', 5013, 2002);
  const { remote_key } = editor.panel;
  // The panel's job for the new key ends in an error, so the order that would follow must not be
  // sent.
  await cloud.turn('jobs', { id: 5013, result: 'error' });
  await steps.defaultScreenButtonClick();
  expect(editor.panel.remote_key).toBe(remote_key);
  expect(cloud.calls.filter((call) => call.startsWith('POST') && call.includes('AutoActivate'))).toEqual([]);
});

// 'Home Standard' has a rate plan but no text plan, as the first walk above shows, so the SIM
// keeps what it has.
test.each([
  ['Home Cellular', 1],
  ['Home Standard', 0],
])('an active SIM takes the plans of "%s" only if it has both', async (name, changes) => {
  const panel = { comm_type: 'cell', sim_identifier: '89148000000000000007' };
  const { editor, steps } = await choose(name, 5013, 2002, panel);
  await editor.getSimStatus();
  // The spy still calls the real method; it only counts.
  const change = vi.spyOn(editor.cellular, 'modifySIM');
  // Set after the status was read, so that the read can't replace it.
  ControlSystemsService.sim.selected_rate_plan = '315';
  await steps.defaultScreenButtonClick();
  expect(change).toHaveBeenCalledTimes(changes);
});

test('the dialog with the chosen template is open again after a session ended', async () => {
  const { editor, steps } = await choose('Home Standard', 5013, 2002);
  // Quasar calls `show` on a dialog's component, so even an empty one needs that method.
  const choice = { methods: { show() {} }, render: () => null };
  mount(choice, { global: { plugins: [[Quasar, { plugins: { Dialog } }] as never] } });
  // Not awaited, because nobody closes the dialog in this test.
  void steps.open({ choice, activation: choice });
  // Does in one go what happens when a session ends and the user comes back: drafts are collected,
  // then offered again.
  restoreDrafts(collectDrafts());
  // A second set of steps for the same editor has to find the draft by itself, as it shares no
  // choice with the first.
  const again = useTemplateSteps(editor);
  expect([again.hasDraft, again.selectedDefault?.name]).toEqual([true, 'Home Standard']);
});
