import { forgetUser } from '@/common/lib/service';
import { wait } from '@/common/lib/wait';
import type { Panel } from '@/common/programming/panel';
import { change, TICKS } from './edits';
import type { Office } from './office';
import { openPage, PAGES } from './pages';
import { until, type Walk } from './walk';

type PageName = keyof typeof PAGES;
type Page = NonNullable<Awaited<ReturnType<typeof openPage>>>;

/**
 * Somebody doesn't wait: they press "Send", leave, and go on with the same or something else while that is on its way. On
 * the site they begin with one of the `steps` in Full Programming, and may come back for the others. It is judged when all
 * has ended.
 */
export async function hurry(
  walk: Walk,
  office: Office,
  steps: (walk: Walk, office: Office) => (() => unknown)[],
): Promise<void> {
  const { id, ledger, chance, pick, note } = walk;
  await office.open();
  const isOnPhone = chance() < 0.3;
  const pageNames = (Object.keys(PAGES) as PageName[]).filter((one) => 'needs' in PAGES[one] === isOnPhone);
  /** All that they can open, with the names that each gets one after the other. */
  const things = pageNames.flatMap((pageName) =>
    ledger.names(id, PAGES[pageName].list).map((name) => ({ pageName, names: [name], isTicked: false })),
  );
  if (!things.length) return;
  let thing = pick(things);
  let page: Page | undefined;
  let pageName: PageName | undefined;
  const panels = new Set<Panel>([office.panel]);

  /** Leaves the open page for that of the next thing. Returns whether it can be edited there. */
  async function open(): Promise<boolean> {
    const { names } = thing;
    if (isOnPhone && page && pageName === thing.pageName && chance() < 0.5) {
      note(`${names.at(-1)} is opened in the same list`);
      return page.turnTo(names);
    }
    await page?.leave();
    const isSameSession = !isOnPhone && chance() < 0.7;
    ({ pageName } = thing);
    note(`${names.at(-1)} is opened on ${pageName}${isSameSession ? ', in the same session' : ''}`);
    page = await openPage(walk, PAGES[pageName], names, isSameSession ? office.panel : undefined);
    if (page) panels.add(page.panel);
    return page !== undefined;
  }

  /** What a press sends must arrive, unless the form tells at once that it can't go. */
  async function press(button: string, gets?: Readonly<Record<string, string>>): Promise<void> {
    const { names } = thing;
    const name = names.at(-1)!;
    const after = Math.round(chance() * 3000);
    note(`   presses "${button}", and waits for ${after} ms`);
    if (await page!.click(button, after)) {
      ledger.wish({ id, list: PAGES[thing.pageName].list, name, gets });
      if (gets?.name) names.push(gets.name);
    } else {
      note('   it did not go');
      for (const text of page!.complaints()) ledger.tell(`${name}: ${text}`);
    }
  }

  async function pressOnPage(): Promise<void> {
    if (chance() < 0.4) thing = pick(things);
    if (!(await open())) return;
    const { list } = PAGES[thing.pageName];
    if (!isOnPhone && things.length > 1 && page!.has('Delete') && chance() < 0.15) {
      await page!.press('Delete');
      if (page!.has('Confirm')) await press('Confirm');
      else if (!page!.isOpen()) ledger.wish({ id, list, name: thing.names.at(-1)! });
      things.splice(things.indexOf(thing), 1);
      thing = pick(things);
      return;
    }
    const ticked = !thing.isTicked && chance() < 0.3 ? pick(ledger.names(id, TICKS[list].of)) : undefined;
    // Another arming mode may have been looked at meanwhile, and all else with it.
    const known = thing.names.find((name) => ledger.of(id).has(`${list} ${name}`))!;
    const gets = await change(walk, page!, list, known, ticked);
    if (!gets) return;
    thing.isTicked ||= ticked !== undefined;
    await press('Send', gets);
  }

  const atCards = isOnPhone ? [] : steps(walk, office);
  const running = [atCards.pop()?.()];
  for (let presses = 2 + Math.floor(chance() * 4); presses; presses--) {
    await wait(chance() * 3000);
    if (!atCards.length || chance() < 0.7) await pressOnPage();
    else {
      await page?.leave();
      page = undefined;
      running.push(atCards.pop()!());
    }
  }
  await page?.leave();
  await Promise.all(running);
  await wait(60_000);
  await until(() => [...panels].every((panel) => !panel.isSending));
  forgetUser(); // the next step may be somebody else's
}
