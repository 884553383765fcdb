import { showWithWayBack } from '@/common/forms/failed-saves';
import { LostOrder } from '@/common/jobs/place-order';
import { firstFew } from '@/common/lib/first-few';
import { holdPage } from '@/common/lib/hold-page';
import { withCommas } from '@/common/lib/numbers';
import { wait } from '@/common/lib/wait';
import { lastRun } from '@/common/lib/last-run';
import { service } from '@/common/lib/service';
import { HOUR } from '@/common/lib/time-spans';
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { readAlert } from '@/common/ui/alert-text';
import { alerts } from '@/common/ui/alerts';
import { type NotedPlace, notePlace } from '@/common/ui/leaving';
import { markRaw } from 'vue';

/** The time between two orders, in milliseconds. */
const PAUSE = 200;

/** How long the last of the ordered updates may take, in milliseconds. */
const LONGEST_UPDATE = HOUR;

/** A system in the list of those that can be updated. */
export interface Updatable {
  readonly PanelId: number;
  readonly SystemName: string;
  readonly CustomerName: string;
  /** The version that it has now. */
  readonly PanelVersion: string;
}

const begin = lastRun();
/** The page on which the last run was started. */
let place: NotedPlace;

/** Orders the updates of many systems, one after the other, whatever page is open. There is only one run at a time. */
class UpdateRuns {
  isRunning = false;
  /** The systems of the running run, or of the last one. */
  systems: readonly Updatable[] = [];
  sent = 0;
  accepted = 0;
  /** The panels whose order the cloud has refused. */
  refused: readonly number[] = [];
  /**
   * The number of orders without an answer. The cloud may have accepted them, so their panels are not offered again.
   */
  unknown = 0;
  /** The panels that got their order in an earlier run. */
  earlier: readonly number[] = [];

  /** The panels that need no other order. */
  get taken(): Set<number> {
    const refused = new Set(this.refused);
    const panels = this.systems.map(({ PanelId }) => PanelId);
    return new Set([...this.earlier, ...panels.filter((id) => !refused.has(id))]);
  }

  /**
   * Resolves when the cloud has answered each order. If some were not taken, a message leads back to the page as it is
   * now.
   */
  async start<System extends Updatable>(systems: readonly System[], order: (one: System) => Promise<unknown>) {
    if (this.isRunning) throw new Error('Updates are being sent already');
    const isOver = begin();
    place = notePlace().place;
    const earlier = [...this.taken];
    const none = { sent: 0, accepted: 0, refused: [], unknown: 0 };
    Object.assign(this, { isRunning: true, systems: markRaw([...systems]), ...none, earlier });
    const notSent: string[] = [];
    const notKnown: string[] = [];
    const noteFailure = ({ PanelId, SystemName, CustomerName }: System, json: unknown) => {
      if (isOver()) return;
      const name = `${SystemName} of ${CustomerName}`;
      if (json instanceof LostOrder) {
        this.unknown++;
        notKnown.push(name);
        return;
      }
      this.refused = [...this.refused, PanelId];
      notSent.push(`${name} (${readAlert({ type: 'error', json })?.text})`);
    };
    const sendAll = async () => {
      const answers: Promise<unknown>[] = [];
      const begun = Date.now();
      for (const system of systems) {
        // Counts by the clock, because a tab in the background wakes up rarely, and then sends everything that is due.
        const early = begun + PAUSE * (answers.length + 1) - Date.now();
        if (early > 0) await wait(early);
        if (isOver()) return;
        const noteSuccess = () => {
          this.accepted++;
        };
        answers.push(order(system).then(noteSuccess, (failure) => noteFailure(system, failure)));
        this.sent++;
      }
      await Promise.all(answers);
    };
    await holdPage(sendAll).finally(() => DashboardDataService.forceDashboardReload(LONGEST_UPDATE));
    if (isOver()) return;
    this.isRunning = false;
    tell(notSent, notKnown);
  }

  /** Forgets a run that has ended. From then on the cloud tells which panels are being updated. */
  forget(): void {
    if (!this.isRunning) Object.assign(this, { systems: [], earlier: [] });
  }

  signedOut(): void {
    const left = this.systems.length - this.accepted;
    const text = `${withCommas(left)} of ${withCommas(this.systems.length)} updates were not confirmed before the session ended`;
    if (this.isRunning && left) showWithWayBack({ text, place });
    begin();
    this.isRunning = false;
    this.forget();
  }
}

function tell(notSent: readonly string[], notKnown: readonly string[]): void {
  const problems = [
    notSent.length && `Not sent: ${firstFew(notSent)}`,
    notKnown.length &&
      `No answer came for ${firstFew(notKnown)}. They may be updating: look before you send them again.`,
  ].filter(Boolean);
  if (!problems.length) {
    alerts.push({ type: 'success', text: 'Panel updates were successfully submitted.' });
    return;
  }
  const text =
    'Some System Updates encountered errors.  Please refer to the Remote Update Dashboard for more information.';
  showWithWayBack({ text: [text, ...problems].join(' '), place });
}

export const UpdateRun = service(UpdateRuns);
