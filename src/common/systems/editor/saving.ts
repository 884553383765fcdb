import type { DoorEntry } from '@/common/api/systems';
import { appProperties } from '@/common/config/app-properties';
import { getHardwareFamilyFromHardwareModel, isLargePanel, isSetUpBySim } from '@/common/config/panel-models';
import { useEditor } from '@/common/forms/editor';
import { ScheduledJobService } from '@/common/jobs/scheduled-job-service';
import { log } from '@/common/lib/log';
import { same, sameId } from '@/common/lib/model';
import { between } from '@/common/lib/numbers';
import { isEdited } from '@/common/lib/whole-record';
import { PanelCapabilitiesService } from '@/common/programming/capabilities';
import { states as router } from '@/common/router/current';
import { fromHere } from '@/common/router/use-states';
import { GoogleAnalyticsService } from '@/common/session/google-analytics-service';
import { UserService } from '@/common/session/user-service';
import { GIVEN_PLANS, isActive, type SystemSim } from '@/common/sims/system-sim';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { mayLeave } from '@/common/ui/leaving';
import { Popups } from '@/common/ui/popups';
import { OnlinePanelService } from '../online-panel-service';
import { isCellular } from './app-services';
import type { ControlSystemEditor } from './editor';

export interface Saving {
  readonly mayEdit: boolean;
  /** The site's "Save": asks what has to be asked first, and leads to the system's page. */
  checkSettingsForSave(): Promise<void>;
  /**
   * The same for who sends the system in another way. Who does not wait for it stays. False when something was refused,
   * which is told by then.
   */
  saveAndClose(send: () => Promise<void>, isAwaited: () => boolean): Promise<boolean>;
  /** Saves all that the form holds, and stays. False when something was refused, which is told by then. */
  saveAndStay(): Promise<boolean>;
  /** Saves the system alone. */
  saveControlSystem(): Promise<void>;
  /** What every save does before it sends the system. */
  prepareToSave(): Promise<void>;
  /** A MicroSkyvane is saved with an active SIM. Rejects when that can't be. */
  activateMicroSkyvane(findSIM: ControlSystemEditor['findSIM']): Promise<void>;
  /** The system itself, the order to program it, and what else hangs on it, which nobody waits for. */
  saveRecord(): Promise<void>;
  /** The site's "Cancel". */
  navBack(): void;
  /** Account and receiver number are in range; else it stands at their fields. */
  saveLocalValidate(): boolean;
  /** The system may not be left before its SIM has its plans. */
  disableForCell(): boolean;
  bringOnline(): Promise<void>;
}

const MOST_TRACKED_ZONES = 50;
const PAGES = {
  fieldkit: 'dealer.customer.controlsystem.controlSystemLanding',
  tradewell: 'app.control_system',
} as const;

const QUESTIONS = {
  reports: [
    'Advanced Reports Will Be Disabled',
    'Advanced Reports is only supported when the cellular rate plan is set to ZQ, Fire or Backup. Saving your current settings will disable Advanced Reports on this panel.',
  ],
  sim: [
    'SIM Status Not Requested',
    "The SIM Number for this panel may have been modified without the status of the SIM being requested.  This can lead to connection issues for your system.  Select Cancel to go back, then click the 'Get Status' button to request the SIM information or Select Save to save anyway.",
  ],
} as const;

/** The fields of a SIM whose plan was changed are gone until it is looked up again. */
export async function findSimAgain(cellular: SystemSim): Promise<void> {
  if (cellular.sim.status_type === 'Modifying...') await cellular.lookAgain().catch(log.debug); // told by the look-up
}

export function saving(editor: ControlSystemEditor): Saving {
  const { cellular, controlSystem, sysForm } = editor;
  const states = fromHere(router);
  const dealer_id = UserService.dealer_id!;
  const { selected_rate_plan: firstRate, selected_text_plan: firstText } = cellular.sim;
  /** It may be saved without its status: that was asked once. */
  let acceptedSim: string | null = null;
  const isMicro = () => isSetUpBySim(editor.panel.programming_type);

  async function isConfirmed(): Promise<boolean> {
    const { panel, pristineControlSystem: before } = editor;
    const { services_manager: services } = controlSystem;
    if (services.real_time_events_enabled && editor.isAdvancedReportsSupported() === false) {
      if (!(await Popups.confirm(...QUESTIONS.reports, 'Save'))) return false;
      services.real_time_events_enabled = false;
    }
    const { sim_identifier: sim } = panel;
    const isKnown = sim === before.panel!.sim_identifier || (sim && sim === acceptedSim);
    if (!isKnown && !editor.simStatusRequested && isCellular(panel)) {
      if (!(await Popups.confirm(...QUESTIONS.sim, 'Save'))) return false;
      acceptedSim = sim;
    }
    return editor.maySaveSim();
  }

  /** What the cellular service knows of the system has changed. */
  function isSimChanged(): boolean {
    const { sim, cellular_available } = cellular;
    const { panel, pristineControlSystem: before } = editor;
    const isOurs = sim.isAvailable && cellular.status.toLowerCase() === 'active' && cellular_available;
    if (!isCellular(panel) || !isOurs) return false;
    return (
      controlSystem.name !== before.name ||
      !sameId(panel.account_number, before.panel!.account_number) ||
      ['rate_plan', 'sms_pack'].some((plan) => sysForm.control(plan)?.dirty) ||
      editor.microSkyvanePlanChanged ||
      cellular.otherHolder() !== undefined // it was moved here
    );
  }

  /** Those that tell from now on when they are opened. */
  function newlyReporting(): DoorEntry[] {
    const { panel, pristineControlSystem: before } = editor;
    if (!controlSystem.services_manager.real_time_events_enabled) return [];
    const known = before.services_manager.real_time_events_enabled ? before.panel!.device_informations : [];
    const isKnown = (door: DoorEntry) => known.some(({ number, tracked }) => tracked && sameId(number, door.number));
    return panel.device_informations.filter((door) => door.tracked && !isKnown(door));
  }

  /** Why the SIM keeps its old plan. */
  let refusedPlan: string | undefined;
  function tellPlan(what: string): void {
    if (refusedPlan) alerts.push({ type: 'error', text: `${what}: ${refusedPlan}` });
    refusedPlan = undefined;
  }

  async function write(send = () => editor.saveControlSystem()): Promise<void> {
    const wasIn = controlSystem.services_manager.competitor_upgrade_program;
    try {
      await controlSystem.keepFor(send()); // the SIM comes first, and may take its time
      tellPlan('The plan of the SIM was not changed, the rest was saved');
      await editor.saveCompetitorUpgrade(wasIn);
    } catch (failure) {
      tellPlan('The plan of the SIM was not changed');
      void findSimAgain(cellular);
      const { errors } = controlSystem;
      throw errors ? { data: { errors } } : failure; // by the names of the fields
    }
  }
  const stay = () => findSimAgain(cellular);
  function leave(): unknown {
    const { customer_id, id } = controlSystem;
    // What came in during the save goes with the next one.
    if (isEdited(controlSystem)) return stay();
    return states.closeTo(PAGES[appProperties.type!], { dealer_id, customer_id, control_system_id: id! });
  }
  const { mayEdit, save, cancel } = useEditor(sysForm, {
    mayEdit: controlSystem.isNew ? UserService.canAddSystems() : UserService.canEditSystems(),
    name: () => controlSystem.name || 'The new system',
    write,
    failed: '', // each step has its own words
    leave,
    back: () => states.closeTo('app.customers.customersummary', { dealer_id, customer_id: controlSystem.customer_id }),
    discard: () => void controlSystem.dropEdits(),
  });

  return {
    mayEdit,
    navBack: cancel,

    async checkSettingsForSave() {
      if (await isConfirmed()) await save();
    },
    saveAndClose: (send, isAwaited) =>
      save(
        () => (isAwaited() ? leave() : stay()),
        () => write(send),
      ),
    saveAndStay: async () => (await editor.maySaveSim()) && save(stay),

    async saveControlSystem() {
      const { panel } = editor;
      const { sim } = cellular;
      const tracked = panel.sensor_activity_zones.filter((zone) => zone.tracked);
      if (tracked.length > MOST_TRACKED_ZONES)
        alerts.push({ type: 'error', text: 'Sensor Activity: Number of zones exceeds 50' });
      if (controlSystem.isNew) GoogleAnalyticsService.trackEvent('control-system', 'create', appProperties.type!);
      if (isMicro() && !same({ ...sim, ...GIVEN_PLANS }, sim)) {
        Object.assign(sim, GIVEN_PLANS);
        editor.microSkyvanePlanChanged = true;
      }
      await editor.prepareToSave();
      if (isMicro() && panel.comm_address) await editor.activateMicroSkyvane((...sim) => editor.findSIM(...sim));
      await editor.saveRecord();
    },

    async prepareToSave() {
      const { panel } = editor;
      const { services_manager: services } = controlSystem;
      const { sim } = cellular;
      const { hardware_model, software_version } = panel;
      const chosen = { hardware_family: getHardwareFamilyFromHardwareModel(hardware_model), software_version };
      if (!isLargePanel(chosen)) {
        Object.assign(services, { door_access_level: null, real_time_events_enabled: false });
        if (!PanelCapabilitiesService.supportsZNDoors(chosen)) services.door_edit_enabled = false;
      }
      if (isCellular(panel) && !panel.comm_address?.trim() && sim.identifier) panel.comm_address = sim.identifier;
      if (controlSystem.isNew && editor.useBilling.show) editor.copyAddress();
      if (!services.full_app_enabled) {
        services.video_level = 'none';
        editor.changeVideoLevel();
      }
      const standIn = panel.found_numbers?.comm_address?.to;
      if (!controlSystem.isNew && standIn && standIn === panel.comm_address && standIn === sim.identifier) {
        const number = await cellular.findPhoneNumber().catch(log.debug);
        if (number) panel.comm_address = number;
      }
      if (!isSimChanged()) return;
      // The SIM is filed under the system's account, which a colleague may have changed.
      if (!controlSystem.isNew) await named('Error saving Control System', controlSystem.readAgain());
      if (!cellular.isLookedUp) return; // a colleague has put in another SIM
      refusedPlan = await cellular.modifySIM();
    },

    async activateMicroSkyvane(findSIM) {
      const { sim_identifier, comm_address } = editor.panel;
      // Without a look-up so far it may be known by its phone number alone.
      const number = sim_identifier || (cellular.sim.identifier ?? comm_address);
      if (!number) return;
      const lookUp = async () => {
        await findSIM(number, false);
        if (cellular.sim.status_type === 'error') throw new Error('The plans for this SIM could not be read');
      };
      await named('Error getting SIM status', lookUp());
      const isReady = isActive(cellular.sim.status_type) || (await editor.activateSIMwithValidations());
      if (!isReady) throw controlSystem.errors;
    },

    async saveRecord() {
      const { autoProg } = editor;
      const doors = newlyReporting();
      await named('Error saving Control System', controlSystem.save());
      const panelId = editor.panel.id!;
      for (const door of doors) ScheduledJobService.enableDeviceRealtimeStatus(panelId, door).catch(log.error);
      void editor.savePanelOnDemand();
      if (!autoProg.isChecked || !autoProg.template) return;
      autoProg.isChecked = false;
      await editor.sendAutoProgramTemplate(autoProg.template.name); // the next page asks how far it is
    },

    saveLocalValidate() {
      const { panel } = editor;
      const isWithin = (value: unknown, last: number) => between(Number(value), 1, last);
      const errors: Record<string, string[]> = {};
      if (!isWithin(panel.account_number, 65_535)) errors.panels_account_number = ['Must be between 1-65535'];
      if (!isWithin(panel.account_prefix, 99)) errors.panels_account_prefix = ['Must be between 1-99'];
      controlSystem.clearErrors();
      if (Object.keys(errors).length === 0) return true;
      controlSystem.errors = errors;
      return false;
    },

    disableForCell: () =>
      editor.panel.comm_type === 'cell' && cellular.sim.status_type === 'active' && !(firstRate && firstText),

    async bringOnline() {
      // The system is read anew for it.
      if (!(await mayLeave(() => sysForm.dirty))) return;
      await named('Unable to bring system back online', OnlinePanelService.bringOnline(editor.panel.id!));
      sysForm.pristine();
    },
  };
}
