import type { DoorEntry } from '@/common/api/systems';
import { appProperties } from '@/common/config/app-properties';
import { isSetUpBySim } from '@/common/config/panel-models';
import { useEditor } from '@/common/forms/editor';
import { ScheduledJobService } from '@/common/jobs/scheduled-job-service';
import { log } from '@/common/lib/log';
import { same, sameId } from '@/common/lib/model';
import { between } from '@/common/lib/numbers';
import { isEdited, saysSame } from '@/common/lib/record-edits';
import { panelServices } from '@/common/programming/panel-services';
import { states as router } from '@/common/router/current';
import { fromHere } from '@/common/router/use-states';
import { GoogleAnalyticsService } from '@/common/session/google-analytics-service';
import { UserService } from '@/common/session/user-service';
import { GIVEN_PLANS, isActive, type SystemSim } from '@/common/sims/system-sim';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { Popups } from '@/common/ui/popups';
import { OnlinePanelService } from '../online-panel-service';
import { askIfHeld } from '../shared-fields';
import { dropUnsupportedServices } from './app-services';
import { isCellular } from './model-rules';
import type { ControlSystemEditor } from './editor';
import { closePoint, type PanelState, tellPoint, tellUnsent } from './open-points';
import { saveWithKey } from './remote-key';
import { completeSimNumbers } from './sim-numbers';
import { simRegistration } from './sim-registration';
import { storedSystem } from './stored';

export interface Saving {
  readonly mayEdit: boolean;
  /** The site's "Save": asks the necessary questions, saves, and leads to the system's page. */
  checkSettingsForSave(): Promise<void>;
  /**
   * Like `checkSettingsForSave` without its questions, for saving the system in another way. If `hasDraft` is false,
   * the user stays on the screen. False if something was refused, which the user has been told.
   */
  saveAndClose(send: () => Promise<void>, hasDraft: () => boolean): Promise<boolean>;
  /** Saves the whole form and stays on the screen. False if something was refused, which the user has been told. */
  saveAndStay(): Promise<boolean>;
  /** Saves only the system itself, and what must be done before. */
  saveControlSystem(): Promise<void>;
  /** The work before every save of the system. */
  prepareToSave(): Promise<void>;
  /** Activates the SIM of a MicroSkyvane, which can't be saved without an active one. Rejects if that fails. */
  activateMicroSkyvane(findSIM: ControlSystemEditor['findSIM']): Promise<void>;
  /**
   * Saves the system's record, orders its programming, and saves other records that belong to it without waiting for
   * these.
   */
  saveRecord(): Promise<void>;
  /** The site's "Cancel". */
  navBack(): void;
  /** Checks the range of account and receiver number, and shows errors at their fields. */
  saveLocalValidate(): boolean;
  /** Whether the user may not leave the system yet, because its SIM has no plans. */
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

/** After a change of its plan, the SIM must be looked up again to show its fields. */
export async function findSimAgain(cellular: SystemSim): Promise<void> {
  if (cellular.sim.status_type === 'Modifying...') await cellular.lookAgain().catch(log.debug); // tells failures itself
}

export function saving(editor: ControlSystemEditor): Saving {
  const { cellular, controlSystem, sysForm } = editor;
  const states = fromHere(router);
  const dealer_id = UserService.dealer_id!;
  const { selected_rate_plan: firstRate, selected_text_plan: firstText } = cellular.sim;
  const registration = simRegistration(editor);
  /** The SIM for which the user has agreed to save without getting its status. */
  let acceptedSim: string | null = null;
  const isMicro = () => isSetUpBySim(editor.panel.programming_type);
  const changedSim = `changed SIM of system ${controlSystem.id}`;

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

  /** The doors that will report their events after this save, and did not before. */
  function newlyReporting(): DoorEntry[] {
    const { panel, pristineControlSystem: before } = editor;
    if (!controlSystem.services_manager.real_time_events_enabled) return [];
    const known = before.services_manager.real_time_events_enabled ? before.panel!.device_informations : [];
    const isKnown = (door: DoorEntry) => known.some(({ number, tracked }) => tracked && sameId(number, door.number));
    return panel.device_informations.filter((door) => door.tracked && !isKnown(door));
  }

  /** The panel as it is stored, if it has been connected. */
  function connectedPanel(): PanelState | undefined {
    const { panel } = storedSystem(editor);
    return panel?.id && panelServices.hasBeenEstablished(panel.id) ? { ...panel } : undefined;
  }

  async function writeAll(send: () => Promise<void>): Promise<void> {
    registration.begin();
    const wasIn = controlSystem.services_manager.competitor_upgrade_program;
    editor.isSimReplaced ||= !saysSame(editor.panel.sim_identifier, storedSystem(editor).panel?.sim_identifier);
    const former = connectedPanel();
    try {
      await send(); // first changes the SIM, which can take long
      tellUnsent(controlSystem.name ?? null, editor.panel, former);
      closePoint(changedSim);
      cellular.isModified = false; // what fails now does not concern the SIM
      editor.noteSimUsed();
      registration.tellRefusal('The SIM was not changed, the rest was saved');
      await editor.saveCompetitorUpgrade(wasIn);
    } catch (failure) {
      registration.tellRefusal('The SIM was not changed');
      const text = 'The SIM has been changed all the same. Save the system again, or change the SIM back.';
      const title = controlSystem.name ?? undefined;
      if (cellular.isModified) tellPoint(changedSim, { type: 'warning', title, text });
      void findSimAgain(cellular);
      const { errors } = controlSystem;
      throw errors ? { data: { errors } } : failure; // with the names of the fields
    }
  }
  const write = (send = () => editor.saveControlSystem()) => controlSystem.saveInTurn(() => writeAll(send));
  const stay = () => findSimAgain(cellular);
  function leave(): unknown {
    registration.tellWaitingPlan();
    const { customer_id, id } = controlSystem;
    // Stays if there are edits that were made during the save.
    if (isEdited(controlSystem)) return stay();
    return states.closeTo(PAGES[appProperties.type!], { dealer_id, customer_id, control_system_id: id! });
  }

  const { mayEdit, save, cancel, mayLeave } = useEditor(sysForm, {
    mayEdit: controlSystem.isNew ? UserService.canAddSystems() : UserService.canEditSystems(),
    name: () => controlSystem.name || 'The new system',
    write,
    failed: '', // each step has its own message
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
    saveAndClose: (send, hasDraft) =>
      save(
        () => (hasDraft() ? leave() : stay()),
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
      if (isMicro() && panel.comm_address) await editor.activateMicroSkyvane((...args) => editor.findSIM(...args));
      await editor.saveRecord();
    },

    async prepareToSave() {
      if (controlSystem.isNew && !controlSystem.mayBeTried()) await askIfHeld(dealer_id, editor.panel);
      if (controlSystem.isNew && editor.useBilling.show) await editor.copyAddress();
      dropUnsupportedServices(editor);
      await completeSimNumbers(editor);
      await registration.save();
    },

    async activateMicroSkyvane(findSIM) {
      const { sim_identifier, comm_address } = editor.panel;
      // If the SIM was not looked up yet, only its phone number may be known.
      const number = sim_identifier || (cellular.sim.identifier ?? comm_address);
      if (!number) return;
      const lookUp = async () => {
        await findSIM(number, false);
        const { status_type, isActivated } = cellular.sim;
        if (status_type === 'error' && !isActivated) throw new Error('The plans for this SIM could not be read');
      };
      await named('Error getting SIM status', lookUp());
      const { status_type, isActivated } = cellular.sim;
      const isReady = isActivated || isActive(status_type) || (await editor.activateSIMwithValidations());
      if (!isReady) throw controlSystem.errors;
    },

    async saveRecord() {
      const { autoProg } = editor;
      const doors = newlyReporting();
      await named('Error saving Control System', saveWithKey(editor));
      const panelId = editor.panel.id!;
      for (const door of doors) ScheduledJobService.enableDeviceRealtimeStatus(panelId, door).catch(log.error);
      void editor.savePanelOnDemand();
      if (!autoProg.isChecked || !autoProg.template) return;
      autoProg.isChecked = false;
      await editor.sendAutoProgramTemplate(autoProg.template.name); // the next page shows its progress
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
      // Bringing it online reads the system again.
      if (!(await mayLeave())) return;
      await named('Unable to bring system back online', OnlinePanelService.bringOnline(editor.panel.id!));
      sysForm.pristine();
    },
  };
}
