import type { Panel } from '@/common/programming/panel';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { OnlinePanelService } from '@/common/systems/online-panel-service';

/** While a panel is offline the cloud only notes what it is sent: then the panel was not programmed. */
export async function sendWhole(panel: Panel): Promise<void> {
  await panel.sendProgramming();
  const system = ControlSystemsService.systemOf(panel.panel_id!)!;
  const isOnline = await OnlinePanelService.getUpdatedOnlineStatus(system).catch(() => true);
  if (!isOnline) throw new Error('The panel has gone offline');
}
