import { log } from '@/common/lib/log';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';

export const mayEditSchedules = (): boolean => UserService.canEditProgramming() && UserService.canEditZQSchedules();

/** True when the panel has it no more. */
export async function deleteSchedule(panel: Panel, schedule: Item): Promise<boolean> {
  try {
    await panel.deleteItem('time_schedules', schedule, false);
  } catch (json) {
    log.debug('A schedule was not deleted', json);
    alerts.push({ type: 'error', text: 'Error deleting schedule from the system.', json });
    return false;
  }
  alerts.push({ type: 'success', text: 'Schedule Deleted Successfully.' });
  return true;
}
