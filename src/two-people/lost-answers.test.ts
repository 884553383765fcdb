import { wire } from '@/common/api/http';
import { clearServices } from '@/common/lib/service';
import { alerts } from '@/common/ui/alerts';
import { afterAll, expect, test } from 'vitest';
import { type Save, cloud, signIn } from './play';

const files = import.meta.glob<{ rows: readonly Save<unknown>[] }>('./*.rows.ts', { eager: true });
const saves = Object.values(files).flatMap(({ rows }) => rows);

const ONLY_ASKS = /console|sign_in|refresh/;
/** What a panel takes is followed by its job, which an empty answer does not name. */
const NEEDS_JOB = /^programming of a panel|^user code(?! for several)/;

/** The cloud does its work, but the first answer to each write is another one. */
function answerFirst(answer: () => Response): void {
  const written = new Set<string>();
  wire.send = async (request) => {
    const { pathname } = new URL(request.url);
    const write = `${request.method} ${pathname}`;
    const isNext = request.method === 'GET' || ONLY_ASKS.test(pathname) || written.has(write);
    const done = await cloud.fetch(request);
    if (isNext || !done.ok) return done;
    written.add(write);
    return answer();
  };
}
const reconnect = () => (wire.send = cloud.fetch);
afterAll(reconnect);

/** What the record holds after so many presses on "Save". Only the last one must succeed. */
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

test.each(saves)('the next try makes nothing twice after lost answers: $what', async (save) => {
  const lost = () => {
    throw new TypeError('Failed to fetch');
  };
  const once = await play(save);
  expect(await play(save, 5, lost)).toEqual(once);
});

test.each(saves.filter(({ what }) => !NEEDS_JOB.test(what)))(
  'a save that is answered with nothing is done: $what',
  async (save) => {
    await play(save, 1, () => new Response());
    expect(alerts.filter(({ type }) => type !== 'success')).toEqual([]);
  },
);
