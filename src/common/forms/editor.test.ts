/*
 * Mounts a small customer form with a real editor and lets its save fail at a moment the test
 * chooses. What follows depends on where the user is by then: on the form, the failure goes to a
 * field or into a message; elsewhere, it becomes a message that leads back with the typed text.
 * The router is replaced by a few functions, and `noteChange` tells the code which screen is
 * wanted. Alerts and unanswered failures are shared between the tests, so each has to leave none
 * behind.
 */
import { HttpFailure } from '@/common/api/http';
import { changeHandlers, noteChange, useRouter } from '@/common/router/current';
import { alerts } from '@/common/ui/alerts';
import { restoreDrafts, untilSaved } from '@/common/ui/leaving';
import { mount } from '@vue/test-utils';
import { Quasar } from 'quasar';
import { afterEach, expect, test, vi } from 'vitest';
import { type Component, defineComponent, h, reactive } from 'vue';
import { type Editor, useEditor } from './editor';
import { showWithWayBack, unansweredFailures } from './failed-saves';
import { type Form, useForm } from './form';
import { withRefusalsAt, showRefusals } from './refusals';
import SubForm from './sub-form.vue';
import TextField from './text-field.vue';

const place = (next: string) => ({ next, nextParams: { id: 7 }, current: '', currentParams: {}, extra: {} });

/** The customer's form. Its save waits until the test refuses it. */
function open() {
  const customer = reactive({ name: "O'Neil", phone: '' });
  let refuse!: (failure: unknown) => void;
  const write = () => new Promise((_, reject) => (refuse = reject));
  const leave = vi.fn<() => void>();
  let editor!: Editor;
  let form!: Form;
  const screen = defineComponent(() => {
    form = useForm();
    editor = useEditor(form, { name: () => customer.name, write, failed: 'Not saved', leave });
    const field = (name: 'name' | 'phone') =>
      h(TextField as Component, {
        name,
        modelValue: customer[name],
        'onUpdate:modelValue': (now: string) => (customer[name] = now),
      });
    return () => [field('name'), field('phone')];
  });
  const page = mount(screen, { global: { plugins: [[Quasar, {}] as never] } });
  // `refuse` is wrapped because it gets its value when `write` runs. Handing out the variable
  // itself would give undefined here.
  return { page, customer, refuse: (failure: unknown) => refuse(failure), leave, editor, form };
}

afterEach(() => {
  // A message left over would be taken for one of the next test, which reads `alerts[0]`.
  alerts.length = 0;
  restoreDrafts();
});

test('what the cloud refuses is told at its field, or by a message where it has none', async () => {
  for (const [field, at, said] of [
    ['phone', 'Is Too Short', []],
    ['dealer', '', ['Not saved']],
  ] as const) {
    const { page, editor, form, refuse, leave } = open();
    const saving = editor.save();
    // True without awaiting anything: `save` has already locked the form and called `write`, so
    // there is a promise for `refuse` to reject.
    expect(form.isReadonly).toBe(true);
    // The form has a field "phone", so `showRefusals` places the words there and no message
    // appears. It has none called "dealer", so the plan's `failed` text is shown instead.
    refuse(new HttpFailure(422, '', { errors: { [field]: ['is too short'] } }));
    expect([await saving, form.isReadonly, leave.mock.calls]).toEqual([false, false, []]);
    expect(form.control('phone')!.message).toBe(at);
    expect(alerts.map(({ text }) => text)).toEqual(said);
    page.unmount();
  }
});

test('closing the page asks until a save has ended, also after its screen was left, or its failure was noticed', async () => {
  // `dispatchEvent` returns false when a listener has prevented the default of a cancelable event,
  // which is how a page asks before it closes.
  const isAsked = () => !dispatchEvent(new Event('beforeunload', { cancelable: true }));
  const { page, editor, refuse } = open();
  // The typed text matters for the end of the test: a failed save keeps the page asking only if it
  // holds edits.
  await page.findAll('input')[1].setValue('555 0100');
  const saving = editor.save();
  page.unmount();
  expect(isAsked()).toBe(true);
  refuse(new HttpFailure(500));
  await saving;
  // The reason has changed: the save no longer holds the page, but its failure with the typed text
  // is unanswered. Closing the message answers it.
  expect(isAsked()).toBe(true);
  alerts[0].closed!();
  expect(isAsked()).toBe(false);
});

test('a form that is opened again during its save waits for that, other screens do not', async () => {
  useRouter({ untilQuiet: async () => {} });
  noteChange(place('customer'));
  const { page, editor, refuse } = open();
  const saving = editor.save();
  page.unmount();
  let isRead = false;
  // Not awaited, since it can't resolve before the save is refused below. The flag shows that it
  // is still waiting after the same question for "home" was answered.
  const reading = untilSaved(place('customer')).then(() => (isRead = true));
  await untilSaved(place('home'));
  expect(isRead).toBe(false);
  refuse(new HttpFailure(500));
  await Promise.all([saving, reading]);
});

test('a refusal is told at the one field of that name, and for one of several records at its own', async () => {
  const records = [{ price: 1 }, { price: 2 }];
  const field = (name: string) => h(TextField as Component, { name, modelValue: '' });
  let form!: Form;
  const screen = defineComponent(() => {
    form = useForm();
    return () => [
      h(SubForm, { name: 'account' }, () => field('code')),
      ...records.map((of, at) => h(SubForm, { name: at, of }, () => field('price'))),
    ];
  });
  const page = mount(screen, { global: { plugins: [[Quasar, {}] as never] } });
  const refused = (name: string) => new HttpFailure(422, '', { errors: { [name]: ['is taken'] } });
  // The failure is caught as a value, now tied to the second record. It is given as a reactive
  // proxy while the sub-form got the plain object, and the two must still be matched.
  const ofSecond = await withRefusalsAt(reactive(records)[1], Promise.reject(refused('price'))).catch(
    (failure) => failure,
  );
  const told = [refused('code'), refused('price'), ofSecond].map((failure) => showRefusals(form, failure));
  // "code" exists once, so its name is enough although it sits in a sub-form. "price" exists in
  // two records and is not placed by name alone; tied to a record, it is.
  expect(told).toEqual([true, false, true]);
  expect(form.wrong().map(({ name, message }) => [name, message])).toEqual([
    ['code', 'Is Taken'],
    ['price', 'Is Taken'],
  ]);
  expect(form.form(0)!.invalid).toBe(false);
  page.unmount();
});

test('a save that fails once the user has gone names its record, and leads back to what was typed', async () => {
  const go = vi.fn<(...to: unknown[]) => Promise<boolean>>(async () => {
    changeHandlers.opened({ ...place('customer'), current: 'home' });
    return true;
  });
  // The save fails while the next screen is still loading.
  useRouter({ go, untilQuiet: async () => page.unmount() });
  noteChange(place('customer'));
  const { page, editor, refuse, leave } = open();
  await page.findAll('input')[1].setValue('555 0100');
  const saving = editor.save();
  // The user is on the way but the form is still mounted. `isHere` therefore has to wait for
  // `untilQuiet`, which unmounts it, or the failure would be shown as if the user were still
  // there.
  noteChange(place('home'));
  refuse(new HttpFailure(500));
  await saving;
  expect(leave).not.toHaveBeenCalled();
  expect(alerts).toMatchObject([{ text: "O'Neil could not be saved", stays: true }]);

  await alerts[0].action!.run();
  expect(go).toHaveBeenCalledWith('customer', { id: 7 }, undefined);
  const back = open();
  // Polled because the text is put back after the form was mounted. A new form starts with an
  // empty phone, so the number can only come from the failed save.
  await expect.poll(() => back.customer).toEqual({ name: "O'Neil", phone: '555 0100' });
  back.page.unmount();
});

test('what two refused saves of one record have contained comes back together', () => {
  const refuse = (edit: string) =>
    showWithWayBack({
      text: "O'Neil could not be saved",
      place: { next: 'customer', nextParams: { id: 7 }, typed: [['form', [edit]]] },
    });
  refuse('Gate 4');
  refuse('555 0100');
  // Same words and same place, so the second failure takes the first one's place and carries the
  // edits of both, the earlier first. Answering this one message settles both.
  expect(unansweredFailures().map(({ place: { typed } }) => typed)).toEqual([[['form', ['Gate 4', '555 0100']]]]);
  alerts.at(-1)!.closed!();
  expect(unansweredFailures()).toEqual([]);
});
