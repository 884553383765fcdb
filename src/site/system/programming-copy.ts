import type { Id } from '@/common/api/odata';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';

/** Whether the cloud has a copy of a panel's programming. Every panel has an arming mode, so a copy contains one. */
export async function hasProgrammingCopy(panel_id: Id): Promise<boolean> {
  const { system_options } = await PanelProgrammingService.get('system_options', { panel_id });
  return Boolean((system_options as { arm_mode?: unknown } | undefined)?.arm_mode);
}
