/*
 * Combines the separate records of a settings screen into one record of edits, with a named group
 * for each. Rows of a list are matched by a key instead of their position in the list, so a kept
 * edit finds its row again after another read.
 */
import { editedRows } from '@/common/api/edited-rows';
import { editedRecord } from '@/common/api/keep-edits';
import { type EditedRecord, together } from '@/common/forms/keep-record';
import { lastRead } from '@/common/lib/record-edits';
import { MonitoringContract } from '@/common/store/records';
import type { StoreScreen } from './store-settings';

type Edited = Pick<
  StoreScreen,
  'dealer' | 'dealerStoreSettings' | 'dealerItemList' | 'customItemList' | 'monitoringContractList'
> & { communicationsObject?: StoreScreen['communicationsObject'] };

/** All that the settings of a sales channel save, for `keepRecord`. */
export function editedStore(store: Edited): EditedRecord {
  const { dealer, monitoringContractList: contracts, communicationsObject: options } = store;
  // Contracts without an id have no key of their own, so they are counted: ids 5, none, none give
  // 5, `new 0`, `new 1`. Their order must be the same after the next read.
  const blank = contracts.filter(({ id }) => !id);
  // What a contract is compared with if no read values are known for it. Untouched blank rows thus
  // don't count as edits.
  const nothing = ({ on_demand }: MonitoringContract) =>
    new MonitoringContract(on_demand ? { on_demand, length_of_service: 0 } : {});
  // Gives undefined for a receiver that was added after the read.
  const storedReceiver = (number: number) =>
    lastRead(dealer)?.receiver_configurations?.find((one) => one.number === number);
  return together({
    settings: editedRecord(store.dealerStoreSettings),
    receivers: editedRows(
      dealer.receiver_configurations ?? [],
      ({ number }) => number,
      ({ number }) => storedReceiver(number),
    ),
    items: editedRows(store.dealerItemList, ({ part_number }) => part_number),
    ownItems: editedRows(store.customItemList, ({ id }) => id),
    contracts: editedRows(
      contracts,
      (row) => row.id ?? (row.on_demand ? 'on demand' : `new ${blank.indexOf(row)}`),
      (row) => lastRead(row) ?? nothing(row),
    ),
    ...(options && { options: editedRecord(options) }),
  });
}
