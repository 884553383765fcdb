import type { Referral } from '@/common/api/field-work';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { UserService } from '@/common/session/user-service';
import { CustomerReferralsService } from '@/common/store/customer-referrals-service';
import { alerts } from '@/common/ui/alerts';
import { tableState } from '@/common/widgets/table-state';
import { computed, reactive, ref, shallowRef } from 'vue';

const textOf = (referral: Referral) => Object.values(referral).join('\n').toLowerCase();

/** People whom the dealer's customers recommended it to. */
export function useReferrals() {
  const dealer = UserService.dealerInfo!;
  const dealerId = UserService.dealer_id!;
  const status = ref<'loading' | 'ready' | 'failed'>('loading');
  const referrals = shallowRef<readonly Referral[]>([]);
  /** Those being closed or restored: they show it at once, and stay where they are until the cloud has it. */
  const turning = reactive(new Set<number>());
  const showCompleted = ref(false);
  /** Whoever comes back from a customer finds the list as it was. */
  const table = tableState(`referrals of ${dealerId}`, '-date', 10);
  const search = computed({
    get: () => table.value.search,
    set: (text) => void Object.assign(table.value, { search: text, page: 1 }),
  });
  const begin = lastRun();

  /** What is shown stays until there is something newer. */
  async function load(): Promise<void> {
    const isLate = begin();
    if (status.value === 'failed') status.value = 'loading';
    try {
      const read = await CustomerReferralsService.getCustomerReferral(dealerId);
      if (isLate()) return;
      referrals.value = read;
      dealer.numberOfOpenReferrals = read.filter(({ Redeemed }) => !Redeemed).length; // the menu's badge follows
      status.value = 'ready';
    } catch (failure) {
      log.error('The referrals could not be read', failure);
      if (!isLate() && status.value === 'loading') status.value = 'failed';
    }
  }
  void load();

  const filteredReferrals = computed(() =>
    showCompleted.value ? referrals.value : referrals.value.filter(({ Redeemed }) => !Redeemed),
  );

  return reactive({
    status,
    referrals,
    showCompleted,
    table,
    search,
    filteredReferrals,
    found: computed(() => {
      const text = search.value.toLowerCase();
      return filteredReferrals.value.filter((referral) => textOf(referral).includes(text));
    }),
    openCount: computed(() => dealer.numberOfOpenReferrals),
    load,
    isComplete: ({ Id, Redeemed }: Referral) => Redeemed !== turning.has(Id),

    /** Marks it complete, or restores it. */
    async updateReferral(referral: Referral): Promise<void> {
      const { Id } = referral;
      const changed = { ...referral, Redeemed: !referral.Redeemed };
      turning.add(Id);
      try {
        await CustomerReferralsService.changeCustomerReferral(Id, changed);
        referrals.value = referrals.value.map((one) => (one.Id === Id ? changed : one));
      } catch (json) {
        const text = changed.Redeemed ? 'Error Completing Referral' : 'Error Restoring Referral';
        alerts.push({ type: 'error', text, json });
      } finally {
        turning.delete(Id);
      }
      await load(); // also after a failure: it may have arrived
    },
  });
}
