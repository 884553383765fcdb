import type { CustomItemRecord } from '@/common/api/store';
import { isEdited } from '@/common/lib/whole-record';
import { CompanyStoreService } from '@/common/store/company-store-service';
import { alerts } from '@/common/ui/alerts';
import { named, tell } from '@/common/ui/failures';
import type { StoreScreen } from '../settings/store-settings';

// The dealer's own parts and monthly charges. They are made and deleted at once, apart from the other settings.

type Store = Pick<StoreScreen, 'dealer_id' | 'customItemList'>;

/** What was typed into the others, and not saved yet, stays. */
async function refreshCustomItemList(store: Store): Promise<void> {
  const reading = CompanyStoreService.getSalesappCustomItems(store.dealer_id);
  const { custom_items: now } = await named('The custom items could not be read again', reading);
  store.customItemList = now.map((item) => {
    const mine = store.customItemList.find(({ id }) => id === item.id);
    return mine && isEdited(mine) ? mine : item;
  });
}

export async function addNewItem(store: Store, item: CustomItemRecord): Promise<void> {
  const before = new Set(store.customItemList.map(({ id }) => id));
  const making = CompanyStoreService.newSalesappCustomItem(store.dealer_id, item);
  const [made] = await Promise.allSettled([named('Unable to add custom item', making)]);
  await refreshCustomItemList(store).catch(tell);
  // No answer doesn't mean that it was not made.
  const isThere = store.customItemList.some(({ id, title }) => !before.has(id) && title === item.title);
  if (made.status === 'rejected' && !isThere) throw made.reason;
  alerts.push({ type: 'success', text: 'Custom Item Added!' });
}

export async function deleteCustomItem(store: Store, { id }: CustomItemRecord): Promise<void> {
  const deleting = CompanyStoreService.removeSalesappCustomItem(store.dealer_id, id!);
  try {
    await named('The custom item could not be deleted', deleting);
    alerts.push({ type: 'success', text: 'Custom Item Deleted' });
  } finally {
    await refreshCustomItemList(store).catch(tell);
  }
}
