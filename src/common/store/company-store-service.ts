import { hasStatus } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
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
import { type Amount, samePrice, toPrice } from '@/common/lib/money';
import { same } from '@/common/lib/model';
import { editsOf, lastRead, noteRead } from '@/common/lib/whole-record';
import { UserService } from '@/common/session/user-service';

/** All that the settings of a channel begin with. What was not read is missing. */
interface StoreData {
  dealerData: StoreSettingsAnswer;
  /** Only for the dealer's own people. */
  stripeData?: PaymentAccount;
  installCenterData: { installation_centers: InstallCenterRecord[] };
  itemsData?: { items: StoreItem[] };
  customItemsData?: CustomItemsAnswer;
  contractsData?: MonitoringContractRecord[];
}

type Items = { items: StoreItem[] };

async function noted(reading: Promise<Items>): Promise<Items> {
  const answer = await reading;
  for (const item of answer.items) noteRead(item);
  return answer;
}

/** What was changed of an item since it was read. */
function editOf<Item extends { price: Amount }>(item: Item): Partial<Item> {
  const before: Partial<Item> = lastRead(item) ?? {};
  const isEdited = ([name, value]: [string, unknown]) =>
    name === 'price' ? !samePrice(item.price, before.price) : !same(value, before[name as keyof Item]);
  const edit = Object.fromEntries(Object.entries(item).filter(isEdited)) as Partial<Item>;
  return 'price' in edit ? { ...edit, price: toPrice(item.price) } : edit;
}

/** Two people may set prices at a time: only what was edited here goes onto what the cloud holds now. */
async function saveItems(
  items: readonly StoreItem[],
  read: () => Promise<Items>,
  save: (items: Items) => Promise<Items>,
): Promise<Items> {
  const edits = new Map(items.map((item) => [item.part_number, editOf(item)]));
  const now = await read();
  return noted(save({ items: now.items.map((item) => ({ ...item, ...edits.get(item.part_number) })) }));
}

const AREAS = ['sales_states', 'sales_tax_states'] as const;

/** The codes that a colleague has added or taken away meanwhile stay so. */
const mergeCodes = (now: readonly string[], before: readonly string[], mine: readonly string[]): string[] => [
  ...now.filter((code) => mine.includes(code) || !before.includes(code)),
  ...mine.filter((code) => !before.includes(code) && !now.includes(code)),
];

const { showDealerItems, updateItem, showSalesAppItems, updateSalesAppItems } = CompanyStoreAPI;

/** What a dealer sells, in its store and through the app of its sales staff. */
export const CompanyStoreService = {
  async getDealerStoreSettings(dealer_id: Id): Promise<StoreSettingsAnswer> {
    const answer = await CompanyStoreAPI.showDealer({ dealer_id });
    noteRead(answer.dealer);
    return answer;
  },
  /** Like the items, they are read anew and get only what was edited here. */
  async modifyDealerStoreSettings(dealer_id: Id, settings: StoreSettings): Promise<StoreSettings> {
    const putOn = editsOf(settings);
    const before = lastRead(settings);
    const { dealer: now } = await CompanyStoreAPI.showDealer({ dealer_id });
    const dealer = putOn(now);
    for (const list of AREAS) dealer[list] = mergeCodes(now[list], before?.[list] ?? [], settings[list]);
    return (await CompanyStoreAPI.updateDealer({ dealer }, { dealer_id })).dealer;
  },

  getDealerItems(dealer_id: Id): Promise<Items> {
    return noted(showDealerItems({ dealer_id }));
  },
  modifyItems(dealer_id: Id, items: readonly StoreItem[]): Promise<Items> {
    return saveItems(
      items,
      () => showDealerItems({ dealer_id }),
      (body) => updateItem(body, { dealer_id }),
    );
  },
  getSalesAppItems(dealer_id: Id): Promise<Items> {
    return noted(showSalesAppItems({ dealer_id }));
  },
  modifySalesAppItems(dealer_id: Id, items: readonly StoreItem[]): Promise<Items> {
    return saveItems(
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
    const price = toPrice(custom_item.price);
    return CompanyStoreAPI.createCustomItem({ custom_item: { ...custom_item, price } }, { dealer_id });
  },
  /** A change travels without the name around it, here as for a location. */
  modifySalesappCustomItem(dealer_id: Id, item_id: Id, item: CustomItemRecord) {
    return CompanyStoreAPI.updateCustomItem(item, { dealer_id, item_id });
  },
  /** Only those that were changed, and of them only that. What a colleague has deleted meanwhile stays so. */
  async updateAllSalesappCustomItems(dealer_id: Id, items: readonly CustomItemRecord[]) {
    const edits = new Map(items.map((item) => [item.id, editOf(item)]));
    const isChanged = ({ id }: CustomItemRecord) => Object.keys(edits.get(id) ?? {}).length > 0;
    if (!items.some(isChanged)) return [];
    const { custom_items: now } = await CompanyStoreAPI.indexCustomItems({ dealer_id });
    const saves = now.filter(isChanged).map((item) => ({ ...item, ...edits.get(item.id) }));
    return Promise.all(saves.map((item) => this.modifySalesappCustomItem(dealer_id, item.id!, item)));
  },
  removeSalesappCustomItem(dealer_id: Id, item_id: Id) {
    return CompanyStoreAPI.deleteCustomItem({ dealer_id, item_id });
  },

  getAllInstallCenters(dealer_id: Id) {
    return CompanyStoreAPI.indexInstallCenters({ dealer_id });
  },
  getInstallCenter(dealer_id: Id, item_id: Id) {
    return CompanyStoreAPI.showInstallCenter({ dealer_id, item_id });
  },
  createInstallCenter(dealer_id: Id, body: { installation_center: InstallCenterRecord }) {
    return CompanyStoreAPI.createInstallCenter(body, { dealer_id });
  },
  modifyInstallCenter(dealer_id: Id, item_id: Id, center: InstallCenterRecord) {
    return CompanyStoreAPI.updateInstallCenter(center, { dealer_id, item_id });
  },
  deleteInstallCenter(dealer_id: Id, item_id: Id) {
    return CompanyStoreAPI.destroyInstallCenter({ dealer_id, item_id });
  },

  /** Whom the payment service doesn't know has connected no account. */
  async getStripeConnectedStatus(dealer_id: Id): Promise<PaymentAccount> {
    try {
      return await PaymentServiceAPI.show({ dealer_id });
    } catch (failure) {
      if (!hasStatus(failure, 404)) throw failure;
      return { dealer: { velsor_id: Number(dealer_id), stripe_connected: false } };
    }
  },
  /** Where the whole window goes to connect an account. It comes back to the address given. */
  getStripeURI(returnAddress: string): string {
    const begin = `${PROPS.paymentServiceApiUrl}/oauth?auth_token=${UserService.auth_token}`;
    return `${begin}&redirect_uri=${encodeURIComponent(returnAddress)}`;
  },

  async companyStoreGetAll(dealerId: Id, channel?: Channel): Promise<StoreData> {
    const [isStore, isApp] = [channel === 'costore', channel === 'pellora'];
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
