import { alerts } from '@/common/ui/alerts';

/** For a button: `@click="copyToClipboard(link)"`. Does nothing for an empty text. */
export async function copyToClipboard(text: string | null | undefined): Promise<void> {
  if (!text) return;
  try {
    await navigator.clipboard.writeText(text);
    alerts.push({ type: 'success', text: 'Copied to Clipboard' });
  } catch {
    // Also if the page has no clipboard, as without https.
    alerts.push({ type: 'error', text: 'The browser does not allow copying. Select the text and copy it.' });
  }
}
