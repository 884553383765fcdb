import type { Form } from '@/common/forms/form';
import { states } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import { useVendorVideo, type VendorVideo } from '@/common/video/vendors/vendor-video';
import { type AppServices, appServices } from './app-services';
import { type CompetitorUpgradeWork, competitorUpgradeWork } from './competitor';
import { tellAtFields } from './errors';
import { type FieldRules, fieldRules } from './field-rules';
import { type ModelRules, modelRules } from './model-rules';
import { type OnDemandMonitoring, onDemandMonitoring } from './on-demand';
import { type Pricing, pricing } from './pricing';
import { type PanelRefresh, panelRefresh } from './refresh';
import { type Saving, saving } from './saving';
import { keepRecord } from './record';
import { type SystemScreen, useSystemScreen } from './screen';
import { type SimWork, simWork } from './sim';
import { type ProgrammingTemplates, programmingTemplates } from './templates';

interface EditorForm {
  /** All fields of the page. A control has the name of its key in `controlSystem.errors`. */
  readonly sysForm: Form;
}

/**
 * The screen on which a system is created and changed, on both front ends. Each subject is a module of its own: a function
 * that is given the editor and returns what it adds. By the editor it reaches the members of all others.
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
  saving,
];

/** What a new system begins with, until the dealer's own defaults are there. */
function beginNew({ controlSystem, panel }: ControlSystemEditor): void {
  const { simNumber } = states.current.value.params;
  if (simNumber) Object.assign(panel, { sim_identifier: String(simNumber), comm_type: 'cell' });
  if (UserService.hasFeature('store_user_codes')) controlSystem.services_manager.store_user_codes = true;
  controlSystem.installed_at = new Date().toISOString();
}

/** Each load tells itself what went wrong; none waits for another. */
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

/** The route has loaded the system before. */
export function useControlSystemEditor(sysForm: Form): ControlSystemEditor {
  const editor = useSystemScreen() as ControlSystemEditor;
  const add = (members: object) => Object.defineProperties(editor, Object.getOwnPropertyDescriptors(members));
  add({ sysForm } satisfies EditorForm);
  add({ vendorVideo: useVendorVideo(() => editor.controlSystem) });
  if (editor.controlSystem.isNew) beginNew(editor);
  for (const module of MODULES) add(module(editor));
  keepRecord(editor);
  tellAtFields(sysForm, () => editor.controlSystem.errors);
  load(editor);
  return editor;
}
