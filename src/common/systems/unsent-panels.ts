import type { Id } from '@/common/api/odata';
import { UserService } from '@/common/session/user-service';

/**
 * The panels that this user is connecting for the first time, replacing or restoring, until they have all that was to be
 * sent to them. Their ids outlast the end of the program, for each user separately, as several people can share a phone.
 */
export function unsentPanels() {
  const place = `unsentPanels:${UserService.user?.id}`;
  const all = (): Id[] => JSON.parse(localStorage.getItem(place) ?? '[]') as Id[];
  const without = (id: Id) => all().filter((one) => String(one) !== String(id));
  function store(ids: readonly Id[]): void {
    if (ids.length) localStorage.setItem(place, JSON.stringify(ids));
    else localStorage.removeItem(place);
  }
  return {
    all,
    add: (id: Id): void => store([...without(id), id]),
    drop: (id: Id): void => store(without(id)),
  };
}

const lockOf = (panelId: Id) => `unsent panel ${panelId}`;
/** Missing in old browsers. */
const locks = () => navigator.locks as LockManager | undefined;
/** Lets other tabs know that this one is sending to the panel. */
export const holdPanel = async (panelId: Id, work: () => Promise<void>): Promise<void> =>
  locks()?.request(lockOf(panelId), { mode: 'shared' }, work) ?? work();
/** Whether any tab is sending to the panel. */
export async function isHeld(panelId: Id): Promise<boolean> {
  const state = await locks()?.query();
  return state?.held?.some(({ name }) => name === lockOf(panelId)) === true;
}
