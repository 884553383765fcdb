import { openDialog } from '@/common/ui/popups';

/** Opens the dialog that prints the dealer's business figures to a file. */
export async function openReportDownload(): Promise<void> {
  const { default: dialog } = await import('./download-dialog.vue');
  await openDialog(dialog);
}
