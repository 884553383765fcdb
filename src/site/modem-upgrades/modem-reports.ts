import type { Modem, ScheduledUpgrade } from '@/common/api/modems';
import { DealerODataAPI } from '@/common/api/reporting';
import { ModemScheduledUpgradesService } from '@/common/field-work/modem-upgrades';
import { control_system_hardware_model } from '@/common/filters/systems';
import { allPages } from '@/common/reports/dealer-lists';
import { DealerModemService } from '@/common/reports/dealer-modem-service';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { dialogWithDraft } from '@/common/ui/dialog-with-draft';
import { named } from '@/common/ui/failures';
import { keepDraft, takeDrafts } from '@/common/ui/leaving';
import { useReading } from '@/common/ui/reading';
import { whenBack } from '@/common/ui/when-back';
import NewSystemFromModem from './new-system-from-modem.vue';
import SunsetDealerAvailability from './sunset-dealer-availability.vue';

/** The name under which the modem of the open dialog is kept until the user has signed in again. */
const SIM = 'modem of a new system';

/** The dealer's modems that lose their network, and the appointments at which customers get new ones. */
export function useModemReports() {
  const states = useStates();
  const dealerId = UserService.dealer_id!;

  /** The systems' models, by system id. Read separately, as this takes long for a dealer with thousands of systems. */
  const models = useReading('system types', async () => {
    const systems = await allPages(DealerODataAPI.getDetailedCustomers, dealerId, {
      $select: 'control_system_id, control_system_name, panel_hardware_model, panel_hardware_model_name',
    });
    return new Map(
      systems.map(({ control_system_id, panel_hardware_model: model, panel_hardware_model_name: edition }) => [
        control_system_id,
        control_system_hardware_model(model, edition),
      ]),
    );
  });
  const upgrades = useReading(
    'upgrades',
    (): Promise<readonly ScheduledUpgrade[]> => ModemScheduledUpgradesService.getScheduledUpgradesForDealer(dealerId),
    { failed: 'Error retrieving modem list' },
  );
  whenBack(upgrades.read); // else colleagues would agree on two dates with one customer

  async function deleteUpgrade(id: number): Promise<void> {
    const deleting = ModemScheduledUpgradesService.deleteScheduledUpgradeForDealer(dealerId, id);
    await named('Error cancelling scheduled upgrade.', deleting);
    upgrades.value = upgrades.value?.filter(({ Id }) => Id !== id);
    alerts.push({ type: 'success', text: 'The scheduled upgrade has been cancelled.' });
  }

  let [sim = ''] = takeDrafts<string>(SIM);
  keepDraft(SIM, () => [sim]);
  const openNewSystemModal = dialogWithDraft(
    'new system',
    async (open, simNumber: string) => {
      sim = simNumber;
      const customer_id = await open<number>(NewSystemFromModem);
      if (customer_id) await states.go('app.control_system_edit', { customer_id, control_system_id: 'new', simNumber });
    },
    () => [sim],
  );
  const openSunsetDealerAvailabilityModal = dialogWithDraft('upgrade settings', (open) =>
    open(SunsetDealerAvailability),
  );

  return {
    upgrades,
    loadModems: () => named('Error retrieving modem list', DealerModemService.getModemsToReplace(dealerId)),
    systemType: ({ ControlSystemId }: Modem) => models.value?.get(Number(ControlSystemId)) ?? '',
    deleteUpgrade,
    openNewSystemModal,
    openSunsetDealerAvailabilityModal,
  };
}
