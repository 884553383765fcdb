import { lastRead } from '@/common/lib/record-edits';
import type { controlSystemModel, LoadedPanel } from '../control-system-model';
import type { ControlSystemEditor } from './editor';

export interface StoredSystem extends Partial<controlSystemModel> {
  readonly panel?: LoadedPanel;
}

/** The system as the cloud has it, or a new one as it began. A choice that is taken back leads to it. */
export function storedSystem(
  editor: Pick<ControlSystemEditor, 'controlSystem' | 'pristineControlSystem'>,
): StoredSystem {
  const { controlSystem, pristineControlSystem } = editor;
  const read = lastRead(controlSystem);
  return read ? { ...read, panel: read.panels![controlSystem.panel_index] } : pristineControlSystem;
}
