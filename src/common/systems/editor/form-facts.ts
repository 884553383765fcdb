import { ADDRESS } from '@/common/config/regions';
import { isLargePanel, isOldZQ, isVideoOnly } from '@/common/config/panel-models';
import { versionOf } from '@/common/filters/systems';
import { saysSame } from '@/common/lib/record-edits';
import { ClientEventsService } from '@/common/connections/client-events';
import { UserService } from '@/common/session/user-service';
import type { ControlSystemEditor } from './editor';
import { storedSystem } from './stored';

// Choices and conditions for the forms of both front ends.

export const DOOR_EVENTS = { All: 'all', 'Denials Only': 'denials_only' } as const;
export const CAMERAS = {
  '8 Camera/250MB Storage (included)': 'standard',
  '12 Camera/500MB Storage': 'standard_plus_four',
  '16 Camera/750MB Storage': 'standard_plus_eight',
} as const;
export const DOORBELLS = Array.from({ length: 8 }, (_, i) => ({
  value: i + 1,
  label: i ? `${i + 1} Doorbells` : '1 Doorbell',
}));

/** Whether the central station can watch the system's cameras during an alarm. */
export const canBeVerified = ({ controlSystem, panel }: ControlSystemEditor): boolean =>
  controlSystem.services_manager.video_level !== 'none' &&
  !isOldZQ(panel.hardware_model) &&
  !isVideoOnly(panel.hardware_model);

export const templateChoices = ({ available_defaults }: Pick<ControlSystemEditor, 'available_defaults'>) =>
  available_defaults.map((value) => ({ value, label: `${value.name} (${value.receiver_communication})` }));

/** Whether the address has unsaved changes. The fields for it are then open when the form comes back. */
export function isAddressEdited(editor: Pick<ControlSystemEditor, 'controlSystem' | 'pristineControlSystem'>): boolean {
  const stored = storedSystem(editor);
  return ADDRESS.some((name) => !saysSame(editor.controlSystem[name], stored[name]));
}

type Templates = Pick<ControlSystemEditor, 'controlSystem' | 'panel' | 'panelSupportsTemplates' | 'available_defaults'>;
/** Whether to offer a template, with which a new system is programmed right after its first save. */
export const isTemplateOffered = (editor: Templates): boolean =>
  editor.controlSystem.isNew &&
  Boolean(editor.panel.hardware_model) &&
  editor.panelSupportsTemplates &&
  editor.available_defaults.length > 0;

/**
 * Where this user can change an account that the form has locked. For a connected panel the site has a dialog, for
 * which `byDialog` is returned.
 */
export function whereAccountChanges(
  { panel, mayEdit, mayChangeAccount }: Pick<ControlSystemEditor, 'panel' | 'mayEdit' | 'mayChangeAccount'>,
  byDialog?: string,
): string | undefined {
  if (!mayEdit || mayChangeAccount) return undefined;
  const isReached = panel.online && ClientEventsService.initialConnection.hasBeenEstablished(panel.id);
  if (isReached && !isOldZQ(panel.hardware_model) && UserService.canViewProgramming()) return byDialog;
  // There, large panels only show it.
  const mayProgram = UserService.canProgramFullPanel() && UserService.canEditProgramming() && !isLargePanel(panel);
  return mayProgram ? 'Can be changed in Full Programming' : undefined;
}

/** Empty until the panel itself has reported its version. */
export function systemVersion({
  panel,
  controlSystem,
}: Pick<ControlSystemEditor, 'panel' | 'controlSystem'>): string | undefined {
  const isKnown = !controlSystem.isNew && ClientEventsService.initialConnection.hasBeenEstablished(panel.id);
  return isKnown && panel.software_version ? versionOf(panel) : undefined;
}
