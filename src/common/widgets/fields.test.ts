/*
 * Mounts form fields one at a time and drives them as a user would, by typing into their inputs or
 * by emitting the events of the Quasar component inside. `open` ties a field to a ref and a form,
 * so a test can compare what is shown, what `record` keeps and which errors the form holds. The
 * time zone and the app type are global, so a test that needs another one sets it before it mounts
 * the field.
 */
import { appProperties } from '@/common/config/app-properties';
import { useForm } from '@/common/forms/form';
import SelectField from '@/common/forms/select-field.vue';
import { flushPromises, mount } from '@vue/test-utils';
import { Quasar, QSelect } from 'quasar';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Component, defineComponent, h, ref } from 'vue';
import DateRange from './date-range.vue';
import DayField from './day-field.vue';
import { endOf, lastDays, localTimeOf } from './local-days';
import MomentField from './moment-field.vue';
import PictureField from './picture-field.vue';
import RichTextField from './rich-text-field.vue';
import SearchField from './search-field.vue';

/** A field on a page that keeps what the field writes. */
function open(field: Component, held: unknown, props: object = {}) {
  const record = ref(held);
  // Filled in `setup`, which `mount` runs before it returns, so the value is there for the caller.
  // The form belongs to the parent of the field.
  let form!: ReturnType<typeof useForm>;
  const page = mount(
    defineComponent({
      setup() {
        form = useForm();
        return () =>
          h(field, {
            name: 'field',
            label: 'Field',
            ...props,
            modelValue: record.value,
            'onUpdate:modelValue': (now: unknown) => (record.value = now),
          });
      },
    }),
    { global: { plugins: [[Quasar, {}] as never] } },
  );
  return { page, record, form };
}

const zone = process.env.TZ;
// Fixes the zone so that the UTC moments expected below hold on any machine: Chicago is 6 hours
// behind UTC in winter and 5 in summer.
beforeEach(() => void (process.env.TZ = 'America/Chicago'));
afterEach(() => {
  process.env.TZ = zone;
  delete appProperties.type;
  vi.useRealTimers();
});

test('an item that is opened again after a save shows its text', async () => {
  document.execCommand = () => false; // the editor asks at its start what this browser can do
  const { page, record } = open(RichTextField, 'Old');
  const editor = page.findComponent({ name: 'QEditor' });
  editor.vm.$emit('update:modelValue', 'New');
  // 'New' is also the last text the editor itself has written. A field that skipped a value equal
  // to its own last output would leave the editor empty on the second round.
  for (const text of ['', 'New']) {
    record.value = text;
    await flushPromises();
    expect(editor.props('modelValue')).toBe(text);
  }
});

test('a range of days holds their first and last moment here, also when the clocks change', () => {
  // This moment is still March 8, 21:00 in Chicago, so two days begin on March 7. Clocks go
  // forward on March 8: the range starts at 06:00Z, but ends just before 05:00Z, and lasts 47
  // hours.
  expect(lastDays(2, new Date('2026-03-09T02:00:00Z'))).toEqual({
    from: '2026-03-07T06:00:00.000Z',
    to: '2026-03-09T04:59:59.999Z',
  });
  // An open end stays an empty text in both directions instead of becoming an invalid date.
  expect([endOf('', 'to'), localTimeOf(null)]).toEqual(['', '']);
});

test.each(['America/Los_Angeles', 'America/New_York', 'Europe/London', 'Asia/Kolkata'])(
  'a day is the same on phone and site in %s, early and late on it',
  async (here) => {
    process.env.TZ = here;
    for (const [type, shown, typed] of [
      ['fieldkit', '2026-03-08', '2026-07-04'],
      ['tradewell', '03/08/2026', '7/4/26'],
    ] as const) {
      appProperties.type = type;
      // Early and late hours fall on another day in UTC: 00:30 in Kolkata is 19:00Z on March 7,
      // and 23:30 in New York is 03:30Z on March 9. The field must show March 8 for both.
      for (const hour of [0, 7, 23]) {
        const { page, record } = open(DayField, new Date(2026, 2, 8, hour, 30).toISOString());
        const input = page.get('input');
        expect(input.element.value).toBe(shown);
        await input.setValue(typed);
        // The typed day is stored as its local midnight; the hour of the former value is not
        // carried over.
        expect(record.value).toBe(new Date(2026, 6, 4).toISOString());
      }
    }
  },
);

test('a day to come is wrong where only past days are asked for', async () => {
  // Only `Date` is faked, so real timers and promises keep running while the field updates.
  vi.useFakeTimers({ now: new Date(2026, 6, 4, 12), toFake: ['Date'] });
  const { page, form } = open(DateRange, { from: '', to: '' }, { past: true });
  const [from, to] = page.findAll('input');
  const wrong: Record<string, boolean> = {};
  // The end of July 4 is stored as 23:59:59.999, which is later than the faked noon. Today must
  // still pass, and only tomorrow is wrong.
  for (const day of ['7/4/2026', '7/5/2026']) {
    await from.setValue('7/4/2026');
    await to.setValue(day);
    wrong[day] = form.has('field_to', 'past');
  }
  expect(wrong).toEqual({ '7/4/2026': false, '7/5/2026': true });
});

test('a range that ends before it begins is wrong until one end is mended', async () => {
  const { page, record, form } = open(DateRange, { from: '', to: '' });
  const [from, to] = page.findAll('input');
  await from.setValue('7/9/2026');
  await to.setValue('7/4/2026');
  // The error is held by the first input, although the second was changed last.
  expect([form.has('field_from', 'order'), form.invalid]).toEqual([true, true]);
  // One day may be both ends, as its first moment comes before its last.
  await to.setValue('7/9/2026');
  expect([form.invalid, record.value]).toEqual([
    false,
    { from: '2026-07-09T05:00:00.000Z', to: '2026-07-10T04:59:59.999Z' },
  ]);
});

test('a moment needs its day and its time', async () => {
  const { page, record, form } = open(MomentField, '');
  const [day, time] = page.findAll('input');
  await day.setValue('7/4/2026');
  // Half a moment is not written to the record, but it makes the form invalid.
  expect([record.value, form.invalid]).toEqual(['', true]);
  await time.setValue('8p');
  // '8p' is read as 20:00 in Chicago, which is 01:00Z on the next day.
  expect([record.value, form.invalid]).toEqual(['2026-07-05T01:00:00.000Z', false]);
  await day.setValue('2/31/2026');
  // A day that does not exist stays in the input as typed, so that the user can correct it.
  expect([day.element.value, form.has('field_day', 'pattern')]).toEqual(['2/31/2026', true]);
});

test('of two searches in the cloud the later counts, and the choice keeps its name', async () => {
  const answers: Record<string, (entries: object[]) => void> = {};
  // Keeps the `resolve` of each search under its text, so the test can answer them in any order.
  const options = (search: string) => new Promise((done) => (answers[search] = done));
  const { page, record } = open(SearchField, 7, { options, pause: 0, shown: 'Cabin' });
  const select = page.findComponent(QSelect);
  expect(select.props('modelValue')).toMatchObject({ value: 7, label: 'Cabin' });

  // Stands in for the callback that QSelect passes with `filter`: it runs the change of the
  // options at once.
  const update = (show: () => void) => show();
  const abort = vi.fn<() => void>();
  for (const search of ['a', 'ab']) {
    select.vm.$emit('filter', search, update, abort);
    // Waits until the search has really been asked for. Otherwise the next one could replace it
    // before two were under way.
    await expect.poll(() => answers[search]).toBeDefined();
  }
  // The answers arrive in reverse. The one for 'a' comes last, but must neither replace the
  // options nor leave its `filter` event without an end, hence the one `abort`.
  answers.ab([{ value: 2, label: 'Abbey' }]);
  answers.a([{ value: 1, label: 'Attic' }]);
  await flushPromises();
  expect(select.props('options')).toEqual([{ value: 2, label: 'Abbey' }]);
  expect(abort).toHaveBeenCalledOnce();

  select.vm.$emit('update:modelValue', { value: 2, label: 'Abbey' });
  await flushPromises();
  // The record gets only the value, while the select keeps the whole entry, as it needs the label.
  expect([record.value, select.props('modelValue')]).toEqual([2, { value: 2, label: 'Abbey' }]);
});

test.each([
  [[], 'Nothing found for "ad"'],
  [['Adler', 'Adams'], 'Choose an entry for "ad"'],
])('a text for which %j was found is answered with: %s', async (names, told) => {
  const options = async () => names.map((label, value) => ({ value, label }));
  const { page, form } = open(SearchField, null, { options, pause: 0 });
  const select = page.findComponent(QSelect);
  const update = (show: () => void) => show();
  select.vm.$emit('input-value', 'ad');
  select.vm.$emit('filter', 'ad', update, () => {});
  // Polls because the answer arrives only after a timer and a promise. Both names begin with "ad",
  // so neither can be taken as the one meant.
  await expect.poll(() => form.control('field')!.errors.unclear).toBe(told);
});

const PEOPLE = [{ value: 1, label: 'Ann' }];
// The last item builds what the inner select emits: the bare value for `SelectField`, the whole
// entry for `SearchField`.
test.each<[string, Component, object, () => unknown]>([
  ['a choice', SelectField, { options: PEOPLE }, () => 1],
  ['a searched list', SearchField, { options: PEOPLE }, () => PEOPLE[0]],
  ['a search in the cloud', SearchField, { options: async () => PEOPLE }, () => PEOPLE[0]],
])('%s offers a stored value that its list lacks until another one is saved', async (_, field, props, ann) => {
  const { page, form } = open(field, 7, { ...props, shown: 'Bob, who has left' });
  const select = page.findComponent(QSelect);
  const offered = async () => {
    await flushPromises();
    select.vm.$emit(
      'filter',
      '',
      (show: () => void) => show(),
      () => {},
    );
    await flushPromises();
    return select.props('options')!.map(({ value }: { value: number }) => value);
  };
  select.vm.$emit('update:modelValue', ann());
  // Value 7 is not in `PEOPLE`, but is still offered after Ann was chosen, so the user can go back
  // to it. Once `pristine` makes the choice the saved state, only the list remains.
  expect(await offered()).toEqual([7, 1]);
  form.pristine();
  expect(await offered()).toEqual([1]);
});

test('a file that is no picture of the kind asked for is refused by name, and the old one stays', async () => {
  URL.createObjectURL = () => 'blob:photo';
  URL.revokeObjectURL = () => {};
  const { page, record, form } = open(PictureField, null, { accept: 'image/jpeg', required: true });
  const choose = async (name: string, type: string) => {
    // A script can't fill a file input with a plain array, so the property is defined on the
    // element itself. It must be configurable, as the second call defines it again.
    Object.defineProperty(page.get('input').element, 'files', {
      value: [new File(['x'], name, { type })],
      configurable: true,
    });
    await page.get('input').trigger('change');
    await flushPromises();
  };
  await choose('panel.jpg', 'image/jpeg');
  expect(form.invalid).toBe(false);
  await choose('panel.pdf', 'application/pdf');
  expect(page.text()).toContain('panel.pdf is not a picture of the right kind');
  // The refused file has not replaced the first one in the record.
  expect(record.value).toMatchObject({ name: 'panel.jpg' });
});
