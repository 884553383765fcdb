import type { Referral } from '@/common/api/field-work';
import { forSearch } from '@/common/lib/search-text';
import { noteRead } from '@/common/lib/record-edits';
import { UserService } from '@/common/session/user-service';
import { CustomerReferralsService } from '@/common/store/customer-referrals-service';
import { alerts } from '@/common/ui/alerts';
import { useReading } from '@/common/ui/reading';
import { whenBack } from '@/common/ui/when-back';
import { tableState } from '@/common/widgets/table/table-state';
import { computed, reactive, ref } from 'vue';

const textOf = (referral: Referral) => forSearch(Object.values(referral).join('\n'));

/** The people to whom customers have recommended the dealer. */
export function useReferrals() {
  const dealer = UserService.dealerInfo!;
  const dealerId = UserService.dealer_id!;
  const reading = useReading('customer referrals', async () => {
    const read = await CustomerReferralsService.getCustomerReferral(dealerId);
    dealer.numberOfOpenReferrals = read.filter(({ Redeemed }) => !Redeemed).length; // shown in the menu
    return read as readonly Referral[];
  });
  whenBack(reading.read);
  const referrals = computed(() => reading.value ?? []);
  /**
   * The ids of referrals whose change is being saved. Their mark changes at once, but they stay in the list until the
   * cloud has accepted the change.
   */
  const turning = reactive(new Set<number>());
  const showCompleted = ref(false);
  /** The list is as it was when the user returns from a customer. */
  const table = tableState(`referrals of ${dealerId}`, '-date', 10);
  const search = computed({
    get: () => table.value.search,
    set: (text) => void Object.assign(table.value, { search: text, page: 1 }),
  });

  const filteredReferrals = computed(() =>
    showCompleted.value ? referrals.value : referrals.value.filter(({ Redeemed }) => !Redeemed),
  );

  return reactive({
    reading,
    referrals,
    showCompleted,
    table,
    search,
    filteredReferrals,
    found: computed(() => {
      const text = forSearch(search.value);
      return filteredReferrals.value.filter((referral) => textOf(referral).includes(text));
    }),
    openCount: computed(() => dealer.numberOfOpenReferrals),
    isComplete: ({ Id, Redeemed }: Referral) => Redeemed !== turning.has(Id),

    /** Marks a referral as complete, or restores it. */
    async updateReferral(referral: Referral): Promise<void> {
      const { Id } = referral;
      const changed = { ...referral, Redeemed: !referral.Redeemed };
      noteRead(changed, referral);
      turning.add(Id);
      try {
        await CustomerReferralsService.changeCustomerReferral(changed);
        reading.value = referrals.value.map((one) => (one.Id === Id ? changed : one));
      } catch (failure) {
        const text = changed.Redeemed ? 'Error Completing Referral' : 'Error Restoring Referral';
        alerts.push({ type: 'error', text, json: failure });
      } finally {
        turning.delete(Id);
      }
      await reading.read(); // also after a failure, as the change may have arrived
    },
  });
}
