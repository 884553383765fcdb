import { useSessionStorage } from '@vueuse/core';
import type { TableState } from './columns';

/** The state of a table, for its property `sharedState`. Kept under `name` until the browser's tab is closed. */
export const tableState = (name: string, order: string, size = 25) =>
  useSessionStorage<TableState>(`table:${name}`, { search: '', order, page: 1, size, shown: [] });
