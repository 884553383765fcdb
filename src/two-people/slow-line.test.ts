/*
 * Runs every row with a second save that starts while the first write is still held back.
 * `holdFirstWrite` replaces the shared `transport.send`, so it is called after the openings and
 * changes, whose own requests must pass, and the original is put back after each test.
 */
import { transport } from '@/common/api/http';
import { clearServices } from '@/common/lib/service';
import { alerts } from '@/common/ui/alerts';
import { afterEach, expect, test } from 'vitest';
import { type Save, cloud, isWrite, signIn } from './play';

const files = import.meta.glob<{ rows: readonly Save<unknown>[] }>('./*.rows.ts', { eager: true });
const saves = Object.values(files).flatMap(({ rows }) => rows);

const pause = (ms: number) => new Promise((done) => setTimeout(done, ms));

/** The first write stays on its way until `arrive` is called. What is sent after it arrives at once. */
function holdFirstWrite() {
  let arrive!: () => void;
  const held = new Promise<void>((done) => (arrive = done));
  let isSent = false;
  const sent = new Promise<void>((done) => {
    transport.send = async (request) => {
      // The flag is set before the wait, so a second write sent meanwhile goes straight through.
      if (!isSent && isWrite(request)) {
        isSent = true;
        done();
        await held;
      }
      return cloud.fetch(request);
    };
  });
  return { sent, arrive };
}
afterEach(() => {
  transport.send = cloud.fetch;
});

test.each(saves)('who saves again before a slow save has arrived keeps both changes: $what', async (save) => {
  clearServices();
  await signIn(save.who);
  const [first, second] = [await save.open(), await save.open()];
  await save.theirs(first);
  await save.mine(second);
  alerts.length = 0;
  const { sent, arrive } = holdFirstWrite();
  const saving = save.save(first);
  await sent;
  const next = save.save(second);
  // The second save may itself wait for the first, so awaiting it alone could block forever. It
  // gets 100 ms to go ahead.
  await Promise.race([next, pause(100)]);
  arrive();
  await Promise.all([saving, next]);
  expect(save.seen(await save.open())).toEqual(save.expected);
  expect(alerts.filter(({ type }) => type !== 'success')).toEqual([]);
});
