import type { Id } from '@/common/api/odata';

/**
 * The connection job that was begun last in this browser, by panel, until its end is known. It outlasts the end of the
 * program: who comes back also sends what was prepared for the panel. After a colleague's job, the colleague does.
 */
export function ownJobs(kind: string) {
  const place = (panelId: Id) => `${kind} of panel ${panelId}`;
  return {
    add: (panelId: Id, job: number): void => localStorage.setItem(place(panelId), String(job)),
    has: (panelId: Id, job: number): boolean => localStorage.getItem(place(panelId)) === String(job),
    /** Whether the end of one is not known yet. */
    isOpen: (panelId: Id): boolean => localStorage.getItem(place(panelId)) !== null,
    drop: (panelId: Id): void => localStorage.removeItem(place(panelId)),
  };
}
