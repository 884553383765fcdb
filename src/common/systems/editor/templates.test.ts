import { programmingCloud } from '@/common/programming/testing';
import { UserService } from '@/common/session/user-service';
import { DealerService } from '@/common/customers/dealer-service';
import { readAlert } from '@/common/ui/alert-text';
import { alerts } from '@/common/ui/alerts';
import { beforeEach, expect, test } from 'vitest';
import { reactive } from 'vue';
import type { ControlSystemEditor } from './editor';
import { programmingTemplates } from './templates';

let cloud: Awaited<ReturnType<typeof programmingCloud>>;
beforeEach(async () => {
  cloud = await programmingCloud();
  UserService.enterDealer(new DealerService({ dealer_id: 741 }));
});

/** As much of the editor as the templates need: a system of that customer, whose type is about to be chosen. */
function edit(customer_id: number, id?: number) {
  const panel = { id, hardware_model: null as string | null, programming_type: '' };
  const editor = reactive({
    controlSystem: { customer_id },
    panel,
    dealerService: new DealerService({ dealer_id: 741 }),
    autoProgStatus: { Status: 'unknown' },
  });
  // Descriptors are copied instead of values: Object.assign would read available_defaults once and
  // keep the empty list of a panel without a type.
  const templates = programmingTemplates(editor as never);
  Object.defineProperties(editor, Object.getOwnPropertyDescriptors(templates));
  // The programming type selects the templates, while a hardware model must be set before
  // getDefaults preselects one.
  const choose = async (type: string) => {
    Object.assign(editor.panel, { hardware_model: type, programming_type: type });
    await (editor as unknown as ControlSystemEditor).getDefaults();
  };
  return { editor: editor as unknown as ControlSystemEditor, choose };
}
const names = ({ available_defaults }: ControlSystemEditor) => available_defaults.map(({ name }) => name);

// Only a customer's own template is preselected. Cabin is chosen for 2001, whereas 2002 is offered
// Commercial, which is shared by all customers, and gets no choice.
test.each([
  [2001, 'ZNLP', ['Cabin'], 'Cabin'],
  [2002, 'ZNLP', [], undefined],
  [2002, 'ZN40', ['Home Cellular', 'Home Standard'], undefined],
  [2002, 'ZQ580', ['Commercial'], undefined],
  [2002, 'SkyvaneV', ['Communicator'], undefined],
  [2002, 'NetvaneQ', [], undefined],
])('customer %i is offered for a %s: %j', async (customer, type, offered, first) => {
  const { editor, choose } = edit(customer);
  await choose(type);
  expect(names(editor)).toEqual(offered);
  expect(editor.autoProg.template?.name).toBe(first);
});

test('the templates for a new system are there at once when its model is chosen, so that no field moves then', async () => {
  const { editor } = edit(2001);
  Object.assign(editor.controlSystem, { isNew: true });
  await editor.getDefaults();
  Object.assign(editor.panel, { hardware_model: 'ZN40', programming_type: 'ZN40' });
  expect(names(editor)).toContain('Home Standard');
});

test('a template goes with the model that it is for, and comes back when it can be read again', async () => {
  const { editor, choose } = edit(2001);
  await choose('ZNLP');
  // A failed read leaves its kind unset, so the next getDefaults asks again. It is only logged,
  // hence no alert.
  await cloud.turn('calls', { path: 'programmingTemplates', status: 500 });
  await choose('ZQ580');
  expect([names(editor), editor.autoProg.template, alerts.length]).toEqual([[], undefined, 0]);
  await choose('ZQ580');
  expect(names(editor)).toEqual(['Commercial']);
});

test('an order that the cloud refuses is told with its reason', async () => {
  const { editor } = edit(2002, 5013);
  await editor.sendAutoProgramTemplate('Cabin');
  expect(readAlert(alerts[0])?.text).toContain('Template Cabin');
  // This order is accepted, so the count stays at the one alert from the refusal.
  await editor.sendAutoProgramTemplate('Home Standard');
  expect(alerts).toHaveLength(1);
});

// With done false the order never reaches the cloud, with true only its answer is lost. The
// editor's status has no job group, so any group id that the cloud then reports counts as the new
// order.
test('an order whose answer got lost is told as failed only if the cloud has none', async () => {
  const { editor } = edit(2002, 5013);
  const lose = (done: boolean) => cloud.turn('calls', { path: 'AutoActivate', method: 'POST', status: 0, done });
  await lose(false);
  await editor.sendAutoProgramTemplate('Home Standard');
  expect(alerts.splice(0)).toMatchObject([{ text: 'Could not send AutoProgramming' }]);
  await lose(true);
  await editor.sendAutoProgramTemplate('Home Standard');
  expect(alerts).toEqual([]);
});
