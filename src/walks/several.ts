import { findItem } from '@/common/programming/compare';
import { nameIn } from '@/common/programming/item-keys';
import { panelOf } from '../../cloud/panels/panels';
import { forgetUser } from '@/common/lib/service';
import { systems } from '../../cloud/world/systems/systems';
import type { Wish } from './ledger';
import { whatOthersDo } from './others';
import { openPage, PAGES } from './pages';
import type { Walk } from './walk';

type Page = NonNullable<Awaited<ReturnType<typeof openPage>>>;

/** Ticks some of the other systems. Returns all that get the change. */
export async function tickSystems({ id, ids, world, chance, note }: Walk, page: Page): Promise<number[]> {
  const places = [id];
  for (const one of ids.filter((other) => other !== id && chance() < 0.7)) {
    const system = world.of(systems).get(one)!.name!;
    if (!(await page.tick(system))) continue; // who has a card can't be copied
    note(`   ticks ${system}`);
    places.push(one);
  }
  return places;
}

/** Presses a button for several systems. `wishes` come true if the page closes. */
async function press({ ledger, note }: Walk, page: Page, button: string, name: string, wishes: () => readonly Wish[]) {
  note(`   presses "${button}"`);
  const meant = wishes();
  await page.press(button);
  if (page.has('Confirm')) await page.press('Confirm');
  if (page.isOpen()) for (const text of page.complaints()) ledger.tell(`${name}: ${text}`);
  else ledger.wish(...meant);
  note(page.isOpen() ? '   it did not go: gives up' : '   the page closes, as all was sent');
}

/** Somebody gives a person a new code on several systems, deletes them there, or adds somebody new. */
export async function changeOnSeveral(walk: Walk): Promise<void> {
  const { ids, ledger, chance, pick, note, newName, newCode } = walk;
  if (ids.length < 2) return;
  const what = pick(['edit', 'edit', 'delete', 'add'] as const);
  const name = what === 'add' ? '' : pick(ledger.names(walk.id, 'user_codes'));
  const happens = name ? whatOthersDo(walk, 'user_codes', name, pick(ids)) : async () => {};
  const isBefore = chance() < 0.5;
  if (isBefore) await happens();

  note(`${name || 'somebody new'} is opened on the site's user`);
  const page = await openPage(walk, PAGES["the site's user"], name);
  if (!page) return;
  const gets = { code: newCode(), ...(what === 'add' && { name: newName('') }) };
  const isTyped = what === 'delete' || (await page.type('User Code', gets.code));
  if (what === 'add') await page.type('User Name', gets.name!);
  if (what !== 'delete') note(`   types the code ${gets.code}`);
  const places = await tickSystems(walk, page);
  if (isTyped) {
    if (!isBefore) walk.duringNextQuestion(happens);
    await press(walk, page, what === 'delete' ? 'Delete' : 'Send', name, () =>
      places
        // An edit changes people where they are.
        .filter((id) => what === 'add' || ledger.names(id, 'user_codes').includes(name))
        .map((id) => ({ id, list: 'user_codes', name: name || gets.name!, ...(what !== 'delete' && { gets }) })),
    );
  }
  page.close();
  forgetUser(); // the next step may be somebody else's
}

/** A schedule is copied to several systems, with its times if these are ticked. It has the same number everywhere. */
export async function copySchedule(walk: Walk): Promise<void> {
  const { id, ids, world, ledger, chance, pick, note, newName } = walk;
  const list = 'time_schedules';
  if (ids.length < 2 || !ledger.names(id, list).length) return;
  const name = pick(ledger.names(id, list).slice(0, 2)); // the other systems have few
  const isDeletion = chance() < 0.2;
  note(`${name} is opened on the site's schedule`);
  const page = await openPage(walk, PAGES["the site's schedule"], name);
  if (!page) return;
  const next = newName('');
  if (!isDeletion) {
    note(`   types the name ${next}`);
    await page.type('Schedule Name', next);
  }
  const hasTimes = !isDeletion && chance() < 0.6 && (await page.tick('Times'));
  if (hasTimes) note('   ticks Times');
  const places = await tickSystems(walk, page);
  const own = Object.entries(ledger.of(id).get(`${list} ${name}`)!);
  const times = hasTimes ? Object.fromEntries(own.filter(([field]) => /_(open|close)$/.test(field))) : {};
  const isThere = (one: number) => ledger.names(one, list).includes(name);
  const listOn = (one: number) => panelOf(world, one)!.own.list(list);
  const { number } = listOn(id).find((one) => nameIn(one) === name)!;
  const held = places.map((one) => [one, nameIn(findItem(listOn(one), 'number', number) ?? {})] as const);
  const [place, other] = pick(held);
  if (other) walk.duringNextQuestion(whatOthersDo(walk, list, other, place));
  // What else has its number there is named before it is replaced or deleted.
  await press(walk, page, isDeletion ? 'Delete' : 'Send', name, () =>
    places.flatMap((one): Wish[] => {
      if (isDeletion) return isThere(one) ? [{ id: one, list, name }] : [];
      return [{ id: one, list, name: isThere(one) ? name : next, gets: { name: next, ...(one !== id && times) } }];
    }),
  );
  // Whoever had that has this one now.
  if (!page.isOpen() && !isDeletion)
    for (const [one, before] of held) if (before && before !== name) ledger.rename(one, before, next);
  page.close();
  forgetUser(); // the next step may be somebody else's
}
