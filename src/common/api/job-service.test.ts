/*
 * Runs `JobService.process` through whole jobs on fake time with a scripted `transport.send`.
 * `follow` plays the answers and returns how the job ended, the number of polls and the notices,
 * which the tests compare. The count in a notice rises with each wait, so a job that ends at its
 * first poll reports 0.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { HttpFailure, transport } from './http';
import { JOB_SERVICE_TIMEOUT, JobService, type Progress } from './job-service';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const job = (status: string, details?: object) => Response.json({ job: { uuid: 'u', status, details } });

/** Follows a job whose polls are answered in turn, the last answer over and over. */
async function follow(answers: (() => Response)[], maxCount?: number) {
  const notices: Progress[] = [];
  let polls = 0;
  // Answers are functions because the body of a `Response` can be read only once, and the last one
  // may be needed again.
  transport.send = async () => answers[Math.min(polls++, answers.length - 1)]();
  // Both outcomes become plain values before the timers run, so a rejection on the way is already
  // handled.
  const end = JobService.process('u', (notice) => notices.push(notice), maxCount).then(
    () => 'resolved',
    (why: unknown) => why,
  );
  // Must come before `end` is awaited: on fake time the waits between polls don't pass by
  // themselves.
  await vi.runAllTimersAsync();
  return { end: await end, polls, notices: notices.map(({ status, poll_count }) => `${status} ${poll_count}`) };
}

test('a job that runs, then succeeds, reports each wait and its end', async () => {
  const answers = [() => job('running'), () => job('running'), () => job('success')];
  expect(await follow(answers)).toEqual({
    end: 'resolved',
    polls: 3,
    notices: ['running 1', 'running 2', 'success 2'],
  });
});

test('a failed job rejects with what its answer holds, a strange answer too, a failed poll with the failure', async () => {
  const refused = await follow([() => job('error', { message: 'Busy' })]);
  expect(refused).toMatchObject({ end: { job: { details: { message: 'Busy' } } }, notices: ['error 0'] });
  expect(await follow([() => Response.json({ odd: 1 })])).toMatchObject({ end: { odd: 1 }, notices: ['Unknown 0'] });
  const broken = await follow([() => job('running'), () => new Response('', { status: 500 })]);
  expect(broken.end).toBeInstanceOf(HttpFailure);
  expect(broken).toMatchObject({ polls: 2, notices: ['running 1', 'error 1'] });
});

const withoutSignal = (): Response => {
  throw new TypeError('Failed to fetch');
};
test.each([
  ['a gateway in trouble', () => new Response('<html>', { status: 503 })],
  ['no signal', withoutSignal],
])('%s does not end a job, which is followed on', async (_, lost) => {
  const answers = [() => job('running'), lost, lost, () => job('success')];
  expect(await follow(answers)).toEqual({
    end: 'resolved',
    polls: 4,
    notices: ['running 1', 'running 2', 'running 3', 'success 3'],
  });
  // With a limit of 2 the third poll is the last, and the job ends with the lost poll's own
  // failure, not with the timeout.
  expect(await follow([lost], 2)).toMatchObject({ end: expect.any(HttpFailure), polls: 3 });
});

test('a job without an end is given up after its last poll', async () => {
  // The capital S matters: only "success" ends a job well, so this one counts as still running.
  const endless = await follow([() => job('Success')]);
  expect(endless).toMatchObject({ end: { message: JOB_SERVICE_TIMEOUT }, polls: 301 });
  expect(endless.notices.at(-1)).toBe('error 301');
});
