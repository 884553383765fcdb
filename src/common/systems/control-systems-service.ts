import type { Id } from '@/common/api/odata';
import type { ControlSystemAnswer } from '@/common/api/systems';
import { appProperties } from '@/common/config/app-properties';
import { Customer } from '@/common/customers/customer';
import { DealerService } from '@/common/customers/dealer-service';
import { sameId } from '@/common/lib/model';
import { service } from '@/common/lib/service';
import { stateChange } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import { SimManagementService } from '@/common/sims/sim-management-service';
import { type SimState, SystemSim, systemSim } from '@/common/sims/system-sim';
import { ClientEventsService } from '@/common/connections/client-events';
import { controlSystemModel } from './control-system-model';
import { ControlSystemService } from './control-system-service';
import { current, enterSystem } from './current-system';
import { PanelProgArchiveService } from './panel-prog-archive-service';
import { ReplacePanelService } from './replace-panel-service';

/** Only where a system is edited is its SIM looked up: the cellular service is slow. */
const EDIT_STATES = {
  tradewell: 'app.control_system_edit',
  fieldkit: 'dealer.customer.controlsystem.controlSystemEdit',
};

interface LoadOptions {
  /** Brings dealer and customer into context, where another load does that already. */
  readonly context?: Promise<unknown>;
}

const hasCell = ({ comm_type }: { comm_type: string | null }) =>
  comm_type === 'cell' || comm_type === 'persistent_w_cell_backup';

/** The control system that the screens work on, with its dealer and its SIM. */
class ControlSystems {
  /** Finding, activating and changing the SIM of the current system. */
  cellular: SystemSim = this.simOf(this.currentControlSystem);
  /** The systems that were loaded, by panel: work on one goes on while another is on the screen. */
  loaded: Record<Id, controlSystemModel> = {};

  /** How many loads were begun, and which of them is shown. */
  turns = 0;
  shownTurn = 0;

  controlSystems?: { control_systems: ControlSystemAnswer[] };
  control_systems_list: { customer_id: Id; control_system_id: Id }[] = [];
  dealer_licenses: unknown[] = [];

  get currentControlSystem(): controlSystemModel {
    return current.system;
  }
  get dealer(): DealerService | undefined {
    return current.dealer;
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
    return sameId(current.system.id, panelId) ? current.system : this.loaded[panelId];
  }

  /** Loads a system, or a blank one for "new", to be edited. */
  getControlSystem(controlSystemID: Id, customerID: Id, options?: LoadOptions): Promise<controlSystemModel> {
    const system = new controlSystemModel({ control_system_id: controlSystemID, customer_id: Number(customerID) });
    return UserService.whileBusy(
      this.load(system, system.get(), options, async () => {
        const { panel } = system;
        if (panel?.hardware_family === 'ZQ520') panel.hardware_model = 'ZQ520'; // so its rate plans are found
        const { replacementPanelData } = ReplacePanelService;
        if (ReplacePanelService.replacingPanel() && !sameId(replacementPanelData.panelId, controlSystemID))
          ReplacePanelService.init();
        this.cellular = this.simOf(system);
        await this.findSimOf(system);
      }),
    );
  }

  /** Loads a system to be looked at. */
  showControlSystem(controlSystemID: Id, customerID: Id, options?: LoadOptions): Promise<controlSystemModel> {
    const system = new controlSystemModel({ control_system_id: controlSystemID, customer_id: Number(customerID) });
    return UserService.whileBusy(
      this.load(system, system.showControlSystem(), options, (before) => {
        if (sameId(before.id, system.id)) this.cellular.system = system;
        else this.cellular = this.simOf(system);
      }),
    );
  }

  /**
   * Shows a system once all that belongs to it is known. A load that was overtaken, or whose screen was left before it
   * opened, still answers its caller, but the system on the screen stays.
   */
  async load(
    system: controlSystemModel,
    reading: Promise<controlSystemModel>,
    { context }: LoadOptions = {},
    finish: (before: controlSystemModel) => unknown,
  ): Promise<controlSystemModel> {
    const { customer_id } = system;
    const { loaded } = this; // signing out puts another one in its place
    const turn = ++this.turns;
    const change = stateChange;
    const isWanted = () =>
      turn > this.shownTurn && (stateChange === change || sameId(UserService.controlSystem?.id, system.id));

    const inContext = context ?? UserService.setDealerInfo(new DealerService({ customer_id }));
    await Promise.all([reading, inContext]);
    const { id } = system;
    const [qualifies] = await Promise.all([
      PanelProgArchiveService.qualifies(id),
      ClientEventsService.initialConnection.getEvents(id),
    ]);
    system.qualifiesForProgArchive = qualifies;
    if (id) loaded[id] = system;
    if (!isWanted()) return system;

    this.shownTurn = turn;
    const before = current.system;
    enterSystem(system);
    if (!context) UserService.setCustomerInfo(new Customer(customer_id));
    await finish(before);
    return system;
  }

  /** Its licence is that of its own dealer, whoever's system is opened next. */
  simOf(system: controlSystemModel): SystemSim {
    const { dealer } = current;
    return systemSim(system, () => dealer?.velsor_license);
  }

  /** What the cellular service knows of the number holds. That it could not be asked keeps no system closed. */
  async findSimOf({ panel }: controlSystemModel): Promise<void> {
    const number = panel?.sim_identifier || panel?.comm_address;
    if (!panel || !number || !hasCell(panel) || stateChange?.next !== EDIT_STATES[appProperties.type!]) return;
    const { cellular } = this;
    try {
      await cellular.findSim(number, false);
    } catch {
      cellular.sim = { isAvailable: false, status_type: '' };
      return;
    }
    const { msisdn, isAvailable, status_type } = cellular.sim;
    if (isAvailable && msisdn) panel.comm_address = msisdn;
    else if (isAvailable && status_type === 'new') panel.comm_address = '';
  }

  /** A blank system of the current customer, neither loaded nor current. */
  createControlSystem(): controlSystemModel {
    const system = new controlSystemModel({
      control_system_id: 'new',
      customer_id: Number(UserService.customer_id),
    });
    this.cellular = this.simOf(system);
    return system;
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
    Object.assign(this, new ControlSystems(), { turns: this.turns, shownTurn: this.turns });
  }
}

export const ControlSystemsService = service(ControlSystems);
