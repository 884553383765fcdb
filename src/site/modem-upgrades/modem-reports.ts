import type { Modem, ScheduledUpgrade } from '@/common/api/modems';
import { DealerODataAPI } from '@/common/api/reporting';
import { ModemScheduledUpgradesService } from '@/common/field-work/modem-upgrades';
import { log } from '@/common/lib/log';
import { allPages } from '@/common/reports/dealer-lists';
import { DealerModemService } from '@/common/reports/dealer-modem-service';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { openDialog } from '@/common/ui/popups';
import { told } from '@/common/ui/told';
import { reactive, shallowRef } from 'vue';
import NewSystemFromModem from './new-system-from-modem.vue';
import SunsetDealerAvailability from './sunset-dealer-availability.vue';

/** The dealer's modems that lose their network, and the visits at which customers get new ones. */
export function useModemReports() {
  const states = useStates();
  const dealerId = UserService.dealer_id!;

  /** By system. The modems don't wait for them, as a large dealer has thousands of systems. */
  const models = shallowRef(new Map<number, string>());
  allPages(DealerODataAPI.getDetailedCustomers, dealerId, {
    $select: 'control_system_id, control_system_name, panel_hardware_model',
  }).then((systems) => {
    models.value = new Map(systems.map((system) => [system.control_system_id, system.panel_hardware_model ?? '']));
  }, log.error);

  const upgrades = shallowRef<readonly ScheduledUpgrade[]>();
  async function loadUpgrades(): Promise<readonly ScheduledUpgrade[]> {
    const list = ModemScheduledUpgradesService.getScheduledUpgradesForDealer(dealerId);
    upgrades.value = await told('Error retrieving modem list', list);
    return upgrades.value;
  }

  async function deleteUpgrade(id: number): Promise<void> {
    try {
      await ModemScheduledUpgradesService.deleteScheduledUpgradeForDealer(dealerId, id);
    } catch (json) {
      alerts.push({ type: 'error', text: 'Error cancelling scheduled upgrade.', json });
      return;
    }
    upgrades.value = upgrades.value?.filter(({ Id }) => Id !== id);
    alerts.push({ type: 'success', text: 'The scheduled upgrade has been cancelled.' });
  }

  async function openNewSystemModal(simNumber: string): Promise<void> {
    const customer_id = await openDialog<number>(NewSystemFromModem);
    if (customer_id) await states.go('app.control_system_edit', { customer_id, control_system_id: 'new', simNumber });
  }

  return reactive({
    upgrades,
    loadUpgrades,
    loadModems: () => told('Error retrieving modem list', DealerModemService.getModemsToReplace(dealerId)),
    systemType: ({ ControlSystemId }: Modem) => models.value.get(Number(ControlSystemId)) ?? '',
    deleteUpgrade,
    openNewSystemModal,
    openSunsetDealerAvailabilityModal: () => openDialog(SunsetDealerAvailability),
  });
}
