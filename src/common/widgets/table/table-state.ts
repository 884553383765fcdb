import { useSessionStorage } from '@vueuse/core';
import type { TableState } from './columns';

/** How a list stands, for `held`. It is kept until the browser's tab is closed, so `name` says whose list it is. */
export const tableState = (name: string, order: string, size = 25) =>
  useSessionStorage<TableState>(`table:${name}`, { search: '', order, page: 1, size, shown: [] });
