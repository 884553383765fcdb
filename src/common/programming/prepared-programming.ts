import { isRefusal } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { PanelODataAPI } from '@/common/api/reporting';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { PanelProgrammingService } from './panel-programming-service';

const LISTS: readonly ConceptKey[] = [
  'zone_informations',
  'device_informations',
  'output_informations',
  'user_codes',
  'profiles',
  'time_schedules',
];

/**
 * Whether any programming was prepared for a panel that has never connected. Without any, its lists are empty. Lists
 * that the panel lacks or the user may not see don't count. Rejects if it can't be found out.
 */
export async function hasPreparedProgramming(panel_id: Id): Promise<boolean> {
  const reads = LISTS.map((concept) => PanelProgrammingService.get(concept, { panel_id, pageSize: 1 }));
  const answers = await Promise.allSettled(reads);
  if (answers.some((answer) => answer.status === 'fulfilled' && Object.values(answer.value).flat().length)) return true;
  const failures = answers.filter((answer) => answer.status === 'rejected');
  const unanswered = failures.find(({ reason }) => !isRefusal(reason));
  if (unanswered) throw unanswered.reason;
  return false;
}

/**
 * Whether the cloud's copy for a new panel is that of the panel that it replaces, which has backups. Unlike prepared
 * programming, it is only sent if the user asks for it.
 */
export async function isOfReplacedPanel(panel_id: Id): Promise<boolean> {
  const { value } = await PanelODataAPI.getProgBackups({ panel_id });
  return value.length > 0;
}
