/*
 * Mounts the editor under a parent that keeps the text in a ref, so each emitted text returns as
 * the new `modelValue`. Choices are emitted from the select with the given label, and then the
 * stored text is compared.
 */
import { mount } from '@vue/test-utils';
import { QSelect, Quasar } from 'quasar';
import { expect, test } from 'vitest';
import { h, ref } from 'vue';
import { baseFrequency } from './cron';
import CronSelection from './cron-selection.vue';

function open(stored: string) {
  const cron = ref(stored);
  const config = { quartz: true, options: { allowMinute: false } };
  const write = (now: string) => {
    cron.value = now;
  };
  const page = mount(
    () => h(CronSelection, { name: 'cron', modelValue: cron.value, 'onUpdate:modelValue': write, config }),
    { global: { plugins: [[Quasar, {}] as never] } },
  );
  const list = (label: string) =>
    page.findAllComponents(QSelect).find((one) => one.html().includes(`aria-label="${label}"`))!;
  return { page, list, cron };
}

test('a text that says more than the sentence can stays until the user chooses', async () => {
  const { page, list, cron } = open('0 0 7 ? * MON-FRI');
  expect([cron.value, list('Every').props('modelValue')]).toEqual(['0 0 7 ? * MON-FRI', null]);
  list('Every').vm.$emit('update:modelValue', baseFrequency.week);
  await page.vm.$nextTick();
  // Nothing of the old text is kept: the hour 7 becomes 1 and MON-FRI becomes 1, which is Sunday
  // in quartz.
  expect(cron.value).toBe('0 0 1 ? * 1');
});

test('a value that no list offers shows as no choice and is kept', async () => {
  const { page, list, cron } = open('0 7 9 20 * ? *');
  // The year field is dropped without any choice, but the minute 7 stays in the text.
  expect([cron.value, list('Minute').props('modelValue')]).toEqual(['0 7 9 20 * ?', null]);
  list('Day of the month').vm.$emit('update:modelValue', 21);
  await page.vm.$nextTick();
  expect(cron.value).toBe('0 7 9 21 * ?');
});

test('who puts the period back finds the day and the minute again', async () => {
  const { page, list, cron } = open('0 30 1 ? * 3');
  for (const base of [baseFrequency.month, baseFrequency.week]) {
    list('Every').vm.$emit('update:modelValue', base);
    // The new text must reach the editor before the next choice.
    await page.vm.$nextTick();
  }
  // `withBase` alone would give "0 0 1 ? * 1", so the 30 and the 3 must be remembered elsewhere.
  expect(cron.value).toBe('0 30 1 ? * 3');
});
