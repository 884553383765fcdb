/*
 * Reads and saves a dealer's sales settings, catalogues, contracts, own items and installation
 * centers. For all but contracts, reading passes the records to `noteRead`; saving then hands the
 * edited records to `saveEdits` or `saveRows` together with a function that reads the current
 * state again. Records should therefore be read through this service before they are edited and
 * saved. Prices are settled before any comparison. `companyStoreGetAll` gathers the parts that one
 * channel needs.
 */
import { hasStatus } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { saveEdits } from '@/common/api/save-edits';
import {
  type Channel,
  CompanyStoreAPI,
  type CustomItemRecord,
  type CustomItemsAnswer,
  type InstallCenterRecord,
  type MonitoringContractRecord,
  type PaymentAccount,
  PaymentServiceAPI,
  type StoreItem,
  type StoreSettings,
  type StoreSettingsAnswer,
} from '@/common/api/store';
import { PROPS } from '@/common/config/props';
import { toPrice } from '@/common/lib/money';
import { lastRead, noteRead } from '@/common/lib/record-edits';
import { UserService } from '@/common/session/user-service';
import { saveRows } from '@/common/api/save-rows';
import { settlePrices } from './settle-prices';

/** All data for the settings of a sales channel. Parts that were not read are missing. */
interface StoreData {
  dealerData: StoreSettingsAnswer;
  /** Only for the dealer's own people. */
  stripeData?: PaymentAccount;
  installCenterData: { installation_centers: InstallCenterRecord[] };
  /**
   * From the store's or the app's catalogue, depending on the channel. Undefined if no channel was
   * given.
   */
  itemsData?: { items: StoreItem[] };
  /**
   * Read only for the channel `pellora`.
   */
  customItemsData?: CustomItemsAnswer;
  contractsData?: MonitoringContractRecord[];
}

type Items = { items: StoreItem[] };

/**
 * Notes each item before the caller can edit it, which gives `saveItems` the earlier state that it
 * asks `lastRead` for. If the reading fails, the failure passes through and nothing is noted.
 */
async function trackEdits(reading: Promise<Items>): Promise<Items> {
  const answer = await reading;
  for (const item of answer.items) noteRead(item);
  return answer;
}

/**
 * Saves the prices and the offered items of a channel. Reads the whole catalogue again, applies the user's edits and
 * sends it.
 */
async function saveItems(
  name: string,
  items: readonly StoreItem[],
  read: () => Promise<Items>,
  write: (catalogue: Items) => Promise<unknown>,
): Promise<void> {
  // An input field turns 45 into the text '45.00'. Without this step such a price could count as
  // an edit although nobody changed it.
  for (const item of items) settlePrices(item, 'price');
  const catalogue = { items: [...items] };
  // The catalogue is a new object that was never read as a whole, so its earlier state is put
  // together from that of its items. This must come before `saveEdits`, which would otherwise have
  // nothing to compare the list with.
  noteRead(catalogue, { items: items.map(lastRead) });
  const saved = await saveEdits<Items, Items>(name, catalogue, {
    read,
    // Waits for the answer but doesn't return it, so `saveEdits` gets no catalogue from the write.
    async write(next) {
      await write(next);
    },
    nameOf: ({ part_number }: StoreItem) => part_number,
  });
  // The caller keeps its own item objects, so the saved values are copied into them and noted as
  // the new basis for the next save. Items are matched by part number, not by position, and a
  // saved item that the caller doesn't have is passed over.
  for (const savedItem of saved.items) {
    const item = items.find(({ part_number }) => part_number === savedItem.part_number);
    if (item) noteRead(Object.assign(item, savedItem));
  }
}

/** The name of one of the dealer's own items, for messages. */
export const customItemName = ({ title }: CustomItemRecord): string => title || 'A custom item';

/**
 * Taken out of their object, these functions are called without a `this`, so they must not depend
 * on one.
 */
const { showDealerItems, updateItem, showSalesAppItems, updateSalesAppItems } = CompanyStoreAPI;

/** A dealer's sales settings, for its store and for the app of its sales staff. */
export const CompanyStoreService = {
  async getDealerStoreSettings(dealer_id: Id): Promise<StoreSettingsAnswer> {
    const answer = await CompanyStoreAPI.showDealer({ dealer_id });
    // The inner record is noted, not the answer around it, because `modifyDealerStoreSettings`
    // receives that record.
    noteRead(answer.dealer);
    return answer;
  },
  modifyDealerStoreSettings(dealer_id: Id, settings: StoreSettings): Promise<StoreSettings> {
    // Changes the caller's settings in place, before they are compared with what was read.
    settlePrices(settings, 'pro_installation_price', 'sales_app_max_dollar_discount');
    return saveEdits<StoreSettings, StoreSettings>(`store ${dealer_id}`, settings, {
      read: async () => (await CompanyStoreAPI.showDealer({ dealer_id })).dealer,
      async write(dealer) {
        await CompanyStoreAPI.updateDealer({ dealer }, { dealer_id });
      },
    });
  },

  getDealerItems(dealer_id: Id): Promise<Items> {
    return trackEdits(showDealerItems({ dealer_id }));
  },
  // Only the list is read-only. The items themselves change: their prices are settled, and after
  // the save they take on the saved values.
  modifyItems(dealer_id: Id, items: readonly StoreItem[]): Promise<void> {
    return saveItems(
      `store items of ${dealer_id}`,
      items,
      () => showDealerItems({ dealer_id }),
      (body) => updateItem(body, { dealer_id }),
    );
  },
  getSalesAppItems(dealer_id: Id): Promise<Items> {
    return trackEdits(showSalesAppItems({ dealer_id }));
  },
  modifySalesAppItems(dealer_id: Id, items: readonly StoreItem[]): Promise<void> {
    return saveItems(
      `sales app items of ${dealer_id}`,
      items,
      () => showSalesAppItems({ dealer_id }),
      (body) => updateSalesAppItems(body, { dealer_id }),
    );
  },

  async getAllContracts(dealer_id: Id): Promise<MonitoringContractRecord[]> {
    return (await CompanyStoreAPI.indexContracts({ dealer_id })).monitoring_contracts;
  },
  createContract(dealer_id: Id, monitoring_contract: MonitoringContractRecord) {
    return CompanyStoreAPI.createContract({ monitoring_contract }, { dealer_id });
  },
  // A contract is sent whole on each call, changed or not, with no fresh reading before it. Its id
  // also goes into the parameters, so this is for contracts that already exist; a new one goes
  // through `createContract`.
  modifyContract(dealer_id: Id, monitoring_contract: MonitoringContractRecord) {
    return CompanyStoreAPI.updateContract({ monitoring_contract }, { dealer_id, item_id: monitoring_contract.id });
  },
  async getAllSalesAppContracts(dealer_id: Id): Promise<MonitoringContractRecord[]> {
    return (await CompanyStoreAPI.indexSalesAppContracts({ dealer_id })).monitoring_contracts;
  },
  createSalesAppContract(dealer_id: Id, monitoring_contract: MonitoringContractRecord) {
    return CompanyStoreAPI.createSalesAppContract({ monitoring_contract }, { dealer_id });
  },
  modifySalesAppContract(dealer_id: Id, monitoring_contract: MonitoringContractRecord) {
    const { id: item_id } = monitoring_contract;
    return CompanyStoreAPI.updateSalesAppContract({ monitoring_contract }, { dealer_id, item_id });
  },

  async getSalesappCustomItems(dealer_id: Id): Promise<CustomItemsAnswer> {
    const answer = await CompanyStoreAPI.indexCustomItems({ dealer_id });
    for (const item of answer.custom_items) noteRead(item);
    return answer;
  },
  newSalesappCustomItem(dealer_id: Id, custom_item: CustomItemRecord) {
    // The settled price goes into a copy, so the caller's record keeps what was typed, even if the
    // request fails.
    const price = toPrice(custom_item.price);
    return CompanyStoreAPI.createCustomItem({ custom_item: { ...custom_item, price } }, { dealer_id });
  },
  async updateAllSalesappCustomItems(dealer_id: Id, items: readonly CustomItemRecord[]): Promise<void> {
    for (const item of items) settlePrices(item, 'price');
    // Rows are matched by `id`, so one that a colleague has deleted doesn't shift the others.
    await saveRows('custom item', items, {
      key: 'id',
      nameOf: customItemName,
      read: async () => (await CompanyStoreAPI.indexCustomItems({ dealer_id })).custom_items,
      // Updates are sent without the wrapping name, also those of locations.
      write: (item) => CompanyStoreAPI.updateCustomItem(item, { dealer_id, item_id: item.id }),
    });
  },
  removeSalesappCustomItem(dealer_id: Id, item_id: Id) {
    return CompanyStoreAPI.deleteCustomItem({ dealer_id, item_id });
  },

  async getAllInstallCenters(dealer_id: Id): Promise<{ installation_centers: InstallCenterRecord[] }> {
    const answer = await CompanyStoreAPI.indexInstallCenters({ dealer_id });
    // Each center is noted on its own because `modifyInstallCenter` saves them one at a time.
    for (const center of answer.installation_centers) noteRead(center);
    return answer;
  },
  createInstallCenter(dealer_id: Id, body: { installation_center: InstallCenterRecord }) {
    return CompanyStoreAPI.createInstallCenter(body, { dealer_id });
  },
  modifyInstallCenter(dealer_id: Id, center: InstallCenterRecord): Promise<InstallCenterRecord> {
    const { id: item_id } = center;
    return saveEdits<InstallCenterRecord, InstallCenterRecord>(`installation center ${item_id}`, center, {
      read: async () => (await CompanyStoreAPI.showInstallCenter({ dealer_id, item_id })).installation_center,
      async write(next) {
        await CompanyStoreAPI.updateInstallCenter(next, { dealer_id, item_id });
      },
    });
  },
  deleteInstallCenter(dealer_id: Id, item_id: Id) {
    return CompanyStoreAPI.destroyInstallCenter({ dealer_id, item_id });
  },

  /** A dealer who is unknown to the payment service has not connected an account. */
  async getStripeConnectedStatus(dealer_id: Id): Promise<PaymentAccount> {
    try {
      return await PaymentServiceAPI.show({ dealer_id });
    } catch (failure) {
      // Only a 404 means that no account exists. Another failure, such as a 500, is thrown on;
      // taken for "not connected", it would invite a dealer to connect an account a second time.
      if (!hasStatus(failure, 404)) throw failure;
      // An id may come as text, so '741' becomes the number 741 here.
      return { dealer: { velsor_id: Number(dealer_id), stripe_connected: false } };
    }
  },
  /** The address for connecting an account, to be opened in the same window. It leads back to `returnAddress`. */
  getStripeURI(returnAddress: string): string {
    const begin = `${PROPS.paymentServiceApiUrl}/oauth?auth_token=${UserService.auth_token}`;
    // The return address has its own `?`, `&` and `#`. Unencoded, `#` would end the query and
    // `&b=2` would become a separate parameter; encoded, `?a=1&b=2` travels as `%3Fa%3D1%26b%3D2`.
    return `${begin}&redirect_uri=${encodeURIComponent(returnAddress)}`;
  },

  // Without a channel only the settings, the centers and perhaps the payment account are read. It
  // calls its sibling methods through `this`, so it must be called on the service object.
  async companyStoreGetAll(dealerId: Id, channel?: Channel): Promise<StoreData> {
    const [isStore, isApp] = [channel === 'costore', channel === 'pellora'];
    // The readings run at the same time, and the first failure rejects the whole, so no
    // half-filled data is returned. The names on the left must keep the order of the list; an
    // undefined entry passes through as it is.
    const [dealerData, stripeData, installCenterData, itemsData, customItemsData, contractsData] = await Promise.all([
      this.getDealerStoreSettings(dealerId),
      UserService.isDealerAccessible() ? this.getStripeConnectedStatus(dealerId) : undefined,
      this.getAllInstallCenters(dealerId),
      isStore ? this.getDealerItems(dealerId) : isApp ? this.getSalesAppItems(dealerId) : undefined,
      isApp ? this.getSalesappCustomItems(dealerId) : undefined,
      isStore ? this.getAllContracts(dealerId) : isApp ? this.getAllSalesAppContracts(dealerId) : undefined,
    ]);
    return { dealerData, stripeData, installCenterData, itemsData, customItemsData, contractsData };
  },
};
