import type { CustomerAppDetails } from '@/common/api/dealers';
import { editedRecord } from '@/common/api/keep-edits';
import { DealerService } from '@/common/customers/dealer-service';
import { useEditor } from '@/common/forms/editor';
import type { Form } from '@/common/forms/form';
import { beside, keepRecord, together } from '@/common/forms/keep-record';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { lastRead } from '@/common/lib/record-edits';
import { useCurrentState, useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { named } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { whenBack } from '@/common/ui/when-back';
import { computed, reactive } from 'vue';
import { type Tab, useFormTabs } from '../form-tabs';
import { useReferralOffer } from './referral-offer';
import { useSecureIds } from './secure-ids';

/** The settings of the dealer in the address: to view, to edit, or to create a new one. */
export function useDealerSettings(form: Form) {
  const states = useStates();
  const { dealer_id } = useParams<{ dealer_id: string }>();
  const isView = useCurrentState().value.name === 'app.dealer.settings-view';

  // Not the record of the current dealer: unsaved changes must not appear in menus, or in what other screens save.
  const dealer = new DealerService({ dealer_id });
  const offer = useReferralOffer(dealer_id);
  const secureIds = useSecureIds(dealer);
  const newApp = reactive<Partial<CustomerAppDetails>>({});
  /** The dealer's own branded app. */
  const app = computed(
    () => dealer.customer_app_details?.find(({ app_name_codified: name }) => /custom/i.test(name)) ?? newApp,
  );

  /** The values of the two switches that were turned off when the account number was emptied. */
  let billed: Pick<DealerService, 'company_store' | 'sales_app_allowed'> | undefined;

  const isStaff = UserService.isSupervisorAccessible();
  const tabs = useFormTabs(form, () => {
    const all: (Tab & { isHidden?: boolean })[] = [
      { name: 'account', label: 'Account' },
      { name: 'logos', label: 'Logos', isHidden: !dealer.id },
      { name: 'video', label: 'Central Station Video Verification' },
      // Not `canViewCustomerReferralTab`, which asks the saved dealer: here the unsaved switch counts.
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

  function keepApp(): void {
    const isEmpty = !Object.values(app.value).some(Boolean);
    if (isEmpty || !dealer.customer_app_details) return;
    app.value.app_name_codified ||= 'custom';
    dealer.customer_app_details = [app.value as CustomerAppDetails];
  }

  const reading = useReading('dealer', async () => {
    await dealer.open(UserService.dealerInfo);
    Object.assign(dealer, { app_access: true, api_access: true });
    if (dealer.isNew) dealer.video_verification_strategy ??= 'video_verifier';
    return dealer;
  });
  if (isView) whenBack(reading.read);
  keepRecord(
    form,
    () =>
      reading.value &&
      together({
        dealer: editedRecord(dealer),
        newApp: editedRecord(newApp, () => ({})),
        secureIds: secureIds.before,
        billed: beside(
          () => billed,
          (kept) => {
            billed = kept;
          },
        ),
      }),
  );

  /** A new dealer stays created even if its referral offer is refused. The next save then updates it. */
  async function write(): Promise<void> {
    keepApp();
    if (dealer.isNew) await named('Unable to create new dealer', dealer.create());
    else await dealer.updateDealer();
    // Updates the menus.
    if (sameId(UserService.dealer_id, dealer.id)) UserService.dealerInfo!.get().catch(log.error);
    if (dealer.customer_referral) await offer.save(dealer.id!);
  }
  const editor = useEditor(form, {
    mayEdit: !isView,
    write,
    name: () => dealer.name || 'The new dealer',
    failed: 'Unable to save changes',
    saved: () => 'Dealer Settings Saved',
    fieldOf: (name) => name.replace('customer_app_details.', ''),
    leave: () =>
      dealer.id
        ? states.closeTo('app.dealer.settings-view', { dealer_id: String(dealer.id) })
        : states.closeTo('app.dealer.search', {
            dealer_id: String(UserService.user!.accessible_id),
            criteria: 'Dealers',
            parameter: '',
          }),
  });

  return reactive({
    ...editor,
    dealer,
    offer,
    reading,
    app,
    tabs,
    isView,
    secureIds,
    canEdit: computed(() => isView && UserService.canEditDealerSettings()),
    /**
     * Whoever switches referrals on must also write an offer. If an offer has been missing before, the rest can be
     * saved.
     */
    needsOffer: computed(() => !offer.isUnwritten || !lastRead(dealer)?.customer_referral),

    edit: () => states.go('app.dealer.settings-edit', { dealer_id }),

    /**
     * The store and the sales app are billed to this account number. If it is emptied both are switched off, and on
     * again when it returns. A dealer that never had a number keeps them.
     */
    clearStoreCheckboxes(): void {
      const { company_store, sales_app_allowed } = dealer;
      if (dealer.cms_account_number === '') {
        billed ??= { company_store, sales_app_allowed };
        Object.assign(dealer, { company_store: false, sales_app_allowed: false });
      } else {
        Object.assign(dealer, billed);
        billed = undefined;
      }
    },
  });
}
