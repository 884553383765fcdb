import type { DealerCharge } from '@/common/api/billing';
import type { Channel, CommunicationOptions, CustomItemRecord, StoreItem, StoreSettings } from '@/common/api/store';
import { DealerService } from '@/common/customers/dealer-service';
import { useEditor } from '@/common/forms/editor';
import type { Form } from '@/common/forms/form';
import { keepRecord } from '@/common/forms/keep-record';
import { allEnded } from '@/common/lib/all-ended';
import { useCurrentState, useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { CompanyStoreService } from '@/common/store/company-store-service';
import { OnDemandService } from '@/common/store/on-demand-service';
import type { MonitoringContract } from '@/common/store/records';
import { useReading } from '@/common/ui/reading';
import { whenBack } from '@/common/ui/when-back';
import { computed, reactive } from 'vue';
import { useFormTabs } from '../../dealer/form-tabs';
import { rowsFor, saveContracts } from '../items/contracts';
import { usePaymentAccount } from '../payment-account';
import { editedStore } from './edited-store';
import { useInstallCenters } from './install-centers';

const CHANNELS = {
  costore: {
    title: 'Company Store Settings',
    view: 'app.dealer.store_view',
    edit: 'app.dealer.store_edit',
    mayEdit: () => UserService.canEditDealerStore(),
  },
  pellora: {
    title: 'Sales App Settings',
    view: 'app.dealer.salesapp_view',
    edit: 'app.dealer.salesapp_edit',
    mayEdit: () => UserService.canEditSalesApp(),
  },
} as const satisfies Record<Channel, object>;

const TABS = [
  { name: 'Settings', label: 'Settings' },
  { name: 'Areas', label: 'Service Areas' },
  { name: 'Items', label: 'Items' },
  { name: 'Monitoring', label: 'Monitoring' },
  { name: 'Receivers', label: 'Receivers' },
];

/** The data for all tabs. These are drawn after it was read, and edit these records directly. */
const blankData = () => ({
  dealerStoreSettings: {} as StoreSettings,
  namingConventions: [] as string[],
  themeOptions: [] as string[],
  /** Undefined if it was not read. */
  stripeStatus: undefined as boolean | undefined,
  dealerItemList: [] as StoreItem[],
  /** Includes those of other channels. */
  customItemList: [] as CustomItemRecord[],
  customTaxStatuses: [] as string[],
  monitoringContractList: [] as MonitoringContract[],
  /** Only the enabled prices. The sales app has neither these nor the next record. */
  odOptions: [] as DealerCharge[],
  communicationsObject: undefined as CommunicationOptions | undefined,
});

export type StoreScreen = ReturnType<typeof useStoreSettings>;

/** The settings of the company store or the sales app, to view or to edit. */
export function useStoreSettings(form: Form) {
  const states = useStates();
  const { dealer_id } = useParams<{ dealer_id: string }>();
  const state = useCurrentState().value.name;
  const tool: Channel = state.startsWith('app.dealer.store') ? 'costore' : 'pellora';
  const isView = state.endsWith('_view');
  const { title, view, edit, mayEdit } = CHANNELS[tool];

  const payment = usePaymentAccount(edit);
  // Not the record of the current dealer: receivers that were only typed here must not be saved by other screens.
  const dealer = new DealerService({ dealer_id });

  const editor = useEditor(form, {
    mayEdit: !isView && mayEdit(),
    write,
    name: () => title,
    failed: 'Not everything could be saved',
    saved: () => `${title} Saved`,
    leave: () => states.closeTo(view, { dealer_id }),
  });

  const screen = reactive({
    ...editor,
    tool,
    title,
    isView,
    dealer_id,
    dealer,
    ...blankData(),
    centers: useInstallCenters(dealer_id),
    tabs: useFormTabs(
      form,
      () => TABS,
      () => form.submitted,
    ),
    inputDisabled: computed(() => form.isReadonly),
    mayOpenEditor: computed(mayEdit),
    isStaff: UserService.isSupervisorAccessible(),

    edit: () => states.go(edit, { dealer_id }),
    /**
     * This leaves the site, so all edits are saved first. They are not checked before, as the cloud refuses what is
     * wrong.
     */
    async connectStripe(): Promise<void> {
      const isAddingItem = form.wrong().some(({ name }) => name === 'new'); // it would be lost
      if (isAddingItem || !(await editor.save(() => payment.leave()))) form.check();
    },
  });

  async function readOnDemand() {
    if (tool !== 'costore') return {};
    const [tiers, communicationsObject] = await Promise.all([
      OnDemandService.getOnDemandTierData(dealer_id),
      OnDemandService.getCommuncationOptions(dealer_id),
    ]);
    return { odOptions: tiers.filter(({ Enabled }) => Enabled), communicationsObject };
  }

  /** Without a price, on-demand monitoring can't be sold. */
  function closeOnDemand(): void {
    if (!screen.communicationsObject || screen.odOptions.length) return;
    screen.communicationsObject.CSDealerChargeId = null;
    screen.monitoringContractList.at(-1)!.available = false;
  }

  const reading = useReading('settings', async () => {
    const [all, onDemand] = await Promise.all([
      CompanyStoreService.companyStoreGetAll(dealer_id, tool),
      readOnDemand(),
      dealer.open(UserService.dealerInfo),
    ]);
    Object.assign(screen, onDemand, {
      dealerStoreSettings: all.dealerData.dealer,
      namingConventions: all.dealerData.customer_name_conventions,
      themeOptions: all.dealerData.themes,
      stripeStatus: all.stripeData?.dealer.stripe_connected,
      dealerItemList: all.itemsData!.items,
      customItemList: all.customItemsData?.custom_items ?? [],
      customTaxStatuses: all.customItemsData?.sales_tax_types ?? [],
      monitoringContractList: rowsFor(all.contractsData!, tool),
    });
    screen.centers.list.value = all.installCenterData.installation_centers;
    closeOnDemand();
    void payment.greet(screen.stripeStatus);
    return screen;
  });
  if (isView) whenBack(reading.read);
  keepRecord(form, () => reading.value && editedStore(screen));

  /** What the cloud has accepted stays saved. Another try sends the rest. */
  async function write(): Promise<void> {
    const savingDealer = dealer.updateDealer();
    await allEnded([
      savingDealer,
      // Both records contain the dealer's account number, but only this one contains the edited number. So it is
      // written last.
      savingDealer
        .catch(() => {})
        .then(() => CompanyStoreService.modifyDealerStoreSettings(dealer_id, screen.dealerStoreSettings)),
      saveContracts(screen),
      ...(tool === 'costore'
        ? [
            CompanyStoreService.modifyItems(dealer_id, screen.dealerItemList),
            OnDemandService.updateCommunicationOptions(screen.communicationsObject!),
          ]
        : [
            CompanyStoreService.modifySalesAppItems(dealer_id, screen.dealerItemList),
            CompanyStoreService.updateAllSalesappCustomItems(dealer_id, screen.customItemList),
          ]),
    ]);
  }

  return Object.assign(screen, { reading });
}
