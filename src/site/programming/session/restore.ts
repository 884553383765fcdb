import type { Panel } from '@/common/programming/panel';
import { states } from '@/common/router/current';
import { alerts } from '@/common/ui/alerts';
import type { AskAgain } from './handover';
import { sendWhole } from './send-whole';
import { toSystem, type WayOn } from './way-on';

const FAILED =
  'The panel may hold only a part of its programming now. The backup is kept: send it again as soon as the panel can be reached.';

/** The backup that is open goes back to its panel. It stays open until all of it is there, or the user gives up. */
export async function restoreFromBackup(panel: Panel, askAgain: AskAgain): Promise<WayOn> {
  try {
    await sendWhole(panel);
  } catch (json) {
    alerts.push({ type: 'error', text: 'error restoring panel', json });
    return (await askAgain('The Backup Was Not Sent', FAILED)) ? restoreFromBackup(panel, askAgain) : toSystem;
  }
  alerts.push({ type: 'success', text: 'successfully restored panel' });
  return states.reload;
}
