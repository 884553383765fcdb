import type { CustomItemRecord } from '@/common/api/store';
import { isEdited } from '@/common/lib/whole-record';
import { CompanyStoreService } from '@/common/store/company-store-service';
import { alerts } from '@/common/ui/alerts';
import { worked } from '@/common/ui/worked';
import type { StoreScreen } from '../settings/store-settings';

// The dealer's own parts and monthly charges. They are made and deleted at once, apart from the other settings.

type Store = Pick<StoreScreen, 'dealer_id' | 'customItemList'>;

/** What was typed into the others, and not saved yet, stays. */
function refreshCustomItemList(store: Store): Promise<boolean> {
  const reading = CompanyStoreService.getSalesappCustomItems(store.dealer_id).then(({ custom_items: now }) => {
    store.customItemList = now.map((item) => {
      const mine = store.customItemList.find(({ id }) => id === item.id);
      return mine && isEdited(mine) ? mine : item;
    });
  });
  return worked('The custom items could not be read again', reading);
}

/** False where it is not there: the user has heard why. */
export async function addNewItem(store: Store, item: CustomItemRecord): Promise<boolean> {
  const before = new Set(store.customItemList.map(({ id }) => id));
  const [made] = await Promise.allSettled([CompanyStoreService.newSalesappCustomItem(store.dealer_id, item)]);
  await refreshCustomItemList(store);
  // No answer doesn't mean that it was not made.
  const isThere = store.customItemList.some(({ id, title }) => !before.has(id) && title === item.title);
  if (made.status === 'rejected' && !isThere) {
    alerts.push({ type: 'error', text: 'Unable to add custom item', json: made.reason });
    return false;
  }
  alerts.push({ type: 'success', text: 'Custom Item Added!' });
  return true;
}

export async function deleteCustomItem(store: Store, { id }: CustomItemRecord): Promise<boolean> {
  const deleting = CompanyStoreService.removeSalesappCustomItem(store.dealer_id, id!);
  const isGone = await worked('The custom item could not be deleted', deleting);
  if (isGone) alerts.push({ type: 'success', text: 'Custom Item Deleted' });
  await refreshCustomItemList(store);
  return isGone;
}
