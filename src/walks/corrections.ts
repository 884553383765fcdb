import { wait } from '@/common/lib/wait';
import { forgetUser } from '@/common/lib/service';
import { openPanel } from '@/common/programming/testing';
import { ReplacePanelService } from '@/common/systems/replace-panel-service';
import { openSystem } from '@/common/systems/testing';
import SiteUsers from '@/site/programming/user-codes/user-code-list.vue';
import { openPage, PAGES } from './pages';
import type { Fields } from './programming';
import { all, aMoment, buttonOf, draw } from './screen';
import { tickSystems } from './several';
import type { Walk } from './walk';

// Somebody changes a person on several systems, leaves, and changes them again before that has arrived.

interface Change {
  /** The systems that get it. */
  readonly places: readonly number[];
  /** Without it the person is deleted there. */
  readonly gets?: Fields;
}
/** Changes a person who has had these names, and looks for a moment. Undefined if nothing was sent. */
type Way = (walk: Walk, names: readonly string[], after: number) => Promise<Change | undefined>;

/** The screens that program a panel are closed while it gets the programming of another one, or of a backup. */
const isClosed = (id: number) => ReplacePanelService.replacingPanel(id) || id in ReplacePanelService.steps;

/** The field of the page, and what is typed there. */
const typedIn = ({ name, code }: Fields): [label: string, text: string] =>
  name ? ['User Name', name] : ['User Code', code];

export const onOwnPage: Way = async (walk, names, after) => {
  const { ledger, chance, pick, note, newName, newCode } = walk;
  const page = await openPage(walk, PAGES["the site's user"], names);
  if (!page) return undefined;
  const gets = chance() < 0.3 ? undefined : pick<Fields>([{ name: newName('') }, { code: newCode() }]);
  // Who has a card has no code to type.
  const isReady = gets ? await page.type(...typedIn(gets)) : page.has('Delete');
  const places = isReady ? await tickSystems(walk, page) : [];
  if (!places.length || isClosed(walk.id)) {
    await page.leave();
    return undefined;
  }
  const isAskedHere = !gets && places.length === 1;
  if (isAskedHere) await page.press('Delete');
  note(gets ? `   types ${typedIn(gets)[1]}, and presses "Send"` : '   presses "Delete"');
  const isSent = await page.click(gets ? 'Send' : isAskedHere ? 'Confirm' : 'Delete', after);
  if (!isSent) for (const text of page.complaints()) ledger.tell(`${names.at(-1)}: ${text}`);
  await page.leave();
  return isSent ? { places, gets } : undefined;
};

const inList: Way = async ({ id, customer, note }, names, after) => {
  const system = await openSystem(id, customer);
  const page = draw(SiteUsers, { panel: await openPanel(id, customer), system });
  await aMoment();
  const isTheirs = (one: Element) => names.some((name) => one.getAttribute('aria-label') === `Delete User ${name}`);
  all('button').find(isTheirs)?.click();
  await aMoment();
  const button = isClosed(id) ? undefined : buttonOf('Confirm');
  if (button) note('   presses "Delete" in the list');
  button?.click();
  await wait(after);
  page.unmount();
  return button && { places: [id] };
};

/** Somebody on the panel of this walk, if possible one who is also on others. */
function anybody({ id, ids, ledger, pick }: Walk): string | undefined {
  const names = ledger.names(id, 'user_codes');
  const shared = names.filter((name) =>
    ids.some((one) => one !== id && ledger.names(one, 'user_codes').includes(name)),
  );
  return pick(shared.length ? shared : names);
}

/** Somebody changes a person, and goes on with the same one at once, here or on other systems. */
export async function changeAgainAndAgain(walk: Walk, presses: number): Promise<void> {
  const { id, ids, customer, ledger, chance, pick, note } = walk;
  const name = anybody(walk);
  if (!name) return;
  /** The names that they have had on each system. */
  const called = new Map(
    ids.filter((one) => ledger.names(one, 'user_codes').includes(name)).map((one) => [one, [name]]),
  );
  for (let left = presses; left; left--) {
    const open = [...called].filter(([one]) => !isClosed(one));
    if (!open.length) break;
    const [place, names] = pick(open);
    const shown = names.at(-1)!;
    const after = Math.round(chance() * 3000);
    note(`   ${shown} is opened on ${place}, for ${after} ms`);
    const sameName = [...called.keys()].filter((one) => called.get(one)!.at(-1) === shown);
    const change = pick([onOwnPage, onOwnPage, onOwnPage, inList]);
    const { places = [], gets } = (await change({ ...walk, id: place, ids: sameName }, names, after)) ?? {};
    for (const one of places) {
      ledger.wish({ id: one, list: 'user_codes', name: shown, gets });
      if (!gets) called.delete(one);
      else if (gets.name) called.get(one)!.push(gets.name);
    }
  }
  await openSystem(id, customer);
}

/** It is judged when all has arrived. */
export async function correctOnSeveral(walk: Walk): Promise<void> {
  if (walk.ids.length < 2) return;
  walk.ledger.expectNobodyElse();
  await changeAgainAndAgain(walk, 2 + Math.floor(walk.chance() * 3));
  await wait(180_000); // each order waits for the one before
  forgetUser(); // the next step may be somebody else's
}
