import type { Id } from '@/common/api/odata';
import { refusal } from '@/common/ui/failures';
import { holdPage } from '@/common/ui/hold-page';

// The tabs of one browser share the marks of their connection jobs. These locks tell which of them programs a panel.

const nameOf = (panelId: Id) => `unsent panel ${panelId}`;
/** Missing in old browsers. */
const locks = () => navigator.locks as LockManager | undefined;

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

/** For work that sends everything to the panel. Rejects if that is being done already. Closing the page asks first. */
export const holdPanel = async (panelId: Id, work: () => Promise<void>): Promise<void> =>
  locks()?.request(nameOf(panelId), { ifAvailable: true }, (lock) => {
    if (!lock) throw heldElsewhere();
    return holdPage(work);
  }) ?? holdPage(work);
