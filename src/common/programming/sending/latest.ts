import type { Id } from '@/common/api/odata';
import { sameId } from '@/common/lib/model';
import { toRaw } from 'vue';
import type { Panel } from '../panel';

/** The last thing that this user has sent to each panel, or deleted there. */
const latest = new Map<string, symbol>();

/** To be called when the user sends or deletes something. Returns whether that is still the last thing. */
export function beginWork(panelId: Id | null): () => boolean {
  const [key, mark] = [String(panelId), Symbol('work')];
  latest.set(key, mark);
  return () => latest.get(key) === mark;
}

interface Running {
  readonly panel: Panel;
  readonly end: Promise<unknown>;
}
const running = new Set<Running>();

/**
 * To be put around a send. If the user has sent something to this panel on an earlier screen, and that is still on its way,
 * this waits for it: items travel whole, so each of the two would undo the other. Sends from one screen know each other.
 */
export async function afterEarlierScreens<T>(panel: Panel, send: () => Promise<T>): Promise<T> {
  const isEarlier = (one: Running) => sameId(one.panel.panel_id, panel.panel_id) && toRaw(one.panel) !== toRaw(panel);
  const earlier = [...running].filter(isEarlier).map(({ end }) => end);
  const end = Promise.allSettled(earlier).then(send);
  const one = { panel, end };
  running.add(one);
  return end.finally(() => running.delete(one));
}
