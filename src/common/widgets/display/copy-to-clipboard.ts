import { alerts } from '@/common/ui/alerts';

/** For a button: `@click="copyToClipboard(link)"`. Nothing to copy: nothing happens. */
export async function copyToClipboard(text: string | null | undefined): Promise<void> {
  if (!text) return;
  try {
    await navigator.clipboard.writeText(text);
    alerts.push({ type: 'success', text: 'Copied to Clipboard' });
  } catch {
    // Also where there is no clipboard: an address without https.
    alerts.push({ type: 'error', text: 'The browser does not allow copying. Select the text and copy it.' });
  }
}
