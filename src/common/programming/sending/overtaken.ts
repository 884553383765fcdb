import type { ConceptKey } from '@/common/config/panel-concepts';
import { firstFew } from '@/common/lib/first-few';
import { same } from '@/common/lib/model';
import { saysSame } from '@/common/lib/record-edits';
import { numberRangeToCSV } from '@/common/lib/slots';
import { wait } from '@/common/lib/wait';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { meant, type Sending } from './changes';
import { isSameContent } from '../compare';
import { newsOfChosen } from '../identity/chosen';
import { type Sight, sightOf } from '../identity/sight';
import { isSame, nameLength } from '../identity/whereabouts';
import { nameOf } from '../item-keys';
import { numbered } from './merge';
import type { Panel } from '../panel';
import { panelServices } from '../panel-services';
import { lookUp, readAgain } from '../read';
import type { Item } from '../types';
import { SLOTS } from '../user-codes/user-code';
import { watchForLater } from './turns';

// Items are sent whole. A colleague who sends one while the panel still works on this user's change has read it before,
// and so puts back what this user has changed. Both are told success, so it is checked afterwards.

/** In less time no colleague can come between. */
const SHORT = 500;

const NAMES = ['name', 'active'];
const NUMBERS = ['areas', 'area_list', ...SLOTS];
const TIME = /^\d{4}-\d\d-\d\dT(\d\d:\d\d)/;
/**
 * What the panel surely stores as it is sent, in a form that can be compared: names, times of the day, and the numbers of
 * other things. Undefined for all else, which it may write in another way, or not take at all.
 */
function plainText(item: Item, field: string): string | undefined {
  const value = item[field];
  const text = Array.isArray(value) ? value.join() : String((value ?? '') as string);
  if (Array.isArray(value) || NUMBERS.includes(field)) return numberRangeToCSV(text).filter(Boolean).join();
  if (NAMES.includes(field)) return text.trim().toUpperCase();
  return TIME.exec(text)?.[1];
}

/** An item as it was before a send, in the send, and when the panel was read back. */
interface Change {
  readonly was: Item;
  readonly sent: Item;
  readonly after: Item;
  readonly fields: readonly string[];
}
const itemsIn = (sight: Sight, concept: ConceptKey) =>
  [(sight as Partial<Record<ConceptKey, Item>>)[concept] ?? []].flat();
/** The items that a send has changed or added. */
function editedBetween(before: Sight, sent: Sight, concept: ConceptKey): Item[] {
  const known = numbered(itemsIn(before, concept));
  return itemsIn(sent, concept).filter((item) => {
    const was = known.get(Number(item.number));
    return item !== was && !isSameContent(item, was ?? {});
  });
}
/** What a send has changed in items that were there before. */
function changesBetween(
  { before, sent: written, after }: Readonly<Record<'before' | 'sent' | 'after', Sight>>,
  concept: ConceptKey,
  number: Sending['number'],
): Change[] {
  const [known, read] = [numbered(itemsIn(before, concept)), numbered(itemsIn(after, concept))];
  return meant(itemsIn(written, concept), number).flatMap((sent) => {
    const was = known.get(Number(sent.number));
    const now = read.get(Number(sent.number));
    if (!was || !now) return [];
    const fields = Object.keys(sent).filter((field) => !saysSame(was[field], sent[field]));
    return fields.length ? { was, sent, after: now, fields } : [];
  });
}

/** Whether the panel still has what was sent. It cuts long names, and may put the profiles of a user in another order. */
function isKept(panel: Panel, concept: ConceptKey, field: string, { was, sent, after }: Change, now: Item): boolean {
  if (field === 'name') return isSame({ name: now.name }, { name: sent.name }, nameLength(panel, concept));
  if (SLOTS.includes(field)) {
    const [had, wanted, has] = [was, sent, now].map((item) => SLOTS.map((slot) => Number(item[slot])));
    const [taken, given] = [was, sent].map((item) => Number(item[field]));
    const isTaken = !taken || wanted.includes(taken) || !has.includes(taken);
    return isTaken && (!given || had.includes(given) || has.includes(given));
  }
  const text = plainText(sent, field);
  if (text !== undefined) return plainText(now, field) === text;
  return same(now[field], after[field]);
}

/** Names the changed fields that others have put back or changed: "User Name of User Code 0008 MARIA". */
async function undone(panel: Panel, concept: ConceptKey, changes: readonly Change[]): Promise<string[]> {
  if (!changes.length) return [];
  const all = changes.map(({ sent }) => sent);
  const found = numbered(await lookUp(panel, concept, all));
  return changes.flatMap((change) => {
    const now = found.get(Number(change.sent.number));
    const lost = now ? change.fields.filter((field) => !isKept(panel, concept, field, change, now)) : [];
    const names = lost.map((field) => panel.getFieldName(concept, field));
    return names.length ? `${names.join(', ')} of ${nameOf(concept, change.sent)}` : [];
  });
}

/**
 * What others have deleted or replaced in the same moments, though something was just sent that refers to it: a zone in an
 * area that is gone would never be armed.
 */
async function lostChoices(panel: Panel, concepts: readonly ConceptKey[], before: Sight, sent: Sight) {
  const edited = new Map(concepts.map((concept) => [concept, editedBetween(before, sent, concept)]));
  const news = await newsOfChosen(panel, edited, before);
  const names = [...edited].flatMap(([concept, items]) => items.map((item) => nameOf(concept, item)));
  return news.length
    ? `${news.join(', ')} while you were sending ${firstFew(names)}. Check whether that is right.`
    : '';
}

/**
 * To be called before a send. Returns what is to be called when all was sent, which returns what is to be called when it
 * was read back. A send that has begun meanwhile takes as long, so that is waited for.
 */
export function watchOvertaking(panel: Panel, { concepts, number }: Sending): () => () => Promise<void> {
  const before = sightOf(panel);
  const begun = Date.now();
  const isSignedIn = UserService.holdSession();
  const isLatest = watchForLater(panel.panel_id);
  const isOld = () => !isSignedIn() || !isLatest(); // this user may have changed it back

  async function look(sent: Sight, took: number): Promise<void> {
    const sights = { before, sent, after: sightOf(panel) };
    if (took < SHORT) return;
    await wait(2 * took);
    if (isOld()) return;
    const looking = concepts.map((concept) => undone(panel, concept, changesBetween(sights, concept, number)));
    const lost = (await Promise.all(looking)).flat();
    const title = panelServices.systemOf(panel.panel_id!)?.name ?? undefined;
    const choices = await lostChoices(panel, concepts, before, sent);
    if (isOld()) return;
    if (choices) alerts.push({ type: 'warning', title, text: choices, stays: true });
    if (!lost.length) return;
    // Else the lists here would still show the change, and it could not be sent again.
    await Promise.all(concepts.map((concept) => readAgain(panel, concept, number)));
    const text = `A colleague was sending at the same moment, so the panel does not have these changes: ${lost.join('; ')}. Send them again if you still want them.`;
    alerts.push({ type: 'warning', title, text, stays: true });
  }
  return () => {
    const [sent, took] = [sightOf(panel), Date.now() - begun];
    return () => look(sent, took);
  };
}
