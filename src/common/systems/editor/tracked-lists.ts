import type { ServicesManager } from '@/common/api/systems';
import { UserService } from '@/common/session/user-service';
import { openDialog } from '@/common/ui/popups';
import type { Component } from 'vue';
import type { ControlSystemEditor } from './editor';

interface Tracked {
  readonly number: string | number;
  readonly name: string;
  tracked?: boolean;
}
type Editor = Pick<
  ControlSystemEditor,
  'panel' | 'offeredZones' | 'zonesIsBusy' | 'devicesIsBusy' | 'refreshZones' | 'refreshDevices' | 'sysForm'
>;

/** Things of the panel, like doors or zones, from which the user chooses those for the customer's app. */
export interface TrackedList {
  readonly title: string;
  readonly flag: keyof ServicesManager & ('sensor_activity_enabled' | 'door_edit_enabled');
  readonly things: string;
  readonly mayEdit: () => boolean;
  readonly items: (editor: Editor) => readonly Tracked[];
  readonly label: (item: Tracked) => string;
  readonly isBusy: (editor: Editor) => boolean;
  /** Saves the system, then reads the list from the panel. */
  readonly refresh: (editor: Editor) => Promise<unknown>;
}

export const SENSORS: TrackedList = {
  title: 'Sensor Activity',
  flag: 'sensor_activity_enabled',
  things: 'Sensors',
  mayEdit: () => UserService.canEditAddOnFeatures(),
  items: (editor) => editor.offeredZones,
  label: ({ number, name }) => `${number} - ${name}`,
  isBusy: (editor) => editor.zonesIsBusy,
  refresh: (editor) => editor.refreshZones(),
};
export const DOORS: TrackedList = {
  title: 'Door Control',
  flag: 'door_edit_enabled',
  things: 'Doors',
  mayEdit: () => UserService.canEditIncludedFeatures(),
  items: ({ panel }) => panel.device_informations.toSorted((one, other) => Number(one.number) - Number(other.number)),
  label: ({ name }) => name,
  isBusy: (editor) => editor.devicesIsBusy,
  refresh: (editor) => editor.refreshDevices(),
};

export const trackedOf = (list: TrackedList, editor: Editor): readonly Tracked[] =>
  list.items(editor).filter(({ tracked }) => tracked);

/** Opens the dialog for a list. Its result is true if refreshing has found errors in the form, which are then shown. */
export async function chooseTracked(dialog: Component, list: TrackedList, editor: Editor): Promise<void> {
  if (await openDialog<boolean>(dialog, { list, editor })) editor.sysForm.check();
}
