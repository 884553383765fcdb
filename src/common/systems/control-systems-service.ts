import type { Id } from '@/common/api/odata';
import type { ControlSystemAnswer } from '@/common/api/systems';
import { isOldZQ } from '@/common/config/panel-models';
import { ClientEventsService } from '@/common/connections/client-events';
import type { Customer } from '@/common/customers/customer';
import type { DealerService } from '@/common/customers/dealer-service';
import { sameId } from '@/common/lib/model';
import { service } from '@/common/lib/service';
import { stateChange } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import { SimManagementService } from '@/common/sims/sim-management-service';
import { putFound, type SimState, SystemSim, systemSim } from '@/common/sims/system-sim';
import { tell } from '@/common/ui/failures';
import { toRaw } from 'vue';
import { controlSystemModel } from './control-system-model';
import { ControlSystemService } from './control-system-service';
import { current, noteConnected, systemOf } from './current-system';
import { PanelProgArchiveService } from './panel-prog-archive-service';

/** Only where a system is edited is its SIM looked up: the cellular service is slow. */
const EDIT_STATES: readonly string[] = [
  'app.control_system_edit',
  'app.control_system_edit2',
  'app.control_system_edit_temp',
  'dealer.customer.controlsystem.controlSystemEdit',
];

/** Whose a system is. The router reads it beside the system, and puts both into context together. */
export interface Owner {
  readonly dealer: DealerService;
  readonly customer: Customer;
}

const hasCell = ({ comm_type }: { comm_type: string | null }) =>
  comm_type === 'cell' || comm_type === 'persistent_w_cell_backup';

const sims = new WeakMap<object, SystemSim>();
/** Its licence is that of its own dealer, whoever's system is opened next. */
function simOf(system: controlSystemModel, dealer = UserService.dealerInfo): SystemSim {
  const sim = sims.get(toRaw(system)) ?? systemSim(system, () => dealer?.velsor_license);
  sims.set(toRaw(system), sim);
  return sim;
}

/** What the cellular service knows of the number holds. That it could not be asked keeps no system closed. */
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
  const { msisdn, isAvailable, status_type } = cellular.sim;
  if (isAvailable && msisdn) putFound(panel, 'comm_address', msisdn);
  else if (isAvailable && status_type === 'new') putFound(panel, 'comm_address', '');
}

async function prepareToEdit(system: controlSystemModel, owner: Promise<Owner>): Promise<void> {
  const { dealer, customer } = await owner;
  if (system.isNew) system.country = customer.country ?? 'US';
  const { panel } = system;
  if (panel && isOldZQ(panel.hardware_family)) panel.hardware_model = panel.hardware_family; // so its rate plans are found
  await findSimOf(system, dealer);
}

/** Side by side: the record, whether its panel has ever connected, and whether that can be backed up. */
async function readAll(system: controlSystemModel, reading: Promise<unknown>): Promise<void> {
  const id = system.control_system_id === 'new' ? undefined : system.control_system_id;
  const events = ClientEventsService.initialConnection.getEvents(id);
  const [qualifies] = await Promise.all([PanelProgArchiveService.qualifies(id), events, reading]);
  system.qualifiesForProgArchive = qualifies;
  noteConnected();
}

/** The one that is open, unless the next screen wants a record of its own. */
const recordOf = (control_system_id: Id, customer_id: Id, owner?: unknown) =>
  (owner ? undefined : systemOf(control_system_id)) ??
  new controlSystemModel({ control_system_id, customer_id: Number(customer_id) });

/** The control system that the screens work on, with its dealer and its SIM. */
class ControlSystems {
  controlSystems?: { control_systems: ControlSystemAnswer[] };
  control_systems_list: { customer_id: Id; control_system_id: Id }[] = [];
  dealer_licenses: unknown[] = [];
  /** Counts what `noteChanged` was told: screens read again what they show beside the record. */
  changes = 0;

  get currentControlSystem(): controlSystemModel {
    return current.system;
  }
  get dealer(): DealerService | undefined {
    return UserService.dealerInfo;
  }
  /** Finding, activating and changing its SIM. */
  get cellular(): SystemSim {
    return simOf(current.system);
  }
  get sim(): SimState {
    return this.cellular.sim;
  }
  /** SIMs can be activated, changed and deactivated. */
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
   * Reads a system to be edited, or a blank one for "new". None comes into context by it: with its `owner` it is for the
   * next screen, which the router opens. Without, one that is open is read in place, and keeps what was typed into it.
   */
  getControlSystem(controlSystemID: Id, customerID: Id, owner?: Promise<Owner>): Promise<controlSystemModel> {
    const system = recordOf(controlSystemID, customerID, owner);
    owner?.catch(() => {}); // it may fail before it is waited for
    const read = async () => {
      await readAll(system, system.id ? system.readAgain() : system.get());
      if (owner) await prepareToEdit(system, owner);
      return system;
    };
    return UserService.whileBusy(read());
  }

  /**
   * Whoever ends a job that changes what a system is says so here: a first connection, a template, a backup that went back,
   * another panel. Where the system is open it is read in place. Always resolves: the job itself has not failed.
   */
  async noteChanged(panelId: Id): Promise<void> {
    const system = systemOf(panelId);
    if (!system) return;
    noteConnected(); // also where the rest can't be read
    try {
      await this.getControlSystem(panelId, system.customer_id!);
    } catch (failure) {
      if (sameId(UserService.control_system_id, panelId)) tell(failure, 'The changed system could not be read');
    }
    this.changes++;
  }

  /** The same to be looked at. */
  showControlSystem(controlSystemID: Id, customerID: Id, owner?: Promise<Owner>): Promise<controlSystemModel> {
    const system = recordOf(controlSystemID, customerID, owner);
    const read = async () => {
      await readAll(system, system.showControlSystem());
      return system;
    };
    return UserService.whileBusy(read());
  }

  /** A blank system of the current customer, neither loaded nor current. */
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
