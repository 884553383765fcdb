/*
 * Copies an empty text, then one the stubbed clipboard accepts, then one it rejects. The shared
 * `alerts` list grows over the test, so the order of the three calls decides what is expected.
 */
import { alerts } from '@/common/ui/alerts';
import { expect, test, vi } from 'vitest';
import { copyToClipboard } from './copy-to-clipboard';

test('"Copied" is said only of what was copied', async () => {
  const writeText = vi.fn<(text: string) => Promise<void>>().mockResolvedValue();
  vi.stubGlobal('navigator', { clipboard: { writeText } });
  await copyToClipboard('');
  expect(alerts).toEqual([]);
  await copyToClipboard('https://site.example/#/page/video/5001');
  writeText.mockRejectedValue(new Error('denied'));
  await copyToClipboard('again');
  expect(alerts.map(({ type }) => type)).toEqual(['success', 'error']);
});
