import { log } from '@/common/lib/log';
import { wait } from '@/common/lib/wait';
import { toRaw } from 'vue';
import { panelServices } from '../panel-services';
import type { Panel } from '../panel';
import { isFresh, isLong, refreshConcept } from '../read';

// People are also added, replaced and deleted at the keypad, which the cloud learns only when it reads the panel. So the
// panel is asked for its users when somebody opens one of them, and again before their edits are sent.

/** Nobody waits longer than this for a panel that doesn't answer. */
const PATIENCE = 10_000;

async function ask(panel: Panel): Promise<boolean> {
  try {
    await panel.rest.user_codes;
    if (isLong(panel, 'user_codes') || !(await panelServices.canBeRead(panel.panel_id!))) return true;
    await refreshConcept(panel, 'user_codes', 'merge', true);
    return true;
  } catch (failure) {
    log.debug('The panel could not be asked for its users', failure);
    return false;
  }
}

/** The question that each panel has not answered yet. */
const asking = new WeakMap<Panel, Promise<boolean>>();

/**
 * To be called when the form of a user opens, and awaited before their edits are sent. Keeps the user's edits. Resolves
 * when the panel has answered, or can't: it is offline, was never connected, or has so many users that it takes minutes.
 * False if it should have answered, but did not.
 */
export async function askForUsers(panel: Panel): Promise<boolean> {
  const own = toRaw(panel);
  if (isFresh(own, 'user_codes')) return true;
  if (!asking.has(own)) {
    const answer = ask(panel).finally(() => asking.delete(own));
    asking.set(own, Promise.race([answer, wait(PATIENCE).then(() => false)]));
  }
  return asking.get(own)!;
}
