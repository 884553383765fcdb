import type { Form } from '@/common/forms/form';
import { whileClosed } from '@/common/forms/while-closed';
import { lastRun } from '@/common/lib/last-run';
import { useReading } from '@/common/lib/reading';
import { useCurrentState, useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { CompanyStoreService } from '@/common/store/company-store-service';
import { OnDemandService } from '@/common/store/on-demand-service';
import { alerts } from '@/common/ui/alerts';
import { keepUnsaved, mayLeave } from '@/common/ui/leaving';
import { computed, reactive } from 'vue';
import { usePaymentAccount } from '../store/payment-account';

const VIEW = 'app.dealer.ondemand_settings_view';
const EDIT = 'app.dealer.ondemand_settings_edit';
const numOfOptions = 3;

export type OnDemandScreen = ReturnType<typeof useOnDemandSettings>;

/** At which prices a dealer monitors by the day, who is told of what, and where the money goes. */
export function useOnDemandSettings(form: Form) {
  const states = useStates();
  const { dealer_id } = useParams<{ dealer_id: string }>();
  const payment = usePaymentAccount(EDIT);
  const mayEdit = UserService.canEditOnDemandPricing();
  const stateIsEdit = useCurrentState().value.name === EDIT && mayEdit;
  form.isReadonly = !stateIsEdit;
  keepUnsaved(form);
  const begin = lastRun();

  const settings = useReading(async () => {
    const [tierData, communications_object] = await Promise.all([
      OnDemandService.getOnDemandTierData(dealer_id),
      OnDemandService.getCommuncationOptions(dealer_id),
    ]);
    return { tierData, communications_object };
  });
  const stripeStatus = useReading(async () => {
    const { dealer } = await CompanyStoreService.getStripeConnectedStatus(dealer_id);
    return dealer.stripe_connected;
  });

  async function readStripeStatus(): Promise<void> {
    const isLate = begin();
    await stripeStatus.read();
    if (!isLate() && !stripeStatus.hasFailed) await payment.greet(stripeStatus.value);
  }

  /** An option whose answer was lost is on offer all the same. */
  async function findNewTiers(): Promise<boolean> {
    const { tierData } = settings.value!;
    const stored = await OnDemandService.getOnDemandTierData(dealer_id);
    const added = stored.filter((tier) => !tierData.some(({ Id }) => Id === tier.Id));
    tierData.push(...added);
    tierData.sort((one, other) => one.Tier - other.Tier);
    return added.length > 0;
  }

  void settings.read();
  void readStripeStatus();

  return reactive({
    settings,
    stripeStatus,
    mayEdit,
    stateIsEdit,
    /** The payment service takes whoever comes for the dealer they belong to. */
    mayConnect: !UserService.isSupervisorAccessible() && !UserService.parentDealerOnChild(),
    mayAdd: computed(() => stateIsEdit && settings.value!.tierData.length < numOfOptions),
    readStripeStatus,

    edit: () => states.go(EDIT, { dealer_id }),
    cancel(): void {
      form.pristine();
      void states.closeTo(VIEW, { dealer_id });
    },
    /** It is on offer at once, whatever becomes of the other edits. */
    async addTier(): Promise<void> {
      let text = 'Cannot create a new option.';
      try {
        const charge = await OnDemandService.getNewDealerCharge(dealer_id);
        text = 'Could not create new option.';
        settings.value!.tierData.push(await OnDemandService.createOnDemandTier({ ...charge, Enabled: true }));
      } catch (failure) {
        if (!(await findNewTiers().catch(() => false))) alerts.push({ type: 'error', text, json: failure });
      }
    },
    async connectStripe(): Promise<void> {
      if (!(await mayLeave())) return;
      payment.leave();
    },
    async save(): Promise<void> {
      const isLate = begin();
      const { tierData, communications_object } = settings.value!;
      // To its end, also where one fails: the next save must not overtake what is still on its way.
      const write = () =>
        Promise.allSettled([
          OnDemandService.updateOnDemandTiers(tierData),
          OnDemandService.updateCommunicationOptions(communications_object),
        ]);
      const ends = await whileClosed(form, write);
      if (!ends) return;
      const failed = ends.find((end) => end.status === 'rejected');
      if (failed) {
        alerts.push({ type: 'error', text: 'Not everything could be saved', json: failed.reason });
        return;
      }
      alerts.push({ type: 'success', text: 'Price options updated.' });
      alerts.push({ type: 'success', text: 'Report options updated.' });
      form.pristine();
      if (!isLate()) await states.closeTo(VIEW, { dealer_id });
    },
  });
}
