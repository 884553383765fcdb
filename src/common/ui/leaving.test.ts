import { useForm } from '@/common/forms/form';
import TextField from '@/common/forms/text-field.vue';
import PasswordField from '@/common/forms/password-field.vue';
import Utcdate from '@/common/forms/utcdate.vue';
import { mount } from '@vue/test-utils';
import { Quasar } from 'quasar';
import { afterEach, expect, test, vi } from 'vitest';
import { type Component, defineComponent, effectScope, h, nextTick, ref } from 'vue';
import { fromText, toText } from '@/common/lib/as-text';
import { noteChange, useRouter } from '@/common/router/current';
import {
  restoreDrafts,
  goBackTo,
  guardUnsaved,
  keepUnsaved,
  mayLeave,
  type NotedPlace,
  collectDrafts,
  takeDrafts,
} from './leaving';
import { Popups, whileAsking } from './popups';

afterEach(() => restoreDrafts());

/** As it comes back after the end of a session, or a reload of the page. */
const keep = () => fromText(toText([...collectDrafts()])) as NotedPlace['typed'];

/** A screen whose record comes late; its form serves the record `id`. */
function open(id: number) {
  const record = ref<{ name: string; password: string }>();
  const screen = defineComponent(() => {
    keepUnsaved(useForm(), () => id);
    return () =>
      record.value && [
        h(TextField as Component, {
          name: 'name',
          modelValue: record.value.name,
          'onUpdate:modelValue': (name: string) => (record.value!.name = name),
        }),
        h(PasswordField as Component, {
          name: 'password',
          autocomplete: 'off',
          modelValue: record.value.password,
          'onUpdate:modelValue': (password: string) => (record.value!.password = password),
        }),
      ];
  });
  const page = mount(screen, { global: { plugins: [[Quasar, {}] as never] } });
  async function load() {
    record.value = { name: 'Lodge', password: '' };
    await nextTick();
    await nextTick();
  }
  return { page, record, load };
}

test('what was typed when a session ended comes back to its own record, passwords never', async () => {
  const before = open(7);
  await before.load();
  const [name, password] = before.page.findAll('input');
  await name.setValue('Boat House');
  await password.setValue('secret');
  const typed = keep();
  before.page.unmount();

  restoreDrafts(typed);
  const other = open(8);
  await other.load();
  expect(other.record.value).toEqual({ name: 'Lodge', password: '' });
  other.page.unmount();

  const back = open(7);
  await back.load();
  expect(back.record.value).toEqual({ name: 'Boat House', password: '' });
  expect([...collectDrafts().values()]).toEqual([[['Boat House', 'name']]]);
  back.page.unmount();
});

test('half a date stands there again as it was typed, not as an empty field', async () => {
  const screen = defineComponent(() => {
    keepUnsaved(useForm());
    const day = ref<string>('2026-03-04T00:00:00.000Z');
    return () =>
      h(Utcdate as Component, {
        name: 'day',
        modelValue: day.value,
        'onUpdate:modelValue': (now: string) => (day.value = now),
      });
  });
  const show = () => mount(screen, { global: { plugins: [[Quasar, {}] as never] } });
  const before = show();
  await before.get('input').setValue('03/0');
  const typed = keep();
  before.unmount();
  restoreDrafts(typed);
  const back = show();
  await nextTick();
  expect(back.get('input').element.value).toBe('03/0');
  back.unmount();
});

test('who is led from one place on to another finds what was typed at either', async () => {
  const change = { next: '', nextParams: {}, current: '', currentParams: {}, extra: {} };
  useRouter({
    async go() {
      noteChange(change);
      await nextTick();
      return true;
    },
  });
  for (const text of ['Lodge', 'Boat House']) {
    await goBackTo({ ...change, typed: [['name', [text]]] });
    expect(takeDrafts('name')).toEqual([text]);
  }
});

test('only a save that needs no answer is said to go on behind who leaves', async () => {
  const confirm = vi.spyOn(Popups, 'confirm').mockResolvedValue(false);
  const scope = effectScope();
  scope.run(() =>
    guardUnsaved({ isUnsaved: () => true, isSaving: () => true, keep: { name: () => 'role', take: () => [] } }),
  );
  let answer = () => {};
  const asked = whileAsking(new Promise<void>((done) => (answer = done)));
  await mayLeave();
  answer();
  await asked;
  await mayLeave();
  expect(confirm.mock.calls.map(([title]) => title)).toEqual(['Discard Changes?', 'Leave Now?']);
  scope.stop();
  confirm.mockRestore();
});
