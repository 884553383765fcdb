/*
 * Checks how a job's status becomes an end, a heading and a list of steps, mostly from hand-made
 * statuses. Only the test of failed reads goes through `readStatus`, with a `read` that rejects.
 */
import { HttpFailure } from '@/common/api/http';
import { expect, test } from 'vitest';
import type { ConnectionKind } from './connection-kind';
import { endOf, headingOf, readStatus, type Status, stepsOf } from './progress';

const panel = { account_number: 5014, account_prefix: 1, remote_key: 'K5014' };
const steps = (status: Status) => stepsOf(status, panel, 'Desired Remote Key');

// In the last row the job still says 'running', but step 4 comes after the last real step, and
// that one has not failed.
test.each<[Status, ReturnType<typeof endOf>, string]>([
  [{}, undefined, 'Attempting Connection'],
  [{ JobStatus: 'started', CurrentUIStep: 3 }, undefined, 'Testing'],
  [{ JobStatus: 'completed' }, 'succeeded', 'Connection Succeeded'],
  [{ JobStatus: 'hijacked' }, 'failed', 'Connection Error. Please Try Again'],
  [{ JobStatus: 'error', JobMessage: 'Job cancelled' }, 'failed', 'Connection Attempt was Cancelled'],
  [{ JobStatus: 'running', CurrentUIStep: 4, UIStep3Result: 'success' }, 'succeeded', 'Connection Succeeded'],
])('%o is an end that can be closed, or none', (status, end, heading) => {
  expect(endOf(status)).toBe(end);
  expect(headingOf(status)).toBe(heading);
});

test.each([
  [-1, 'goes on'],
  [403, 'goes on'],
  [502, 'goes on'],
  [503, 'goes on'],
  [504, 'goes on'],
  [404, 'has failed'],
  [500, 'has failed'],
])('a job whose state is answered with %i %s', async (answer, is) => {
  const key = { panel_id: 1, groupID: 1 };
  // This status alone gives no end, so 'failed' can only come from what `readStatus` makes of the
  // failure.
  const job = { key, desired: panel, isOurs: true, keepsOwn: false, status: { CurrentUIStep: 2 }, isLost: false };
  await readStatus(job, { read: () => Promise.reject(new HttpFailure(answer)) } as Partial<ConnectionKind> as never);
  // `isLost` is true in both cases, because no status arrived.
  expect([endOf(job.status), job.isLost]).toEqual([is === 'goes on' ? undefined : 'failed', true]);
});

test('whoever looks knows which strategy failed, and how far the next one is', () => {
  const AttemptResults = [{ AttemptNumber: 1, Result: 'Failed to connect', ConnectionType: 'Persistent' as const }];
  const [first, second] = steps({
    JobStatus: 'running',
    CurrentUIStep: 1,
    CurrentAttemptPercentComplete: 12.1,
    InitialConnectionAttemptList: [
      { Order: 1, AccountNumber: 5014, RemoteKey: 'K5014', AttemptResults },
      {
        Order: 2,
        AccountNumber: 12345,
        RemoteKey: '',
        AttemptResults: [{ AttemptNumber: 1, Result: 'running', ConnectionType: 'Cell' }],
      },
    ],
  });
  // The running attempt is number 1 of its own strategy but the second of all, hence 'Try 2'.
  expect(first).toMatchObject({
    title: 'Attempting to Connect',
    state: 'now',
    note: 'Try 2',
    percent: 12.1,
  });
  // A running attempt shows neither its result nor its route.
  expect(first.details.map(({ text }) => text)).toEqual([
    '1. Account: 5014, Remote Key: "K5014"',
    'Attempt 1. Failed to connect via Snapwire',
    '2. Account: 12345, Remote Key: ""',
    'Attempt 1.',
  ]);
  expect(second).toMatchObject({ state: 'next', details: [{ text: 'Please wait...' }] });
});

// The account is a number on one side and a string on the other, and must still count as equal.
// The empty key differs from "K5014" until the job reports that it was changed.
test('a value counts as programmed only when the panel has it', () => {
  // Step 1 has to be a success here, as the second step lists no values before that.
  const status: Status = {
    JobStatus: 'running',
    CurrentUIStep: 2,
    UIStep1Result: 'success',
    DesiredAccountNumber: 5014,
    ConnectedAccountNumber: '5014',
    DesiredRemoteKey: 'K5014',
    ConnectedRemoteKey: '',
  };
  const words = (more: Status) => steps({ ...status, ...more })[1].details.map(({ text }) => text);
  expect(words({})).toEqual([
    'Desired Account Number, 5014, programmed in system.',
    'Desired Remote Key, "K5014", differs from system programming. Please wait...',
  ]);
  expect(words({ RemoteKeyChanged: true })[1]).toBe('Desired Remote Key, "K5014", programmed in system.');
});

// The failure is put on the current step, 2. The finished step stays done, and the one after it
// stays 'next'.
test('no step goes on spinning when the job has failed', () => {
  const states = steps({ JobStatus: 'hijacked', CurrentUIStep: 2, UIStep1Result: 'success' }).map(({ state }) => state);
  expect(states).toEqual(['done', 'failed', 'next']);
});
