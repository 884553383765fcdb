import type { DoorEntry } from '@/common/api/systems';
import { hasStatus } from '@/common/api/http';
import { appProperties } from '@/common/config/app-properties';
import { ScheduledJobService } from '@/common/jobs/scheduled-job-service';
import { getHardwareFamilyFromHardwareModel } from '@/common/lib/hardware';
import { log } from '@/common/lib/log';
import { same, sameId } from '@/common/lib/model';
import { between } from '@/common/lib/numbers';
import { isEdited } from '@/common/lib/whole-record';
import { PanelCapabilitiesService } from '@/common/programming/gates';
import { stateChange, states } from '@/common/router/current';
import { GoogleAnalyticsService } from '@/common/session/google-analytics-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { mayLeave } from '@/common/ui/leaving';
import { Popups } from '@/common/ui/popups';
import { CompetitorUpgradeService } from '../competitor-upgrade-service';
import { ControlSystemsService } from '../control-systems-service';
import { OnlinePanelService } from '../online-panel-service';
import { isCellular } from './app-services';
import type { ControlSystemEditor } from './editor';

export interface Saving {
  /** The site's "Save": asks what has to be asked first, and leads to the system's page. */
  checkSettingsForSave(): Promise<void>;
  /** After this save the system's page takes the place of the form, unless something is still to be done here. */
  saveAndClose(save: () => Promise<void>): Promise<void>;
  /** Saves the system alone. Rejects with what was wrong, which is told by then. */
  saveControlSystem(): Promise<void>;
  /** Saves all that the form holds, and stays. Rejects when the system was refused, which is told by then. */
  saveAndStay(): Promise<void>;
  /** What every save does before it sends the system. */
  prepareToSave(): Promise<void>;
  /** A MicroSkyvane is saved with an active SIM. Rejects when that can't be, which is told by then. */
  activateMicroSkyvane(findSIM: ControlSystemEditor['findSIM']): Promise<void>;
  /** The system itself, and then what hangs on it, which nobody waits for. Rejects when it was refused, which is told by then. */
  saveRecord(): Promise<void>;
  /** The site's "Cancel". */
  navBack(): Promise<void>;
  /** Account and receiver number are in range; else it stands at their fields. */
  saveLocalValidate(): boolean;
  /** The system may not be left before its SIM has its plans. */
  disableForCell(): boolean;
  restoringOnline: boolean;
  bringOnline(): Promise<void>;
}

const MOST_TRACKED_ZONES = 50;
const MICRO_PLANS = { selected_rate_plan: 'SkyvaneV', selected_text_plan: '0' };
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

const error = (text: string, json?: unknown) => void alerts.push({ type: 'error', text, json });
const isActive = (status: string) => status === 'active' || status === 'active-pending';

/** The fields of a SIM whose plan was changed are gone until it is looked up again. */
export async function findSimAgain(): Promise<void> {
  const { cellular, sim } = ControlSystemsService;
  if (sim.status_type === 'Modifying...') await cellular.lookAgain().catch(log.debug); // told by the look-up
}

export function saving(editor: ControlSystemEditor): Saving {
  const { selected_rate_plan: firstRate, selected_text_plan: firstText } = ControlSystemsService.sim;
  /** It may be saved without its status: that was asked once. */
  let acceptedSim: string | null = null;
  const isMicro = () => editor.panel.programming_type === 'MicroSkyvane';

  async function isConfirmed(): Promise<boolean> {
    const { controlSystem, panel, pristineControlSystem: before } = editor;
    const { services_manager: services } = controlSystem;
    if (services.real_time_events_enabled && !editor.isAdvancedReportsSupported()) {
      if (!(await Popups.confirm(...QUESTIONS.reports, 'Save'))) return false;
      services.real_time_events_enabled = false;
    }
    const { sim_identifier: sim } = panel;
    const isKnown = sim === before.panel!.sim_identifier || (sim && sim === acceptedSim);
    if (isKnown || editor.simStatusRequested || !isCellular(panel)) return true;
    if (!(await Popups.confirm(...QUESTIONS.sim, 'Save'))) return false;
    acceptedSim = sim;
    return true;
  }

  /** What the cellular service knows of the system has changed. */
  function isSimChanged(): boolean {
    const { sim, cellular_available } = ControlSystemsService;
    const { controlSystem, panel, sysForm, pristineControlSystem: before } = editor;
    const isOurs = sim.isAvailable && sim.status_type.toLowerCase() === 'active' && cellular_available;
    if (!isCellular(panel) || !isOurs) return false;
    return (
      controlSystem.name !== before.name ||
      !sameId(panel.account_number, before.panel!.account_number) ||
      ['rate_plan', 'sms_pack'].some((plan) => sysForm.control(plan)?.dirty) ||
      editor.microSkyvanePlanChanged
    );
  }

  /** Those that tell from now on when they are opened. */
  function newlyReporting(): DoorEntry[] {
    const { controlSystem, panel, pristineControlSystem: before } = editor;
    if (!controlSystem.services_manager.real_time_events_enabled) return [];
    const known = before.services_manager.real_time_events_enabled ? before.panel!.device_informations : [];
    const isKnown = (door: DoorEntry) => known.some(({ number, tracked }) => tracked && sameId(number, door.number));
    return panel.device_informations.filter((door) => door.tracked && !isKnown(door));
  }

  /** False when the cloud refused it: what was wrong can be mended here, and the next save tries again. */
  async function saveCompetitorUpgrade(): Promise<boolean> {
    const { controlSystem, competitorUpgradeInfo: record, competitorInfo } = editor;
    const id = controlSystem.id!;
    if (!controlSystem.services_manager.competitor_upgrade_program || record.isNew === undefined) return true;
    competitorInfo.errors = {};
    try {
      if (competitorInfo.img) await CompetitorUpgradeService.uploadImage(competitorInfo.img, id);
    } catch (json) {
      error('Unable to upload the Competitor Upgrade image.', json);
      return false;
    }
    const { isNew, CompetitorName = '', CompetitorCellId = '', ...others } = record;
    const sent = { ...others, CompetitorName, CompetitorCellId, ControlSystemId: id };
    const send = isNew ? CompetitorUpgradeService.sendRebateInfo : CompetitorUpgradeService.changeRebateInfo;
    try {
      await send(UserService.dealer_id!, id, sent);
    } catch (failure) {
      const isTaken = hasStatus(failure, 422);
      const reason = isTaken ? ' Duplicate Competitor Cell Identifier.' : '';
      error(`Unable to update the Competitor Upgrade information.${reason}`);
      if (isTaken) competitorInfo.errors = { competitor_cell_identifier: ['Duplicate competitor cell identifier'] };
      return false;
    }
    record.isNew = false;
    competitorInfo.img = null;
    return true;
  }

  async function whileBusy(save: () => Promise<void>): Promise<void> {
    editor.isBusy = true;
    try {
      await save();
    } finally {
      editor.isBusy = false;
    }
  }

  return {
    restoringOnline: false,

    async checkSettingsForSave() {
      if (await isConfirmed()) await editor.saveAndClose(() => editor.saveControlSystem());
    },

    async saveAndClose(save) {
      const change = stateChange;
      try {
        await whileBusy(save);
      } catch (failure) {
        log.debug('The system was not saved', failure); // told by then
        return findSimAgain();
      }
      const isDone = await saveCompetitorUpgrade();
      if (stateChange !== change) return;
      const { controlSystem, sysForm } = editor;
      if (!isDone || isEdited(controlSystem)) return findSimAgain();
      sysForm.pristine();
      await states.closeTo(PAGES[appProperties.type!], {
        dealer_id: UserService.dealer_id!,
        customer_id: controlSystem.customer_id,
        control_system_id: controlSystem.id!,
      });
    },

    async saveAndStay() {
      try {
        await whileBusy(() => editor.saveControlSystem());
      } finally {
        await findSimAgain();
      }
      const isDone = await saveCompetitorUpgrade();
      if (isDone && !isEdited(editor.controlSystem)) editor.sysForm.pristine();
    },

    async saveControlSystem() {
      const { controlSystem, panel } = editor;
      const { sim } = ControlSystemsService;
      const tracked = panel.sensor_activity_zones.filter((zone) => zone.tracked);
      if (tracked.length > MOST_TRACKED_ZONES) error('Sensor Activity: Number of zones exceeds 50');
      if (controlSystem.isNew) GoogleAnalyticsService.trackEvent('control-system', 'create', appProperties.type!);
      if (isMicro() && !same({ ...sim, ...MICRO_PLANS }, sim)) {
        Object.assign(sim, MICRO_PLANS);
        editor.microSkyvanePlanChanged = true;
      }
      await editor.prepareToSave();
      if (isMicro() && panel.comm_address) await editor.activateMicroSkyvane((...sim) => editor.findSIM(...sim));
      await editor.saveRecord();
    },

    async prepareToSave() {
      const { controlSystem, panel } = editor;
      const { services_manager: services } = controlSystem;
      const { cellular, sim } = ControlSystemsService;
      const { hardware_model, software_version } = panel;
      const hardware_family = getHardwareFamilyFromHardwareModel(hardware_model);
      if (hardware_family !== 'ZQ580') {
        Object.assign(services, { door_access_level: null, real_time_events_enabled: false });
        if (!PanelCapabilitiesService.supportsZNDoors({ hardware_family, software_version }))
          services.door_edit_enabled = false;
      }
      if (isCellular(panel) && !panel.comm_address?.trim() && sim.identifier) panel.comm_address = sim.identifier;
      if (controlSystem.isNew && editor.useBilling.show) editor.copyAddress();
      if (!services.full_app_enabled) {
        services.video_level = 'none';
        editor.changeVideoLevel();
      }
      if (isSimChanged()) await cellular.modifySIM();
    },

    async activateMicroSkyvane(findSIM) {
      const { sim } = ControlSystemsService;
      try {
        await findSIM(sim.identifier ?? '', false);
      } catch (json) {
        error('Error getting SIM status', json);
        throw json;
      }
      const isReady = isActive(ControlSystemsService.sim.status_type) || (await editor.activateSIMwithValidations());
      if (!isReady) throw editor.controlSystem.errors;
    },

    async saveRecord() {
      const { controlSystem, autoProg } = editor;
      const doors = newlyReporting();
      try {
        await controlSystem.save();
      } catch (json) {
        if (!controlSystem.errors) error('Error saving Control System', json);
        throw json;
      }
      const panelId = editor.panel.id!;
      for (const door of doors) ScheduledJobService.enableDeviceRealtimeStatus(panelId, door).catch(log.error);
      void editor.savePanelOnDemand();
      if (!autoProg.isChecked || !autoProg.template) return;
      autoProg.isChecked = false;
      void editor.sendAutoProgramTemplate(autoProg.template.name);
    },

    async navBack() {
      const { controlSystem, sysForm } = editor;
      await controlSystem.dropEdits();
      sysForm.pristine();
      await states.closeTo('app.customers.customersummary', {
        customer_id: controlSystem.customer_id,
        dealer_id: UserService.dealer_id!,
      });
    },

    saveLocalValidate() {
      const { controlSystem, panel } = editor;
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
      editor.panel.comm_type === 'cell' &&
      ControlSystemsService.sim.status_type === 'active' &&
      !(firstRate && firstText),

    async bringOnline() {
      // The system is read anew for it.
      if (!(await mayLeave(() => editor.sysForm.dirty))) return;
      editor.restoringOnline = true;
      try {
        await OnlinePanelService.bringOnline(editor.panel.id!);
        editor.sysForm.pristine();
      } catch (json) {
        error('Unable to bring system back online', json);
      } finally {
        editor.restoringOnline = false;
      }
    },
  };
}
