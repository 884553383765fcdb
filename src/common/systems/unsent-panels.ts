import type { Id } from '@/common/api/odata';
import { appProperties } from '@/common/config/app-properties';
import { service } from '@/common/lib/service';
import { ownList } from '@/common/session/own-list';
import { type Alert, alerts } from '@/common/ui/alerts';
import { Popups } from '@/common/ui/popups';

/**
 * The panels that this user is connecting for the first time, replacing or restoring, until they have all that was to be
 * sent to them.
 */
export const unsentPanels = () => ownList<Id>('unsentPanels', (id) => id);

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

class Unfinished {
  /**
   * Sends again what was prepared for a panel and has not all reached it. It exists only here, as the first connection
   * has replaced the cloud's copy. Therefore it outlasts the end of the session, until the user signs out.
   */
  sends: Partial<Record<Id, () => Promise<void>>> = {};

  forgetUser(): void {
    this.sends = {};
  }
}
export const unfinished = service(Unfinished);

/** Asks before everything is sent to a panel once more. Others may have changed it since the first try. */
export const mayOverwrite = (name: string): Promise<boolean> =>
  Popups.confirm(
    'Send Everything Again?',
    `This replaces all programming of ${name}. What others have changed there since the first try is lost.`,
    'Send Again',
    { danger: true },
  );

/** Asks whether to give up the rest. */
export async function askToDrop(panelId: Id, name: string): Promise<void> {
  const words = `What was prepared for ${name} has not all reached the panel, and exists nowhere else.`;
  if (await Popups.confirm('Discard the Rest?', words, 'Discard', { danger: true, cancel: 'Keep It' }))
    delete unfinished.sends[panelId];
}

/**
 * Offers to send the rest, in a message. On the phone the panel's lists go on offering it after that was closed. On the
 * site the message comes again, unless the user discards the rest.
 */
export function offerRest(panelId: Id, name: string): Pick<Alert, 'title' | 'stays' | 'action' | 'closed'> {
  async function closed(): Promise<void> {
    if (!unfinished.sends[panelId]) return;
    await askToDrop(panelId, name);
    const text = 'Not all that was prepared for this panel has reached it.';
    if (unfinished.sends[panelId]) alerts.push({ type: 'warning', text, ...offerRest(panelId, name) });
  }
  return {
    title: name,
    stays: true,
    action: { label: 'Send Again', run: () => unfinished.sends[panelId]?.() },
    ...(appProperties.type === 'tradewell' && { closed: () => void closed() }),
  };
}
