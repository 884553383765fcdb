import { useEditor } from '@/common/forms/editor';
import type { Form } from '@/common/forms/form';
import { useCurrentState, useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { CompanyStoreService } from '@/common/store/company-store-service';
import { OnDemandService } from '@/common/store/on-demand-service';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { mayLeave } from '@/common/ui/leaving';
import { useReading } from '@/common/ui/reading';
import { computed, reactive } from 'vue';
import { usePaymentAccount } from '../store/payment-account';

const EDIT = 'app.dealer.ondemand_settings_edit';
const numOfOptions = 3;

export type OnDemandScreen = ReturnType<typeof useOnDemandSettings>;

/** At which prices a dealer monitors by the day, who is told of what, and where the money goes. */
export function useOnDemandSettings(form: Form) {
  const states = useStates();
  const { dealer_id } = useParams<{ dealer_id: string }>();
  const payment = usePaymentAccount(EDIT);
  const stateIsEdit = useCurrentState().value.name === EDIT && UserService.canEditOnDemandPricing();

  async function read() {
    const [tierData, communications_object] = await Promise.all([
      OnDemandService.getOnDemandTierData(dealer_id),
      OnDemandService.getCommuncationOptions(dealer_id),
    ]);
    return reactive({ tierData, communications_object });
  }
  const settings = useReading('settings', read, { failed: 'Could not get dealer data.' });
  const stripeStatus = useReading('Stripe status', async () => {
    const { dealer } = await CompanyStoreService.getStripeConnectedStatus(dealer_id);
    void payment.greet(dealer.stripe_connected);
    return dealer.stripe_connected;
  });

  /** An option whose answer was lost is on offer all the same. */
  async function findNewTiers(): Promise<boolean> {
    const { tierData } = settings.value!;
    const stored = await OnDemandService.getOnDemandTierData(dealer_id);
    const added = stored.filter((tier) => !tierData.some(({ Id }) => Id === tier.Id));
    tierData.push(...added);
    tierData.sort((one, other) => one.Tier - other.Tier);
    return added.length > 0;
  }

  async function write(): Promise<void> {
    const { tierData, communications_object } = settings.value!;
    // To its end, also where one fails: the next save must not overtake what is still on its way.
    const ends = await Promise.allSettled([
      OnDemandService.updateOnDemandTiers(tierData),
      OnDemandService.updateCommunicationOptions(communications_object),
    ]);
    const failed = ends.find((end) => end.status === 'rejected');
    if (failed) throw failed.reason;
    for (const text of ['Price options updated.', 'Report options updated.']) alerts.push({ type: 'success', text });
  }
  const editor = useEditor(form, {
    mayEdit: stateIsEdit,
    write,
    name: () => 'The settings of On-Demand Monitoring',
    failed: 'Not everything could be saved',
    leave: () => states.closeTo('app.dealer.ondemand_settings_view', { dealer_id }),
  });

  return reactive({
    ...editor,
    settings,
    stripeStatus,
    stateIsEdit,
    /** The payment service takes whoever comes for the dealer they belong to. */
    mayConnect: !UserService.isSupervisorAccessible() && !UserService.parentDealerOnChild(),
    mayAdd: computed(() => stateIsEdit && settings.value!.tierData.length < numOfOptions),

    edit: () => states.go(EDIT, { dealer_id }),
    /** It is on offer at once, whatever becomes of the other edits. */
    async addTier(): Promise<void> {
      try {
        const charge = await named('Cannot create a new option.', OnDemandService.getNewDealerCharge(dealer_id));
        const creating = OnDemandService.createOnDemandTier({ ...charge, Enabled: true });
        settings.value!.tierData.push(await named('Could not create new option.', creating));
      } catch (failure) {
        if (!(await findNewTiers().catch(() => false))) throw failure;
      }
    },
    async connectStripe(): Promise<void> {
      if (await mayLeave()) payment.leave();
    },
  });
}
