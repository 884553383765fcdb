/*
 * Mounts the items tab inside a small host component and checks, on the rendered page, how it
 * handles categories, packages, prices and the dealer's own parts. Each test passes its items to
 * `open`, which puts them into a reactive store. The test then clicks or types as a user would,
 * and reads the result from the page, the form or the store that the tab has changed.
 */
import type { CustomItemRecord, StoreItem } from '@/common/api/store';
import { type Form, useForm } from '@/common/forms/form';
import { noteRead } from '@/common/lib/record-edits';
import { mount } from '@vue/test-utils';
import { Quasar } from 'quasar';
import { expect, test } from 'vitest';
import { defineComponent, h, reactive } from 'vue';
import type { StoreScreen } from '../settings/store-settings';
import ItemsTab from './items-tab.vue';

const item = (part_number: string, category: string, more: Partial<StoreItem>): StoreItem => ({
  part_number,
  category,
  price: 10,
  available: true,
  ...more,
});

/**
 * The store holds just the fields that these tests need, hence the cast to `StoreScreen` below.
 */
function open(tool: StoreScreen['tool'], dealerItemList: StoreItem[], customItemList: CustomItemRecord[] = []) {
  const store = reactive({ tool, dealerItemList, customItemList, customTaxStatuses: [] });
  let form!: Form;
  const page = mount(
    defineComponent({
      setup() {
        // Runs while `mount` sets up the host, so `form` has its value before `open` returns.
        form = useForm();
        return () => h(ItemsTab, { store: store as unknown as StoreScreen });
      },
    }),
    { global: { plugins: [[Quasar, {}] as never] } },
  );
  const header = (name: string) => page.findAll('.q-item__label').find((one) => one.text() === name)!;
  // Lists the open panels in the order of the page, not in the order of the clicks.
  const openPanels = () => page.findAll('.q-expansion-item--expanded .q-item__label').map((one) => one.text());
  return { store, form, page, header, openPanels };
}

test('one category is open at a time, but one with a wrong price stays open until the user closes it', async () => {
  const items = [item('KP', 'Keypads', { name: 'Keypad' }), item('SM', 'Sensors', { name: 'Smoke' })];
  const { form, page, header, openPanels } = open('costore', items);
  await header('Sensors').trigger('click');
  await header('Keypads').trigger('click');
  expect(openPanels()).toEqual(['Keypads']);

  const price = page.get('input[aria-label="Price of KP: Keypad"]');
  // 0.50 is below the minimum of 1.00 that `PRICED` sets for the company store. So the form
  // becomes invalid, and Keypads stays open beside Sensors.
  await price.setValue('0.50');
  await header('Sensors').trigger('click');
  expect([form.invalid, openPanels()]).toEqual([true, ['Keypads', 'Sensors']]);
  // 1 is the lowest valid price. Correcting it makes the form valid but doesn't close the panel by
  // itself.
  await price.setValue('1');
  expect([form.invalid, openPanels()]).toEqual([false, ['Keypads', 'Sensors']]);
  // Closes Sensors. Keypads has no wrong price any more, so nothing keeps it open either.
  await header('Sensors').trigger('click');
  expect(openPanels()).toEqual([]);
});

test('the sales app offers only whole packages, and allows a price of zero', async () => {
  const { store, form, page } = open('pellora', [
    item('A', 'Packages', { tw_name: 'Flat', subcategory: 'Homes', price: 0 }),
    item('B', 'Packages', { tw_name: 'House', subcategory: 'Homes', available: false }),
    item('C', 'Packages', { tw_name: 'Siren' }),
  ]);
  // Homes is ticked although only A is available, because one offered item is enough for
  // `isOffered`. The price of 0 is valid here, as `MAYBE_FREE` starts at zero.
  const box = page.get('[role=checkbox][aria-label=Homes]');
  const offered = () => store.dealerItemList.map(({ available }) => available);
  expect([box.attributes('aria-checked'), form.invalid]).toEqual(['true', false]);
  await box.trigger('click');
  expect(offered()).toEqual([false, false, true]);
  // Ticking doesn't restore the former state: B was not available at first, but is now. C has no
  // subcategory, so neither click touches it.
  await box.trigger('click');
  expect(offered()).toEqual([true, true, true]);
});

test('a wrong price is replaced by the one that was read when the item is switched off', async () => {
  const keypad = item('KP', 'Keypads', { name: 'Keypad' });
  // Records the price of 10 as the one that was read. This has to happen before the edit, as it is
  // the value to return to.
  noteRead(keypad);
  const { store, page } = open('costore', [keypad]);
  await page.get('input[aria-label="Price of KP: Keypad"]').setValue('0.50');
  await page.get('[role=checkbox]').trigger('click');
  expect(store.dealerItemList[0]).toMatchObject({ available: false, price: 10 });
});

test("the dealer's own parts of all channels can be edited", () => {
  const part = { price: 3, available: true, billing_type: 'once', sales_tax_type: 'taxable' } as const;
  const { page } = open(
    'pellora',
    [],
    [
      { ...part, id: 1, title: 'Cable', application: 'sales_app' },
      { ...part, id: 2, title: 'Sticker', application: 'diy' },
      { ...part, id: 3, title: 'Night Watch', billing_type: 'recurring', application: 'diy' },
    ],
  );
  // Night Watch is missing because it is billed monthly and so isn't a part. Sticker is listed
  // although its application differs from the tool.
  const titles = page.findAll<HTMLInputElement>('input[placeholder="Part name"]');
  expect(titles.map(({ element }) => element.value)).toEqual(['Cable', 'Sticker']);
});
