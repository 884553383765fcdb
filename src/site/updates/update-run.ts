import { LostOrder } from '@/common/jobs/place-order';
import { wait } from '@/common/lib/wait';
import { lastRun } from '@/common/lib/last-run';
import { service } from '@/common/lib/service';
import { readAlert } from '@/common/ui/alert-text';
import { alerts } from '@/common/ui/alerts';
import { useEventListener } from '@vueuse/core';
import { markRaw } from 'vue';

/** The cloud gets an order every so many milliseconds. */
const PACE = 200;
/** An alert has room for so many names. */
const TOLD = 5;

/** A system that is to be updated, as it is listed. */
export interface Listed {
  readonly PanelId: number;
  readonly SystemName: string;
  readonly CustomerName: string;
  /** What it has now. */
  readonly PanelVersion: string;
}

const begin = lastRun();

/** Orders the updates of many systems, one after another, whatever page is open. There is one run at a time. */
class UpdateRuns {
  isRunning = false;
  /** Those of the run that is at work, or that ended last. */
  systems: readonly Listed[] = [];
  sent = 0;
  /** The panels whose order the cloud has not taken. */
  refused: readonly number[] = [];
  /** How many orders got no answer. They may have been taken, so their panels are not offered again. */
  unknown = 0;
  /** The panels of the runs before that have theirs. */
  earlier: readonly number[] = [];

  /** The panels that need no order any more. */
  get taken(): Set<number> {
    const refused = new Set(this.refused);
    const panels = this.systems.map(({ PanelId }) => PanelId);
    return new Set([...this.earlier, ...panels.filter((id) => !refused.has(id))]);
  }

  /** Resolves when the cloud has answered each order. */
  async start<System extends Listed>(systems: readonly System[], order: (one: System) => Promise<unknown>) {
    if (this.isRunning) throw new Error('Updates are being sent already');
    const isOver = begin();
    const earlier = [...this.taken];
    Object.assign(this, { isRunning: true, systems: markRaw([...systems]), sent: 0, refused: [], unknown: 0, earlier });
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
    const letGo = useEventListener('beforeunload', (event) => event.preventDefault());
    try {
      const answers: Promise<unknown>[] = [];
      const begun = Date.now();
      for (const system of systems) {
        // By the clock: a tab in the background wakes up rarely, and then sends all that is due.
        const early = begun + PACE * (answers.length + 1) - Date.now();
        if (early > 0) await wait(early);
        if (isOver()) return;
        answers.push(order(system).catch((failure) => noteFailure(system, failure)));
        this.sent++;
      }
      await Promise.all(answers);
    } finally {
      letGo();
    }
    if (isOver()) return;
    this.isRunning = false;
    tell(notSent, notKnown);
  }

  /** What a run that has ended sent is judged by what the cloud says of it. */
  forget(): void {
    if (!this.isRunning) Object.assign(this, { systems: [], earlier: [] });
  }

  signedOut(): void {
    const left = this.systems.length - this.sent;
    if (this.isRunning && left) {
      const text = `${left} of ${this.systems.length} updates were not sent, because the session ended.`;
      alerts.push({ type: 'error', text, stays: true });
    }
    begin();
    this.isRunning = false;
    this.forget();
  }
}

function listed(names: readonly string[]): string {
  const rest = names.length - TOLD;
  return [...names.slice(0, TOLD), ...(rest > 0 ? [`and ${rest} more`] : [])].join(', ');
}

function tell(notSent: readonly string[], notKnown: readonly string[]): void {
  const told = [
    notSent.length && `Not sent: ${listed(notSent)}`,
    notKnown.length && `No answer came for ${listed(notKnown)}. They may be updating: look before you send them again.`,
  ].filter(Boolean);
  if (!told.length) {
    alerts.push({ type: 'success', text: 'Panel updates were successfully submitted.' });
    return;
  }
  const text =
    'Some System Updates encountered errors.  Please refer to the Remote Update Dashboard for more information.';
  alerts.push({ type: 'error', text: [text, ...told].join(' '), stays: true });
}

export const UpdateRun = service(UpdateRuns);
