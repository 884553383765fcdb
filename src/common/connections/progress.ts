/*
 * Turns the status of a connection job into what a user is shown. `readStatus` fetches the status
 * and stores it in the job; the other functions derive from it without changing it. `endOf`
 * decides whether the job is over, and both the heading and the steps rest on that decision. The
 * steps come in a fixed order, each with its state and the lines below it.
 */
import type { AttemptResult, ConnectionAttempt, ConnectionStatus } from '@/common/api/connections';
import { wordsFor } from '@/common/lib/words-for';
import { hasStatus, isUnanswered } from '@/common/api/http';
import { log } from '@/common/lib/log';
import { isSilent } from '@/common/ui/failures';
import type { ConnectionJob, ConnectionKind, Desired } from './connection-kind';

/** Empty until the job's status was read. */
export type Status = Partial<ConnectionStatus>;

/**
 * Typed as unknown so that `includes` takes any status, even a missing one. A value in neither
 * list, such as 'running', does not end the job.
 */
const SUCCEEDED: unknown[] = ['completed', 'success'];
const FAILED: unknown[] = ['failed', 'fail', 'error', 'unknown', 'hijacked'];

/** The result of the job. Undefined while it is running. */
export function endOf({ JobStatus, CurrentUIStep, UIStep3Result }: Status): 'succeeded' | 'failed' | undefined {
  // The job's own word comes before the step number: 'error' at step 4 is a failure.
  if (SUCCEEDED.includes(JobStatus)) return 'succeeded';
  if (FAILED.includes(JobStatus)) return 'failed';
  // After the last step the job only cleans up.
  if (CurrentUIStep === 4) return UIStep3Result === 'fail' ? 'failed' : 'succeeded';
  return undefined;
}
export const isCancelled = ({ JobMessage }: Status): boolean => JobMessage === 'Job cancelled';

/**
 * Failures that say nothing about the job: no network, a failing gateway, a panel that was moved to another dealer, or
 * the end of the session.
 */
const saysNothing = (failure: unknown) => isUnanswered(failure) || hasStatus(failure, 403) || isSilent(failure);

/**
 * Changes the job in place. If the read fails, the last known status is kept and the job is marked
 * as lost, so the steps already reached stay visible.
 */
export async function readStatus(job: ConnectionJob, kind: ConnectionKind): Promise<void> {
  try {
    // No status in the answer becomes an empty one, which counts as still running.
    job.status = (await kind.read(job.key)) ?? {};
    job.isLost = false;
  } catch (failure) {
    log.error(`Unable to get ${kind.name} job from server. Error`, failure);
    job.isLost = true;
    // Only `JobStatus` is replaced. A job that was at step 2 then shows that step as failed and
    // keeps the results of the others.
    if (!saysNothing(failure)) job.status = { ...job.status, JobStatus: 'error' };
  }
}

/** The reason was already shown in the dialog. */
export class ConnectionFailed extends Error {
  override message = 'The panel could not be connected';
}

export function headingOf(status: Status): string {
  const end = endOf(status);
  if (end === 'succeeded') return 'Connection Succeeded';
  if (end) return isCancelled(status) ? 'Connection Attempt was Cancelled' : 'Connection Error. Please Try Again';
  // A missing step counts as 0. Step 4 does not get here, as `endOf` has already given it an end.
  const step = status.CurrentUIStep ?? 0;
  if (step < 2) return 'Attempting Connection';
  return step === 2 ? 'Sending Desired Values' : 'Testing';
}

/**
 * Without a tone the line is neutral, as for a strategy or an attempt that is still running.
 */
export interface Line {
  text: string;
  tone?: 'positive' | 'negative';
  /** Indented, as it belongs to the line above. */
  isInner?: boolean;
}
export interface Step {
  title: string;
  state: 'done' | 'now' | 'next' | 'failed';
  /** The current action, or the result. */
  note?: string;
  percent?: number;
  details: Line[];
}

/**
 * The space in front belongs to the text, so that an empty route leaves no gap after the result.
 */
const VIA = { Persistent: ' via Snapwire', Cell: ' via Cell', CellularData: ' via Cell', Network: ' via Network' };
const firstVia = ({ ConnectionType }: AttemptResult) => wordsFor(VIA, ConnectionType, '');
/**
 * Names the connection type as it was received, and only after 'Failed to connect'; other results
 * stand alone.
 */
const retryVia = ({ Result, ConnectionType }: AttemptResult) =>
  Result === 'Failed to connect' && ConnectionType ? ` via ${ConnectionType}` : '';

const isRunning = ({ Result }: AttemptResult) => Result === 'running';

function linesOf(attempts: ConnectionAttempt[], viaOf: (result: AttemptResult) => string): Line[] {
  return attempts.flatMap(({ Order, AccountNumber, RemoteKey, AttemptResults }) => [
    { text: `${Order}. Account: ${AccountNumber}, Remote Key: "${RemoteKey}"` },
    ...AttemptResults.map((result): Line => {
      const attempt = `Attempt ${result.AttemptNumber}.`;
      if (isRunning(result)) return { text: attempt, isInner: true };
      // Only the exact word 'Success' is positive. Any other finished result is shown as negative.
      const tone = result.Result === 'Success' ? 'positive' : 'negative';
      return { text: `${attempt} ${result.Result}${viaOf(result)}`, tone, isInner: true };
    }),
  ]);
}

/** The current attempt to connect, with its progress. Each strategy numbers its own attempts, this counts all. */
function callOf(status: Status, attempts: ConnectionAttempt[]): Pick<Step, 'note' | 'percent'> {
  // Joins the attempts of all strategies in list order. If the first has 3 and the second attempt
  // of the next one is running, the index is 4 and the note 'Try 5'.
  const running = attempts.flatMap(({ AttemptResults }) => AttemptResults).findIndex(isRunning);
  // A progress of 0 is left out, like a missing one.
  if (running >= 0) return { note: `Try ${running + 1}`, percent: status.CurrentAttemptPercentComplete || undefined };
  return status.WaitPercentComplete ? { note: 'Preparing', percent: status.WaitPercentComplete } : {};
}

const valueLine = (name: string, value: string, isThere: boolean): Line =>
  isThere
    ? { text: `${name}, ${value}, programmed in system.`, tone: 'positive' }
    : { text: `${name}, ${value}, differs from system programming. Please wait...` };

/**
 * Several steps share this one array, so it must not be changed.
 */
const PLEASE_WAIT: Line[] = [{ text: 'Please wait...' }];

/** All steps of the job, including future ones. `keyName` is the name of the remote key. */
export function stepsOf(status: Status, { account_number, remote_key }: Desired, keyName: string): Step[] {
  const current = status.CurrentUIStep ?? 0;
  const end = endOf(status);

  /** Creates a step with its text and state. `more` is added while the step is running. */
  function step(number: 1 | 2 | 3, title: string, active: string, details: Line[], more: Partial<Step> = {}): Step {
    const result = status[`UIStep${number}Result`];
    // Step 0 counts as part of the first step. At 4 no step is current.
    const isCurrent = Math.max(current, 1) === number;
    // A step's own success holds even if the job fails later, and a job that succeeded marks every
    // step as done, whatever their results say.
    if (result === 'success' || end === 'succeeded') return { title, state: 'done', note: 'Success', details };
    if (result === 'fail' || (end && isCurrent)) return { title, state: 'failed', note: 'Failed', details };
    // Steps still to come keep their lines while the job runs and lose them once it has ended, so
    // that nothing says 'Please wait...' in vain.
    if (!isCurrent) return { title, state: 'next', details: end ? [] : details };
    return { title: active, state: 'now', details, ...more };
  }

  function connecting(): Step {
    // After a connection is made its attempts disappear. The empty list also rules out
    // 'Determining Strategy...', which needs the list to be missing.
    const attempts = status.SuccessfulConnection ? [] : status.InitialConnectionAttemptList;
    const isChoosing = status.GroupStatus && status.GroupStatus !== 'new' && !attempts;
    const details = isChoosing ? [{ text: 'Determining Strategy...' }] : linesOf(attempts ?? [], firstVia);
    const call = callOf(status, attempts ?? []);
    const title = '1. Connect to System';
    // The note set here replaces the one from `callOf`, whose percentage stays.
    if (current === 0) return step(1, title, title, details, { ...call, note: 'Preparing...' });
    return step(1, title, 'Attempting to Connect', details, call);
  }

  function programming(): Step {
    // Compared as strings, since 5014 may arrive as '5014'. The job's report of a change is enough
    // by itself.
    const hasAccount =
      status.AccountNumberChanged || String(status.DesiredAccountNumber) === String(status.ConnectedAccountNumber);
    const hasKey = status.RemoteKeyChanged || status.DesiredRemoteKey === status.ConnectedRemoteKey;
    const values = [
      valueLine('Desired Account Number', String(account_number ?? ''), hasAccount),
      valueLine(keyName, `"${remote_key ?? ''}"`, hasKey),
    ];
    // Two missing values would compare equal and look programmed, so nothing is listed before the
    // first step has succeeded.
    const known = status.UIStep1Result === 'success' ? values : [];
    return step(2, '2. Check System Programming', 'Checking Programming', current < 2 ? PLEASE_WAIT : known);
  }

  function verifying(): Step {
    // Attempts are listed only during a reconnect; otherwise the step has no lines of its own.
    const retries = status.AttemptingReconnect ? (status.RetryConnectionAttemptList ?? []) : [];
    const details = current < 3 ? PLEASE_WAIT : linesOf(retries, retryVia);
    return step(3, '3. Verify', 'Verifying', details, status.AttemptingReconnect ? callOf(status, retries) : {});
  }

  return [connecting(), programming(), verifying()];
}
