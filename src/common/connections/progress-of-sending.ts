import type { Id } from '@/common/api/odata';
import { service } from '@/common/lib/service';
import type { Step } from './progress';

// How far the programming is that a panel gets after its first connection.

const PARTS = {
  panel: { title: 'Prepare the Panel', active: 'Preparing the Panel' },
  programming: { title: 'Send the Programming', active: 'Sending the Programming' },
  users: { title: 'Send the Users', active: 'Sending the Users' },
};
type Part = keyof typeof PARTS;
const ORDER = Object.keys(PARTS) as Part[];

interface Sending {
  readonly part: Part;
  /** How many items of this part the panel has taken or refused. */
  done: number;
  readonly of: number;
}
class Sendings {
  /** By panel. Stays if it has failed, and is gone once the panel has everything. */
  now: Partial<Record<Id, Sending>> = {};
  signedOut(): void {
    this.now = {};
  }
}
const sendings = service(Sendings);

/** To be called when a part begins. `of` is the number of its items, if that is known. */
export function beginPart(panelId: Id, part: Part, of = 0): void {
  sendings.now[panelId] = { part, done: 0, of };
}
export function noteItemDone(panelId: Id): void {
  const sending = sendings.now[panelId];
  if (sending) sending.done++;
}
export function noteAllSent(panelId: Id): void {
  delete sendings.now[panelId];
}

/** "12 of 30", or empty if that is not known. */
export function countOf(panelId: Id): string {
  const { done, of } = sendings.now[panelId] ?? { done: 0, of: 0 };
  return of ? `${Math.min(done, of)} of ${of}` : '';
}

/** The steps that follow those of the connection, with their numbers from `first` on. */
export function sendingSteps(panelId: Id, first: number, isConnected: boolean, isSending: boolean): Step[] {
  const { part, done, of } = sendings.now[panelId] ?? { part: 'panel', done: 0, of: 0 };
  const isOver = !isSending && !sendings.now[panelId];
  return ORDER.map((one, place): Step => {
    const { title: name, active } = PARTS[one];
    const title = `${first + place}. ${name}`;
    const before = place - ORDER.indexOf(part);
    if (!isConnected || (!isOver && before > 0)) return { title, state: 'next', details: [] };
    if (isOver || before < 0) return { title, state: 'done', note: 'Success', details: [] };
    if (!isSending) return { title, state: 'failed', note: 'Failed', details: [] };
    return { title: active, state: 'now', note: countOf(panelId), percent: of && (100 * done) / of, details: [] };
  });
}
