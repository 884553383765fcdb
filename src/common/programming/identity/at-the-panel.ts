import { panelServices } from '../panel-services';
import type { Panel } from '../panel';
import { isFresh, isLong, refreshConcept, untilWhole } from '../read';

/**
 * People are also added, replaced and deleted at the keypad, which the cloud learns only when it reads the panel. So this
 * asks the panel for its users, before anything about them is sent. Keeps the user's edits. Asks nothing if the panel is
 * offline, was never connected, or has so many users that it takes minutes.
 */
export async function askForUsers(panel: Panel): Promise<void> {
  await untilWhole(panel, 'user_codes');
  if (isFresh(panel, 'user_codes') || isLong(panel, 'user_codes')) return;
  if (await panelServices.canBeRead(panel.panel_id!)) await refreshConcept(panel, 'user_codes', 'merge', true);
}
