import { ModemUpgradeStatsService } from '@/common/field-work/modem-upgrades';
import { lastRun } from '@/common/lib/last-run';
import { alerts } from '@/common/ui/alerts';
import { shallowRef } from 'vue';

/** How many customers of all dealers may have their modem replaced, and how many have a day for it. */
export function useRequestedUpgrades() {
  const counts = shallowRef<Awaited<ReturnType<typeof ModemUpgradeStatsService.getModemUpgradeStats>>>();
  const isLeft = lastRun()();
  ModemUpgradeStatsService.getModemUpgradeStats().then(
    (found) => isLeft() || (counts.value = found),
    (failure) =>
      isLeft() || alerts.push({ type: 'error', text: 'Error retrieving modem upgrade stats', json: failure }),
  );
  return counts;
}
