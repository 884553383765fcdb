import { type ConceptKey, PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import { askOnArrival } from '@/common/forms/ask-on-arrival';
import { findItem } from '@/common/programming/compare';
import { itemsOf, pristineOf } from '@/common/programming/concepts';
import { mustStillBe } from '@/common/programming/items';
import { askForHolders, confirmLosses, lossesOf } from '@/common/programming/identity/holders';
import { isSame, markOf } from '@/common/programming/identity/whereabouts';
import { nameIn } from '@/common/programming/item-keys';
import type { Verb } from '@/common/programming/multi-panel/copy-jobs';
import type { OfferedPanel } from '@/common/programming/multi-panel/multi-panel-service';
import type { Panel } from '@/common/programming/panel';
import { fetchConcept } from '@/common/programming/read';
import type { Item } from '@/common/programming/types';
import { named } from '@/common/ui/failures';
import type { Order } from './copies';

// Schedules have the same number on all systems to which they are copied, whatever has that number there.

/** Reads a list of these systems anew, and keeps what was chosen in it. */
export const readAnew = (panels: readonly OfferedPanel[], concept: ConceptKey): Promise<unknown> =>
  named(
    'Error getting programming info',
    Promise.all(panels.map((panel) => fetchConcept(panel, concept, undefined, 'merge'))),
  );

interface Holder {
  readonly panel: OfferedPanel;
  readonly held?: Item;
}
const namesOf = (holders: readonly Holder[]) =>
  holders.map(({ panel: { name }, held }) => (held && nameIn(held) ? `${name} (${nameIn(held)})` : name)).join(', ');

/** No other system would accept a new item whose number is taken. Asks whether to leave those out. */
async function askToLeaveOut(what: string, taken: readonly Holder[]): Promise<void> {
  const words = `${what} already exists on these systems, so the new one can't be added there: ${namesOf(taken)}.`;
  if (!(await askOnArrival('Leave Out Systems?', words, 'Leave Out'))) throw 'USER_CANCELLED';
}

/** Asks before something else is replaced or deleted. Items without names are told apart by their numbers alone. */
async function askForOthers(what: string, others: readonly Holder[], action: 'Replace' | 'Delete'): Promise<void> {
  const lost = `${action.toLowerCase()}d there: ${namesOf(others)}`;
  const words = `${what} is a different one on these systems, and would be ${lost}.`;
  if (!(await askOnArrival(`${action} Others?`, words, action, { danger: true }))) throw 'USER_CANCELLED';
}

/**
 * What each system gets if an item with this number is sent to it, or deleted there. Who doesn't have it gets a new one.
 */
export async function ordersByNumber(
  own: Panel,
  concept: ConceptKey,
  item: Item,
  verb: Verb,
  to: readonly OfferedPanel[],
  dataFor?: (panel: OfferedPanel, isThere: boolean) => object,
): Promise<Order[]> {
  const { number } = item;
  const what = `${PANEL_CONCEPTS[concept].single_name} ${number}`;
  const others = to.filter(({ templateSystem }) => !templateSystem);
  const find = async (): Promise<Holder[]> => {
    if (verb !== 'ADD' && others.length < to.length) await mustStillBe(own, concept, item, 'Nothing was sent.');
    await readAnew(others, concept);
    return to.map((panel) => ({
      panel,
      held: findItem(itemsOf(panel.templateSystem ? own : panel, concept), 'number', number),
    }));
  };
  const isElsewhere = ({ panel, held }: Holder) => !panel.templateSystem && held !== undefined;
  const here = [findItem(pristineOf(own, concept) as Item[] | undefined, 'number', number), item];
  const isOther = (one: Holder) =>
    isElsewhere(one) && markOf(one.held!) !== '' && !here.some((known) => known && isSame(known, one.held!));

  let holders = await find();
  const asked = holders.filter(verb === 'ADD' ? isElsewhere : isOther);
  if (asked.length) {
    await (verb === 'ADD'
      ? askToLeaveOut(what, asked)
      : askForOthers(what, asked, verb === 'DELETE' ? 'Delete' : 'Replace'));
    // The question may have been open for long.
    if (verb === 'UPDATE') await own.readBeforeCopy(concept, item);
    holders = await find();
    const isNews = (one: Holder) =>
      (verb === 'ADD' ? isElsewhere : isOther)(one) &&
      !asked.some(({ panel, held }) => panel === one.panel && isSame(held!, one.held!));
    if (holders.some(isNews)) return ordersByNumber(own, concept, item, verb, to, dataFor);
  }
  const added = holders.filter(({ panel, held }) => verb !== 'DELETE' && !panel.templateSystem && !held);
  for (const { panel } of added) if (await askForHolders(panel, concept, [item], panel.name)) holders = await find();
  return holders.flatMap(({ panel, held }): Order[] => {
    const isThere = panel.templateSystem ? verb !== 'ADD' : held !== undefined;
    if (verb === 'ADD') return isThere ? [] : [{ panel, verb, data: dataFor!(panel, false) }];
    if (verb === 'DELETE') return isThere ? [{ panel, verb, number }] : [];
    return [{ panel, verb: isThere ? 'UPDATE' : 'ADD', number, data: dataFor!(panel, isThere) }];
  });
}

/** To be called before an item is deleted on several systems. Asks if somebody loses something there. */
export async function askForLossesOn(
  own: Panel,
  concept: ConceptKey,
  one: Item,
  systems: readonly OfferedPanel[],
): Promise<void> {
  const others = systems.filter(({ templateSystem }) => !templateSystem);
  await readAnew(others, concept);
  async function tell(system: OfferedPanel): Promise<string> {
    const panel = system.templateSystem ? own : system;
    const item = findItem(itemsOf(panel, concept), 'number', one.number);
    const losses = item && (await lossesOf(panel, concept, item));
    return losses ? `${system.name}: ${losses}` : '';
  }
  await confirmLosses(concept, one, (await Promise.all(systems.map(tell))).filter(Boolean).join(' '));
}
