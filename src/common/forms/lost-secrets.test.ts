/*
 * Types secrets into a form, ends the screen as when a user has to sign in again, opens a new one
 * and checks that Save either stores the right record or refuses with a notice. The edits travel
 * as drafts: collected from the mounted screen, turned into text, read back and handed to the next
 * screen, which takes them while it is set up. Each screen starts with a fresh record, so whatever
 * it knows of earlier typing came through the drafts. These live outside the screens, hence the
 * call of `restoreDrafts` after each test.
 */
import { editedRecord } from '@/common/api/keep-edits';
import { keepUnsaved } from '@/common/forms/keep-text';
import { fromText, toText } from '@/common/lib/as-text';
import { noteRead } from '@/common/lib/record-edits';
import ActionButton from '@/common/ui/action-button.vue';
import { collectDrafts, type NotedPlace, restoreDrafts } from '@/common/ui/leaving';
import { flushPromises, mount } from '@vue/test-utils';
import { Quasar } from 'quasar';
import { afterEach, expect, test } from 'vitest';
import { type Component, defineComponent, h, reactive } from 'vue';
import { twEquals } from './checks';
import { type Form, useForm } from './form';
import { keepRecord } from './keep-record';
import PasswordField from './password-field.vue';
import TextField from './text-field.vue';

const LEAVE = 'Leave as it was';
/** A key that is shown, a password that the cloud keeps to itself, and one that a new login needs. */
const stored = () => ({ name: 'LODGE', key: 'OLDKEY', password: '', again: '', login: '' });

async function open(isRecordKept: boolean, isLoginNew: boolean) {
  const record = reactive(stored());
  noteRead(record);
  const saved: object[] = [];
  // Set when the screen is set up, which `mount` does before it returns.
  let form!: Form;
  // Reads the record while drawing, so an edit or a restored draft appears in the field without
  // further steps.
  const field = (kind: unknown, name: keyof typeof record, more = {}) =>
    h(kind as Component, {
      name,
      label: name,
      modelValue: record[name],
      'onUpdate:modelValue': (now: string) => (record[name] = now),
      ...more,
    });
  const screen = defineComponent(() => {
    form = useForm();
    // Has to come before `keepUnsaved`, which puts drafts back at once. By then `form.record` must
    // exist to take the record's edits before the fields are drawn.
    if (isRecordKept) keepRecord(form, () => editedRecord(record));
    keepUnsaved(form);
    return () => [
      field(TextField, 'name'),
      field(TextField, 'key', { secret: true }),
      field(PasswordField, 'password'),
      field(PasswordField, 'again', { checks: twEquals(() => record.password) }),
      isLoginNew && field(PasswordField, 'login', { required: true }),
      h(ActionButton, { label: 'Save', form, run: () => saved.push({ ...record }) }),
    ];
  });
  const page = mount(screen, { global: { plugins: [[Quasar, {}] as never] }, attachTo: document.body });
  await flushPromises();
  // Fails if no button has exactly this label, so a case that presses `LEAVE` also proves that the
  // choice is offered.
  const press = async (label: string) => {
    await page
      .findAll('button')
      .find((button) => button.text() === label)!
      .trigger('click');
    await flushPromises();
  };
  return {
    page,
    form,
    saved,
    press,
    // The focus goes in and out around the text, so each entry counts as a finished visit to the
    // field.
    type: async (name: string, text: string) => {
      const input = page.get(`input[name=${name}]`);
      await input.trigger('focusin');
      await input.setValue(text);
      await input.trigger('focusout');
    },
  };
}
type Screen = Awaited<ReturnType<typeof open>>;

afterEach(() => restoreDrafts());

type Act = (screen: Screen) => unknown;
const nothing: Act = () => {};
const typed =
  (name: string, text = 'SECRET'): Act =>
  ({ type }) =>
    type(name, text);
const all =
  (...acts: Act[]): Act =>
  async (screen) => {
    // One after the other, since the order matters: a password is typed and then erased, or typed
    // and then repeated.
    for (const act of acts) await act(screen);
  };

// `saved` lists only the fields that differ from `stored()`. An empty object means that the record
// is saved as it was read; without `saved`, Save must be refused.
test.each<[string, { before: Act; after?: Act; saved?: object; isNew?: boolean }]>([
  ['who typed none notices nothing', { before: typed('name', 'MILL'), saved: { name: 'MILL' } }],
  ['one that was erased again', { before: all(typed('password'), typed('password', '')), saved: {} }],
  ['a password is missing', { before: typed('password') }],
  ['the record is edited, too', { before: all(typed('name', 'MILL'), typed('password')) }],
  ['another field is edited', { before: typed('password'), after: typed('name', 'MILL') }],
  ['it is begun and erased', { before: typed('password'), after: all(typed('password', 'x'), typed('password', '')) }],
  ['a shown key is missing', { before: typed('key') }],
  ['a key is typed again', { before: typed('key'), after: typed('key', 'NEWKEY'), saved: { key: 'NEWKEY' } }],
  ['a key stays as it was', { before: typed('key'), after: ({ press }) => press(LEAVE), saved: {} }],
  [
    'a repeated password stays as it was with one tap',
    { before: all(typed('password'), typed('again')), after: ({ press }) => press(LEAVE), saved: {} },
  ],
  [
    'a password is typed again and repeated',
    {
      before: all(typed('password'), typed('again')),
      after: all(typed('password', 'next'), typed('again', 'next')),
      saved: { password: 'next', again: 'next' },
    },
  ],
  ['a login needs its password', { before: typed('login'), isNew: true }],
  [
    'a login gets its password',
    { before: typed('login'), after: typed('login', 'next'), isNew: true, saved: { login: 'next' } },
  ],
])('a typed secret is never lost unnoticed: %s', async (_, { before, after = nothing, saved, isNew = false }) => {
  // Four runs for each case. With two ends, the second drafts come from a screen on which nobody
  // has typed, so the notice of a lost secret must itself survive being kept.
  for (const isRecordKept of [false, true])
    for (const ends of [1, 2]) {
      let screen = await open(isRecordKept, isNew);
      // The case types over this, so the text that goes missing is the second one.
      if (isNew) await typed('login', 'first')(screen);
      await before(screen);
      for (let end = 0; end < ends; end++) {
        // Collected before the unmount, while the form can still give its edits, and restored
        // before the next `open`, which takes them during its setup.
        const text = toText([...collectDrafts()]);
        expect(text).not.toContain('SECRET');
        screen.page.unmount();
        restoreDrafts(fromText(text) as NotedPlace['typed']);
        screen = await open(isRecordKept, isNew);
      }
      // Acts on the last screen only; the ones before it are ended untouched.
      await after(screen);
      await screen.press('Save');
      // With `{ name: 'MILL' }`, exactly one record is saved: the stored one with that name. A
      // refused Save leaves the list empty.
      expect(screen.saved).toEqual(saved ? [{ ...stored(), ...saved }] : []);
      // An empty object is truthy, so a case that saves the record unchanged expects no notice.
      expect(screen.page.text().includes('not kept')).toBe(!saved);
      // A new login has no former password to fall back on, so there the notice comes without this
      // choice.
      expect(screen.page.text().includes(LEAVE)).toBe(!saved && !isNew);
      // After a refused Save the form must still count as unsaved, or the user could leave without
      // being asked.
      expect(saved !== undefined || screen.form.dirty).toBe(true);
      screen.page.unmount();
    }
});
