import { hasStatus, isUnanswered } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { appProperties } from '@/common/config/app-properties';
import { PROPS } from '@/common/config/props';
import { log } from '@/common/lib/log';
import { panelServices, isOffline, panelEntryOf } from '@/common/programming/panel-services';
import { hasSaved, isOfPanelBefore } from '@/common/programming/saved';
import { screenLeft, stateChange } from '@/common/router/current';
import { service } from '@/common/lib/service';
import { singleFlight } from '@/common/lib/single-flight';
import { UserService } from '@/common/session/user-service';
import { ClientEventsService } from './client-events';
import { alerts } from '@/common/ui/alerts';
import { notePlace } from '@/common/ui/leaving';
import { openDialog, Popups } from '@/common/ui/popups';
import type { ConnectionJob, ConnectionKind, Desired } from './connection-kind';
import { ConnectionFailed, endOf, headingOf, isCancelled, readStatus, type Status } from './progress';
import { promiseTimeout } from '@vueuse/core';

interface ConnectOptions {
  /** Lets the call through as it is: for reading what a first connection needs. */
  readonly bypass?: boolean;
}

const DIALOGS = {
  fieldkit: { confirm: () => import('./confirm.phone.vue'), progress: () => import('./progress.phone.vue') },
  tradewell: { confirm: () => import('./confirm.site.vue'), progress: () => import('./progress.site.vue') },
};
async function show<R>(name: 'confirm' | 'progress', props: object): Promise<R | undefined> {
  const dialog = await DIALOGS[appProperties.type!][name]();
  return openDialog<R>(dialog.default, props);
}

const bringOnline = singleFlight(String, (panelId: Id) => panelServices.bringOnline(panelId));
const readEvents = singleFlight(String, (panelId: Id) => ClientEventsService.initialConnection.getEvents(panelId));

/** The cloud is asked once more before a panel counts as new: it may have been connected meanwhile. */
async function isEstablished(panelId: Id): Promise<boolean> {
  const { hasBeenEstablished } = ClientEventsService.initialConnection;
  if (!hasBeenEstablished(panelId)) await readEvents(panelId);
  return hasBeenEstablished(panelId);
}

/**
 * The first connection puts the panel's own programming in place of what was prepared for it: that is sent again then.
 */
async function isToCarry(panelId: Id): Promise<boolean> {
  const isConnected = ClientEventsService.initialConnection.hasBeenEstablished(panelId);
  if (isConnected || panelServices.isSendingAll(panelId) || !UserService.canEditProgramming()) return false;
  return isOffline(panelId) || ((await hasSaved(panelId)) && !(await isOfPanelBefore(panelId)));
}

function desiredOf(panelId: Id): Desired {
  const { account_number, account_prefix, remote_key } = panelEntryOf(panelId)!;
  return { account_number, account_prefix, remote_key };
}

/** True when the panel had to be brought online for it. */
async function makeOnline(panelId: Id): Promise<boolean> {
  const isOnline = panelEntryOf(panelId)?.online;
  if (isOnline === undefined) throw new Error('Online status could not be determined');
  if (!isOnline) await bringOnline(panelId);
  return !isOnline;
}

/**
 * Connects to a panel in a job of minutes: asks, brings the panel online, creates the job and follows it. A panel has
 * one run at a time, which all who ask meanwhile share. However its dialogs are closed, the run ends. The job goes on
 * then, and the user is told how it ended.
 */
export function connectionWorkflow(kind: ConnectionKind) {
  class Kept {
    /** The last job of each panel. */
    jobs: Record<Id, ConnectionJob> = {};
    /** Counts the questions: what else is open on the phone makes way for them. */
    triggered = 0;

    signedOut(): void {
      this.jobs = {};
    }
  }
  const kept = service(Kept);
  const statusOf = (panelId: Id): Status => kept.jobs[panelId]?.status ?? {};

  function note(panel_id: Id, groupID: number, desired: Desired): ConnectionJob {
    kept.jobs[panel_id] = { key: { panel_id, groupID }, desired, status: {}, isLost: false };
    return kept.jobs[panel_id];
  }

  /** The user is signed in, and the panel has no newer job. */
  const isFollowed = (job: ConnectionJob) => kept.jobs[job.key.panel_id] === job;

  /** Asks how it stands until it has ended. */
  async function watchJob(job: ConnectionJob): Promise<void> {
    while (isFollowed(job)) {
      await readStatus(job, kind);
      if (endOf(job.status)) return;
      await promiseTimeout(PROPS.initialConnectionWatcherInterval);
    }
  }

  async function conclude({ key, status }: ConnectionJob): Promise<void> {
    const end = endOf(status);
    if (end === 'succeeded') return kind.succeeded(key.panel_id);
    if (!end || isCancelled(status)) throw 'USER_CANCELLED';
    throw new ConnectionFailed();
  }

  /** For who has left it: says how it ended, wherever they are by then. The phone shows no alert of a success. */
  async function tellEnd(job: ConnectionJob, systemName: string, comeBack: () => unknown): Promise<void> {
    if (!isFollowed(job)) return;
    const { key, status, desired } = job;
    if (endOf(status) === 'succeeded') {
      await kind.succeeded(key.panel_id);
      Popups.toast(`${systemName}: ${kind.done(desired)}`, 'positive');
    } else {
      const wayBack = { stays: true, action: { label: 'Show', run: comeBack } };
      Popups.toast(`${systemName}: ${kind.failed}. ${headingOf(status)}`, 'negative', wayBack);
    }
  }

  /**
   * Until its dialog is closed. Who sends everything waits for the end: the cloud has no copy of that any more by then.
   */
  async function follow(panel_id: Id, groupID: number, desired: Desired): Promise<void> {
    const job = note(panel_id, groupID, desired);
    const systemName = panelServices.systemOf(panel_id)?.name ?? kind.title;
    const comeBack = notePlace();
    const watched = watchJob(job);
    const closed = show('progress', { job, kind, systemName });
    await (panelServices.isSendingAll(panel_id) ? watched : closed);
    if (!endOf(job.status)) void watched.then(() => tellEnd(job, systemName, comeBack));
    await conclude(job);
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

  /** The number of the new job. It may run although the answer to its order was lost. */
  async function begin(panelId: Id, desired: Desired): Promise<number> {
    try {
      return (await kind.create(panelId, desired)).Id;
    } catch (failure) {
      const job = isUnanswered(failure) ? await runningJob(panelId) : undefined;
      if (job === undefined) throw failure;
      return job;
    }
  }

  /** The question ends at once when the user leaves: the next screen asks for itself. */
  async function isWanted(panelId: Id): Promise<boolean> {
    kept.triggered++;
    return (await Promise.race([show('confirm', { panelId, kind }), screenLeft()])) === true;
  }

  /** Without `wanted` the panel is given what its record holds. */
  async function establish(panelId: Id, wanted?: Desired): Promise<void> {
    if (!(await isWanted(panelId))) throw 'USER_CANCELLED';
    await makeOnline(panelId);
    const desired = wanted ?? desiredOf(panelId);
    await follow(panelId, await begin(panelId, desired), desired);
  }

  /** It ends with the job, or when the user signs out. */
  async function establishBehind(panelId: Id): Promise<void> {
    await makeOnline(panelId);
    const desired = desiredOf(panelId);
    const job = note(panelId, await begin(panelId, desired), desired);
    await watchJob(job);
    await conclude(job);
  }

  const run = singleFlight(
    (panelId: Id, _work: () => Promise<void>) => String(panelId),
    (_, work) => work(),
  );

  return {
    get triggered(): number {
      return kept.triggered;
    },

    /** Connects whatever was before, and gives the panel these values. */
    connect: (panelId: Id, desired: Desired): Promise<void> => run(panelId, () => establish(panelId, desired)),

    isWanted,
    /** For who has agreed before: no dialog opens, and it goes on whatever screen is open. */
    connectBehind: (panelId: Id): Promise<void> => run(panelId, () => establishBehind(panelId)),

    /**
     * To be awaited before anything that must reach the panel. Answers nothing when the panel had to be connected
     * first, so what is shown of it is old; rejects with "USER_CANCELLED" when the user backs out.
     */
    ensureConnectionReady: async (
      panelId: Id,
      { bypass }: ConnectOptions = {},
    ): Promise<{ reload: boolean } | undefined> => {
      if (bypass) return { reload: false };
      const change = stateChange;
      if (await isEstablished(panelId)) return { reload: await makeOnline(panelId) };
      if (await isToCarry(panelId)) {
        if (stateChange !== change) throw 'USER_CANCELLED';
        await panelServices.connectPrepared(panelId);
        return undefined;
      }
      await run(panelId, async () => {
        // One that was left, or begun elsewhere, still runs.
        const job = await runningJob(panelId);
        if (stateChange !== change) throw 'USER_CANCELLED';
        await (job === undefined ? establish(panelId) : follow(panelId, job, desiredOf(panelId)));
      });
      return undefined;
    },

    /** Follows the job that runs for a panel, if there is one. */
    async checkForRunningJob(panelId: Id): Promise<void> {
      let job: number | undefined;
      try {
        job = await runningJob(panelId);
      } catch (failure) {
        alerts.push({ type: 'error', text: `Unable to check for running ${kind.name} job`, json: failure });
        log.error(failure);
        throw failure;
      }
      if (job === undefined) return;
      if (await isToCarry(panelId)) return panelServices.connectPrepared(panelId);
      const running = job;
      await run(panelId, () => follow(panelId, running, desiredOf(panelId)));
    },

    kind,
    jobOf: (panelId: Id): ConnectionJob | undefined => kept.jobs[panelId],
    /** Also when its dialog was closed. */
    isAtWork: (panelId: Id): boolean => panelId in kept.jobs && !endOf(statusOf(panelId)),
    getJobData: statusOf,
    didJobSucceed: (panelId: Id): boolean => endOf(statusOf(panelId)) === 'succeeded',
    didJobFail: (panelId: Id): boolean => endOf(statusOf(panelId)) === 'failed',
    jobCompleted: (panelId: Id): boolean => endOf(statusOf(panelId)) !== undefined,
  };
}
