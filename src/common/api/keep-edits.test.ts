/*
 * Plays an interrupted session for a record that is being edited: the edits are collected as
 * drafts, the screen goes away, and a second screen reads the record anew, perhaps with a
 * colleague's changes, and gets the drafts back. `open` mounts a small form that passes its record
 * to `keepRecord` through `editedRecord`; the last test calls `keepEdits` without a form. Drafts
 * have to be collected before the first screen ends and restored before the second one reads its
 * record.
 */
import FaCheckbox from '@/common/forms/fa-checkbox.vue';
import { type Form, useForm } from '@/common/forms/form';
import { keepRecord } from '@/common/forms/keep-record';
import { keepUnsaved } from '@/common/forms/keep-text';
import PasswordField from '@/common/forms/password-field.vue';
import TextField from '@/common/forms/text-field.vue';
import Utcdate from '@/common/forms/utcdate.vue';
import { fromText, toText } from '@/common/lib/as-text';
import { noteRead } from '@/common/lib/record-edits';
import { alerts } from '@/common/ui/alerts';
import { collectDrafts, type NotedPlace, restoreDrafts } from '@/common/ui/leaving';
import { flushPromises, mount } from '@vue/test-utils';
import { Quasar } from 'quasar';
import { afterEach, expect, test } from 'vitest';
import { type Component, defineComponent, effectScope, h, reactive, ref, shallowRef } from 'vue';
import { editedRecord, keepEdits } from './keep-edits';

const stored = () => ({
  name: 'Lodge',
  areas: [1, 2],
  day: '2026-03-04T00:00:00.000Z' as string | null,
  password: '',
  bell: '5',
  contacts: [
    { id: 1, name: 'Ann' },
    { id: 2, name: 'Bob' },
  ] as { id?: number; name: string }[],
});
type System = ReturnType<typeof stored>;

/** A screen that reads its record, corrects it when it is drawn, and draws a part of it only when that is opened. */
async function open(cloud: System, isNameFixed = false) {
  const record = shallowRef<System & { isMarked?: boolean }>();
  const isOpen = ref(false);
  // Set by the setup of `screen`, which `mount` runs before `open` goes on, so `Content` and the
  // returned object can rely on it.
  let form!: Form;
  const field = (kind: unknown, name: keyof System, more = {}) =>
    h(kind as Component, {
      name,
      modelValue: record.value![name],
      'onUpdate:modelValue': (now: never) => (record.value![name] = now),
      ...more,
    });
  const Content = defineComponent(() => {
    // Changes the record after `noteRead`, yet must not count as the user's edit: the tests expect
    // a form that is not dirty right after opening.
    record.value!.isMarked = true;
    return () => [
      field(TextField, 'name', { readonly: isNameFixed }),
      field(Utcdate, 'day'),
      field(PasswordField, 'password', { autocomplete: 'off' }),
      h(FaCheckbox as Component, {
        name: 'area 3',
        modelValue: record.value!.areas.includes(3),
        'onUpdate:modelValue': (isOn: boolean) => {
          // Taking 3 out first keeps it from being listed twice. Ticking turns [1, 2] into [1, 2,
          // 3], and unticking gives [1, 2] again, equal to what is stored.
          record.value!.areas = record.value!.areas.filter((area) => area !== 3).concat(isOn ? 3 : []);
        },
      }),
      (isOpen.value || form.isRestored) && field(TextField, 'bell', { required: true }),
    ];
  });
  const screen = defineComponent(() => {
    form = useForm();
    keepRecord(form, () => record.value && editedRecord(record.value));
    keepUnsaved(form);
    return () => record.value && h(Content);
  });
  const page = mount(screen, { global: { plugins: [[Quasar, {}] as never] } });
  // The `shallowRef` does not make the fields reactive, so the record has to be. `noteRead` gets
  // this same proxy before the screen sees it, because `editedRecord` looks up the last read state
  // by the record it is given.
  const read: System = reactive(cloud);
  noteRead(read);
  record.value = read;
  await flushPromises();
  const type = (name: string, text: string) => page.get(`input[name=${name}]`).setValue(text);
  return { page, record: read, form, isOpen, type, tick: () => page.get('[role=checkbox]').trigger('click') };
}
type Screen = Awaited<ReturnType<typeof open>>;

afterEach(() => {
  restoreDrafts();
  // Empties the shared array in place, as other modules hold the same one. The last test compares
  // the whole list.
  alerts.length = 0;
});

const nothing = () => {};
// Each row gives the user's edit, what a colleague changes in the cloud before the next sign-in,
// and the expected difference from `stored()`. With areas [1, 2], the user's 3 and a colleague's 4
// become [1, 2, 4, 3]: the cloud's list comes first, then the user's addition.
test.each<[string, (screen: Screen) => unknown, (cloud: System) => unknown, (expected: System) => unknown]>([
  ['a field was edited', ({ type }) => type('name', 'Mill'), nothing, (is) => (is.name = 'Mill')],
  [
    'a colleague has changed another field',
    ({ type }) => type('name', 'Mill'),
    (cloud) => (cloud.bell = '9'),
    (is) => Object.assign(is, { name: 'Mill', bell: '9' }),
  ],
  ['a box was ticked', ({ tick }) => tick(), nothing, (is) => is.areas.push(3)],
  [
    'a colleague has ticked another box',
    ({ tick }) => tick(),
    (cloud) => cloud.areas.push(4),
    (is) => is.areas.push(4, 3),
  ],
  [
    'an entry was added',
    ({ record }) => record.contacts.push({ name: 'Cy' }),
    nothing,
    (is) => is.contacts.push({ name: 'Cy' }),
  ],
  ['an entry was deleted', ({ record }) => record.contacts.pop(), nothing, (is) => is.contacts.pop()],
  [
    'a field was edited in a part that is closed again',
    async ({ isOpen, type }) => {
      isOpen.value = true;
      // The input for `bell` exists only after this redraw.
      await flushPromises();
      await type('bell', '7');
      isOpen.value = false;
    },
    nothing,
    (is) => (is.bell = '7'),
  ],
])('comes back with the next sign-in: %s', async (_, act, colleague, change) => {
  const before = await open(stored());
  expect(before.form.dirty).toBe(false);
  await act(before);
  expect(before.form.dirty).toBe(true);
  // Sends the drafts through text and back, so an edit that does not survive as text fails here.
  const typed = fromText(toText([...collectDrafts()])) as NotedPlace['typed'];
  before.page.unmount();

  restoreDrafts(typed);
  const cloud = stored();
  colleague(cloud);
  const after = await open(cloud);
  // A separate record, because the screen's proxy writes restored edits through to `cloud`. A
  // colleague's change therefore has to be repeated in `change`.
  const expected = stored();
  change(expected);
  expect(after.record).toEqual({ ...expected, isMarked: true });
  expect(after.form.dirty).toBe(true);
  after.form.pristine(); // saved, or given up
  expect(after.form.dirty).toBe(false);
  after.page.unmount();
});

// Edits count by their difference from the record last read, not by the act of typing. If both
// users add area 3, the merged list equals the cloud's, and nothing is left to save.
test.each<[string, (screen: Screen) => unknown, (cloud: System) => unknown]>([
  ['a box was ticked and unticked', async ({ tick }) => [await tick(), await tick()], nothing],
  ['a text was put back', async ({ type }) => [await type('name', 'Mill'), await type('name', 'Lodge')], nothing],
  ['a colleague has made the same change', ({ tick }) => tick(), (cloud) => cloud.areas.push(3)],
])('nothing is unsaved after the next sign-in: %s', async (_, act, colleague) => {
  const before = await open(stored());
  await act(before);
  const typed = [...collectDrafts()];
  before.page.unmount();

  restoreDrafts(typed);
  const cloud = stored();
  colleague(cloud);
  const after = await open(cloud);
  expect(after.record).toEqual({ ...cloud, isMarked: true });
  // The form's draft is still registered under its key, but with an empty list.
  expect([after.form.dirty, collectDrafts().get('form ')]).toEqual([false, []]);
  after.page.unmount();
});

test.each<[string, (screen: Screen) => unknown, (screen: Screen) => unknown]>([
  ['a text', ({ type }) => type('name', 'Mill'), ({ type }) => type('name', 'Lodge')],
  ['a box', ({ tick }) => tick(), ({ tick }) => tick()],
])('%s that is put back after the next sign-in leaves nothing unsaved', async (_, edit, putBack) => {
  const before = await open(stored());
  await edit(before);
  const typed = [...collectDrafts()];
  before.page.unmount();

  restoreDrafts(typed);
  const after = await open(stored());
  expect(after.form.dirty).toBe(true);
  await putBack(after);
  expect(after.form.dirty).toBe(false);
  // A form that became clean by putting a value back must still notice the next edit.
  await after.type('password', 'secret');
  expect(after.form.dirty).toBe(true);
  after.page.unmount();
});

test.each<[string, (screen: Screen) => unknown, string]>([
  ['half a date', ({ type }) => type('day', '03/0'), 'day'],
  ['an emptied field in a closed part', ({ record }) => (record.bell = ''), 'bell'],
])('what can not be saved is found after the next sign-in, too: %s', async (_, act, name) => {
  const before = await open(stored());
  await act(before);
  const typed = [...collectDrafts()];
  before.page.unmount();

  restoreDrafts(typed);
  const after = await open(stored());
  expect(after.form.wrong().map((field) => field.name)).toEqual([name]);
  after.page.unmount();
});

test('who has lost the right to a field meanwhile can still save the others', async () => {
  const before = await open(stored());
  await before.type('name', 'Mill');
  await before.tick();
  const typed = [...collectDrafts()];
  before.page.unmount();

  restoreDrafts(typed);
  const after = await open(stored(), true);
  expect(after.record).toMatchObject({ name: 'Lodge', areas: [1, 2, 3] });
  // The name must be missing here, too: an edit the user may no longer make would otherwise be
  // sent along with the areas.
  expect(after.form.record!.edits()).toEqual([{ before: { areas: [1, 2] }, edited: { areas: [1, 2, 3] } }]);
  after.page.unmount();
});

test('a password has to be typed again, and its field says so', async () => {
  const before = await open(stored());
  await before.type('password', 'secret');
  const typed = [...collectDrafts()];
  before.page.unmount();

  restoreDrafts(typed);
  const after = await open(stored());
  expect(after.form.control('password')!.message).toContain('type it again');
  after.page.unmount();
});

test('edits outlast the end of a session beside those of a colleague, and one that is lost is told', () => {
  const page = (contacts: System['contacts']) => {
    const record = { ...stored(), contacts };
    noteRead(record);
    // Takes the place of a component: `keepEdits` runs inside it, and stopping it plays the
    // unmount.
    const screen = effectScope();
    return { record, screen, redo: screen.run(() => keepEdits('record', () => record))! };
  };
  const before = page(stored().contacts);
  before.record.contacts[0].name = 'Ann 2';
  before.record.contacts.push({ name: 'New' });
  restoreDrafts(collectDrafts());
  before.screen.stop();

  // Meanwhile Ann was deleted, Bob renamed and Cy added. The new entry without an id joins the
  // cloud's list at its end, while the edit of Ann has no entry to go to and is reported under her
  // edited name.
  const { record, redo, screen } = page([
    { id: 2, name: 'Bob 2' },
    { id: 3, name: 'Cy' },
  ]);
  redo(record);
  screen.stop();
  expect(record.contacts.map(({ name }) => name)).toEqual(['Bob 2', 'Cy', 'New']);
  expect(alerts.map(({ text }) => text)).toEqual([
    'A colleague has deleted Ann 2 meanwhile. Your changes to it were not saved.',
  ]);
});
