import { PanelProgArchiveJobsApi } from '@/common/api/backups';
import { hasStatus } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { date } from '@/common/filters/dates';
import { log } from '@/common/lib/log';
import { panelServices } from '@/common/programming/panel-services';
import { newestBackup } from '@/common/programming/restoring/prepared-programming';
import { alerts } from '@/common/ui/alerts';

async function hasBackupsOpen(panelId: Id): Promise<boolean> {
  try {
    return (await PanelProgArchiveJobsApi.getSchedule({ panelId })).Enabled;
  } catch (failure) {
    if (!hasStatus(failure, 404)) throw failure;
    return false;
  }
}

/**
 * Says where to find the programming of a replaced panel. Its backups can only be opened while the system makes new ones.
 * Empty if it can't be found out.
 */
export async function whereOldIs(panelId: Id): Promise<string> {
  try {
    const backup = await newestBackup(panelId);
    if (backup && (await hasBackupsOpen(panelId)))
      return `The programming of the old panel is in the backups of this system on Tradewell, as it was on ${date(backup.CreatedUtc, 'short')}, without later changes.`;
    return 'No backup of the old panel can be opened. What the new one lacks has to be programmed again, in Full Programming or with a template.';
  } catch (failure) {
    log.debug('It is not known where the old programming is', failure);
    return '';
  }
}

/** Says what has become of the old programming, if the new panel keeps its own. */
export async function tellOwn(panelId: Id, title = panelServices.systemOf(panelId)?.name): Promise<void> {
  const text = `The new panel has its own programming. ${await whereOldIs(panelId)}`.trim();
  alerts.push({ type: 'warning', title: title ?? undefined, text, stays: true });
}
