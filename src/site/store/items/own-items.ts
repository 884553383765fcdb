/*
 * Adds and deletes the dealer's custom items in the cloud, then brings the list on the screen up
 * to date. Both exported functions end with `refreshCustomItemList`, whether the cloud accepted
 * the change or not. If that reading fails, the failure is shown but not thrown, so it can't hide
 * the outcome of the change itself.
 */
import { createOnce } from '@/common/api/create-once';
import { showDeletedByOthers } from '@/common/api/save-edits';
import type { CustomItemRecord } from '@/common/api/store';
import { isEdited, noteRead } from '@/common/lib/record-edits';
import { CompanyStoreService, customItemName } from '@/common/store/company-store-service';
import { alerts } from '@/common/ui/alerts';
import { named, showFailure } from '@/common/ui/failures';
import type { StoreScreen } from '../settings/store-settings';

// The dealer's own parts and monthly charges. They are created and deleted at once, independent of the other settings.

type Store = Pick<StoreScreen, 'dealer_id' | 'customItemList'>;

/**
 * Reads the items again, but keeps unsaved edits of the others. If a colleague has deleted one of these, the user is
 * told.
 */
async function refreshCustomItemList(store: Store, deleted?: CustomItemRecord): Promise<void> {
  const reading = CompanyStoreService.getSalesappCustomItems(store.dealer_id);
  const { custom_items: now } = await named('The custom items could not be read again', reading);
  // Keyed by id, so that each edited object can take the place of its freshly read counterpart.
  const edited = new Map(store.customItemList.filter((item) => isEdited(item)).map((item) => [item.id, item]));
  // The cloud decides which items exist and in which order. An edited item is kept as a whole, so
  // changes that a colleague made to it don't appear.
  store.customItemList = now.map((item) => edited.get(item.id) ?? item);
  // The item that the user has just deleted is left out, as its absence is no surprise.
  const gone = [...edited.values()].filter(({ id }) => id !== deleted?.id && !now.some((item) => item.id === id));
  showDeletedByOthers(gone.map(customItemName));
}

/**
 * `before` keeps the old list, because the refresh replaces `store.customItemList`. An older item
 * with the same title is thereby not mistaken for the new one.
 */
export async function addNewItem(store: Store, item: CustomItemRecord): Promise<void> {
  const { dealer_id, customItemList: before } = store;
  const findIn = (items: readonly CustomItemRecord[], title: CustomItemRecord['title']) =>
    items.find((one) => one.title === title && !before.some(({ id }) => id === one.id));
  const making = createOnce<CustomItemRecord, CustomItemRecord, unknown>(item, item, {
    like: ['custom item', dealer_id, item.title],
    create: () => CompanyStoreService.newSalesappCustomItem(dealer_id, item),
    find: async ({ title }) =>
      findIn((await CompanyStoreService.getSalesappCustomItems(dealer_id)).custom_items, title),
    // The id has to be set before the item is sent. `made` is noted as the state that was read,
    // since the cloud may hold other values than `item`.
    update(made) {
      item.id = made.id;
      noteRead(item, made);
      return CompanyStoreService.updateAllSalesappCustomItems(dealer_id, [item]);
    },
  });
  // Holds back a failure until the list has been read again, since that list shows whether the
  // item exists after all.
  const [made] = await Promise.allSettled([named('Unable to add custom item', making)]);
  await refreshCustomItemList(store).catch(showFailure);
  // It may have been created even if there was no answer.
  if (made.status === 'rejected' && !findIn(store.customItemList, item.title)) throw made.reason;
  alerts.push({ type: 'success', text: 'Custom Item Added!' });
}

export async function deleteCustomItem(store: Store, item: CustomItemRecord): Promise<void> {
  const deleting = CompanyStoreService.removeSalesappCustomItem(store.dealer_id, item.id!);
  try {
    await named('The custom item could not be deleted', deleting);
    alerts.push({ type: 'success', text: 'Custom Item Deleted' });
  } finally {
    // Runs after a failure, too, which still reaches the caller.
    await refreshCustomItemList(store, item).catch(showFailure);
  }
}
