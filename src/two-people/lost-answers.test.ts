import { transport } from '@/common/api/http';
import { clearServices } from '@/common/lib/service';
import { alerts } from '@/common/ui/alerts';
import { afterAll, expect, test } from 'vitest';
import { type Save, cloud, isWrite, signIn } from './play';

const files = import.meta.glob<{ rows: readonly Save<unknown>[] }>('./*.rows.ts', { eager: true });
const saves = Object.values(files).flatMap(({ rows }) => rows);

/** These saves must follow the panel's job, and an empty answer doesn't name it. */
const NEEDS_JOB = /^programming of a panel|^user code(?! for several)/;

/** The cloud does its work, but its first answer to each write is replaced by another one. */
function answerFirst(answer: () => Response): void {
  const written = new Set<string>();
  transport.send = async (request) => {
    const write = `${request.method} ${new URL(request.url).pathname}`;
    const isNext = !isWrite(request) || written.has(write);
    const done = await cloud.fetch(request);
    if (isNext || !done.ok) return done;
    written.add(write);
    return answer();
  };
}
const reconnect = () => (transport.send = cloud.fetch);
afterAll(reconnect);

/** What the record holds after "Save" was pressed so many times. Only the last try must succeed. */
async function play(save: Save<unknown>, presses = 1, answer?: () => Response): Promise<unknown> {
  clearServices();
  await signIn(save.who);
  const record = await save.open();
  await save.mine(record);
  alerts.length = 0;
  if (answer) answerFirst(answer);
  for (let press = 1; press < presses; press++) await save.save(record).catch(() => {});
  await save.save(record);
  reconnect();
  return save.seen(await save.open());
}

test.each(saves)('after lost answers the next try creates nothing twice: $what', async (save) => {
  const lost = () => {
    throw new TypeError('Failed to fetch');
  };
  const once = await play(save);
  expect(await play(save, 5, lost)).toEqual(once);
});

test.each(saves.filter(({ what }) => !NEEDS_JOB.test(what)))(
  'a save with an empty answer counts as done: $what',
  async (save) => {
    await play(save, 1, () => new Response());
    expect(alerts.filter(({ type }) => type !== 'success')).toEqual([]);
  },
);
