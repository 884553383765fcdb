import type { Id } from '@/common/api/odata';
import { holdPage } from '@/common/lib/hold-page';
import { refusal } from '@/common/ui/failures';

// The tabs of one browser share the marks of their connection jobs. These locks tell which of them programs a panel.

const nameOf = (panelId: Id) => `unsent panel ${panelId}`;
/** Missing in old browsers. */
export const locks = () => navigator.locks as LockManager | undefined;

export const heldElsewhere = () =>
  refusal('This panel is already being programmed in another window. Go on there, or try again when that has ended.');

/** Whether any tab is sending everything to the panel. */
export async function isHeld(panelId: Id): Promise<boolean> {
  const state = await locks()?.query();
  return state?.held?.some(({ name }) => name === nameOf(panelId)) === true;
}

/** Resolves when no tab is sending everything to the panel. */
export async function untilFree(panelId: Id): Promise<void> {
  while (await isHeld(panelId)) await locks()?.request(nameOf(panelId), () => {});
}

/** What this window does or is to do, one name for each work. */
const own: string[] = [];

/**
 * For work that sends everything to the panel. Waits for such work that was begun in this window, and rejects if another
 * one does it. Closing the page asks first. The work must not come here again, as it would wait for itself.
 */
export async function holdPanel(panelId: Id, work: () => Promise<void>): Promise<void> {
  const name = nameOf(panelId);
  const ifAvailable = !own.includes(name);
  const begin = (lock: Lock | null) => {
    if (!lock) throw heldElsewhere();
    return work();
  };
  own.push(name);
  try {
    await holdPage(() => locks()?.request(name, { ifAvailable }, begin) ?? work());
  } finally {
    own.splice(own.indexOf(name), 1);
  }
}
