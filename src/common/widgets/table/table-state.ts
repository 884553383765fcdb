import { useSessionStorage } from '@vueuse/core';
import type { TableState } from './columns';

/** The state of a table, for its property `sharedState`. Kept under `name` until the browser's tab is closed. */
export const tableState = (name: string, order: string, size = 25) =>
  useSessionStorage<TableState>(`table:${name}`, { search: '', order, page: 1, size, shown: [] });

/**
 * To be called when something was added to the list of a table with this name in `remember`. The search that is kept for
 * "Back" could hide it.
 */
export function endSearch(name: string): void {
  const kept = sessionStorage.getItem(`table:${name}`);
  if (kept) sessionStorage.setItem(`table:${name}`, JSON.stringify({ ...JSON.parse(kept), search: '' }));
}
