/*
 * Decides who may edit these schedules and deletes one from a panel. A deletion runs in a fixed
 * order: the question about losses, the request, then the message of success.
 */
import { namedDeletion } from '@/common/programming/deleting';
import { turnOf } from '@/common/programming/multi-panel/pending-jobs';
import type { Panel } from '@/common/programming/panel';
import { askForLosses } from '@/common/programming/identity/holders';
import type { Item } from '@/common/programming/types';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';

export const mayEditSchedules = (): boolean => UserService.canEditProgramming() && UserService.canEditZQSchedules();

export async function deleteSchedule(
  panel: Panel,
  schedule: Item,
  turn = turnOf(panel, 'time_schedules', schedule),
): Promise<void> {
  // Has to come before `deleteItem`, whose call already starts the deletion. If this throws, the
  // schedule is left alone.
  await askForLosses(panel, 'time_schedules', schedule);
  const deleting = panel.deleteItem('time_schedules', schedule, false, turn);
  await namedDeletion(panel, 'time_schedules', schedule, 'Error deleting schedule from the system.', deleting);
  alerts.push({ type: 'success', text: 'Schedule Deleted Successfully.' });
}
