/*
 * Types into a mounted date field and compares the text on the screen with the value in the
 * record. One page binds a date that is derived from the record's text, the other binds the text
 * itself and sits in a form that can be checked and reset.
 */
import { panelDate } from '@/common/lib/panel-date';
import { mount } from '@vue/test-utils';
import { Quasar } from 'quasar';
import { expect, test } from 'vitest';
import { defineComponent, reactive } from 'vue';
import { type Form, useForm } from './form';
import Utcdate from './utcdate.vue';

test('a day can be typed to its end where the page keeps dates, not texts', async () => {
  const record = reactive<Record<string, unknown>>({ last: '2024-05-01T00:00:00Z' });
  const user = reactive({ last: panelDate(record, 'last') });
  const page = mount(
    defineComponent({
      components: { Utcdate },
      setup: () => ({ user }),
      template: '<utcdate v-model="user.last" name="last" label="Last day" />',
    }),
    { global: { plugins: [Quasar as never] } },
  );
  const input = page.get('input');
  expect(input.element.value).toBe('05/01/2024');
  // "6/2/20" is a day already, though not the one that is meant.
  for (const typed of ['6/2/2', '6/2/20', '6/2/202', '6/2/2026']) {
    await input.setValue(typed);
    // The input must keep the typed text although "6/2/20" already counts as a day. Showing the
    // stored day at once would put a full year there before the last two digits are typed.
    expect(input.element.value).toBe(typed);
  }
  expect(record.last).toBe('2026-06-02T00:00:00.000Z');
});

test('a text that is no date goes with the record it was typed for', async () => {
  const item = reactive({ end: '' });
  let form!: Form;
  const page = mount(
    defineComponent({
      components: { Utcdate },
      setup() {
        form = useForm();
        return { item };
      },
      template: '<utcdate v-model="item.end" name="end" label="Last day" />',
    }),
    { global: { plugins: [Quasar as never] } },
  );
  const input = page.get('input');
  await input.setValue('next week');
  expect([item.end, form.check()]).toEqual(['', false]);
  // The record's value is empty before and after, so no change of it can tell the field to drop
  // "next week". This call has to.
  form.pristine(); // the next item has no end either
  await page.vm.$nextTick();
  expect([input.element.value, form.check()]).toEqual(['', true]);
});
