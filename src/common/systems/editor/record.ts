import { editedRecord } from '@/common/api/keep-edits';
import { isSetUpBySim } from '@/common/config/panel-models';
import { beside, type EditedRecord, keepRecord, laterPart, together } from '@/common/forms/keep-record';
import { lastRead, saysSame } from '@/common/lib/record-edits';
import { states } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import { GIVEN_PLANS } from '@/common/sims/system-sim';
import { onScopeDispose, ref, watch } from 'vue';
import type { controlSystemModel, LoadedPanel } from '../control-system-model';
import { ControlSystemsService } from '../control-systems-service';
import { enterSystem } from '../current-system';
import type { ControlSystemEditor } from './editor';
import { editedPlans } from './plans';
import { storedSystem } from './stored';

/**
 * To be called after the first save, which gives a new system its id. The form stays open, and the next save must
 * update the system.
 */
function goOnAs(system: controlSystemModel): void {
  if (ControlSystemsService.currentControlSystem !== system) return;
  enterSystem(system);
  void states.rename({ control_system_id: String(system.id) });
}

const NUMBERS = ['sim_identifier', 'comm_address'] as const;

/**
 * The panel as it is stored, but with what a look-up of the SIM has found, as nobody has typed that. The remote key is
 * a secret and never kept.
 */
function storedPanel(editor: ControlSystemEditor): Partial<LoadedPanel> {
  const { panel: stored } = storedSystem(editor);
  const { panel } = editor;
  const { remote_key, sim_carrier, modem_standard, found_numbers } = panel;
  const isFound = (field: (typeof NUMBERS)[number]) => {
    const found = found_numbers?.[field];
    return found?.to === panel[field] && saysSame(found?.from, stored?.[field]);
  };
  const found = Object.fromEntries(NUMBERS.filter(isFound).map((field) => [field, panel[field]]));
  return { ...stored, remote_key, sim_carrier, modem_standard, found_numbers, ...found };
}

/** What belongs to the edits without being saved. */
const marksOf = (editor: ControlSystemEditor, lookUpAgain: () => unknown): EditedRecord =>
  beside(
    () => ({ chosenPackage: editor.chosenPackage, isLookedUp: editor.simStatusRequested }),
    ({ chosenPackage, isLookedUp }) => {
      editor.chosenPackage = chosenPackage;
      if (isLookedUp && editor.cellular.sim.lookedUpAs !== editor.panel.sim_identifier) lookUpAgain();
    },
  );

/** The panel's own fields. A communicator that is set up by its SIM also has given plans. */
function editedPanel(editor: ControlSystemEditor): EditedRecord {
  const edited = editedRecord(editor.panel, () => storedPanel(editor));
  return {
    ...edited,
    put(edits) {
      edited.put(edits);
      const { programming_type: type } = editor.panel;
      UserService.setProgramming(editor.panel);
      if (!isSetUpBySim(type) || isSetUpBySim(storedPanel(editor).programming_type)) return;
      Object.assign(editor.cellular.sim, GIVEN_PLANS);
      editor.microSkyvanePlanChanged = true;
    },
  };
}

/**
 * Keeps all that the form saves: the system with its panel and services, the plans of its SIM, and the records beside
 * it.
 */
export function keepSystem(editor: ControlSystemEditor): void {
  const { controlSystem, cellular, autoProg, useBilling } = editor;
  /** Panel and services are parts of their own. */
  const stored = () => {
    const { panel, panels, services_manager, errors } = controlSystem;
    return { ...storedSystem(editor), panel, panels, services_manager, errors };
  };
  const services = laterPart(() =>
    editor.hasServicesDefaults
      ? editedRecord(controlSystem.services_manager, () => storedSystem(editor).services_manager)
      : undefined,
  );
  const isSearching = ref(false);
  /** Looks up the SIM that was typed. A phone number that was typed after its first look-up stays. */
  async function lookUpAgain(): Promise<void> {
    const { panel } = editor;
    const { comm_address } = panel;
    const isTyped = !saysSame(comm_address, storedPanel(editor).comm_address);
    isSearching.value = true;
    await editor.getSimStatus();
    isSearching.value = false;
    if (isTyped) panel.comm_address = comm_address;
  }
  const isSimKnown = () => cellular.isLookedUp && !cellular.isBusy && !isSearching.value;
  const plans = laterPart(() => (isSimKnown() ? editedPlans(cellular) : undefined));
  const rebate = laterPart(() => {
    const { competitorUpgradeInfo: info } = editor;
    return info.isNew === undefined ? undefined : editedRecord(info, () => lastRead(info) ?? { isNew: info.isNew });
  });
  const onDemand = laterPart(() => editor.panelOnDemand && editedRecord(editor.panelOnDemand));

  keepRecord(editor.sysForm, () =>
    together({
      system: editedRecord(controlSystem, stored),
      panel: editedPanel(editor),
      marks: marksOf(editor, lookUpAgain), // before the plans, which wait for the SIM
      services,
      plans,
      rebate,
      onDemand,
      address: editedRecord(useBilling, () => ({ show: true })),
      // A template is suggested, but not sent unless the user wants that.
      program: editedRecord(autoProg, () => ({
        isChecked: false,
        template: autoProg.isChecked ? undefined : autoProg.template,
      })),
    }),
  );
}

/**
 * The form edits the record that all other screens and services use. So edits that are not saved are dropped when the
 * user leaves the form.
 */
export function followSystem(controlSystem: controlSystemModel): void {
  onScopeDispose(() => void controlSystem.dropEdits());
  watch(
    () => controlSystem.isNew,
    () => goOnAs(controlSystem),
  );
}
