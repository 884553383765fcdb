import type { Id } from '@/common/api/odata';

/**
 * The connection job that was begun last in this browser, by panel, until its end is known. It outlasts the end of the
 * program: who comes back also sends what was prepared for the panel. After a colleague's job, the colleague does.
 */
export function ownJobs(kind: string) {
  const place = (panelId: Id) => `${kind} of panel ${panelId}`;
  const read = (panelId: Id) => localStorage.getItem(place(panelId));
  const KEPT = ' keeps own';
  const markOf = (job?: number) => `${job}${KEPT}`;
  return {
    /** `keepsOwn` says that nothing is sent to the panel after its first connection. */
    add: (panelId: Id, job: number, keepsOwn = false): void =>
      localStorage.setItem(place(panelId), keepsOwn ? markOf(job) : String(job)),
    has: (panelId: Id, job: number): boolean => [String(job), markOf(job)].includes(read(panelId)!),
    keepsOwn: (panelId: Id, job?: number): boolean => read(panelId) === markOf(job),
    /** Whether the end of one is not known after which the panel keeps its own programming. */
    isKeeping: (panelId: Id): boolean => read(panelId)?.endsWith(KEPT) === true,
    /** Whether the end of one is not known yet. */
    isOpen: (panelId: Id): boolean => read(panelId) !== null,
    drop: (panelId: Id): void => localStorage.removeItem(place(panelId)),
  };
}
