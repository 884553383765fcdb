import type { GroupJob } from '@/common/api/jobs';
import type { Id } from '@/common/api/odata';
import { untilSignedOut } from '@/common/api/save-edits';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { PROPS } from '@/common/config/props';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { wait } from '@/common/lib/wait';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { refusal } from '@/common/ui/failures';
import { findItem } from '../compare';
import { pristineOf } from '../concepts';
import { lastSent, mayBeOne } from '../identity/whereabouts';
import type { Panel } from '../panel';
import { panelEntryOf, panelServices } from '../panel-services';
import { untilWhole } from '../read';
import { type Earlier, pressedFor, type Turn, turnAt, whileChanging } from '../sending/turns';
import type { Item } from '../types';
import { ALL_JOBS, type CopyJob, copyJobOf, itemOfJob, jobsLike } from './copy-jobs';
import { MultiPanelService } from './multi-panel-service';

/** Whether a running job is about to write one of these on a panel. A new item has no number until then. */
async function isPending(panelId: Id, job: CopyJob, items: readonly Item[]): Promise<boolean> {
  const reading = MultiPanelService.getActiveJobsForPanelConcept(panelId, jobsLike(job));
  const active = await reading.catch((failure) => {
    log.debug('The jobs of this panel could not be read', failure);
    return [];
  });
  /** Somebody new can have the code or the number of whoever is being deleted. */
  const isFreed = (one: GroupJob, item: Item) => item.isNew === true && !one.RemoteJson;
  return active.some((one) => items.some((item) => isFreed(one, item) || mayBeOne(itemOfJob(one), item)));
}

type Systems = readonly { readonly id: Id; readonly name: string; readonly items: readonly Item[] }[];

/** How long anything waits for a system that may never answer. */
export const PATIENCE = 60_000;
/** In this time most changes arrive, and nobody needs to be told. */
const A_MOMENT = 2000;
/**
 * Waits until nothing else is on its way to these systems for the same items: neither what was pressed `earlier`, nor jobs
 * of the cloud. Whoever corrects a mistake at once wants nothing else. Refuses if that takes too long, but for somebody
 * new, who replaces nobody. Resolves with whether there was anything. `find` is called each time, as what has arrived can
 * have changed names.
 */
export async function awaitEarlier(find: () => Systems, job: CopyJob, earlier: Earlier = []): Promise<boolean> {
  const end = Date.now() + PATIENCE;
  const left = new Set(earlier);
  for (const one of earlier) void one.end.then(() => left.delete(one));
  async function look(): Promise<string> {
    const isPressed = (id: Id) => [...left].some(({ panelId }) => sameId(panelId, id));
    const systems = find();
    const found = await Promise.all(systems.map(async ({ id, items }) => isPressed(id) || isPending(id, job, items)));
    return systems.flatMap(({ name }, place) => (found[place] ? name : [])).join(', ');
  }
  await Promise.race([Promise.all(earlier.map((one) => one.end)), wait(A_MOMENT)]);
  let names = await look();
  if (!names) return earlier.length > 0;
  async function follow(): Promise<void> {
    while (names && Date.now() < end) {
      await wait(PROPS.multiPanelWatcherInterval);
      names = await look();
    }
  }
  const text = `Earlier changes are still on their way to ${names}. Yours follows when they have arrived.`;
  const until = follow();
  alerts.push({ type: 'info', text, stays: true, until });
  await until;
  if (names && !find()[0].items[0].isNew)
    throw refusal(
      `Earlier changes are still on their way to ${names}, and would replace yours. Try again when they have arrived.`,
    );
  return true;
}

/**
 * To be awaited before a whole programming takes the place of another one: until then nobody can say what it changes.
 * Resolves when all has arrived that this user has pressed for the panel, on whatever page, or at least has had its time, as
 * people also replace panels that don't answer any more.
 */
export async function untilQuiet(panelId: Id): Promise<void> {
  const end = Date.now() + PATIENCE;
  let isQuiet = false;
  async function follow(): Promise<void> {
    const pressed = Promise.all(pressedFor(panelId).map((one) => one.end));
    await Promise.race([pressed, wait(PATIENCE)]);
    const readJobs = () => MultiPanelService.getActiveJobsForPanelConcept(panelId, ALL_JOBS).catch(() => []);
    while ((await readJobs()).length && Date.now() < end) await wait(PROPS.multiPanelWatcherInterval);
    isQuiet = true;
  }
  const until = follow();
  await Promise.race([until, wait(A_MOMENT)]);
  const title = panelServices.systemOf(panelId)?.name ?? undefined;
  const text = 'Your earlier changes are still on their way to this panel. What you have just pressed follows them.';
  if (!isQuiet) alerts.push({ type: 'info', title, text, stays: true, until });
  await until;
}

/** All that this user may call an item of the panel: as it is there, and as they have last sent it. */
export const callsOf = (panel: Panel, list: ConceptKey, item: Item): Item[] =>
  [item, findItem(pristineOf(panel, list) as Item[] | undefined, 'number', item.number), lastSent(panel, list, item)]
    .filter((one) => one !== undefined)
    .map(({ number, name }) => ({ number, name }));

/**
 * The turn of a change of one item on its panel alone. A person or a schedule may still be on the way there from the page
 * of another system. That would replace the change, so it arrives first.
 */
export function turnOf(panel: Panel, list: ConceptKey, item: Item): Turn {
  const panelId = panel.panel_id!;
  const { number, name, isNew } = item;
  const turn = turnAt(panelId, [list]);
  const job = copyJobOf(panelEntryOf(panelId)!, list);
  if (!job) return turn;
  const place = { panelId, lists: [list], items: callsOf(panel, list, item), isNew };
  const system = { id: panelId, name: 'the system', items: [{ number, name, isNew }] };
  return (work) => {
    const isSignedIn = UserService.holdSession();
    return whileChanging([place], async (earlier) => {
      const isCopied = (one: Earlier[number]) => one.isCopied === true;
      await awaitEarlier(() => [system], job, earlier.filter(isCopied));
      await untilSignedOut(Promise.all(earlier.map((one) => one.end)));
      await untilWhole(panel, list); // the users of a backup come for minutes
      if (!isSignedIn()) throw 'STALE_STATE_CALL';
      await turn(work);
    });
  };
}
