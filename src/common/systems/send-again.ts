import type { Id } from '@/common/api/odata';
import { service } from '@/common/lib/service';
import { inOrder } from '@/common/programming/sending/turns';
import { UserService } from '@/common/session/user-service';
import { type Alert, alerts } from '@/common/ui/alerts';
import { showFailure } from '@/common/ui/failures';
import { Popups } from '@/common/ui/popups';
import { until } from '@vueuse/core';
import { unsentPanels } from './unsent-panels';

class SendAgain {
  /**
   * By panel, sends it again what was prepared for it and has not all reached it. This outlasts the end of the session,
   * until the user signs out.
   */
  to: Partial<Record<Id, () => Promise<void>>> = {};

  signsOut(): void {
    unsentPanels().forgetProgramming();
  }
  forgetUser(): void {
    this.to = {};
  }
}
export const sendAgain = service(SendAgain);

/** Sends the rest, when the user presses the button for that. */
const sendRest = (panelId: Id): Promise<void> => inOrder(panelId, undefined, async () => sendAgain.to[panelId]?.());

/** Undefined if the panel has all that was prepared for it. Sending the rest would undo what is changed there before. */
export const whyUnfinished = (panelId: Id): string | undefined =>
  sendAgain.to[panelId] && 'Not all that was prepared for this panel has reached it. Send or discard the rest first.';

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
  delete sendAgain.to[panelId];
  unsentPanels().drop(panelId);
}

/**
 * Offers to send the rest, in a message. Who closes it is asked whether to discard the rest. It comes again as long as
 * there is a rest, also if the panel does not answer.
 */
export function offerRest(panelId: Id, name: string): Pick<Alert, 'title' | 'stays' | 'action' | 'closed' | 'until'> {
  async function answer(work: () => Promise<void> | undefined): Promise<void> {
    const isStillIn = UserService.holdSession();
    const rest = sendAgain.to[panelId];
    try {
      await work();
    } finally {
      const text = 'Not all that was prepared for this panel has reached it.';
      const isLeft = rest && sendAgain.to[panelId] === rest; // a new try has told its own end
      if (isLeft && isStillIn()) alerts.push({ type: 'warning', text, ...offerRest(panelId, name) });
    }
  }
  return {
    title: name,
    stays: true,
    action: { label: 'Send Again', run: () => answer(() => sendRest(panelId)) },
    until: until(() => sendAgain.to[panelId] !== undefined).toBe(false),
    closed: () => void answer(() => askToDrop(panelId, name)).catch((failure) => showFailure(failure)),
  };
}
