import type { ConceptKey } from '@/common/config/panel-concepts';
import { same } from '@/common/lib/model';
import { wait } from '@/common/lib/wait';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { meant, type Sending } from './changes';
import { pristineOf } from '../concepts';
import { type Sight, sightOf } from '../identity/sight';
import { isSame } from '../identity/whereabouts';
import { nameOf } from '../item-keys';
import { numbered } from './merge';
import type { Panel } from '../panel';
import { panelServices } from '../panel-services';
import { PanelProgrammingService } from '../panel-programming-service';
import { lookUp, readAgain } from '../read';
import type { Item } from '../types';

// Items are sent whole. A colleague who sends one while the panel still works on this user's change has read it before,
// and so puts back what this user has changed. Both are told success, so it is checked afterwards.

/** In less time no colleague can come between. */
const SHORT = 500;

/** The panel stores these as they are sent. Others it may write in another way, or not take at all. */
const PLAIN = ['name', 'active'];
const textOf = (value: unknown) =>
  String((value ?? '') as string)
    .trim()
    .toUpperCase();

interface Change {
  readonly was: Item;
  readonly sent: Item;
  readonly fields: readonly string[];
}
/** What was changed: in what the panel had `after` it, and, as the colleague may have been faster, in what was `sent`. */
function changesBetween(
  { before, sent: written, after }: Readonly<Record<'before' | 'sent' | 'after', Sight>>,
  concept: ConceptKey,
  number: Sending['number'],
): Change[] {
  const itemsIn = (sight: Sight) => meant([(sight as Partial<Record<ConceptKey, Item>>)[concept] ?? []].flat(), number);
  const [known, read] = [numbered(itemsIn(before)), numbered(itemsIn(after))];
  return itemsIn(written).flatMap((sent) => {
    const was = known.get(Number(sent.number));
    const now = read.get(Number(sent.number));
    if (!was || !now) return [];
    const isChanged = (field: string) =>
      !same(was[field], now[field]) || (PLAIN.includes(field) && textOf(was[field]) !== textOf(sent[field]));
    const fields = Object.keys(sent).filter(isChanged);
    return fields.length ? { was, sent, fields } : [];
  });
}

async function readNow(panel: Panel, concept: ConceptKey, items: readonly Item[]): Promise<Item[]> {
  if (Array.isArray(pristineOf(panel, concept))) return lookUp(panel, concept, items);
  const { panel_id } = panel;
  return [(await PanelProgrammingService.get(concept, { panel_id }))[concept] as Item];
}

/** Names the changed fields that are as before again: "User Name of User Code 0008 MARIA". */
async function putBack(panel: Panel, concept: ConceptKey, changes: readonly Change[]): Promise<string[]> {
  if (!changes.length) return [];
  const all = changes.map(({ sent }) => sent);
  const found = numbered(await readNow(panel, concept, all));
  return changes.flatMap(({ was, sent, fields }) => {
    const now = found.get(Number(sent.number));
    const lost = now && (isSame(now, was) || isSame(now, sent)) ? fields.filter((one) => same(now[one], was[one])) : [];
    const names = lost.map((field) => panel.getFieldName(concept, field));
    return names.length ? `${names.join(', ')} of ${nameOf(concept, sent)}` : [];
  });
}

/** The last send of this user to each panel. */
const newest = new Map<Panel['panel_id'], symbol>();

/**
 * To be called before a send. Returns what is to be called when all was sent, which returns what is to be called when it
 * was read back. A send that has begun meanwhile takes as long, so that is waited for.
 */
export function watchOvertaking(panel: Panel, { concepts, number }: Sending): () => () => Promise<void> {
  const before = sightOf(panel);
  const begun = Date.now();
  const isSignedIn = UserService.holdSession();
  const mark = Symbol('a send');
  newest.set(panel.panel_id, mark);
  const isOld = () => !isSignedIn() || newest.get(panel.panel_id) !== mark; // this user may have changed it back

  async function look(sent: Sight, took: number): Promise<void> {
    const sights = { before, sent, after: sightOf(panel) };
    if (took < SHORT) return;
    await wait(2 * took);
    if (isOld()) return;
    const looking = concepts.map((concept) => putBack(panel, concept, changesBetween(sights, concept, number)));
    const lost = (await Promise.all(looking)).flat();
    if (!lost.length || isOld()) return;
    // Else the lists here would still show the change, and it could not be sent again.
    await Promise.all(concepts.map((concept) => readAgain(panel, concept, number)));
    const title = panelServices.systemOf(panel.panel_id!)?.name ?? undefined;
    const text = `The panel has former values again, as a colleague was sending at the same moment: ${lost.join('; ')}. Send them again if you still want them.`;
    alerts.push({ type: 'warning', title, text, stays: true });
  }
  return () => {
    const [sent, took] = [sightOf(panel), Date.now() - begun];
    return () => look(sent, took);
  };
}
