import type { CustomerAppDetails, MasterIdentifier } from '@/common/api/dealers';
import { DealerService } from '@/common/customers/dealer-service';
import type { Form } from '@/common/forms/form';
import { whileClosed } from '@/common/forms/while-closed';
import { log } from '@/common/lib/log';
import { copy, same, sameId } from '@/common/lib/model';
import { lastRead } from '@/common/lib/whole-record';
import { stateChange } from '@/common/router/current';
import { useCurrentState, useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { guardUnsaved, keepUnsaved, typedBefore } from '@/common/ui/leaving';
import { worked } from '@/common/ui/worked';
import { computed, reactive, ref } from 'vue';
import { type Tab, useFormTabs } from '../form-tabs';
import { useReferralOffer } from './referral-offer';
import { useSecureIds } from './secure-ids';

/** New secure ids and the choice among them are in no field. They wait under this name while a session ends. */
const IDS = 'secure ids';

/** Menus follow what was saved, and the picture of the offer goes to the dealer in context. */
async function showInMenus(dealer_id: number): Promise<void> {
  if (sameId(UserService.dealer_id, dealer_id)) await UserService.dealerInfo!.get();
  await UserService.setSelectedDealer(new DealerService({ dealer_id }));
}

/** The settings of the dealer in the address: to look at, to edit, or of one that is being made. */
export function useDealerSettings(form: Form) {
  const states = useStates();
  const { dealer_id } = useParams<{ dealer_id: string }>();
  const isView = useCurrentState().value.name === 'app.dealer.settings-view';
  form.isReadonly = isView;
  keepUnsaved(form);

  // A record of its own: what is typed and given up stays out of the menus and of other screens' saves.
  const dealer = new DealerService({ dealer_id });
  const takeIds = () => {
    const { master_identifiers: ids = [] } = dealer;
    return same(ids, lastRead(dealer)?.master_identifiers ?? []) ? [] : copy(ids);
  };
  guardUnsaved(() => false, undefined, { name: () => IDS, take: takeIds });
  const offer = useReferralOffer();
  const status = ref<'loading' | 'ready' | 'failed'>('loading');
  /** The dealer's own branded app. */
  const app = ref<Partial<CustomerAppDetails>>({});

  const isStaff = UserService.isSupervisorAccessible();
  const tabs = useFormTabs(form, () => {
    const all: (Tab & { isHidden?: boolean })[] = [
      { name: 'account', label: 'Account' },
      { name: 'logos', label: 'Logos', isHidden: !dealer.id },
      { name: 'video', label: 'Central Station Video Verification' },
      // The right to its own tab asks the saved dealer, which may not know yet what is ticked here.
      {
        name: 'referrals',
        label: 'Customer Referrals',
        isHidden: !dealer.customer_referral || !UserService.canViewCustomerReferralDashboard(),
      },
      {
        name: 'campaigns',
        label: 'Email Campaigns',
        isHidden: !dealer.id || !UserService.canViewCustomerCampaignEmailTab(),
      },
      { name: 'admin', label: 'Admin Settings', isHidden: !isStaff },
    ];
    return all.filter(({ isHidden }) => !isHidden);
  });

  function takeApp(): void {
    const own = dealer.customer_app_details?.find(({ app_name_codified: name }) => /custom/i.test(name));
    app.value = own ?? {};
  }
  function keepApp(): void {
    const isEmpty = !Object.values(app.value).some(Boolean);
    if (isEmpty || !dealer.customer_app_details) return;
    app.value.app_name_codified ||= 'custom';
    dealer.customer_app_details = [app.value as CustomerAppDetails];
  }

  async function load(): Promise<void> {
    status.value = 'loading';
    try {
      await dealer.get();
    } catch (failure) {
      log.error('The settings of the dealer could not be read', failure);
      status.value = 'failed';
      return;
    }
    Object.assign(dealer, { app_access: true, api_access: true });
    if (dealer.isNew) dealer.video_verification_strategy ??= 'video_verifier';
    else void offer.load(dealer.id!);
    const ids = typedBefore<MasterIdentifier>(IDS);
    if (ids.length) dealer.master_identifiers = [...ids];
    takeApp();
    status.value = 'ready';
  }
  void load();

  /** A dealer that was just created stays, even if its offer is refused: the next save changes it. */
  async function write(): Promise<boolean> {
    keepApp();
    const saved = dealer.isNew
      ? await worked('Unable to create new dealer', dealer.create())
      : await worked('Unable to save changes', dealer.updateDealer());
    if (!saved) return false;
    takeApp();
    await showInMenus(dealer.id!).catch(log.error);
    return !dealer.customer_referral || offer.save(dealer.id!);
  }

  return reactive({
    dealer,
    offer,
    status,
    app,
    tabs,
    isView,
    secureIds: useSecureIds(dealer),
    canEdit: computed(() => isView && UserService.canEditDealerSettings()),
    load,

    edit: () => states.go('app.dealer.settings-edit', { dealer_id }),

    async saveAllChanges(): Promise<void> {
      const change = stateChange;
      if (!(await whileClosed(form, write))) return;
      form.pristine();
      if (stateChange === change) await states.closeTo('app.dealer.settings-view', { dealer_id: String(dealer.id) });
    },

    cancel(): void {
      form.pristine();
      if (dealer.id) {
        void states.closeTo('app.dealer.settings-view', { dealer_id: String(dealer.id) });
        return;
      }
      const own = String(UserService.user!.accessible_id);
      void states.closeTo('app.dealer.search', { dealer_id: own, criteria: 'Dealers', parameter: '' });
    },

    /** Both are billed to that account. A dealer that never had one keeps them. */
    clearStoreCheckboxes(): void {
      if (dealer.cms_account_number === '') Object.assign(dealer, { company_store: false, sales_app_allowed: false });
    },
  });
}
