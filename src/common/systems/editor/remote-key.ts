import type { JobAnswer } from '@/common/api/jobs';
import { takeTyped } from '@/common/api/save-edits';
import { ERROR_CODES } from '@/common/config/panel-connection';
import { isProgrammable } from '@/common/config/panel-models';
import { ClientEventsService } from '@/common/connections/client-events';
import { saysSame } from '@/common/lib/record-edits';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { inOrder } from '@/common/programming/sending/turns';
import { UserService } from '@/common/session/user-service';
import { named } from '@/common/ui/failures';
import type { ControlSystemEditor } from './editor';
import { closePoint, tellPoint } from './open-points';
import { storedSystem } from './stored';

// The cloud connects to a panel with the remote key in the system's record. So a connected panel gets a new key before
// the record does. A panel that is connected for the first time gets the key of its record by that.

const { hasBeenEstablished } = ClientEventsService.initialConnection;
type Editor = Pick<ControlSystemEditor, 'controlSystem' | 'pristineControlSystem' | 'panel'>;
const pointOf = ({ id }: Editor['panel']) => `remote key of panel ${id}`;

/** The key of a connected panel is a part of its programming. */
const mayBeChanged = ({ panel }: Pick<Editor, 'panel'>): boolean =>
  !hasBeenEstablished(panel.id) ||
  !isProgrammable(panel.hardware_model) ||
  (UserService.canViewProgramming() && UserService.canEditProgramming());

/** Why this user can't change the key, though they may edit the system. */
export const whyKeyIsFixed = (editor: Pick<ControlSystemEditor, 'panel' | 'mayEdit'>): string | undefined =>
  editor.mayEdit && !mayBeChanged(editor) ? 'Needs the right to edit programming' : undefined;

/** Whether a key was typed that the connected panel does not have. */
function isKeyNew(editor: Editor): boolean {
  const { panel } = editor;
  const { panel: stored } = storedSystem(editor);
  const isSamePanel = saysSame(panel.serial_number, stored?.serial_number);
  return hasBeenEstablished(panel.id) && isSamePanel && !saysSame(panel.remote_key, stored?.remote_key);
}
/** Whether that key has to be sent to the panel. A template brings its key itself, if the user may not program. */
const isKeyUnsent = (editor: Editor) =>
  isKeyNew(editor) && isProgrammable(editor.panel.hardware_model) && mayBeChanged(editor);

/**
 * Takes the system as it is now, but without a key that has to be sent to its panel: that stays typed. Returns the
 * function that saves it.
 */
export function takeWithoutKey(editor: Editor): () => Promise<void> {
  const { controlSystem } = editor;
  if (controlSystem.isNew) return () => controlSystem.save();
  const typed = takeTyped(controlSystem);
  if (isKeyUnsent(editor))
    typed.edited.panels[controlSystem.panel_index].remote_key = storedSystem(editor).panel!.remote_key;
  return () => controlSystem.save(undefined, typed);
}

/** Returns the failure if the panel has not confirmed the key. If it is offline, the cloud keeps the new one for it. */
async function sendKey({ id: panel_id, online }: Editor['panel'], crypt_key: string): Promise<unknown> {
  try {
    await inOrder(panel_id, ['remote_options'], async () => {
      const { remote_options } = await PanelProgrammingService.get('remote_options', { panel_id });
      const next = { remote_options: { ...(remote_options as object), crypt_key } };
      const options = { panel_id, returnResults: false, isSaving: online === false };
      await PanelProgrammingService.update('remote_options', next, '', options);
    });
    return undefined;
  } catch (failure) {
    return failure;
  }
}

/** Whether the cloud could not connect, because the panel has another key than its record. */
const isRecordWrong = (failure: unknown) =>
  (failure as Partial<JobAnswer> | undefined)?.job?.details?.code === ERROR_CODES.INVALID_REMOTE_KEY;

/** Tells the user that the panel does not have the key yet, until the next try. */
function tellKept({ controlSystem, panel }: Editor, text: string, json?: unknown): void {
  const title = controlSystem.name ?? undefined;
  tellPoint(pointOf(panel), { type: json ? 'error' : 'warning', title, text, json });
}

/** Also true if only the answer was lost. */
const KEY_IN_DOUBT = 'The panel may still have its old remote key. All else was saved. Save the key again';

/** Gives a new key to the panel, then to the record. */
async function changeKey(editor: Editor): Promise<void> {
  const { remote_key, online } = editor.panel;
  const key = remote_key ?? '';
  const save = () => named('The remote key could not be saved to the system', editor.controlSystem.save());
  let failure = await sendKey(editor.panel, key);
  if (isRecordWrong(failure)) {
    await save(); // what was typed is the panel's own key
    failure = await sendKey(editor.panel, key);
  }
  if (failure) return tellKept(editor, KEY_IN_DOUBT, failure);
  await save();
  if (online === false) tellKept(editor, 'The panel is offline. It keeps its old remote key until it is back.');
}

/** Saves the system. A new key that the panel does not take stays typed, so that the next save tries again. */
export async function saveWithKey(editor: Editor): Promise<void> {
  const [isNew, isUnsent] = [isKeyNew(editor), isKeyUnsent(editor)];
  await takeWithoutKey(editor)();
  if (!isNew) return;
  closePoint(pointOf(editor.panel));
  if (isUnsent) await changeKey(editor);
  else if (!isProgrammable(editor.panel.hardware_model))
    tellKept(editor, 'The panel keeps its old remote key until that is changed at its keypad.');
}
