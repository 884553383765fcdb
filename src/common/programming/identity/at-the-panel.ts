import { log } from '@/common/lib/log';
import { wait } from '@/common/lib/wait';
import { toRaw } from 'vue';
import { panelServices } from '../panel-services';
import type { Panel } from '../panel';
import { ageOf, isLong, refreshConcept } from '../read';

// People are also added, replaced and deleted at the keypad, which the cloud learns only when it reads the panel. So the
// panel is asked for its users while somebody edits one of them, and nobody has to wait for that.

/** With a form that opens, the panel is not asked again if it was asked a moment ago. */
const MOMENT = 30_000;
/** Who sends has had the form open since the panel was asked. Only if that is long ago, it is asked once more. */
export const LONG_AGO = 300_000;
/** Nobody waits longer than this for a panel that doesn't answer. */
const PATIENCE = 10_000;

/** The last question to each panel, whether it was answered or not. */
const asked = new WeakMap<Panel, { readonly at: number; readonly end: Promise<unknown> }>();

async function ask(panel: Panel): Promise<void> {
  try {
    await panel.rest.user_codes;
    if (isLong(panel, 'user_codes') || !(await panelServices.canBeRead(panel.panel_id!))) return;
    await refreshConcept(panel, 'user_codes', 'merge', true);
  } catch (failure) {
    log.debug('The panel could not be asked for its users', failure);
  }
}

/**
 * To be called when the form of a user opens, and awaited before their edits are sent. Keeps the user's edits. Resolves
 * when the panel has answered, or can't: it is offline, was never connected, or has so many users that it takes minutes.
 * An answer that is younger than `old` is enough.
 */
export async function askForUsers(panel: Panel, old = MOMENT): Promise<void> {
  const own = toRaw(panel);
  const now = Date.now();
  const last = asked.get(own);
  const isRecent = last && now - last.at < old;
  if (!isRecent && ageOf(panel, 'user_codes') < old) return;
  const end = isRecent ? last.end : Promise.race([ask(panel), wait(PATIENCE)]);
  if (!isRecent) asked.set(own, { at: now, end });
  await end;
}
