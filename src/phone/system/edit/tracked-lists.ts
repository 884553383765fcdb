import type { ServicesManager } from '@/common/api/systems';
import { UserService } from '@/common/session/user-service';
import { openDialog } from '@/common/ui/popups';
import TrackedDialog from './tracked-dialog.vue';
import type { SystemEdit } from './use-system-edit';

interface Tracked {
  readonly number: string | number;
  readonly name: string;
  tracked?: boolean;
}
/** What the panel has of one kind, to choose from for the customer's app. */
export interface TrackedList {
  readonly title: string;
  readonly flag: keyof ServicesManager & ('sensor_activity_enabled' | 'door_edit_enabled');
  readonly things: string;
  readonly mayEdit: () => boolean;
  readonly items: (page: SystemEdit) => readonly Tracked[];
  readonly label: (item: Tracked) => string;
  /** Has the panel tell what it has. The system is saved before. */
  readonly refresh: (page: SystemEdit) => Promise<void>;
}

export const SENSORS: TrackedList = {
  title: 'Sensor Activity',
  flag: 'sensor_activity_enabled',
  things: 'Sensors',
  mayEdit: () => UserService.canEditAddOnFeatures(),
  items: (page) => page.offeredZones,
  label: ({ number, name }) => `${number} - ${name}`,
  refresh: (page) => page.refreshZones(),
};
export const DOORS: TrackedList = {
  title: 'Door Control',
  flag: 'door_edit_enabled',
  things: 'Doors',
  mayEdit: () => UserService.canEditIncludedFeatures(),
  items: (page) => page.panel.device_informations.toSorted((one, other) => one.name.localeCompare(other.name)),
  label: ({ name }) => name,
  refresh: (page) => page.refreshDevices(),
};

/** When a refresh finds something wrong with the form, the way leads there. */
export async function chooseTracked(list: TrackedList, page: SystemEdit): Promise<void> {
  const isRefused = await openDialog<boolean>(TrackedDialog, { list, page });
  if (isRefused) page.sysForm.check();
}
