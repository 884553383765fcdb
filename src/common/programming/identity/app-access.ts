import type { ConceptKey } from '@/common/config/panel-concepts';
import { firstFew } from '@/common/lib/first-few';
import { sameId } from '@/common/lib/model';
import { alerts } from '@/common/ui/alerts';
import { findItem } from '../compare';
import { pristineOf } from '../concepts';
import { nameOf } from '../item-keys';
import type { Panel } from '../panel';
import { panelEntryOf, panelServices } from '../panel-services';
import type { Item } from '../types';

/** Whether the customer's app can open this door or switch this output. It knows them by their numbers. */
function isInApp(panel: Panel, concept: ConceptKey, { number }: Item): boolean {
  const { services_manager: services } = panelServices.systemOf(panel.panel_id!) ?? {};
  if (!services?.full_app_enabled) return false;
  if (concept === 'output_informations')
    return panelEntryOf(panel.panel_id)?.tracked_outputs.some((output) => sameId(output.number, number)) === true;
  if (concept !== 'device_informations' || !services.door_edit_enabled) return false;
  const { tipe, door, tracked } = findItem(pristineOf(panel, concept) as Item[], 'number', number) ?? {};
  return tracked === true && (sameId(tipe, 1) || door === 'Y');
}

/** To be called when new items were sent: the app keeps the numbers of deleted doors and outputs, and gets the next ones. */
export function tellAppAccess(panel: Panel, added: readonly { concept: ConceptKey; item: Item }[]): void {
  const names = added.filter(({ concept, item }) => isInApp(panel, concept, item));
  if (!names.length) return;
  const title = panelServices.systemOf(panel.panel_id!)?.name ?? undefined;
  const list = firstFew(names.map(({ concept, item }) => nameOf(concept, item)));
  const text = `The customer's app controls ${list}, as it knows doors and outputs by their numbers. You can change that where the system is edited.`;
  alerts.push({ type: 'warning', title, text, stays: true });
}
