import { findIfLost } from '@/common/api/create-once';
import { hasStatus } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { appProperties } from '@/common/config/app-properties';
import { PROPS } from '@/common/config/props';
import { tabStore } from '@/common/device/tab-store';
import { log } from '@/common/lib/log';
import { type ConnectOptions, panelServices, isOffline, panelEntryOf } from '@/common/programming/panel-services';
import { hasPreparedProgramming, isOfReplacedPanel } from '@/common/programming/restoring/prepared-programming';
import { inOrder, isWholeNow, wasReplaced } from '@/common/programming/sending/turns';
import { screenLeft, stateChange } from '@/common/router/current';
import { service } from '@/common/lib/service';
import { singleFlight } from '@/common/lib/single-flight';
import { UserService } from '@/common/session/user-service';
import { ClientEventsService } from './client-events';
import { alerts } from '@/common/ui/alerts';
import { refusal } from '@/common/ui/failures';
import { notePlace } from '@/common/ui/leaving';
import { openDialog, Popups } from '@/common/ui/popups';
import type { ConnectionAnswer, ConnectionJob, ConnectionKind, Desired } from './connection-kind';
import { asConnectedByOthers, connectedByOthers } from './connected-by-others';
import { heldElsewhere, isHeld } from './held-panels';
import { ownJobs } from './own-jobs';
import { ConnectionFailed, endOf, headingOf, isCancelled, readStatus, type Status } from './progress';
import { promiseTimeout, until } from '@vueuse/core';

interface Running extends Omit<Desired, 'remote_key'> {
  readonly groupID: number;
}

const DIALOGS = {
  fieldkit: { confirm: () => import('./confirm.phone.vue'), progress: () => import('./progress.phone.vue') },
  tradewell: { confirm: () => import('./confirm.site.vue'), progress: () => import('./progress.site.vue') },
};
/** Opens a dialog, which closes by itself when it is not wanted any more: on another screen, or after the session. */
async function show<R>(name: 'confirm' | 'progress', props: object, isWanted: () => boolean): Promise<R | undefined> {
  const dialog = await DIALOGS[appProperties.type!][name]();
  async function untilLeft(): Promise<void> {
    while (isWanted()) await Promise.race([screenLeft(), until(() => UserService.auth_token).changed()]);
  }
  return isWanted() ? openDialog<R>(dialog.default, props, { until: untilLeft() }) : undefined;
}

const bringOnline = singleFlight(String, (panelId: Id) => panelServices.bringOnline(panelId));
const readEvents = singleFlight(String, (panelId: Id) => ClientEventsService.initialConnection.getEvents(panelId));

/**
 * Whether the panel has ever connected. Asks the cloud again before a panel counts as new, as it may have been
 * connected meanwhile.
 */
async function isEstablished(panelId: Id): Promise<boolean> {
  const { hasBeenEstablished } = ClientEventsService.initialConnection;
  if (!hasBeenEstablished(panelId)) await readEvents(panelId);
  return hasBeenEstablished(panelId);
}

/** Whether another tab connects the panel, and sends it the cloud's copy. */
const isHeldElsewhere = async (panelId: Id) => !panelServices.getsAll(panelId) && isHeld(panelId);

/**
 * Whether the cloud's copy must be sent after the first connection, which replaces it by the panel's own programming.
 */
async function isToCarry(panelId: Id): Promise<boolean> {
  const isConnected = ClientEventsService.initialConnection.hasBeenEstablished(panelId);
  if (isConnected || panelServices.getsAll(panelId) || !UserService.canEditProgramming()) return false;
  if (await isHeldElsewhere(panelId)) return false;
  return isOffline(panelId) || hasPreparedProgramming(panelId);
}

/** Ends the preparations for sending the programming of a replaced panel: the new one is to keep its own. */
const KEEPS_OWN = new Error('The new panel keeps its own programming');

function desiredOf(panelId: Id): Desired {
  const { account_number, account_prefix, remote_key } = panelEntryOf(panelId)!;
  return { account_number, account_prefix, remote_key };
}

/** Brings the panel online. True if that was necessary. */
async function makeOnline(panelId: Id): Promise<boolean> {
  const isOnline = panelEntryOf(panelId)?.online;
  if (isOnline === undefined) throw new Error('Online status could not be determined');
  if (!isOnline) await bringOnline(panelId);
  return !isOnline;
}

/**
 * Connects to a panel, which takes minutes: asks the user, brings the panel online, creates the job and follows it.
 * There is only one run for each panel at a time, shared by all callers. Closing a dialog ends the run, but not the
 * job, and a message later tells its result.
 */
export function connectionWorkflow(kind: ConnectionKind) {
  const STORE = `followed ${kind.name}`;
  const own = ownJobs(kind.name);
  /** The panels in place of others whose user can choose between the old programming and that of the new panel. */
  const offered = new Set<string>();
  /** The last time that the user did not want a first connection, by panel. */
  const refused = new Map<string, symbol>();
  /** The panels to which the user is sending something. */
  const sentTo = new Set<string>();
  /** Whether the screen is still open that connects a panel only to read it. What was prepared goes there nevertheless. */
  const readers = new Map<string, () => boolean>();

  class Kept {
    /** The last job of each panel. */
    jobs: Record<Id, ConnectionJob> = {};
    /** Counts the questions. On the phone, other dialogs close when it changes. */
    triggered = 0;
    /**
     * The running jobs, without the remote key. Kept over a reload of the page, and until another user signs in, so that
     * `takeUp` can follow them to their end.
     */
    running = JSON.parse(tabStore.get(STORE) ?? '{}') as Record<Id, Running>;

    signedOut(): void {
      this.jobs = {};
    }
    forgetUser(): void {
      this.running = {};
    }
    keep(): void {
      tabStore.set(STORE, JSON.stringify(this.running));
    }
  }
  const kept = service(Kept);
  function keepRunning(panelId: Id, running?: Running): void {
    if (running) kept.running[panelId] = running;
    else delete kept.running[panelId];
    kept.keep();
  }
  const statusOf = (panelId: Id): Status => kept.jobs[panelId]?.status ?? {};

  function note(panel_id: Id, groupID: number, desired: Desired, isOfOthers = false): ConnectionJob {
    const last = kept.jobs[panel_id];
    // The mark of an own job is gone as soon as its end was read, which may have been just now.
    const isOurs = !isOfOthers && (own.has(panel_id, groupID) || (last?.key.groupID === groupID && last.isOurs));
    const keepsOwn = own.keepsOwn(panel_id, groupID);
    kept.jobs[panel_id] = { key: { panel_id, groupID }, desired, isOurs, keepsOwn, status: {}, isLost: false };
    return kept.jobs[panel_id];
  }

  /** Whether this is still the panel's latest job, and the user is signed in. */
  const isFollowed = (job: ConnectionJob) => kept.jobs[job.key.panel_id] === job;

  /** Reads the status until the job has ended. */
  async function watchJob(job: ConnectionJob): Promise<void> {
    while (isFollowed(job)) {
      await readStatus(job, kind);
      if (endOf(job.status)) {
        if (!job.isLost && !job.keepsOwn) own.drop(job.key.panel_id);
        return keepRunning(job.key.panel_id);
      }
      await promiseTimeout(PROPS.initialConnectionWatcherInterval);
    }
  }

  async function conclude(job: ConnectionJob): Promise<void> {
    const { status } = job;
    const end = endOf(status);
    if (end === 'succeeded') return kind.succeeded(job);
    if (!end || isCancelled(status)) throw 'USER_CANCELLED';
    throw new ConnectionFailed();
  }

  const nameOf = (panelId: Id) => panelServices.systemOf(panelId)?.name ?? kind.title;

  /**
   * Tells users who have left the dialog how the job has ended, on whatever screen they are. Not by `alerts`, of which
   * the phone shows few successes.
   */
  async function tellEnd(job: ConnectionJob, systemName: string, comeBack: () => unknown): Promise<void> {
    if (!isFollowed(job)) return;
    const { status, desired } = job;
    if (endOf(status) === 'succeeded') {
      await kind.succeeded(job);
      Popups.toast(`${systemName}: ${kind.done(desired)}`, 'positive');
    } else {
      const wayBack = { stays: true, action: { label: 'Show', run: comeBack } };
      Popups.toast(`${systemName}: ${kind.failed}. ${headingOf(status)}`, 'negative', wayBack);
    }
  }

  /**
   * Follows a job until its dialog is closed. If something is to be sent, waits for the end of the job, whether or not the
   * user looks at it. If a colleague or another tab has begun the job, rejects at its end with `connectedByOthers`.
   */
  async function follow(panel_id: Id, groupID: number, desired: Desired, isOfOthers = false): Promise<void> {
    if (!UserService.auth_token) throw 'STALE_STATE_CALL'; // the next sign-in tells of it
    const job = note(panel_id, groupID, desired, isOfOthers);
    const { account_number, account_prefix } = desired;
    const isSendingAll = panelServices.getsAll(panel_id);
    // After a reload, `checkForRunningJob` also sends what was prepared. `takeUp` must not mark the panel as connected
    // before, or nothing of that would count as unsent.
    if (!isSendingAll && !isOfOthers) keepRunning(panel_id, { groupID, account_number, account_prefix });
    const systemName = nameOf(panel_id);
    const comeBack = notePlace();
    const watching = watchJob(job);
    async function settleOwn(): Promise<void> {
      await watching;
      const end = endOf(job.status);
      if (end === 'succeeded') await kind.succeeded(job);
      if (end) own.drop(panel_id);
    }
    // The cloud still lists the old panel's users, and the app may be closed before the dialog is.
    const watched = job.keepsOwn ? settleOwn() : watching;
    const closed = show('progress', { job, kind, systemName }, UserService.holdSession());
    const isToSend = () => isSendingAll || sentTo.has(String(panel_id));
    if (!isToSend()) await closed;
    if (isToSend() || endOf(job.status)) await watched;
    else void watched.then(() => tellEnd(job, systemName, comeBack));
    await conclude(job);
    if (!job.isOurs) throw connectedByOthers(true);
  }

  /** The number of the job that runs for a panel, if there is one. */
  async function runningJob(panel_id: Id): Promise<number | undefined> {
    try {
      return (await kind.getIncomplete({ panel_id })).Id;
    } catch (failure) {
      if (hasStatus(failure, 404)) return undefined;
      throw failure;
    }
  }

  /** Creates the job and returns its number. If the answer gets lost, checks whether the job is running. */
  async function begin(panelId: Id, desired: Desired, keepsOwn = false): Promise<number> {
    const creating = kind.create(panelId, desired).then(({ Id }) => Id);
    const job = await findIfLost(creating, () => runningJob(panelId));
    own.add(panelId, job, keepsOwn);
    return job;
  }

  /**
   * Whether the user still waits for an answer of the panel. What a screen reads ends with it, as the next screen asks
   * itself. What is sent goes on, on any screen.
   */
  function holdWish(panelId: Id): () => boolean {
    const change = stateChange;
    const isStillIn = UserService.holdSession();
    return () => isStillIn() && (stateChange === change || sentTo.has(String(panelId)));
  }

  /** Asks the user, as long as the answer is wanted. */
  function ask(panelId: Id, isStillWanted = holdWish(panelId)): Promise<ConnectionAnswer | undefined> {
    kept.triggered++;
    return show('confirm', { panelId, kind, offersOwn: offered.has(String(panelId)) }, isStillWanted);
  }
  const isWanted = async (panelId: Id) => (await ask(panelId)) !== undefined;

  /** Connects the panel, and sends it these values. */
  async function establish(panelId: Id, desired: Desired): Promise<void> {
    if (!(await isWanted(panelId))) throw 'USER_CANCELLED';
    await makeOnline(panelId);
    await follow(panelId, await begin(panelId, desired), desired);
  }

  /**
   * Looks at a panel again, after questions that may have been open for hours: a colleague may have connected it, or put
   * in another one than that with this serial number. Returns the job that runs for it, if there is one.
   */
  async function lookAgain(panelId: Id, serial: string | null): Promise<number | undefined> {
    await panelServices.systemChanged(panelId);
    if (await isEstablished(panelId)) throw connectedByOthers();
    const { serial_number: now } = panelEntryOf(panelId)!;
    if (serial && now && serial !== now)
      throw refusal(`This panel was replaced meanwhile. Its serial number is now ${now}. It was not connected.`);
    return runningJob(panelId);
  }

  /** Brings a new panel online. Returns the job of a colleague who has begun to connect it meanwhile. */
  async function prepareFirst(panelId: Id): Promise<number | undefined> {
    const { serial_number } = panelEntryOf(panelId)!;
    return (await makeOnline(panelId)) ? lookAgain(panelId, serial_number) : undefined;
  }

  /** Asks whether to connect a panel for the first time. Returns the job of a colleague who has begun meanwhile. */
  async function askFirst(panelId: Id, isStillWanted: () => boolean): Promise<number | undefined> {
    const { serial_number } = panelEntryOf(panelId)!;
    const answer = await ask(panelId, isStillWanted);
    if (!answer && isStillWanted()) refused.set(String(panelId), Symbol('refused'));
    if (!answer) throw 'USER_CANCELLED';
    const job = await lookAgain(panelId, serial_number);
    if (job !== undefined) return job;
    if (answer === 'keep own') throw KEEPS_OWN;
    return prepareFirst(panelId);
  }

  /**
   * Connects a panel for the first time. If a job is already running, follows that one. `keepsOwn` says that the user
   * has agreed already, and wants the panel's own programming.
   */
  async function establishFirst(panelId: Id, isStillWanted: () => boolean, keepsOwn = false): Promise<void> {
    const isOfOthers = await isHeldElsewhere(panelId);
    const running = await runningJob(panelId); // its dialog was closed, or it was started elsewhere
    if (!isStillWanted()) throw 'USER_CANCELLED';
    if (isOfOthers && running === undefined) throw heldElsewhere();
    const job = running ?? (await (keepsOwn ? prepareFirst(panelId) : askFirst(panelId, isStillWanted)));
    const desired = desiredOf(panelId);
    await follow(panelId, job ?? (await begin(panelId, desired, keepsOwn)), desired, isOfOthers);
  }

  /** Connects without dialogs. Ends with the job, or when the user signs out. */
  async function establishBehind(panelId: Id, keepsOwn: boolean): Promise<void> {
    await makeOnline(panelId);
    const desired = desiredOf(panelId);
    const job = note(panelId, (await runningJob(panelId)) ?? (await begin(panelId, desired, keepsOwn)), desired);
    await watchJob(job);
    await conclude(job);
    if (!job.isOurs) throw connectedByOthers(true);
    await settle(panelId);
  }

  const run = singleFlight(
    (panelId: Id, _work: () => Promise<void>) => String(panelId),
    (_, work) => work(),
  );

  /**
   * Connects a panel for the first time, and sends it what the cloud has saved. If that is the programming of the panel
   * that it replaces, users who send nothing themselves can choose the new panel's own instead.
   */
  async function connectSaved(
    panelId: Id,
    { hasTurn, edits }: ConnectOptions,
    isStillWanted: () => boolean,
  ): Promise<void> {
    const isChoice = !hasTurn && (await isOfReplacedPanel(panelId));
    if (!isStillWanted()) throw 'USER_CANCELLED';
    if (isChoice) offered.add(String(panelId));
    try {
      return await panelServices.connectPrepared(panelId, edits);
    } catch (failure) {
      if (failure !== KEEPS_OWN) throw failure;
    } finally {
      offered.delete(String(panelId));
    }
    await run(panelId, () => establishFirst(panelId, UserService.holdSession(), true)); // as the user has said
  }

  /** Connects a panel for the first time. Returns whether it then has all that was prepared for it, with the edits. */
  async function connectFirst(panelId: Id, options: ConnectOptions, isStillWanted: () => boolean): Promise<boolean> {
    const { hasTurn } = options;
    const isReaderThere = readers.get(String(panelId));
    // The change has only the turn of some lists, but a first connection changes all.
    if (hasTurn && !isWholeNow(panelId)) throw wasReplaced();
    if (hasTurn && !isReaderThere) sentTo.add(String(panelId));
    try {
      const isCarried = (await isToCarry(panelId)) && !(await isKeepingOwn(panelId));
      if (isCarried) await connectSaved(panelId, options, isStillWanted);
      else await run(panelId, () => establishFirst(panelId, isReaderThere ?? isStillWanted));
      return isCarried;
    } catch (failure) {
      if (hasTurn || !asConnectedByOthers(failure)) throw failure;
      return false;
    } finally {
      if (hasTurn) sentTo.delete(String(panelId));
    }
  }

  /** A read that connects a panel changes everything there, so it needs a turn for that. */
  function connectToRead(panelId: Id, isStillWanted: () => boolean): Promise<void> {
    const answer = refused.get(String(panelId));
    return inOrder(panelId, undefined, async () => {
      if (await isEstablished(panelId)) return;
      if (refused.get(String(panelId)) !== answer) throw 'USER_CANCELLED'; // who has just said no is not asked again
      readers.set(String(panelId), isStillWanted);
      await connectFirst(panelId, {}, isStillWanted).finally(() => readers.delete(String(panelId)));
    });
  }

  /** Whether the panel is being connected from here, and is to keep its own programming. */
  const isKeepingOwn = async (panelId: Id) => own.isOpen(panelId) && own.keepsOwn(panelId, await runningJob(panelId));

  /**
   * The program may have ended during a connection after which the panel keeps its own programming. To be called when
   * that is shown. Returns whether something was still to be read.
   */
  async function settle(panelId: Id): Promise<boolean> {
    if (!own.isKeeping(panelId) || !(await isEstablished(panelId)) || (await runningJob(panelId))) return false;
    await kind.readOwn?.(panelId);
    own.drop(panelId);
    return true;
  }

  return {
    settle,
    get triggered(): number {
      return kept.triggered;
    },

    /** Connects even if the panel is already connected, and sends it these values. */
    connect: (panelId: Id, desired: Desired): Promise<void> => run(panelId, () => establish(panelId, desired)),

    isWanted,
    /**
     * Connects without any dialog, for users who have already agreed. Continues on any screen. `keepsOwn` says that they
     * want the panel's own programming.
     */
    connectBehind: (panelId: Id, keepsOwn = false): Promise<void> =>
      run(panelId, () => establishBehind(panelId, keepsOwn)),

    /**
     * To be awaited before any call that must reach the panel. If that had to be connected first, what the screen shows is
     * old. "has edits" tells that these have gone there with the rest. Rejects with "USER_CANCELLED" if the user cancels,
     * and with `connectedByOthers` if something is to be sent that a colleague's programming has overtaken.
     */
    async ensureConnectionReady(
      panelId: Id,
      options: ConnectOptions = {},
    ): Promise<'was ready' | 'was connected' | 'has edits'> {
      if (options.bypass) return 'was ready';
      const isStillWanted = holdWish(panelId);
      if (await isEstablished(panelId)) {
        await makeOnline(panelId);
        return 'was ready';
      }
      if (options.hasTurn) return (await connectFirst(panelId, options, isStillWanted)) ? 'has edits' : 'was connected';
      await connectToRead(panelId, isStillWanted);
      return 'was connected';
    },

    /** Opens the dialog for the running job of a panel, if there is one. */
    async checkForRunningJob(panelId: Id): Promise<void> {
      let job: number | undefined;
      try {
        job = await runningJob(panelId);
      } catch (failure) {
        alerts.push({ type: 'error', text: `Unable to check for running ${kind.name} job`, json: failure });
        log.error(failure);
        throw failure;
      }
      if (job === undefined) {
        await settle(panelId).catch(log.debug);
        return;
      }
      const running = job;
      const isToSend = own.has(panelId, running) && !own.keepsOwn(panelId, running);
      if (isToSend && (await isToCarry(panelId)))
        return inOrder(panelId, undefined, async () => {
          if (await isToCarry(panelId)) await panelServices.connectPrepared(panelId); // another screen may have done it
        });
      const isOfOthers = await isHeldElsewhere(panelId);
      try {
        await run(panelId, () => follow(panelId, running, desiredOf(panelId), isOfOthers));
      } catch (failure) {
        if (!asConnectedByOthers(failure)) throw failure;
      }
    },

    /** Follows a job again that a reload of the page or the end of the session has cut off, and tells its end. */
    takeUp(panelId: Id): void {
      const left = kept.running[panelId];
      if (!left || panelId in kept.jobs) return;
      const { groupID, ...account } = left;
      const job = note(panelId, groupID, { ...account, remote_key: null });
      const [systemName, comeBack] = [nameOf(panelId), notePlace()];
      void watchJob(job).then(() => tellEnd(job, systemName, comeBack));
    },

    kind,
    /** Whether a connection was begun here whose end is not known, so that it may have succeeded. */
    mayHaveConnected: own.isOpen,
    jobOf: (panelId: Id): ConnectionJob | undefined => kept.jobs[panelId],
    /** Whether a job is running, even if its dialog was closed. */
    isAtWork: (panelId: Id): boolean => panelId in kept.jobs && !endOf(statusOf(panelId)),
    getJobData: statusOf,
    didJobSucceed: (panelId: Id): boolean => endOf(statusOf(panelId)) === 'succeeded',
    didJobFail: (panelId: Id): boolean => endOf(statusOf(panelId)) === 'failed',
    jobCompleted: (panelId: Id): boolean => endOf(statusOf(panelId)) !== undefined,
  };
}
