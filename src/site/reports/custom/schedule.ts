import type { OpenDialog } from '@/common/ui/popups';

/** Who gets a report by mail, and when. Without an id, the user's own schedule of the business figures. */
export async function openReportSchedule(open: OpenDialog, id?: number): Promise<'saved' | 'deleted' | undefined> {
  const { default: dialog } = await import('./schedule-dialog.vue');
  return open(dialog, { id });
}
