/*
 * Checks that unsaved edits of a store survive being turned into text and back. Each case edits a
 * freshly read store, takes its changes out by name, and puts them into a second fresh store. That
 * store must then equal the edited one and report the same changes.
 */
import type { StoreItem, StoreSettings } from '@/common/api/store';
import { DealerService } from '@/common/customers/dealer-service';
import { fromText, toText } from '@/common/lib/as-text';
import { noteRead } from '@/common/lib/record-edits';
import { Receiver } from '@/common/store/receiver';
import { expect, test } from 'vitest';
import { rowsFor } from '../items/contracts';
import { editedStore } from './edited-store';

/** The settings as they are read, with one contract that the dealer has stored. */
function read() {
  const dealer = new DealerService({ dealer_id: 741 });
  dealer.receiver_configurations = [new Receiver({ number: 1 }), new Receiver({ number: 2 })];
  const store = {
    dealer,
    dealerStoreSettings: { email: 'store@example.com' } as StoreSettings,
    dealerItemList: [
      { part_number: 'A', price: 10, available: true },
      { part_number: 'A.1', price: 20, available: true },
    ] as StoreItem[],
    customItemList: [],
    monitoringContractList: rowsFor(
      [{ id: 5, length_of_service: 12, available: true, base_price: 30 }] as never,
      'costore',
    ),
  };
  // This must come before the edits, as changes are measured against the values noted here.
  for (const record of [dealer, store.dealerStoreSettings, ...store.dealerItemList]) noteRead(record);
  return store;
}
type Store = ReturnType<typeof read>;

test.each<[string, (store: Store) => unknown, string[]]>([
  ['nothing', () => {}, []],
  [
    'a price of an item that is not sold any more',
    ({ dealerItemList: [, item] }) => Object.assign(item, { price: 25, available: false }),
    ['items.A.1'],
  ],
  [
    'a new contract',
    ({ monitoringContractList: [, row] }) => Object.assign(row, { available: true, length_of_service: 24 }),
    ['contracts.new 0'],
  ],
  ['a receiver', ({ dealer }) => (dealer.receiver_configurations![1].test_days = 9), ['receivers.2']],
])('what is unsaved in a store comes back to the record it belongs to: %s', (_, edit, names) => {
  const before = read();
  edit(before);
  const edited = editedStore(before);
  expect(Object.keys(edited.changes())).toEqual(names);
  const kept = fromText(toText(edited.take(names)));
  // The second store shares no records with the first, so the edits can only reach it through
  // `put`.
  const now = read();
  editedStore(now).put(kept);
  expect(now).toEqual(before);
  expect(editedStore(now).changes()).toEqual(edited.changes());
});
