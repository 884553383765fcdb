import type { Id } from '@/common/api/odata';
import type { ControlSystemAnswer } from '@/common/api/systems';
import { isOldZQ } from '@/common/config/panel-models';
import { ClientEventsService } from '@/common/connections/client-events';
import type { Customer } from '@/common/customers/customer';
import type { DealerService } from '@/common/customers/dealer-service';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { service } from '@/common/lib/service';
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { stateChange } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import { SimManagementService } from '@/common/sims/sim-management-service';
import { putFound, type SimState, SystemSim, systemSim } from '@/common/sims/system-sim';
import { showFailure } from '@/common/ui/failures';
import { toRaw } from 'vue';
import { controlSystemModel } from './control-system-model';
import { ControlSystemService } from './control-system-service';
import { current, noteConnected, systemOf } from './current-system';
import { PanelProgArchiveService } from './panel-prog-archive-service';

/** The screens for which a system's SIM is looked up. Others don't need it, and the cellular service is slow. */
const EDIT_STATES: readonly string[] = [
  'app.control_system_edit',
  'app.control_system_edit2',
  'app.control_system_edit_temp',
  'dealer.customer.controlsystem.controlSystemEdit',
];

/**
 * The dealer and the customer of a system. The router reads them together with the system, and makes all three current
 * at once.
 */
export interface Owner {
  readonly dealer: DealerService;
  readonly customer: Customer;
}

const hasCell = ({ comm_type }: { comm_type: string | null }) =>
  comm_type === 'cell' || comm_type === 'persistent_w_cell_backup';

const sims = new WeakMap<object, SystemSim>();
/** The SIM of a system. Uses the licence of the system's own dealer, even if another dealer is opened later. */
function simOf(system: controlSystemModel, dealer = UserService.dealerInfo): SystemSim {
  const sim = sims.get(toRaw(system)) ?? systemSim(system, () => dealer?.velsor_license);
  sims.set(toRaw(system), sim);
  return sim;
}

/** Looks up the panel's SIM by its number. If that fails, the system still opens. */
async function findSimOf(system: controlSystemModel, dealer: DealerService): Promise<void> {
  const { panel } = system;
  const number = panel?.sim_identifier || panel?.comm_address;
  if (!panel || !number || !hasCell(panel) || !EDIT_STATES.includes(stateChange?.next ?? '')) return;
  const cellular = simOf(system, dealer);
  try {
    await cellular.findSim(number, false);
  } catch {
    cellular.sim = { isAvailable: false, status_type: '' };
    return;
  }
  const { msisdn, isAvailable, status_type, identifier, iccid, imei } = cellular.sim;
  // Until it is activated, a SIM's own number may stand in for its phone number. Any other number was typed, and stays.
  const isTyped = panel.comm_address && ![identifier, iccid, imei].includes(panel.comm_address);
  if (!isAvailable || isTyped) return;
  if (msisdn) putFound(panel, 'comm_address', msisdn);
  else if (status_type === 'new') putFound(panel, 'comm_address', '');
}

async function prepareToEdit(system: controlSystemModel, owner: Promise<Owner>): Promise<void> {
  const { dealer, customer } = await owner;
  if (system.isNew) system.country = customer.country ?? 'US';
  const { panel } = system;
  if (panel && isOldZQ(panel.hardware_family)) panel.hardware_model = panel.hardware_family; // to find its rate plans
  await findSimOf(system, dealer);
}

/** Only the list of backups depends on this. If it can't be read, the list is shown, and says so itself. */
async function canBeBackedUp(id?: Id): Promise<boolean> {
  try {
    return await PanelProgArchiveService.qualifies(id);
  } catch (failure) {
    log.debug('Whether the panel can be backed up is not known', failure);
    return true;
  }
}

/** Reads at the same time: the record, whether the panel has ever connected, and whether it can be backed up. */
async function readAll(system: controlSystemModel, reading: Promise<unknown>): Promise<void> {
  const id = system.control_system_id === 'new' ? undefined : system.control_system_id;
  const events = ClientEventsService.initialConnection.getEvents(id);
  const [qualifies] = await Promise.all([canBeBackedUp(id), events, reading]);
  system.qualifiesForProgArchive = qualifies;
  noteConnected();
}

/** The record of the open system, or a new record if another screen is going to open. */
const recordOf = (control_system_id: Id, customer_id: Id, owner?: unknown) =>
  (owner ? undefined : systemOf(control_system_id)) ??
  new controlSystemModel({ control_system_id, customer_id: Number(customer_id) });

/** The current control system with its SIM, and the functions that read systems. */
class ControlSystems {
  controlSystems?: { control_systems: ControlSystemAnswer[] };
  control_systems_list: { customer_id: Id; control_system_id: Id }[] = [];
  dealer_licenses: unknown[] = [];
  /** Grows when a system may have changed. Screens watch it to read again what else they show of systems. */
  changes = 0;

  get currentControlSystem(): controlSystemModel {
    return current.system;
  }
  get dealer(): DealerService | undefined {
    return UserService.dealerInfo;
  }
  /** Functions for the SIM of the current system. */
  get cellular(): SystemSim {
    return simOf(current.system);
  }
  get sim(): SimState {
    return this.cellular.sim;
  }
  /** Whether SIMs can be activated, changed and deactivated. */
  get cellular_available(): boolean {
    return this.cellular.cellular_available;
  }
  get isBusy(): boolean {
    return this.cellular.isBusy;
  }

  systemOf(panelId: Id): controlSystemModel | undefined {
    return systemOf(panelId);
  }

  /**
   * Reads a system to be edited, or a blank one for "new".
   *
   * The router passes the `owner` and gets a new record for the next screen. Without an `owner`, the open system's own
   * record is updated and keeps the user's edits. The current system never changes.
   */
  getControlSystem(controlSystemID: Id, customerID: Id, owner?: Promise<Owner>): Promise<controlSystemModel> {
    const system = recordOf(controlSystemID, customerID, owner);
    owner?.catch(() => {}); // it may fail before anybody waits for it
    const read = async () => {
      await readAll(system, system.id ? system.readAgain() : system.get());
      if (owner) await prepareToEdit(system, owner);
      return system;
    };
    return UserService.whileBusy(read());
  }

  /**
   * To be called after a job that changes a system: a first connection, a template, a restored backup, a replaced
   * panel. If the system is open, its record is read again. Never rejects, because the job itself has not failed.
   */
  async noteChanged(panelId: Id): Promise<void> {
    const system = systemOf(panelId);
    if (system) noteConnected(); // even if the rest can't be read
    DashboardDataService.forceDashboardReload();
    try {
      if (system) await this.getControlSystem(panelId, system.customer_id!);
    } catch (failure) {
      if (sameId(UserService.control_system_id, panelId)) showFailure(failure, 'The changed system could not be read');
    }
    this.changes++;
  }

  /** Like `getControlSystem`, for a screen that only shows the system. */
  showControlSystem(controlSystemID: Id, customerID: Id, owner?: Promise<Owner>): Promise<controlSystemModel> {
    const system = recordOf(controlSystemID, customerID, owner);
    const read = async () => {
      await readAll(system, system.showControlSystem());
      return system;
    };
    return UserService.whileBusy(read());
  }

  /** A blank system for the current customer. It does not become the current system. */
  createControlSystem(): controlSystemModel {
    this.cellular.sim = { isAvailable: false, status_type: '' };
    return new controlSystemModel({ control_system_id: 'new', customer_id: Number(UserService.customer_id) });
  }

  /** The records of `control_systems_list`, read once. */
  async getControlSystemsList(refresh = false): Promise<{ control_systems: ControlSystemAnswer[] }> {
    if (refresh || !this.controlSystems?.control_systems.length) {
      const reads = this.control_systems_list.map(({ customer_id, control_system_id }) =>
        ControlSystemService.edit(customer_id, control_system_id),
      );
      this.controlSystems = { control_systems: await Promise.all(reads) };
    }
    return this.controlSystems;
  }
  destroyControlSystems(): void {
    this.controlSystems = undefined;
  }

  async getDealerLicenses(dealerID: string): Promise<unknown[]> {
    this.dealer_licenses = await SimManagementService.getDealerLicenses(dealerID);
    return this.dealer_licenses;
  }

  signedOut(): void {
    Object.assign(this, new ControlSystems());
  }
}

export const ControlSystemsService = service(ControlSystems);
