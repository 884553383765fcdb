import { openDialog } from '@/common/ui/popups';

/** Has the business figures of the dealer printed, and saves the file. */
export async function openReportDownload(): Promise<void> {
  const { default: dialog } = await import('./download-dialog.vue');
  await openDialog(dialog);
}
