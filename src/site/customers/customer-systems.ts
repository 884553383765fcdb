/*
 * Holds the list of one customer's systems and the actions offered on each row. The list is read
 * from the dashboard data, and again when ControlSystemsService reports changes or the user comes
 * back. Deleting or moving a system takes its row out at once, without another reading. The user's
 * rights decide which actions a row offers.
 */
import type { Expanded } from '@/common/api/odata';
import type { SystemRow } from '@/common/api/report-rows';
import { TEMP_DEALER_APP_USER } from '@/common/config/workflow';
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { ControlSystemService } from '@/common/systems/control-system-service';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { dialogWithDraft } from '@/common/ui/dialog-with-draft';
import { named } from '@/common/ui/failures';
import { openDialog, Popups } from '@/common/ui/popups';
import { useReading } from '@/common/ui/reading';
import { whenBack } from '@/common/ui/when-back';
import { watch } from 'vue';
import ServiceRequest from '../field-work/requests/service-request.vue';
import CustomerLogin from '../system/customer-login.vue';
import MoveSystem from './move-system.vue';
import type { RowAction } from './row-menu';

export type CustomerSystem = Expanded<SystemRow, 'panels'>;

/**
 * The systems of the current customer, and what can be done with each. Calls `loginMade` when an app user was created.
 */
export function useCustomerSystems(loginMade: () => void) {
  const states = useStates();
  // Both ids are taken once, so the readings and the edit page stay with the customer who was
  // current at this call. Both must be set by then.
  const customer_id = UserService.customer_id!;
  const dealer_id = UserService.dealer_id!;
  const systems = useReading('systems', () => DashboardDataService.getSystemsForCustomer(dealer_id, customer_id));
  watch(() => ControlSystemsService.changes, systems.read); // an update has ended, for example
  whenBack(systems.read);

  // Takes a system out of the list that is already loaded: with ids 4, 5 and 6, dropping 5 leaves
  // 4 and 6. An id that a new reading has already removed changes nothing. The list must have been
  // read before, which holds for calls that start from one of its rows.
  function drop(gone: number): void {
    systems.value = systems.value!.filter(({ id }) => id !== gone);
  }

  async function deleteSystem({ id, name }: CustomerSystem): Promise<void> {
    const words = `Deleting control system ${name}. Are you sure? Please note that this will not deactivate the SIM.`;
    if (!(await Popups.confirm('Delete System', words, 'Delete', { danger: true }))) return;
    const deleting = named(`${name} could not be deleted`, ControlSystemService.destroy(id));
    await Popups.busy(deleting, 'Deleting System...');
    // Reached only when the wait above ends without throwing, so a failed deletion that is thrown
    // here leaves the row in place.
    drop(id);
  }

  const openMoveSystemModal = dialogWithDraft(
    ({ id }: CustomerSystem) => `move of system ${id}`,
    async (open, { id, name }) => {
      // A dialog that closes without a true result has moved nothing, so the row stays.
      if (await open<boolean>(MoveSystem, { id, name })) drop(id);
    },
    () => (UserService.canMoveSystems() ? systems.value : []),
  );
  const requestService = dialogWithDraft(
    ({ id }: CustomerSystem) => `new service request for system ${id}`,
    (open, { id, name }) => open(ServiceRequest, { systemId: id, systemName: name }),
    () => (UserService.canViewServiceRequests() ? systems.value : []),
  );

  /** Until its panel has connected for the first time, there is nothing in a system to sign in to. */
  const canLogIn = ({ panels: [panel] }: CustomerSystem) =>
    UserService.canCreateTempDealerCustomerUser() && Boolean(panel?.arming_system);
  // The dialog gets loginMade as its onCreated, so the owner of this list hears of a new app user.
  const logIn = ({ id: systemId }: CustomerSystem) => openDialog(CustomerLogin, { systemId, onCreated: loginMade });

  return {
    systems,
    canLogIn,
    logIn,
    // Forbidden actions stay in the array with a false `may`. The rights are read at each call, so
    // an array that is kept doesn't follow later changes.
    actionsFor: (system: CustomerSystem): RowAction[] => [
      {
        label: TEMP_DEALER_APP_USER.BUTTON_LABEL,
        may: canLogIn(system),
        run: () => logIn(system),
        class: 'lt-md', // wide windows show a button beside the menu instead
      },
      {
        label: 'Edit',
        may: UserService.canEditSystems(),
        run: () => states.go('app.control_system_edit', { customer_id, control_system_id: system.id }),
      },
      {
        label: 'Create Service Request',
        may: UserService.canViewServiceRequests(),
        run: () => requestService(system),
      },
      { label: 'Move System', may: UserService.canMoveSystems(), run: () => openMoveSystemModal(system) },
      {
        label: 'Delete',
        may: UserService.canDeleteSystems(),
        run: () => deleteSystem(system),
        class: 'text-negative',
      },
    ],
  };
}
export type CustomerSystems = ReturnType<typeof useCustomerSystems>;
