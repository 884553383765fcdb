/*
 * Runs the doorbell list against a test cloud whose clock the tests set, so that a whole firmware
 * update passes within seconds. Requests go through `transport.send`, which notes their paths in
 * `calls` before it passes them on. `calls` grows over all tests, so a test compares its length
 * with an earlier one instead of expecting a fixed number. Each test opens its own list in an
 * effect scope, and stopping that scope ends the status checks.
 */
import { wait } from '@/common/lib/wait';
import { transport } from '@/common/api/http';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { effectScope } from 'vue';
import { testCloud } from '../../../../cloud/core/testing';
import { lookOf, useDoorbells } from './doorbells';

const { as, fetch, turn } = testCloud();
const calls: string[] = [];
transport.send = (request) => {
  calls.push(new URL(request.url).pathname);
  return fetch(request);
};

const [NEWEST, OLD, OFFLINE] = [0, 1, 2];

beforeEach(async () => {
  await turn('reset');
  transport.auth_token = (await as('admin@example.com')).user.authentication_token;
});

async function list() {
  const scope = effectScope();
  const page = scope.run(() => useDoorbells(5023))!;
  await page.doorbells.read();
  // Looks the doorbell up again on each call, so a `waitFor` around it sees the current state.
  const shown = (place: number) => lookOf(page.doorbells.value![place]);
  // A listed doorbell starts with an empty message, and one that is being checked is busy. Neither
  // tells the result yet.
  const isKnown = (place: number) => shown(place).message !== '' && !shown(place).isBusy;
  await vi.waitFor(() => expect([NEWEST, OLD, OFFLINE].every(isKnown)).toBe(true));
  return { ...page, shown, scope, old: page.doorbells.value![OLD] };
}

test('each doorbell shows the state of its firmware, and offers what helps', async () => {
  const { shown } = await list();
  expect([NEWEST, OLD, OFFLINE].map((place) => [shown(place).message, shown(place).offers])).toEqual([
    ['Up-to-date', undefined],
    ['Update available', 'update'],
    ['Device offline', 'refresh'],
  ]);
});

test("an update is followed through the doorbell's restart", async () => {
  const { old, shown, startUpdate } = await list();
  const start = Date.now();
  // Counts from the start of the test, not from the step before: `after(21)` sets the clock to
  // `start + 21000`.
  const after = (seconds: number) => turn('clock', { now: String(start + seconds * 1000) });
  await after(0);
  await startUpdate(old);
  expect(shown(OLD)).toMatchObject({ message: 'Updating...0%', isBusy: true });
  // Status checks are a second apart, which is as long as `waitFor` waits by default.
  const patience = { timeout: 3000 };
  await after(10);
  await vi.waitFor(() => expect(shown(OLD).message).toMatch(/^Updating...[1-9]\d%$/), patience);
  await after(21);
  await vi.waitFor(() => expect(shown(OLD).message).toBe('Device rebooting'), patience);
  await after(25);
  // The message is the same before and after this step. Waiting for one more request shows that
  // the doorbell is still being followed.
  const asked = calls.length;
  await vi.waitFor(() => expect(calls.length).toBeGreaterThan(asked), patience);
  expect(shown(OLD).message).toBe('Device rebooting');
  await after(40);
  await vi.waitFor(() => expect(shown(OLD).message).toBe('Up-to-date'), patience);
  expect(old.device.firmware_version).toBe('5.2.4');
});

test('an update is followed even if neither the order nor the status gets an answer', async () => {
  const { old, shown, scope, startUpdate } = await list();
  const lost = (request: Request) => /upgrade/.test(request.url);
  const { send } = transport;
  transport.send = async (request) => {
    // The request still reaches the cloud and only its answer is lost, so the update really runs
    // there.
    const answer = await send(request);
    return lost(request) ? new Response(null, { status: 504 }) : answer;
  };
  onTestFinished(() => void (transport.send = send));
  await startUpdate(old);
  // Longer than the pause of 1000 ms between two status checks, so the loop has to go on after a
  // lost answer.
  await wait(1100);
  expect(shown(OLD)).toMatchObject({ message: 'Updating...0%', isBusy: true });
  transport.send = send;
  await turn('clock', { now: String(Date.now() + 10_000) });
  await vi.waitFor(() => expect(shown(OLD).message).toMatch(/^Updating...[1-9]\d%$/), { timeout: 3000 });
  scope.stop();
});

test('a doorbell that is not shown any more is not asked any more', async () => {
  const { old, scope, startUpdate } = await list();
  await startUpdate(old);
  // Stops the scope only once the status checks have begun. Otherwise the silence afterwards would
  // prove nothing.
  await vi.waitFor(() => expect(calls.at(-1)).toContain('status'));
  scope.stop();
  const asked = calls.length;
  await wait(1100);
  expect(calls.length).toBe(asked);
});
