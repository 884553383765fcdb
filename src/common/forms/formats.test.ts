/*
 * Mounts a text field with one format at a time and compares the text in the input, the value in
 * the record and the message below. `open` plays the page: it hands each value the field emits
 * back as `modelValue`, so the watcher in `useText` runs and has to tell the user's own typing
 * from a change made elsewhere. The tests type with `setValue`, which shows the state during
 * typing, and call `leave` where the text should be tidied or judged.
 */
import { wait } from '@/common/lib/wait';
import { mount } from '@vue/test-utils';
import { Quasar } from 'quasar';
import { expect, test } from 'vitest';
import { nextTick } from 'vue';
import type { Format, Value } from './format';
import {
  twCapitalize,
  twCurrencyFormat,
  twNumberToString,
  twStringToNumber,
  twZeroPad,
  twZeroPadIpv6,
} from './formats';
import TextField from './text-field.vue';
import { parseTime, showTime } from './time-text';

const plugins = { global: { plugins: [[Quasar, {}] as never] } };

/** A field on a page that keeps what the field writes. */
function open(held: Value, props: { format?: Format; type?: 'number'; pattern?: string }) {
  // The update handler uses `page` before it is assigned, which works only because the field emits
  // nothing while it mounts.
  const page = mount(TextField, {
    ...plugins,
    props: {
      name: 'field',
      modelValue: held as string,
      'onUpdate:modelValue': (now: unknown) => page.setProps({ modelValue: now as string }),
      ...props,
    },
  });
  const input = page.get('input');
  return {
    page,
    input,
    // Functions, because both values have to be read anew after each step.
    text: () => input.element.value,
    record: () => page.props('modelValue'),
    // `setValue` does not move the focus, so it comes in first to make a full visit. The last tick
    // lets the tidied text be drawn.
    async leave() {
      await input.trigger('focusin');
      await input.trigger('focusout');
      await wait(0); // Quasar waits whether the focus stays within
      await nextTick();
    },
  };
}

const money = twCurrencyFormat({ min: '1.00', max: 25.75 });

// In "12.5." the one dot at the end is dropped, which leaves 12.5. "12..5" keeps both dots and is
// no number, so the record gets null and the text stays for the user to correct. An empty `max`
// counts as 0 and a missing `min` as no limit, hence "go up to $0.00" for 1.
test.each<[string, Format, string, string, Value, string, string]>([
  // format, typed, shown while typing, record, shown after leaving, message
  ['zero fill', twZeroPad(3), '7', '7', '007', '007', ''],
  ['zero fill', twZeroPad(3), '1234', '1234', '1234', '1234', ''],
  ['zero fill without a length', twZeroPad(''), '7', '7', '7', '7', ''],
  ['money', money, '$1,234.50', '$1,234.50', '1234.50', '$1,234.50', 'Valid amounts are $1.00 to $25.75'],
  ['money', money, '25.99', '25.99', '25.99', '$25.99', 'Valid amounts are $1.00 to $25.75'],
  ['money', money, '25.75', '25.75', '25.75', '$25.75', ''],
  ['money', money, '12.5.', '12.5.', '12.5', '$12.50', ''],
  ['money', money, '12..5', '12..5', null, '12..5', 'Not an amount, such as 12.50'],
  ['money', money, '-', '-', null, '-', 'Not an amount, such as 12.50'],
  ['money', twCurrencyFormat({ max: '' }), '1', '1', '1', '$1.00', 'Valid amounts go up to $0.00'],
  ['capitals', twCapitalize, 'ab12', 'AB12', 'AB12', 'AB12', ''],
  ['IPv6', twZeroPadIpv6, '::1', '::1', `${'0000:'.repeat(7)}0001`, `${'0000:'.repeat(7)}0001`, ''],
])('%s: typed %#', async (_, format, typed, typing, record, left, message) => {
  const field = open('', { format });
  await field.input.setValue(typed);
  expect([field.text(), field.record()]).toEqual([typing, record]);
  await field.leave();
  // An input's value is not part of the page's text, so what is left is the message.
  expect([field.text(), field.page.text()]).toEqual([left, message]);
});

test('an amount is in whole cents once the field is left, in the record too', async () => {
  const field = open('12.5', { format: money });
  expect(field.text()).toBe('$12.50');
  // Leaving makes this "$8.17" and writes it like typed text, so `parse` runs again and the record
  // follows with 8.17.
  await field.input.setValue('8.165');
  await field.leave();
  expect([field.text(), field.record()]).toEqual(['$8.17', '8.17']);
});

test('a cleared field is filled with zeros, one that was only passed stays as the record has it', async () => {
  const field = open('', { format: twZeroPad(3) });
  // Nothing was typed, so `leave` returns before any format can fill the field.
  await field.leave();
  expect([field.text(), field.record()]).toEqual(['', '']);
  await field.input.setValue('5');
  await field.input.setValue('');
  expect(field.record()).toBe('000');
  await field.leave();
  expect(field.text()).toBe('000');
});

// Each held value differs from what `parse` makes of the shown text: 9.95 is a number but "$9.95"
// gives the text 9.95, and "7" gives "007". `valueOf` sees that the former text is back and
// returns the former value itself. For "7" this also keeps `leave` from adding zeros.
test.each<[string, Format, Value]>([
  ['an amount', money, 9.95],
  ['a number without its zeros', twZeroPad(3), '7'],
  [
    'a time',
    { show: (at) => showTime(at as string), parse: (text) => parseTime(String(text), '01/03/2000').model },
    '2000-01-03T17:00:00Z',
  ],
])('%s that is changed and typed as it was is the same in the record', async (_, format, held) => {
  const field = open(held, { format });
  const shown = field.text();
  await field.input.setValue('12');
  await field.leave();
  // Makes sure that the record really changed in between; otherwise the last check would prove
  // nothing.
  expect(field.record()).not.toBe(held);
  await field.input.setValue(shown);
  await field.leave();
  expect([field.text(), field.record()]).toEqual([shown, held]);
});

test('a time that is cleared and typed again belongs to the day that was chosen meanwhile', async () => {
  let day = '01/03/2000';
  const time: Format = { show: (at) => showTime(at as string), parse: (text) => parseTime(String(text), day).model };
  const field = open('2000-01-03T17:00:00Z', { format: time });
  await field.input.setValue('');
  day = '01/04/2000';
  // This is the text shown at first, but `parse` now reads the new day. The value differs from the
  // former one, so it does not count as put back.
  await field.input.setValue('05:00 PM');
  expect(field.record()).toBe('2000-01-04T17:00:00.000Z');
});

// "7" alone does not match the pattern, but its filled value 007 does. 999 has the full length and
// fails because it does not begin with 0.
test('the pattern judges the filled value, not the typed text', async () => {
  const field = open('', { format: twZeroPad(3), pattern: '000|0[0-9]{2}' });
  await field.input.setValue('7');
  await field.leave();
  expect(field.page.text()).toBe('');
  await field.input.setValue('999');
  await field.leave();
  expect([field.text(), field.record(), field.page.text()]).toEqual(['999', '999', 'Not in the right form']);
});

test('a record that changes elsewhere is shown at once', async () => {
  const field = open('005', { format: twZeroPad(3) });
  await field.input.setValue('7');
  await field.page.setProps({ modelValue: '012' });
  expect(field.text()).toBe('012');
  // The record had 007 from typing before, but 012 has replaced it since. It now counts as a value
  // from elsewhere and is shown in full, not as "7".
  await field.page.setProps({ modelValue: '007' });
  expect(field.text()).toBe('007');
});

// An erased number field gives null, which `twNumberToString` turns into an empty text.
// `twStringToNumber` has no `parse`, so the record gets the number 9 although it held text.
test.each<[Format | undefined, Value, string, string, Value]>([
  [undefined, 15, '15', '', null],
  [twNumberToString, '15', '15', '0', '0'],
  [twNumberToString, '0', '0', '', ''],
  [twNumberToString, null, '', '7', '7'],
  [twStringToNumber, '08', '8', '9', 9],
])('a number field, %#', async (format, held, shown, typed, record) => {
  const field = open(held, { format, type: 'number' });
  expect(field.text()).toBe(shown);
  await field.input.setValue(typed);
  expect(field.record()).toBe(record);
});

test('a value that the page takes back at once is gone from the field, too', async () => {
  const page = mount(TextField, {
    ...plugins,
    props: {
      name: 'field',
      modelValue: '',
      'onUpdate:modelValue'(now: unknown) {
        void page.setProps({ modelValue: now as string });
        // Both changes fall into one tick, so the field's `modelValue` goes from empty to empty
        // and its watcher stays silent. Only the check that `write` leaves for the next tick can
        // reset the text.
        if (now === 'taken') void page.setProps({ modelValue: '' });
      },
    },
  });
  const input = page.get('input');
  await input.setValue('free');
  expect(input.element.value).toBe('free');
  // The record has to be empty before "taken" is typed. Coming from "free", the empty value would
  // be an ordinary change that the watcher shows.
  await input.setValue('');
  await input.setValue('taken');
  await nextTick();
  expect(input.element.value).toBe('');
});
