import { isRefusal } from '@/common/api/http';
import type { ServicesManager } from '@/common/api/systems';
import { appProperties } from '@/common/config/app-properties';
import { getHardwareFamilyFromHardwareModel, isLargePanel, isProgrammedAsZQ } from '@/common/config/panel-models';
import { followChoice } from '@/common/lib/follow-choice';
import { updateFrom } from '@/common/lib/live-record';
import { log } from '@/common/lib/log';
import { copy } from '@/common/lib/model';
import { saysSame } from '@/common/lib/record-edits';
import { PanelCapabilitiesService } from '@/common/programming/capabilities';
import { UserService } from '@/common/session/user-service';
import type { SimState } from '@/common/sims/system-sim';
import { DealerDefaultsService } from '@/common/templates/dealer-defaults-service';
import { showFailure } from '@/common/ui/failures';
import { watchPostEffect } from 'vue';
import type { ControlSystemEditor } from './editor';
import { isCellular, servicesFor } from './model-rules';
import { storedSystem } from './stored';

export type FeaturePackage = 'none' | 'basic' | 'standard' | 'premium';

/** The services of the end-user app: packages, and the single services in them. */
export interface AppServices {
  readonly selectedPlan: FeaturePackage;
  /**
   * The package chosen by the user. With services of both premium packages, the flags alone could not tell which one
   * was chosen.
   */
  chosenPackage?: FeaturePackage;
  /** Whether the premium package is the one with the doorbell, and not the one with doors and reports. */
  readonly isPremiumWithDoorbell: boolean;
  /** Whether any Z-Wave service is on. One of them costs as much as all. */
  readonly automation: boolean;
  readonly automationEdit: boolean;
  /** Whether the arming app can be offered. A system that has it keeps it on offer if its SIM can't be read. */
  showArmingApp(): boolean;
  /** Undefined as long as the plan of the SIM is unknown. */
  isAdvancedReportsSupported(): boolean | undefined;
  selectFeaturePackage(name: FeaturePackage): void;
  /** To be called after one of the two apps was switched on or off. A system can't have both. */
  switchedApp(flag: keyof typeof OTHER_APP): void;
  toggleAutomation(isOn: boolean): void;
  toggleAutomationEdit(isOn: boolean): void;
  /** To be called after thermostats, lights or locks were switched. */
  toggleZwaveEditAndFavorites(): void;
  /** To be called after video was switched on or off. */
  changeVideoLevel(): void;
  /** To be called after the doorbell was switched on or off. */
  setNumDoorbells(): void;
  /** A new system has the dealer's defaults, or these could not be read. */
  hasServicesDefaults: boolean;
  /** Applies the dealer's defaults to a new system. Never rejects. If it fails, the user can try again. */
  loadServicesDefaults(): Promise<void>;
}

export const AUTOMATION = ['thermostat_control_enabled', 'light_control_enabled', 'lock_control_enabled'] as const;
const AUTOMATION_EDIT = ['favorite_edit_enabled', 'zwave_node_edit_enabled', 'output_option_edit_enabled'] as const;
const DOORS = ['door_edit_enabled', 'real_time_events_enabled'] as const;

const all = <Name extends keyof ServicesManager>(names: readonly Name[], isOn: boolean) =>
  Object.fromEntries(names.map((name) => [name, isOn])) as Record<Name, boolean>;
const isAnyOn = (services: ServicesManager, names: readonly (keyof ServicesManager)[]) =>
  names.some((name) => services[name]);
const app = (isOn: boolean) =>
  all(['full_app_enabled', 'schedule_edit_enabled', 'geofencing_enabled', 'user_code_edit_enabled'], isOn);

/** The services that each package switches on or off. Others stay unchanged. */
const PACKAGES: Readonly<Record<FeaturePackage, Partial<ServicesManager>>> = {
  none: { arming_app_enabled: false, ...app(false), ...all(AUTOMATION, false) },
  basic: { arming_app_enabled: true, ...app(false), ...all(AUTOMATION, false) },
  standard: { arming_app_enabled: false, ...app(true) },
  premium: { arming_app_enabled: false, ...app(true) },
};

const OTHER_APP = { arming_app_enabled: 'full_app_enabled', full_app_enabled: 'arming_app_enabled' } as const;

/** What switching video on or off changes besides. */
const VIDEO = {
  on: { video_service_level: 'standard' },
  off: { video_verification_enabled: false, video_service_level: 'no_video' },
} as const satisfies Record<string, Partial<ServicesManager>>;

function planOf(services: ServicesManager): FeaturePackage {
  if (services.arming_app_enabled) return 'basic';
  if (!services.full_app_enabled) return 'none';
  const isPremium = services.hikvision_doorbell_enabled || DOORS.every((name) => services[name]);
  return isPremium ? 'premium' : 'standard';
}

const REPORTING_PLANS = ['ZQ', '317', 'Backup', 'FIRSTNET PRIMARY', 'FIRSTNET BACKUP', 'FIRSTNET FIRE'];

const isFound = ({ isAvailable, iccid, imei, msisdn }: SimState) => isAvailable || Boolean(iccid || imei || msisdn);

/** Before a save: switches off what the panel or the chosen app can't do. */
export function dropUnsupportedServices(editor: ControlSystemEditor): void {
  const { services_manager: services } = editor.controlSystem;
  const { hardware_model, software_version } = editor.panel;
  const chosen = { hardware_family: getHardwareFamilyFromHardwareModel(hardware_model), software_version };
  if (!isLargePanel(chosen)) {
    Object.assign(services, { door_access_level: null, real_time_events_enabled: false });
    if (!PanelCapabilitiesService.supportsZNDoors(chosen)) services.door_edit_enabled = false;
  }
  if (services.full_app_enabled) return;
  services.video_level = 'none';
  editor.changeVideoLevel();
}

export function appServices(editor: ControlSystemEditor): AppServices {
  const dealer_id = UserService.dealer_id!;
  const services = () => editor.controlSystem.services_manager;
  const storedServices = () => storedSystem(editor).services_manager;
  const isSimMissing = () => isCellular(editor.panel) && !editor.cellular.isBusy && !isFound(editor.cellular.sim);
  // Whether the SIM was looked up and is not available. On the phone, the app is chosen before the SIM was looked up,
  // and a failed look-up does not count.
  const isSimDisproved = () => {
    const { sim_identifier, comm_address } = editor.panel;
    return !(sim_identifier || comm_address) || editor.cellular.sim.status_type === 'invalid / unknown';
  };
  /** The services of a new system when its form opened. What differs from them was chosen by the user. */
  let atOpening: ServicesManager | undefined;
  /** The plan that the system came with. It counts as long as that of another SIM is not known. */
  const { ratePlan: storedPlan } = editor.cellular;
  const hadArmingApp = !editor.controlSystem.isNew && services().arming_app_enabled;

  /** Whether the arming app was switched off because there is no SIM. It comes back if the panel needs none. */
  let isArmingRefused = false;

  const hasPremium = () =>
    members.isPremiumWithDoorbell ? services().hikvision_doorbell_enabled : DOORS.every((name) => services()[name]);

  const setBy = (name: FeaturePackage): Partial<ServicesManager> => ({
    ...PACKAGES[name],
    ...(members.isPremiumWithDoorbell
      ? { hikvision_doorbell_enabled: name === 'premium' }
      : { ...all(DOORS, name === 'premium'), door_access_level: 'all' }),
  });

  async function applyDefaults(): Promise<void> {
    const own = services();
    atOpening ??= copy(own);
    try {
      const answer = await DealerDefaultsService.getDealerDefaults(dealer_id, 'services_defaults', null);
      // `store_user_codes` is a setting of the dealer, and always false in these defaults.
      const { id: _, dealer_id: __, store_user_codes: ___, ...defaults } = answer;
      updateFrom(own, { ...own, ...defaults }, atOpening); // keeps what was chosen meanwhile
    } catch (failure) {
      const failed = "The dealer's services for new systems could not be read";
      const action = { label: 'Try Again', run: () => members.loadServicesDefaults() };
      if (isRefusal(failure)) log.debug('The dealer has no defaults for new systems', failure);
      else showFailure(failure, failed, { action });
      return;
    }
    // The model may have been chosen meanwhile.
    Object.assign(own, servicesFor(editor.panel.programming_type ?? '', own));
    // The defaults include the number of cameras.
    if (own.video_level === 'none') Object.assign(own, VIDEO.off);
    else if (own.video_service_level === 'no_video') Object.assign(own, VIDEO.on);
    // The site has a separate checkbox for permission to edit.
    const mayBeEdited = appProperties.type === 'fieldkit' ? members.automation : members.automationEdit;
    Object.assign(own, all(AUTOMATION_EDIT, mayBeEdited));
    members.setNumDoorbells();
    editor.pristineControlSystem.services_manager = copy(own);
  }

  const members: AppServices = {
    chosenPackage: undefined,
    hasServicesDefaults: !editor.controlSystem.isNew,
    get selectedPlan() {
      const plan = planOf(services());
      return plan === 'premium' && editor.chosenPackage === 'standard' && !hasPremium() ? 'standard' : plan;
    },
    get isPremiumWithDoorbell() {
      const { controlSystem, panel } = editor;
      return controlSystem.installation_type === 'residential' || editor.isZNorSkyvane(panel.programming_type);
    },
    get automation() {
      return isAnyOn(services(), AUTOMATION);
    },
    get automationEdit() {
      return isAnyOn(services(), AUTOMATION_EDIT);
    },

    showArmingApp: () => Boolean(editor.panel.comm_type) && (!isSimMissing() || (hadArmingApp && !isSimDisproved())),
    isAdvancedReportsSupported() {
      const { programming_type, comm_type } = editor.panel;
      if (!isProgrammedAsZQ(programming_type) || !comm_type) return false;
      if (!isCellular(editor.panel)) return true;
      const { ratePlan = storedPlan } = editor.cellular;
      return ratePlan === undefined ? undefined : REPORTING_PLANS.includes(ratePlan);
    },

    selectFeaturePackage(name) {
      const stored = storedServices();
      const [first, last] = [stored && planOf(stored), members.selectedPlan];
      const before = last === first ? {} : setBy(last);
      const hadAutomation = members.automation;
      followChoice(services(), { stored, isStored: name === first, sets: setBy(name), before });
      // Automation that comes back with the package may have been switched off on its own, together with its editing.
      const isBack = !hadAutomation && members.automation;
      if (isBack && !members.automationEdit) members.toggleZwaveEditAndFavorites();
      editor.chosenPackage = name;
      isArmingRefused = false;
      members.setNumDoorbells();
    },
    switchedApp(flag) {
      const stored = storedServices();
      const isStored = stored?.[flag] === services()[flag];
      isArmingRefused = false;
      followChoice(services(), { stored, isStored, sets: { [OTHER_APP[flag]]: false } });
    },
    toggleAutomation(isOn) {
      const stored = storedServices();
      const isStored = stored !== undefined && isAnyOn(stored, AUTOMATION) === isOn;
      followChoice(services(), { stored, isStored, sets: all(AUTOMATION, isOn) });
      members.toggleZwaveEditAndFavorites();
    },
    toggleAutomationEdit(isOn) {
      const stored = storedServices();
      const isStored = stored !== undefined && isAnyOn(stored, AUTOMATION_EDIT) === isOn;
      followChoice(services(), { stored, isStored, sets: all(AUTOMATION_EDIT, isOn) });
    },
    toggleZwaveEditAndFavorites() {
      const stored = storedServices();
      const isStored = AUTOMATION.every((name) => saysSame(services()[name], stored?.[name]));
      followChoice(services(), { stored, isStored, sets: all(AUTOMATION_EDIT, members.automation) });
    },
    changeVideoLevel() {
      const { video_level } = services();
      const stored = storedServices();
      const [now, before] = video_level === 'none' ? [VIDEO.off, VIDEO.on] : [VIDEO.on, VIDEO.off];
      followChoice(services(), { stored, isStored: stored?.video_level === video_level, sets: now, before });
    },
    setNumDoorbells() {
      const { hikvision_doorbell_enabled: isOn, doorbell_total } = services();
      services().doorbell_total = isOn ? doorbell_total || storedServices()?.doorbell_total || 1 : 0;
    },

    async loadServicesDefaults() {
      await applyDefaults();
      editor.hasServicesDefaults = true;
    },
  };

  // Services that depend on others are changed after the form was mounted, so that they count as edits.
  const mayEdit = () => editor.controlSystem.isNew || UserService.canEditSystems();
  watchPostEffect(() => {
    const { hikvision_doorbell_enabled, doorbell_total } = services();
    if (hikvision_doorbell_enabled && !doorbell_total && mayEdit()) members.setNumDoorbells();
  });
  if (appProperties.type === 'tradewell')
    watchPostEffect(() => {
      if (services().arming_app_enabled && isSimMissing() && isSimDisproved() && mayEdit()) {
        services().arming_app_enabled = false;
        isArmingRefused = true;
      } else if (isArmingRefused && editor.panel.comm_type && !isCellular(editor.panel)) {
        services().arming_app_enabled = !services().full_app_enabled;
        isArmingRefused = false;
      }
    });

  return members;
}
