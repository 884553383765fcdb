import { askForHolders } from '@/common/programming/identity/holders';
import type { Panel } from '@/common/programming/panel';
import { isLong, readAgain } from '@/common/programming/read';

/** Whether the first row only names the columns: in all others, a code is a number. */
const isHeading = (row: string) => /^\W*user (name|number)/i.test(row);

/**
 * To be called before users are imported. Asks if key fobs still have the numbers of deleted users, as they would belong
 * to the new ones. The cloud gives the rows of a file the lowest free numbers, unless they begin with one.
 */
export async function askForFobs(panel: Panel, file: File, beginWithNumbers: boolean): Promise<void> {
  const rows = (await file.text()).split(/[\r\n]+/).filter((row) => /\w/.test(row) && !isHeading(row));
  await panel.rest.user_codes;
  // Else numbers that a colleague has freed would look taken. A very long list takes too long for that.
  if (!isLong(panel, 'user_codes')) await readAgain(panel, 'user_codes');
  const taken = new Set(panel.pristine.user_codes?.map(({ number }) => Number(number)));
  const free = panel.placeholderToNumberRange('user_codes').filter((number) => !taken.has(number));
  const given = beginWithNumbers ? rows.flatMap((row) => Number(/^"?(\d+)/.exec(row)?.[1]) || []) : [];
  const numbers = new Set([...given, ...free.slice(0, rows.length - given.length)]);
  await askForHolders(
    panel,
    'user_codes',
    [...numbers].map((number) => ({ number, name: 'a new user' })),
  );
}
