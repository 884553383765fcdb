import type { ProgBackup } from '@/common/api/backups';
import { isRefusal } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { PanelODataAPI } from '@/common/api/reporting';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { PanelProgrammingService } from '../panel-programming-service';

const LISTS: readonly ConceptKey[] = [
  'zone_informations',
  'device_informations',
  'output_informations',
  'user_codes',
  'profiles',
  'time_schedules',
];

/** Only a connected panel can have these. */
const MADE_BY_PANELS: readonly ConceptKey[] = ['feature_keys', 'favorites', 'zwave_setups'];

/**
 * Whether the cloud has anything in one of these lists. Lists that the panel lacks or the user may not see don't count.
 * Rejects if it can't be found out.
 */
async function hasAny(panel_id: Id, lists: readonly ConceptKey[]): Promise<boolean> {
  const reads = lists.map((concept) => PanelProgrammingService.get(concept, { panel_id, pageSize: 1 }));
  const answers = await Promise.allSettled(reads);
  if (answers.some((answer) => answer.status === 'fulfilled' && Object.values(answer.value).flat().length)) return true;
  const failures = answers.filter((answer) => answer.status === 'rejected');
  const unanswered = failures.find(({ reason }) => !isRefusal(reason));
  if (unanswered) throw unanswered.reason;
  return false;
}

/** Whether any programming was prepared for a panel that has never connected. Without any, its lists are empty. */
export const hasPreparedProgramming = (panelId: Id): Promise<boolean> => hasAny(panelId, LISTS);

/** The newest backup, if there is any. If the panel has never connected, it is from the one that it replaces. */
export async function newestBackup(panel_id: Id): Promise<ProgBackup | undefined> {
  const { value } = await PanelODataAPI.getProgBackups({ panel_id });
  return value.toSorted((one, other) => other.Id - one.Id)[0];
}

/** Whether the cloud's copy for a panel that has never connected is that of the panel that it replaces. */
export const isOfReplacedPanel = async (panelId: Id): Promise<boolean> =>
  (await newestBackup(panelId)) !== undefined || hasAny(panelId, MADE_BY_PANELS);
