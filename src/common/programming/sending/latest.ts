import type { Id } from '@/common/api/odata';

/** The last thing that this user has sent to each panel, or deleted there. */
const latest = new Map<string, symbol>();

/** To be called when the user sends or deletes something. Returns whether that is still the last thing. */
export function beginWork(panelId: Id | null): () => boolean {
  const [key, mark] = [String(panelId), Symbol('work')];
  latest.set(key, mark);
  return () => latest.get(key) === mark;
}
