import { copy, same } from '@/common/lib/model';
import { lastRead } from '@/common/lib/whole-record';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { states } from '@/common/router/current';
import { fieldsOf, guardUnsaved } from '@/common/ui/leaving';
import { nextTick, onScopeDispose, watch } from 'vue';
import type { controlSystemModel } from '../control-system-model';
import { ControlSystemsService } from '../control-systems-service';
import { enterSystem } from '../current-system';
import type { ControlSystemEditor } from './editor';

/** What buttons and dialogs change, too: no field of the form knows of it. */
const chosen = ({ services_manager, panels }: Partial<controlSystemModel>) => [
  services_manager,
  ...(panels ?? []).map((panel) => [panel.tracked_outputs, panel.sensor_activity_zones, panel.device_informations]),
];

/** The first save gave it an id. The form stays, so that the next save does not create it once more. */
function goOnAs(system: controlSystemModel): void {
  if (ControlSystemsService.currentControlSystem !== system) return;
  const id = system.id!;
  ControlSystemsService.loaded[id] = system;
  enterSystem(system);
  PanelProgrammingService.panel_id = system.panel!.id;
  void states.rename({ control_system_id: String(id) });
}

/**
 * The form edits the record that all other screens and services work with. So what was not saved goes with the form,
 * and before that the user is asked.
 */
export function keepRecord(editor: ControlSystemEditor): void {
  const { controlSystem, sysForm } = editor;
  let opened: unknown;
  // The editor itself puts some of it right as the form appears.
  void nextTick(() => {
    opened = copy(chosen(controlSystem));
  });
  function isUnsaved(): boolean {
    if (sysForm.dirty || controlSystem.isNew) return sysForm.dirty;
    const now = chosen(controlSystem);
    return ![opened, chosen(lastRead(controlSystem)!)].some((known) => same(known, now));
  }
  function discard(): void {
    void controlSystem.dropEdits();
    sysForm.pristine();
  }
  guardUnsaved({ isUnsaved, keep: fieldsOf(sysForm), discard, isSaving: () => editor.isBusy });
  onScopeDispose(() => void controlSystem.dropEdits());
  watch(
    () => controlSystem.isNew,
    () => goOnAs(controlSystem),
  );
}
