import type { CommType, PanelEntry, ServicesManager } from '@/common/api/systems';
import { appProperties } from '@/common/config/app-properties';
import {
  type ByModel,
  hasZonesOnly,
  isOldZQ,
  isPreProgrammable,
  isSetUpBySim,
  isVideoOnly,
  isZNLPlus,
  isZNLTouch,
  isZNorSkyvane,
  isZQ580Family,
  modelsThat,
  type PanelModel,
} from '@/common/config/panel-models';
import { PROPS } from '@/common/config/props';
import { control_system_comm_type } from '@/common/filters/systems';
import { followChoice } from '@/common/lib/follow-choice';
import { lastRun } from '@/common/lib/last-run';
import { saysSame } from '@/common/lib/record-edits';
import { PanelDefinitionService } from '@/common/programming/definitions';
import { UserService } from '@/common/session/user-service';
import { showFailure } from '@/common/ui/failures';
import { computed } from 'vue';
import { ClientEventsService } from '@/common/connections/client-events';
import { GIVEN_PLANS } from '@/common/sims/system-sim';
import type { LoadedPanel } from '../control-system-model';
import { OnlinePanelService } from '../online-panel-service';
import type { ControlSystemEditor } from './editor';
import { type StoredSystem, storedSystem } from './stored';

export interface ModelRules {
  /** Whether such a panel can be programmed from a template. */
  readonly panelSupportsTemplates: boolean;
  /** The editor has set the plans of a MicroSkyvane, so the save must change its SIM. */
  microSkyvanePlanChanged: boolean;
  /** The models whose firmware can be chosen before their first connection, and the newest versions. */
  preProgram: { readonly models: readonly string[]; versions: string[]; click(): Promise<void> };
  /** The choices for "System Type" and "Connection Type" in this front end. */
  readonly systemTypes: readonly Option[];
  readonly commTypes: readonly Option<CommType>[];
  /** A panel that has connected reports its type itself. */
  readonly isTypeReported: boolean;
  /** The connection type. Setting it also changes what depends on it. */
  commType: LoadedPanel['comm_type'];
  /** Whether the firmware is chosen, too, because the panel has never connected. */
  readonly choosesFirmware: boolean;
  isZNorSkyvane(type: string | null | undefined): boolean;
  /** To be called after another system type was chosen. */
  selectedType(): void;
  /** To be called after another connection type was chosen. */
  selectedCommType(now: LoadedPanel['comm_type'], before: LoadedPanel['comm_type']): void;
  updateVersions(): Promise<void>;
}
type Way = CommType | '' | null | undefined;
interface Option<V = string> {
  readonly value: V;
  readonly label: string;
}

interface SystemType {
  readonly value: PanelModel | keyof typeof CHOICES;
  readonly label?: string;
  readonly isOffered?: (editor: ControlSystemEditor) => boolean;
}

const onSite = () => appProperties.type === 'tradewell';
const isTouch = ({ panel }: ControlSystemEditor) => isZNLTouch(panel.hardware_model_name);
const isPlus = (editor: ControlSystemEditor) => !isTouch(editor);

/** The ZNLtouch is a ZNLP with a `hardware_model_name`. So the current choice of both always has the value "ZNLP". */
const SYSTEM_TYPES: readonly SystemType[] = [
  { value: 'ZNL', label: 'ZNL Series' },
  { value: 'ZNLP', label: 'ZNLplus', isOffered: isPlus },
  { value: 'ZNLT', label: 'ZNLtouch', isOffered: isPlus },
  { value: 'ZNLPlus', label: 'ZNLplus', isOffered: isTouch },
  { value: 'ZNLP', label: 'ZNLtouch', isOffered: isTouch },
  { value: 'ZN20' },
  { value: 'ZN40' },
  { value: 'ZQ520', label: 'ZQ Series (120/520)', isOffered: onSite },
  { value: 'ZQ180' },
  { value: 'ZQ580' },
  { value: 'SkyvaneV' },
  { value: 'NetvaneV' },
  { value: 'Twinvane' },
  {
    value: 'MicroSkyvane',
    isOffered: () =>
      UserService.hasFeature('allow_micro_skyvane') || (onSite() && UserService.hasFeature('allow_loftvane')),
  },
  { value: 'NetvaneQ', isOffered: () => onSite() && PROPS.FORERUN_DEALERS.includes(UserService.dealer_id!) },
  {
    value: 'Video Only',
    isOffered: (editor) => editor.controlSystem.isNew || editor.pristinePanelIsVideoOnly(),
  },
];

const BACKUP = 'persistent_w_cell_backup';
const EVERY_WAY: readonly CommType[] = ['cell', 'persistent', BACKUP, 'network'];

interface Model {
  /** The possible kinds of connection. By default all. */
  readonly ways?: readonly CommType[];
  /** Choosing the model also chooses its first kind of connection. */
  readonly setsWay?: true;
  /** Keeps a cellular backup that was chosen for another model. */
  readonly keepsBackup?: true;
  readonly lacksTemplates?: true;
}

/** Special properties of models, by programming type. Some of them can't be chosen any more, but still exist. */
const MODELS: Readonly<Record<string, Model>> = {
  ZNL: { ways: ['cell', 'persistent', 'network'], lacksTemplates: true },
  ZNLW: { ways: ['cell', 'persistent', 'network'] },
  ZNLC: { ways: ['cell', 'network'] },
  ZQ120: { ways: ['cell', 'network'] },
  ZQ520: { ways: ['cell', 'network'], lacksTemplates: true },
  SkyvaneV: { ways: ['cell'], setsWay: true },
  MicroSkyvane: { ways: ['cell'], setsWay: true, lacksTemplates: true },
  NetvaneV: { ways: ['persistent', 'network'], setsWay: true },
  NetvaneQ: { lacksTemplates: true },
  Twinvane: { ways: ['cell', 'persistent', BACKUP], keepsBackup: true },
  'Video Only': { keepsBackup: true },
} satisfies ByModel<Model>;
const modelOf = (type: string | null | undefined): Model => MODELS[type ?? ''] ?? {};

/** The values in the record for choices that have no value of their own there. */
const CHOICES: Readonly<Record<'ZNLT' | 'ZNLPlus', { hardware_model: string; hardware_model_name?: 'ZNLtouch' }>> = {
  ZNLT: { hardware_model: 'ZNLP', hardware_model_name: 'ZNLtouch' },
  ZNLPlus: { hardware_model: 'ZNLP' },
};

const SERVICES_OF_ZQ520 = ['full_app_enabled', 'video_level', 'video_service_level'];
/** Services with a monthly price that need a panel. */
const NONE_OF_VIDEO_ONLY = {
  arming_app_enabled: false,
  thermostat_control_enabled: false,
  light_control_enabled: false,
  lock_control_enabled: false,
  traffic_count_enabled: false,
  sensor_activity_enabled: false,
  door_edit_enabled: false,
  real_time_events_enabled: false,
  video_verification_enabled: false,
} satisfies Partial<ServicesManager>;
const NEWEST = 5;

export const isCellular = ({ comm_type }: Pick<PanelEntry, 'comm_type'>): boolean =>
  comm_type === 'cell' || comm_type === BACKUP;
/** What the panel's address is with such a connection. All cellular ones use the same phone number. */
const addressKind = (way: Way) => (way === 'cell' || way === BACKUP ? 'phone' : way || null);

function wayFor(type: string, now: Way): CommType | null {
  const { ways = EVERY_WAY, setsWay, keepsBackup } = modelOf(type);
  if (setsWay) return ways[0];
  const isKept = ways.some((way) => way === now) && (now !== BACKUP || keepsBackup);
  return isKept ? now || null : null;
}

/** The services that the model does not support, or always has. */
export function servicesFor(type: string, services: ServicesManager): Partial<ServicesManager> {
  if (isVideoOnly(type)) return { ...NONE_OF_VIDEO_ONLY, full_app_enabled: true };
  if (hasZonesOnly(type)) return { sensor_activity_enabled: false, traffic_count_enabled: false };
  if (!isOldZQ(type)) return {};
  const isFlag = (value: unknown) => typeof value === 'boolean';
  const flags = Object.entries(services).filter(([name, value]) => isFlag(value) && !SERVICES_OF_ZQ520.includes(name));
  return Object.fromEntries(flags.map(([name]) => [name, false]));
}

function installationOf(model: string): 'residential' | 'commercial' | null {
  if (model.startsWith('ZN')) return 'residential';
  return model.startsWith('ZQ') ? 'commercial' : null;
}

/** Panels of these types can't be prepared before their first connection. */
const onlineFor = (type: string): Partial<LoadedPanel> =>
  OnlinePanelService.panelModelsDisallowedInUI.includes(type) ? { online: true } : {};

interface TypeChoice {
  readonly type: string;
  /** The type that was chosen before. */
  readonly before: string;
  readonly isStored: boolean;
}

/** Changes what depends on the type of the panel: its connection, the services and the kind of building. */
function followType(
  editor: ControlSystemEditor,
  { panel: was, services_manager: services, installation_type: building = null }: StoredSystem,
  { type, before, isStored }: TypeChoice,
): void {
  const { controlSystem, panel } = editor;
  const isFirst = before === was?.programming_type;

  // Unless the user has chosen the connection, it is the stored one, if the type allows that.
  const [stored, now] = [was?.comm_type || null, panel.comm_type || null];
  const isChosen = now !== (isFirst ? stored : wayFor(before, stored));
  const way = isStored && !isChosen ? stored : wayFor(type, isChosen ? now : stored);
  if (way !== now) editor.commType = way;

  followChoice(panel, { stored: was, isStored, sets: onlineFor(type), before: isFirst ? {} : onlineFor(before) });
  if (isStored) panel.software_version = was!.software_version;
  followChoice(controlSystem.services_manager, {
    stored: services,
    isStored,
    sets: servicesFor(type, controlSystem.services_manager),
    before: isFirst || !services ? {} : servicesFor(before, services),
  });

  const isSuggested = !isFirst && !building && controlSystem.installation_type === installationOf(before);
  if (isSuggested || !controlSystem.installation_type)
    controlSystem.installation_type = isStored ? building : installationOf(type);
}

/** The rules that depend on system type and connection type. */
export function modelRules(editor: ControlSystemEditor): ModelRules {
  const begin = lastRun();

  // Computed, so that typing in another field does not draw the list again.
  const systemTypes = computed(() => {
    const offered = SYSTEM_TYPES.filter(({ isOffered }) => isOffered?.(editor) ?? true);
    const { hardware_model: stored } = editor.pristineControlSystem.panel!;
    const isMissing = stored && !offered.some(({ value }) => value === stored);
    const types = isMissing ? [...offered, { value: stored, label: stored }] : offered;
    return types.map(({ value, label = value }) => ({ value, label }));
  });
  const commTypes = computed(() => {
    const { programming_type, comm_type } = editor.panel;
    const { ways = EVERY_WAY } = modelOf(programming_type);
    const offered = EVERY_WAY.filter((way) => ways.includes(way) || way === comm_type);
    return offered.map((value) => ({ value, label: control_system_comm_type(value) }));
  });

  /**
   * Reads the firmware versions. If another model was chosen that lacks the chosen version, it has to be chosen again.
   */
  async function updateVersions(isOtherModel = false): Promise<void> {
    const isLate = begin();
    const { panel, preProgram } = editor;
    const { online, hardware_model } = panel;
    if (online !== false || !hardware_model || !preProgram.models.includes(hardware_model)) return;
    try {
      const versions = await PanelDefinitionService.getVersions(hardware_model);
      if (isLate()) return;
      preProgram.versions = versions
        .toSorted((one, other) => other - one)
        .slice(0, NEWEST)
        .map(String);
      if (isOtherModel && !preProgram.versions.includes(String(panel.software_version))) panel.software_version = null;
    } catch (failure) {
      if (!isLate()) showFailure(failure, 'error getting available firmware versions');
    }
  }

  return {
    microSkyvanePlanChanged: false,
    preProgram: {
      models: ['new', ...modelsThat(isPreProgrammable)],
      versions: [],
      click: () => updateVersions(),
    },
    get panelSupportsTemplates() {
      return !modelOf(editor.panel.programming_type).lacksTemplates;
    },
    get systemTypes() {
      return systemTypes.value;
    },
    get commTypes() {
      return commTypes.value;
    },
    get choosesFirmware() {
      const { id, online, hardware_model } = editor.panel;
      const isUnknown = online === false && !ClientEventsService.initialConnection.hasBeenEstablished(id);
      return isUnknown && editor.preProgram.models.includes(hardware_model ?? '');
    },
    isZNorSkyvane,

    get isTypeReported() {
      return (editor.panel.arming_system ?? null) !== null;
    },
    get commType() {
      return editor.panel.comm_type;
    },
    set commType(now) {
      const { comm_type: before } = editor.panel;
      editor.panel.comm_type = now;
      editor.selectedCommType(now, before);
    },

    selectedType() {
      const { panel } = editor;
      const stored = storedSystem(editor);
      const chosen = panel.hardware_model ?? '';
      const { hardware_model, hardware_model_name = null } = CHOICES[chosen as keyof typeof CHOICES] ?? {
        hardware_model: chosen,
      };
      panel.hardware_model = hardware_model;
      // Choosing "ZNLP" keeps the current name.
      if (!isZNLPlus(chosen)) panel.hardware_model_name = hardware_model_name;
      const before = panel.programming_type ?? '';
      const type = isZQ580Family(hardware_model) ? 'ZQ580' : hardware_model;
      panel.programming_type = type;

      const isStored = (['hardware_model', 'hardware_model_name'] as const).every((name) =>
        saysSame(panel[name], stored.panel?.[name]),
      );
      followType(editor, stored, { type, before, isStored });
      if (isSetUpBySim(type)) Object.assign(editor.cellular.sim, GIVEN_PLANS);
      else if (isSetUpBySim(before)) editor.cellular.takeBackPlans();
      editor.microSkyvanePlanChanged = isSetUpBySim(type) && !isStored;
      UserService.setProgramming(panel);

      if (!editor.panelSupportsTemplates) editor.autoProg.isChecked = false;
      void editor.getDefaults();
      void updateVersions(!isStored);
    },
    selectedCommType(now, before) {
      const { panel } = editor;
      const kind = addressKind(now);
      if (kind === addressKind(before)) return;
      const { comm_type, comm_address = '' } = storedSystem(editor).panel ?? {};
      panel.comm_address = kind === addressKind(comm_type) ? comm_address : '';
    },
    updateVersions: () => updateVersions(),
  };
}
