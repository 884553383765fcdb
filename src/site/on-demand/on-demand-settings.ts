/*
 * Loads a dealer's prices and report options as one reactive record, which the page edits in place
 * and `write` saves. A new price takes another way: `addTier` stores it at once and then adds it
 * to the same record. The view and edit pages share this code, and `stateIsEdit` tells them apart.
 * `settings.value` is empty until the first read ends, so saving and adding need a finished read.
 */
import type { DealerCharge } from '@/common/api/billing';
import { createOnce, findIfLost } from '@/common/api/create-once';
import { editedRows } from '@/common/api/edited-rows';
import { editedRecord } from '@/common/api/keep-edits';
import { useEditor } from '@/common/forms/editor';
import type { Form } from '@/common/forms/form';
import { keepRecord, together } from '@/common/forms/keep-record';
import { allEnded } from '@/common/lib/all-ended';
import { useCurrentState, useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { CompanyStoreService } from '@/common/store/company-store-service';
import { OnDemandService } from '@/common/store/on-demand-service';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { whenBack } from '@/common/ui/when-back';
import { computed, reactive } from 'vue';
import { usePaymentAccount } from '../store/payment-account';

const EDIT = 'app.dealer.ondemand_settings_edit';
/**
 * The limit for adding: with two prices `mayAdd` can hold, with three it can't.
 */
const numOfOptions = 3;

export type OnDemandScreen = ReturnType<typeof useOnDemandSettings>;

/**
 * On-demand monitoring, which customers pay by the day: the dealer's prices, the reports to the central station, and
 * the account for the payments.
 */
export function useOnDemandSettings(form: Form) {
  const states = useStates();
  const { dealer_id } = useParams<{ dealer_id: string }>();
  const payment = usePaymentAccount(EDIT);
  // The address alone isn't enough: somebody without the right to edit prices gets the edit page
  // without editing.
  const stateIsEdit = useCurrentState().value.name === EDIT && UserService.canEditOnDemandPricing();

  async function read() {
    const [tierData, communications_object] = await Promise.all([
      OnDemandService.getOnDemandTierData(dealer_id),
      OnDemandService.getCommuncationOptions(dealer_id),
    ]);
    // Reactive, so that `mayAdd` follows when `addTier` puts another price into the list.
    return reactive({ tierData, communications_object });
  }
  const settings = useReading('settings', read, { failed: 'Could not get dealer data.' });
  // Not while editing, because each read builds a new record without the typed changes.
  if (!stateIsEdit) whenBack(settings.read);
  keepRecord(form, () => {
    if (!settings.value) return undefined;
    const { tierData, communications_object } = settings.value;
    // Prices are known by their `Id`, as their positions shift when `addTier` sorts the list.
    return together({ options: editedRecord(communications_object), tiers: editedRows(tierData, ({ Id }) => Id) });
  });
  const stripeStatus = useReading('Stripe status', async () => {
    const { dealer } = await CompanyStoreService.getStripeConnectedStatus(dealer_id);
    // Not awaited, so the status doesn't wait for the greeting.
    void payment.greet(dealer.stripe_connected);
    return dealer.stripe_connected;
  });

  async function createTier(): Promise<DealerCharge> {
    // The cloud supplies the values of the new charge. They are sent back unchanged, except that
    // the price is enabled.
    const charge = await named('Cannot create a new option.', OnDemandService.getNewDealerCharge(dealer_id));
    return OnDemandService.createOnDemandTier({ ...charge, Enabled: true });
  }
  /** Finds a price that is stored, but not shown yet. */
  async function findNewTier(): Promise<DealerCharge | undefined> {
    const stored = await OnDemandService.getOnDemandTierData(dealer_id);
    // With 1 and 2 shown and 1, 2 and 5 stored, this returns 5. If all stored prices are shown, it
    // returns undefined.
    return stored.find((tier) => !settings.value!.tierData.some(({ Id }) => Id === tier.Id));
  }

  async function write(): Promise<void> {
    const { tierData, communications_object } = settings.value!;
    // Both calls start at once and neither undoes the other, so one part can be stored although
    // the other failed. The editor's failure message is worded for that.
    await allEnded([
      OnDemandService.updateOnDemandTiers(tierData),
      OnDemandService.updateCommunicationOptions(communications_object),
    ]);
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
    /** The payment service connects the account of the user's own dealer, so nobody can do it for another dealer. */
    mayConnect: !UserService.isSupervisorAccessible() && !UserService.parentDealerOnChild(),
    mayAdd: computed(() => stateIsEdit && settings.value!.tierData.length < numOfOptions),

    edit: () => states.go(EDIT, { dealer_id }),
    /** Creates a price at once, independent of the other edits. */
    async addTier(): Promise<void> {
      const { tierData } = settings.value!;
      // Nothing is typed for a new price, so the record to send is empty, and `update` hands back
      // the tier it is given.
      const creating = createOnce<object, DealerCharge, DealerCharge>(
        tierData,
        {},
        { like: ['on-demand price', dealer_id], create: createTier, find: findNewTier, update: async (tier) => tier },
      );
      const made = await named('Could not create new option.', findIfLost(creating, findNewTier));
      tierData.push(made);
      // The new price was added at the end, so it must be put in its place: tiers 1, 3 and 2
      // become 1, 2 and 3.
      tierData.sort((one, other) => one.Tier - other.Tier);
    },
    connectStripe: () => payment.leave(),
  });
}
