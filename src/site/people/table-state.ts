import type { TableState } from '@/common/widgets/columns';
import { useSessionStorage } from '@vueuse/core';

/** How a list of people or roles stands. It is kept until the browser's tab is closed. */
export const tableState = (name: string, order: string) =>
  useSessionStorage<TableState>(`table:${name}`, { search: '', order, page: 1, size: 25, shown: [] });
