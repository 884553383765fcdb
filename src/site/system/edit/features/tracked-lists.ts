/*
 * Lets one dialog choose which zones or doors are tracked. ZONES and DOORS bring different parts
 * of the editor into the same shape, and chooseTracked hands one of them to the dialog together
 * with the editor. trackedOf filters the same items for those that are marked.
 */
import type { ControlSystemEditor } from '@/common/systems/editor/editor';
import { openDialog } from '@/common/ui/popups';
import TrackedDialog from './tracked-dialog.vue';

interface Tracked {
  readonly number: string | number;
  readonly name: string;
  /**
   * The one property that can be changed. If it is undefined, trackedOf leaves the item out.
   */
  tracked?: boolean;
}
export interface TrackedList {
  readonly title: string;
  readonly items: (editor: ControlSystemEditor) => readonly Tracked[];
  readonly label: (item: Tracked) => string;
  readonly isBusy: (editor: ControlSystemEditor) => boolean;
  /** Has the panel tell what it has. The system is saved before. */
  readonly refresh: (editor: ControlSystemEditor) => Promise<void>;
  readonly none: string;
}

export const ZONES: TrackedList = {
  title: 'Sensor Activity',
  items: (editor) => editor.offeredZones,
  label: ({ number, name }) => `${number} - ${name}`,
  isBusy: (editor) => editor.zonesIsBusy,
  refresh: (editor) => editor.refreshZones(),
  none: 'No zones of this panel are known',
};
export const DOORS: TrackedList = {
  title: 'Door Control',
  // toSorted makes a copy, so the panel's own array keeps its order. Compared as strings, '10'
  // would come before '9'.
  items: ({ panel }) => panel.device_informations.toSorted((one, other) => Number(one.number) - Number(other.number)),
  label: ({ name }) => name,
  isBusy: (editor) => editor.devicesIsBusy,
  refresh: (editor) => editor.refreshDevices(),
  none: 'No doors of this panel are known',
};

export const trackedOf = (list: TrackedList, editor: ControlSystemEditor): readonly Tracked[] =>
  list.items(editor).filter(({ tracked }) => tracked);

/** When a refresh finds something wrong with the form, it leads there. */
export async function chooseTracked(list: TrackedList, editor: ControlSystemEditor): Promise<void> {
  const isRefused = await openDialog<boolean>(TrackedDialog, { list, editor });
  if (isRefused) editor.sysForm.check();
}
