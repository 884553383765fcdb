/*
 * Checks that only the newest search can change the rows, by ending older ones after a newer
 * search or `clear` has taken over.
 */
import { expect, test } from 'vitest';
import type { OnRows } from '@/common/reports/odata-page-service';
import { useSearch } from './use-search';

test('an older search that is still running shows nothing, reports nothing, and reads no further pages', async () => {
  const { rows, search, clear } = useSearch<string>();
  let old!: { show: OnRows<string>; end: (found: string[]) => void; fail: (why: unknown) => void };
  const slow = (show: OnRows<string>) =>
    new Promise<string[]>((end, fail) => {
      // Keeps the callbacks of the pending search, so that the test decides when it delivers, ends
      // or fails.
      old = { show, end, fail };
    });

  const first = search(slow);
  old.show(['O']);
  // The first page is drawn at once, as there was no earlier drawing to keep a distance from.
  expect(rows.value).toEqual(['O']);
  const second = search(async () => ["O'Neil"]);
  expect(() => old.show(['O', 'Omar'])).toThrow('Nobody waits'); // this ends the reading of pages
  old.end(['O', 'Omar', 'Olga']);
  expect([await first, await second, rows.value]).toEqual([false, true, ["O'Neil"]]);

  const third = search(slow);
  clear();
  old.fail('too late');
  expect([await third, rows.value]).toEqual([false, undefined]);
});
