/*
 * Tests the template forms and the app defaults against the cloud of `programmingCloud`, without a
 * real server. `openImage` and `openList` prepare the two kinds of templates; the tests then
 * change them through the same calls as the forms do, and compare what is saved, kept or reported.
 * Many of them check one promise: a choice that is put back leaves no edit behind.
 */
import type { FieldTemplate, PanelImageTemplate } from '@/common/api/templates';
import { DealerService } from '@/common/customers/dealer-service';
import type { Form } from '@/common/forms/form';
import { PanelDefinitionService } from '@/common/programming/definitions';
import { isEdited, noteRead } from '@/common/lib/record-edits';
import PanelEntity from '@/common/programming/form/panel-entity.vue';
import { lostIn } from '@/common/programming/lost-secrets';
import { programmingCloud } from '@/common/programming/testing';
import { UserService } from '@/common/session/user-service';
import { DealerDefaultsService } from '@/common/templates/dealer-defaults-service';
import { ProgrammingTemplateService } from '@/common/templates/programming-template-service';
import { alerts } from '@/common/ui/alerts';
import { atPlace, form } from '@/two-people/play';
import { mount } from '@vue/test-utils';
import { Quasar } from 'quasar';
import { expect, test, vi } from 'vitest';
import { turn as turnSetting, useAppDefaults } from './app-defaults';
import { type FieldList, fieldList, newTemplate } from './field-list';
import { IMAGE_KINDS } from './image-kinds';
import { LIST_CARDS, type ListConcept } from './list-fields';
import { type ImageEditor, imageEditor } from './panel-form/image-editor';
import PanelForm from './panel-form/panel-form.vue';
import { useTemplateEditor } from './template-editor';

const NORTHSTAR = 741;
const PATHS = 'communication_paths';

/**
 * Each call makes a separate image from the newest definition, so two of them can play two people
 * or a page before and after reloading. `save` reads the image when it is called, so it sends
 * whatever was changed until then.
 */
async function openImage(model: 'ZQ580' | 'SKYVANE') {
  const cloud = await programmingCloud();
  const kind = IMAGE_KINDS[model]!;
  const image = imageEditor(kind, await PanelDefinitionService.generateHighestVersion(kind.model, false));
  const blank = { ...(await ProgrammingTemplateService.newProgTpl(NORTHSTAR, 'programmingTemplates')), name: 'Halls' };
  const save = () =>
    ProgrammingTemplateService.createProgTpl(
      image.panel,
      image.enabled,
      { ...blank, hardware_model: model },
      'programmingTemplates',
    );
  return { ...cloud, image, save };
}
const dataOf = ({ template_data }: PanelImageTemplate) => JSON.parse(template_data);

test('a communication path is included with both of its types, and excluded with either of them', async () => {
  const { image, save } = await openImage('ZQ580');
  // Other fields of a path cannot be included before its types are.
  expect(image.mayInclude(PATHS, 'fail_time', '02')).toBe(false);
  image.include(PATHS, 'comm_type', true, '02');
  // Including one type brings the other along with its default. Paths count from '01', so index 1
  // is path '02'.
  expect([image.has(PATHS, 'path_type', '02'), image.panel.communication_paths![1].path_type]).toEqual([true, 'P']);
  image.include(PATHS, 'fail_time', true, '02');
  image.include(PATHS, 'path_type', true, '03');
  image.include(PATHS, 'test_days', true, '03');
  // Taking out one type of path '03' takes out the whole path, with `path_type` and `test_days`.
  image.include(PATHS, 'comm_type', false, '03');
  image.panel.communication_paths![1].comm_type = 'L';

  const saved = await save();
  expect(saved.receiver_communication).toBe('CELL');
  // '240' was not entered above: it is the default that came with including `fail_time`.
  const path = { number: '02', path_type: 'P', comm_type: 'L', fail_time: '240' };
  // Paths that are not included stay as empty objects, so that the position of a path still tells
  // its number.
  expect(dataOf(saved).Communications).toEqual([{}, { communication_path: path }, {}, {}, {}, {}, {}, {}]);

  const { image: again } = await openImage('ZQ580');
  again.open(dataOf(saved));
  expect(again.panel.communication_paths![1]).toMatchObject(path);
  // The three are `path_type`, `comm_type` and `fail_time` of path '02'.
  expect([again.has(PATHS, 'fail_time', '02'), again.count(PATHS)]).toEqual([true, 3]);
});

test('the edits of two people are merged, and passwords are not kept beyond the session', async () => {
  const { image: mine, save } = await openImage('ZQ580');
  mine.include(PATHS, 'comm_type', true, '02');
  mine.include('remote_options', 'app_key', true);
  mine.panel.remote_options!.app_key = '4711';
  const data = dataOf(await save());
  const { image: theirs } = await openImage('ZQ580');
  // Each gets its own copy, so that a change by one cannot show up in the other through a shared
  // object.
  for (const one of [mine, theirs]) one.open(structuredClone(data));

  theirs.include(PATHS, 'comm_type', false, '02');
  theirs.include(PATHS, 'comm_type', true, '03');
  mine.include('remote_options', 'crypt_key', true);
  mine.include('lockout_code', 'code', true);
  mine.panel.remote_options!.app_key = '4712';
  const kept = mine.edits(true);
  // '471' is the start of both the old and the new key, so this one check covers the two.
  expect(JSON.stringify(kept)).not.toContain('471');
  theirs.redo(kept);
  // The kept edit lacks the new key, so the old value stays and the field is marked as lost
  // instead of being overwritten by nothing.
  expect(theirs.panel.remote_options!.app_key).toBe('4711');
  expect(lostIn(theirs.panel.remote_options!)).toEqual(['app_key']); // its field says so
  expect(theirs.has('lockout_code', 'code')).toBe(true);
  // Within the session the edits still carry the key, so replaying them brings '4712'.
  theirs.redo(mine.edits());
  expect(theirs.panel.remote_options!.app_key).toBe('4712');
  const { image: blank } = await openImage('ZQ580');
  blank.redo(kept.map((edit) => ({ ...edit, boxes: {} }))); // a form keeps nothing that has the name of a secret
  expect([blank.has('remote_options', 'app_key'), lostIn(blank.panel.remote_options!)]).toEqual([true, ['app_key']]);
  // Both rounds of edits left the paths alone: '02' is still taken out and '03' still included, as
  // the other person had it.
  expect(['02', '03'].map((number) => theirs.has(PATHS, 'comm_type', number))).toEqual([false, true]);
});

test.each<[string, 'ZQ580' | 'SKYVANE', (image: ImageEditor) => void]>([
  [
    'the type of a path',
    'ZQ580',
    ({ include }) => [false, true].forEach((on) => include(PATHS, 'path_type', on, '02')),
  ],
  ['a field of a path', 'ZQ580', ({ include }) => [false, true].forEach((on) => include(PATHS, 'fail_time', on, '02'))],
  [
    'how a communicator reports',
    'SKYVANE',
    ({ panel }) => ['7', '6'].forEach((way) => (panel.communication!.com_type = way)),
  ],
])('an image is as it was when this was put back: %s', async (_, model, change) => {
  const { image, save } = await openImage(model);
  if (model === 'ZQ580') {
    for (const field of ['comm_type', 'fail_time']) image.include(PATHS, field, true, '02');
    // These differ from the defaults, such as 'P' and '240'. If including a field again brought
    // its default and not the earlier value, the edits would not be empty.
    Object.assign(image.panel.communication_paths![1], { path_type: 'B', comm_type: 'L', fail_time: '100' });
  } else {
    for (const field of ['com_type', 'chkin_min']) image.include('communication', field, true);
    Object.assign(image.panel.communication!, { com_type: '6', chkin_min: '060' });
  }
  const { image: again } = await openImage(model);
  // Saving and opening again makes these values the stored state, which `edits` compares with.
  again.open(dataOf(await save()));
  // The form is mounted before the change, so that what its fields do in answer to a change takes
  // part as well.
  const page = mount(PanelForm, { props: { image: again }, global: { plugins: [Quasar] } });
  await page.findAll('button')[0].trigger('click');
  change(again);
  expect(again.edits()).toEqual([]);
  page.unmount();
});

test('a rule hides a field only because of fields that are included', async () => {
  const { image } = await openImage('SKYVANE');
  const { panel } = image;
  image.include('communication', 'chkin_min', true);
  const page = mount(PanelEntity, {
    props: { panel, concept: 'communication', entity: image.record('communication') },
  });
  // A function, since the property has to be read anew after each change.
  const isHidden = () => panel.getFieldSessionProperty('communication', 'ctest_days', 'hiddenByRule');
  // `com_type` is not included yet, so its value must not hide anything.
  expect(isHidden()).toBe(false);
  for (const field of ['com_type', 'back_cell']) image.include('communication', field, true);
  panel.communication!.com_type = '7';
  expect(isHidden()).toBe(true);
  // The value '7' alone no longer counts once its field is taken out, so the field shows again.
  image.include('communication', 'com_type', false);
  expect(isHidden()).toBe(false);
  page.unmount();
});

/**
 * Looks through the cards and the cards within them. A misspelled name gives undefined despite the
 * `!`, and the test fails where the field is used.
 */
const fieldOf = (concept: ListConcept, name: string) =>
  LIST_CARDS.flatMap((card) => [card, ...(card.within ?? [])])
    .flatMap((card) => (card.concept === concept ? card.fields : []))
    .find((field) => field.name === name)!;

async function openList(sets: Partial<FieldTemplate> = {}) {
  await programmingCloud();
  const blank = (await DealerDefaultsService.newDealerDefaults(NORTHSTAR, 'zn_defaults')) as FieldTemplate;
  const first = newTemplate(blank);
  // Merged by itself and put last below, so that a test can set a few communication fields without
  // losing the others. Any other group in `sets` replaces the whole group.
  const communication = { ...first.communication, ...sets.communication };
  return fieldList({ ...first, ...sets, name: 'Units', communication }, blank);
}

test('a new template sets only what its author has ticked, how the panels report, and how often they check in', async () => {
  const list = await openList();
  const delay = fieldOf('system_options', 'ent_dly_1');
  // Ends ticked after being cleared once, which shows that the default '030' comes back with the
  // tick.
  for (const isOn of [true, false, true]) list.include('system_options', delay, isOn);
  list.include('system_options', fieldOf('system_options', 'celsius'), true);
  list.template.system_options.celsius = 'Y';
  const saved = await DealerDefaultsService.createDealerDefaults(NORTHSTAR, 'zn_defaults', list.body);
  // A field that the template leaves alone is saved as null, so what remains is what it sets.
  const set = LIST_CARDS.flatMap(({ concept }) => Object.entries(saved[concept]).filter(([, value]) => value !== null));
  // `chkin_min` and `fail_time` were not ticked here: they come with the way of reporting.
  expect(Object.fromEntries(set)).toEqual({ chkin_min: '200', fail_time: '240', ent_dly_1: '030', celsius: 'Y' });
});

test.each<[string, (list: FieldList) => void]>([
  [
    'the checkbox of a field',
    (list) =>
      [false, true].forEach((isOn) => list.include('communication', fieldOf('communication', 'trans_dly'), isOn)),
  ],
  ['the way of reporting', ({ report }) => (['CELL', 'DD', 'WIFI', 'NET'] as const).forEach(report)],
  [
    'the backup of the other receiver',
    ({ template }) => ['N', 'Y'].forEach((now) => (template.communication.rec2_bkup = now)),
  ],
])('a template is as it was when this was put back: %s', async (_, change) => {
  // `chkin_min` is '100' where a new template has '200', so falling back to a default would be
  // noticed.
  const communication = { trans_dly: '20', back_cell: 'Y', chkin_min: '100', rec2_bkup: 'Y', alarms2: 'Y' };
  const list = await openList({ communication, rate_plan: '313' });
  // Taken before the change, as `body` has to be read again to show the new state.
  const { body } = list;
  change(list);
  expect(list.body).toEqual(body);
});

test('the way of reporting decides on the minutes, the backup and the text plan', async () => {
  const list = await openList({ communication: { back_cell: 'N' } });
  const told = () => {
    const { communication, text_plan } = list.body;
    return [communication.chkin_min, communication.fail_time, communication.back_cell, text_plan];
  };
  list.template.communication.back_cell = 'Y';
  expect(told()).toEqual(['200', '240', 'Y', '0']);
  list.report('CELL');
  // Cellular as the main way leaves no use for a cellular backup, so 'Y' turns into 'N', and both
  // times become '000'.
  expect(told()).toEqual(['000', '000', 'N', '0']);
  list.report('CID');
  expect(told()).toEqual([null, null, 'N', null]);
  list.report('WIFI');
  // The times return to their defaults, but the backup stays off, and without any cellular the
  // text plan stays null.
  expect(told()).toEqual(['200', '240', 'N', null]);
});

test('what was entered for a system type is back when that is chosen again', async () => {
  await programmingCloud();
  // Must come before the editor is set up, which reads the dealer's id straight away.
  UserService.enterDealer(new DealerService({ dealer_id: NORTHSTAR }));
  const page = atPlace('app.dealer.default_programming_new', {}, () => useTemplateEditor(form));
  await vi.waitFor(() => expect(page.list).toBeDefined());
  const { template, report } = page.list!;
  report('CELL');
  template.rate_plan = '313';
  page.chooseModel('ZQ580');
  await vi.waitFor(() => expect(page.image.value).toBeDefined());
  page.image.value!.include('lockout_code', 'code', true);
  page.chooseModel('ZNLP');
  // ZNLP was not chosen before, so it starts with WIFI and without a plan, not with what the ZQ580
  // had.
  expect([template.receiver_communication, template.rate_plan]).toEqual(['WIFI', null]);
  // The watcher clears the image a moment after the choice. Without this wait, the next choice
  // could come before the image is gone.
  await vi.waitFor(() => expect(page.image.value).toBeUndefined());
  page.chooseModel('ZQ580');
  // The image is built anew, so the tick can only come from the edits that were stored for this
  // model.
  await vi.waitFor(() => expect(page.image.value?.has('lockout_code', 'code')).toBe(true));
  page.chooseModel('ZN40');
  expect([template.receiver_communication, template.rate_plan]).toEqual(['CELL', '313']);
});

test.each([
  [{ full_app_enabled: true }, ['arming_app_enabled']],
  [{ full_app_enabled: true }, ['arming_app_enabled', 'full_app_enabled']],
  [{}, ['light_control_enabled']],
  [{}, ['video_level']],
])('app defaults %o are as they were when %o were put back', (stored, fields) => {
  const record = { ...stored };
  noteRead(record);
  // A single field goes on and off again. With two, `arming_app_enabled` goes on first and
  // `full_app_enabled` second, so the record matches its start only if the second choice takes the
  // first one back.
  if (fields.length === 1) for (const isOn of [true, false]) turnSetting(record, fields[0], isOn);
  else for (const field of fields) turnSetting(record, field, true);
  // In the rows that start empty, a field that was turned off must count the same as one that was
  // absent.
  expect(isEdited(record)).toBe(false);
});

test('app defaults are created first and updated later, and what was saved already is not sent again', async () => {
  const { calls, turn } = await programmingCloud();
  UserService.enterDealer(new DealerService({ dealer_id: NORTHSTAR }));
  const defaults = useAppDefaults({ pristine() {}, edits: () => [] as unknown } as Form);
  await vi.waitFor(() => expect(defaults.reading.value).toBeDefined());
  const saved = async () => {
    // Emptied in place, because the cloud keeps adding to this same array.
    calls.length = 0;
    await defaults.save();
    // Keeps the method and the last part of the path, and leaves out reading. Sorting makes the
    // result independent of the order in which the requests went out.
    return calls
      .filter((call) => !call.startsWith('GET'))
      .map((call) => call.replace(/ .*\//, ' '))
      .sort();
  };
  // Makes one of the two saves fail, while the other goes through.
  await turn('calls', { path: 'services_defaults', method: 'PUT', status: 503 });
  defaults.reading.value!.services_defaults.light_control_enabled = true;
  expect(await saved()).toEqual(['POST app_user_defaults', 'PUT services_defaults']);
  // `splice(0)` also empties the alerts, so that the last check sees just the message of the
  // second save.
  expect(alerts.splice(0)).toMatchObject([{ text: 'Error saving Hearthview defaults' }]);
  // The POST had succeeded, so the second attempt repeats just the part that failed.
  expect(await saved()).toEqual(['PUT services_defaults']);
  expect(alerts).toMatchObject([{ text: 'Hearthview Defaults Saved' }]);
});
