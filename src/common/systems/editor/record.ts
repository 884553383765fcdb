import { copy, same } from '@/common/lib/model';
import { type Edits, lastRead, noteRead, putEdits, takeEdits } from '@/common/lib/record-edits';
import { states } from '@/common/router/current';
import { guardUnsaved, takeDrafts } from '@/common/ui/leaving';
import { nextTick, onScopeDispose, watch } from 'vue';
import type { controlSystemModel } from '../control-system-model';
import { ControlSystemsService } from '../control-systems-service';
import { enterSystem } from '../current-system';
import type { ControlSystemEditor } from './editor';

/** Data that buttons and dialogs change without a field of the form. */
const chosen = ({ services_manager, panels }: Partial<controlSystemModel>) => [
  services_manager,
  ...(panels ?? []).map((panel) => [panel.tracked_outputs, panel.sensor_activity_zones, panel.device_informations]),
];

/**
 * To be called after the first save, which gives a new system its id. The form stays open, and the next save must
 * update the system.
 */
function goOnAs(system: controlSystemModel): void {
  if (ControlSystemsService.currentControlSystem !== system) return;
  enterSystem(system);
  void states.rename({ control_system_id: String(system.id) });
}

/** The record without the panel's remote key, which is a secret and never kept. */
function withoutKey({ panels, ...system }: Partial<controlSystemModel>) {
  const { remote_key: _, ...panel } = panels![0];
  return { ...system, panels: [panel] };
}
type SystemEdits = Edits<ReturnType<typeof withoutKey>>;

/** All unsaved edits of the system, made by fields, dialogs or rules. */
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
 * Protects unsaved edits. The form edits the record that all other screens and services use. So edits that are not
 * saved must be dropped when the user leaves the form, after a question.
 */
export function guardSystemEdits({ controlSystem, sysForm, mayEdit }: ControlSystemEditor): void {
  const name = () => 'system';
  let opened: unknown;
  void nextTick(() => {
    opened = copy(chosen(controlSystem)); // the editor itself corrects some values at first
    // Kept edits are put back after the fields, which may have changed others.
    for (const { edits, draft } of takeDrafts<{ edits: SystemEdits; draft: number }>(name())) {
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
