import { turnOf } from '@/common/programming/multi-panel/pending-jobs';
import type { Panel } from '@/common/programming/panel';
import { askForLosses } from '@/common/programming/identity/holders';
import type { Item } from '@/common/programming/types';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';

export const mayEditSchedules = (): boolean => UserService.canEditProgramming() && UserService.canEditZQSchedules();

export async function deleteSchedule(
  panel: Panel,
  schedule: Item,
  turn = turnOf(panel, 'time_schedules', schedule),
): Promise<void> {
  await askForLosses(panel, 'time_schedules', schedule);
  await named('Error deleting schedule from the system.', panel.deleteItem('time_schedules', schedule, false, turn));
  alerts.push({ type: 'success', text: 'Schedule Deleted Successfully.' });
}
