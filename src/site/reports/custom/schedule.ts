import { openDialog } from '@/common/ui/popups';

/** What is typed in the dialog belongs to it. */
export const scheduleOf = ({ id }: { id?: number }) => `schedule of report ${id ?? 'new'}`;

/** Who gets a report by mail, and when. Without an id, the user's own schedule of the business figures. */
export async function openReportSchedule({ id }: { id?: number } = {}): Promise<'saved' | 'deleted' | undefined> {
  const { default: dialog } = await import('./schedule-dialog.vue');
  return openDialog(dialog, { id });
}
