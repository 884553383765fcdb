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

/** Whether something was prepared for a panel that never connected: its lists begin empty. */
export async function hasSaved(panel_id: Id): Promise<boolean> {
  const reads = LISTS.map((concept) => PanelProgrammingService.get(concept, { panel_id, pageSize: 1 }));
  const answers = await Promise.allSettled(reads);
  return answers.some((answer) => answer.status === 'fulfilled' && Object.values(answer.value).flat().length > 0);
}

/** What is saved for a new panel may be what the one before it had. That lies in its backups, and is sent only from there. */
export async function isOfPanelBefore(panel_id: Id): Promise<boolean> {
  const { value } = await PanelODataAPI.getProgBackups({ panel_id });
  return value.length > 0;
}
