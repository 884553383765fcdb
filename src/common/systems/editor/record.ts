import { copy, same } from '@/common/lib/model';
import { type Edits, lastRead, noteRead, putEdits, takeEdits } from '@/common/lib/whole-record';
import { states } from '@/common/router/current';
import { guardUnsaved, typedBefore } from '@/common/ui/leaving';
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
  enterSystem(system);
  void states.rename({ control_system_id: String(system.id) });
}

/** The key that opens a panel is kept nowhere. */
function withoutKey({ panels, ...system }: Partial<controlSystemModel>) {
  const { remote_key: _, ...panel } = panels![0];
  return { ...system, panels: [panel] };
}
type SystemEdits = Edits<ReturnType<typeof withoutKey>>;

/** All that differs from what the cloud has, whatever changed it: a field, a dialog, or what followed from a choice. */
function editsIn(system: controlSystemModel): SystemEdits {
  const [edited, before] = [withoutKey(system), lastRead(system)];
  if (before) noteRead(edited, withoutKey(before));
  return takeEdits(edited);
}
function redo(system: controlSystemModel, edits: SystemEdits): void {
  const { panels, ...fields } = putEdits(edits, system);
  Object.assign(system.panel!, panels[0]);
  Object.assign(system, fields);
}

/**
 * The form edits the record that all other screens and services work with. So what was not saved goes with the form,
 * and before that the user is asked.
 */
export function keepRecord({ controlSystem, sysForm, mayEdit }: ControlSystemEditor): void {
  const name = () => 'system';
  let opened: unknown;
  void nextTick(() => {
    opened = copy(chosen(controlSystem)); // the editor itself puts some of it right as the form appears
    // Its fields have done their part by now, and changed others on the way.
    for (const { edits, draft } of typedBefore<{ edits: SystemEdits; draft: number }>(name())) {
      redo(controlSystem, edits);
      sysForm.draft = draft;
    }
  });
  function isUnsaved(): boolean {
    if (sysForm.dirty || controlSystem.isNew) return sysForm.dirty;
    const now = chosen(controlSystem);
    return ![opened, chosen(lastRead(controlSystem)!)].some((known) => same(known, now));
  }
  guardUnsaved({
    isUnsaved,
    keep: { name, take: () => (isUnsaved() ? [{ edits: editsIn(controlSystem), draft: sysForm.draft }] : []) },
    discard: () => void controlSystem.dropEdits(),
    isSaving: () => mayEdit && sysForm.isReadonly,
  });
  onScopeDispose(() => void controlSystem.dropEdits());
  watch(
    () => controlSystem.isNew,
    () => goOnAs(controlSystem),
  );
}
