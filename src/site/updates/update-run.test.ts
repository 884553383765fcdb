/*
 * Tests the run of orders with a fake clock and a mocked `order`, so that pauses and even an hour
 * of waiting take no real time. Before each test the services are reset, the alerts emptied and
 * `order` set to succeed; single failures are queued on top of that. The checks look at the state
 * of `UpdateRun`, at the alerts and at whether the browser would ask before closing the page.
 */
import { HttpFailure, transport } from '@/common/api/http';
import { LostOrder } from '@/common/jobs/place-order';
import { clearServices, forgetUser, keepForReload, resetServices } from '@/common/lib/service';
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { alerts } from '@/common/ui/alerts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { UpdateRun } from './update-run';

/**
 * Three systems take 600 ms in all, because the first order waits for its pause too.
 */
const systems = [1, 2, 3].map((PanelId) => ({
  PanelId,
  SystemName: `Unit ${PanelId}`,
  CustomerName: 'City Storage',
  PanelVersion: '212',
}));
const order = vi.fn<(system: (typeof systems)[0]) => Promise<unknown>>();
beforeEach(() => {
  vi.useFakeTimers();
  resetServices();
  forgetUser();
  alerts.length = 0;
  order.mockReset().mockResolvedValue({});
});
afterEach(() => void vi.useRealTimers());

/**
 * `dispatchEvent` returns false if a listener has cancelled the event, which is how a page makes
 * the browser ask.
 */
const askedBeforeClosing = () => !dispatchEvent(new Event('beforeunload', { cancelable: true }));

test('an order is sent every 200 ms, and refused systems are named at the end', async () => {
  order.mockRejectedValueOnce(new HttpFailure(422, '', { error: 'Is Being Updated' }));
  const run = UpdateRun.start(systems, order);
  await expect(UpdateRun.start(systems, order)).rejects.toThrow('already');
  // The first order is due at 200 ms, so nothing has been sent yet, but the page is already held.
  await vi.advanceTimersByTimeAsync(199);
  expect([UpdateRun.sent, askedBeforeClosing()]).toEqual([0, true]);
  // That makes 400 ms: the orders due at 200 and 400 are out, and the third is due at 600.
  await vi.advanceTimersByTimeAsync(201);
  expect(order.mock.calls).toEqual([[systems[0]], [systems[1]]]);
  await vi.advanceTimersByTimeAsync(200);
  await run;
  expect([UpdateRun.isRunning, UpdateRun.refused, askedBeforeClosing()]).toEqual([false, [1], false]);
  expect(UpdateRun.taken).toEqual(new Set([2, 3]));
  // Panels 2 and 3 stay taken by way of `earlier`, and panel 1 joins them because its new order is
  // not refused.
  const again = UpdateRun.start([systems[0]], order);
  await vi.advanceTimersByTimeAsync(200);
  await again;
  expect(UpdateRun.taken).toEqual(new Set([1, 2, 3]));
  const refusal = expect.stringContaining('Unit 1 of City Storage (Is Being Updated)');
  expect(alerts).toMatchObject([{ type: 'error', text: refusal }, { type: 'success' }]);
});

test('the cached list of all systems is read anew as long as the updates may change it, and once after that', async () => {
  transport.auth_token = 'token';
  const reads: string[] = [];
  transport.send = async ({ url }) => {
    reads.push(url.includes('created_at') ? 'new ones' : 'all');
    return Response.json({ value: [] });
  };
  const readAfter = async (minutes: number) => {
    await vi.advanceTimersByTimeAsync(minutes * 60_000);
    await DashboardDataService.getDealerMapData(741);
  };
  await readAfter(0);
  await readAfter(1);
  void UpdateRun.start(systems, order);
  // These reads come 1, 31, 61 and 62 minutes after the start. The hour counts from the end of
  // sending, so the read at 61 minutes is the one full read after it, and the next asks only for
  // new ones.
  for (const minutes of [1, 30, 30, 1]) await readAfter(minutes);
  expect(reads).toEqual(['all', 'new ones', 'all', 'all', 'all', 'new ones']);
});

test('an order without an answer counts neither as sent nor as unsent, and is not offered again', async () => {
  // Only a `LostOrder` leaves the outcome open. The other failure counts as refused, so panel 2
  // may be ordered again while panel 1 may not.
  order.mockRejectedValueOnce(new LostOrder(504)).mockRejectedValueOnce(new HttpFailure(-1));
  const run = UpdateRun.start(systems, order);
  await vi.advanceTimersByTimeAsync(600);
  await run;
  expect([UpdateRun.refused, UpdateRun.unknown, UpdateRun.taken.has(1)]).toEqual([[2], 1, true]);
  const told = expect.stringMatching(/Not sent: Unit 2 .*No answer came for Unit 1/);
  expect(alerts).toMatchObject([{ type: 'error', text: told }]);
});

test('a tab that was asleep sends all due orders at once', async () => {
  void UpdateRun.start(systems, order);
  // Moves the clock without firing timers. When the first pause ends, all three orders are
  // overdue, so none of them waits again.
  vi.setSystemTime(Date.now() + 60_000);
  await vi.advanceTimersByTimeAsync(201);
  expect([order.mock.calls.length, alerts[0].type]).toEqual([3, 'success']);
});

test('the end of the session ends a run, and the next sign-in tells how many updates the cloud did not take', async () => {
  // The second order ends the session while it is under way, so its failure comes too late to be
  // noted and the third is not sent.
  order.mockResolvedValueOnce({}).mockImplementationOnce(async () => {
    clearServices();
    throw 'STALE_STATE_CALL';
  });
  void UpdateRun.start(systems, order);
  await vi.advanceTimersByTimeAsync(1000);
  expect([order.mock.calls.length, askedBeforeClosing(), alerts.length]).toEqual([2, false, 0]);
  keepForReload();
  // One order was accepted. The one under way and the one that was not sent make up the two.
  expect(alerts).toMatchObject([{ text: expect.stringContaining('2 of 3 updates') }]);
});
