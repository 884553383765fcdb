import type { Form } from '@/common/forms/form';
import { states } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import { useVendorVideo, type VendorVideo } from '@/common/video/vendors/vendor-video';
import { type AppServices, appServices } from './app-services';
import { type CompetitorUpgradeWork, competitorUpgradeWork } from './competitor';
import { showErrorsAtFields } from './errors';
import { type FieldRules, fieldRules } from './field-rules';
import { type ModelRules, modelRules } from './model-rules';
import { type OnDemandMonitoring, onDemandMonitoring } from './on-demand';
import { type Pricing, pricing } from './pricing';
import { type PanelRefresh, panelRefresh } from './refresh';
import { type Saving, saving } from './saving';
import { followSystem, keepSystem } from './record';
import { type SystemScreen, useSystemScreen } from './screen';
import { type SimWork, simWork } from './sim';
import { type ProgrammingTemplates, programmingTemplates } from './templates';

interface EditorForm {
  /** The form with all fields of the page. Fields have the same names as the keys of `controlSystem.errors`. */
  readonly sysForm: Form;
}

/**
 * The screen on which a system is created and edited, in both front ends. Each subject is a module of its own: a
 * function that gets the editor and returns the members that it adds. Through the editor it uses the members of the
 * other modules.
 */
export interface ControlSystemEditor
  extends
    SystemScreen,
    EditorForm,
    ModelRules,
    FieldRules,
    SimWork,
    PanelRefresh,
    AppServices,
    Pricing,
    CompetitorUpgradeWork,
    OnDemandMonitoring,
    ProgrammingTemplates,
    Saving {
  readonly vendorVideo: VendorVideo;
}

const MODULES = [
  modelRules,
  fieldRules,
  simWork,
  panelRefresh,
  appServices,
  pricing,
  competitorUpgradeWork,
  onDemandMonitoring,
  programmingTemplates,
];

/** The first values of a new system, until the dealer's own defaults have been read. */
function beginNew({ controlSystem, panel }: ControlSystemEditor): void {
  const { simNumber } = states.current.value.params;
  if (simNumber) Object.assign(panel, { sim_identifier: String(simNumber), comm_type: 'cell' });
  if (UserService.hasFeature('store_user_codes')) controlSystem.services_manager.store_user_codes = true;
  controlSystem.installed_at = new Date().toISOString();
}

/** Reads everything else at the same time. Each read shows its own failure. */
function load(editor: ControlSystemEditor): void {
  if (editor.controlSystem.isNew) void editor.loadServicesDefaults();
  else {
    void editor.getCompetitorUpgradeInfo();
    void editor.getPanelOnDemand(editor.panel.id!);
  }
  void editor.getDefaults();
  void editor.loadReceivers();
  void editor.getPersonnelData();
  void editor.getPricingInfo();
  void editor.updateVersions();
}

/** The route has already loaded the system. */
export function useControlSystemEditor(sysForm: Form): ControlSystemEditor {
  const editor = useSystemScreen() as ControlSystemEditor;
  const add = (members: object) => Object.defineProperties(editor, Object.getOwnPropertyDescriptors(members));
  add({ sysForm } satisfies EditorForm);
  add({ vendorVideo: useVendorVideo(() => editor.controlSystem) });
  if (editor.controlSystem.isNew) beginNew(editor);
  for (const module of MODULES) add(module(editor));
  keepSystem(editor);
  add(saving(editor)); // puts kept edits back
  followSystem(editor.controlSystem);
  showErrorsAtFields(sysForm, () => editor.controlSystem.errors);
  load(editor);
  return editor;
}
