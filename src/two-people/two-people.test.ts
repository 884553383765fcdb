import { alerts } from '@/common/ui/alerts';
import { expect, test } from 'vitest';
import { type Save, signIn } from './play';

// Every kind of save has a row in the file of its subject: `npx vitest run src/two-people -t "service request"` tests
// one.
const files = import.meta.glob<{ rows: readonly Save<unknown>[] }>('./*.rows.ts', { eager: true });
const saves = Object.values(files).flatMap(({ rows }) => rows);

test.each(saves)('two people change the same record, and both changes stay: $what', async (save) => {
  await signIn(save.who);
  const [mine, theirs] = [await save.open(), await save.open()];
  await save.theirs(theirs);
  await save.save(theirs);
  await save.mine(mine);
  await save.save(mine);
  expect(save.seen(await save.open())).toEqual(save.expected);
  expect(alerts.filter(({ type }) => type !== 'success')).toEqual([]);
});
