import type { Id } from '@/common/api/odata';
import { appProperties } from '@/common/config/app-properties';
import { service } from '@/common/lib/service';
import { lostAtSignOut } from '@/common/session/may-sign-out';
import { ownList } from '@/common/session/own-list';
import { type Alert, alerts } from '@/common/ui/alerts';
import { Popups } from '@/common/ui/popups';
import { until } from '@vueuse/core';
import { keptProgramming } from './kept-programming';

/**
 * The panels that this user is connecting for the first time, replacing or restoring, until they have all that was to be
 * sent to them.
 */
export function unsentPanels() {
  const panels = ownList<Id>('unsentPanels', (id) => id);
  const kept = keptProgramming();
  return {
    ...panels,
    drop(panelId: Id): void {
      panels.drop(panelId);
      kept.drop(panelId);
    },
  };
}

lostAtSignOut.add(() => keptProgramming().all().length > 0);

class Unfinished {
  /**
   * Sends again what was prepared for a panel and has not all reached it. It exists only here, as the first connection
   * has replaced the cloud's copy. Therefore it outlasts the end of the session, until the user signs out.
   */
  sends: Partial<Record<Id, () => Promise<void>>> = {};

  signsOut(): void {
    const kept = keptProgramming();
    for (const { panelId } of kept.all()) kept.drop(panelId);
  }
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
  if (!(await Popups.confirm('Discard the Rest?', words, 'Discard', { danger: true, cancel: 'Keep It' }))) return;
  const { readOwnUsers } = await import('@/common/connections/initial-connection-service');
  await readOwnUsers(panelId); // until then the lists show the old ones, and say that they are not on the panel
  delete unfinished.sends[panelId];
  unsentPanels().drop(panelId);
}

/**
 * Offers to send the rest, in a message. On the phone the panel's lists go on offering it after that was closed. On the
 * site the message comes again, unless the user discards the rest.
 */
export function offerRest(panelId: Id, name: string): Pick<Alert, 'title' | 'stays' | 'action' | 'closed' | 'until'> {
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
    until: until(() => unfinished.sends[panelId] !== undefined).toBe(false),
    ...(appProperties.type === 'tradewell' && { closed: () => void closed() }),
  };
}
