import { forgetUser } from '@/common/lib/service';
import { systems } from '../../cloud/world/systems/systems';
import { whatOthersDo } from './others';
import { openPage, PAGES } from './pages';
import type { Walk } from './walk';

/** Somebody gives a person a new code on several systems, deletes them there, or adds somebody new. */
export async function changeOnSeveral(walk: Walk): Promise<void> {
  const { id, ids, world, ledger, chance, pick, note, newName, newCode } = walk;
  if (ids.length < 2) return;
  const what = pick(['edit', 'edit', 'delete', 'add'] as const);
  const name = what === 'add' ? '' : pick(ledger.names(id, 'user_codes'));
  const happens = name ? whatOthersDo(walk, 'user_codes', name, pick(ids)) : async () => {};
  const isBefore = chance() < 0.5;
  if (isBefore) await happens();

  note(`${name || 'somebody new'} is opened on the site's user`);
  const page = await openPage(walk, PAGES["the site's user"], name);
  if (!page) return;
  const gets = { code: newCode(), ...(what === 'add' && { name: newName('') }) };
  const isTyped = what === 'delete' || (await page.type('User Code', gets.code));
  if (what === 'add') await page.type('User Name', gets.name!);
  const places = [id];
  for (const one of ids.slice(1).filter(() => chance() < 0.7)) {
    const system = world.of(systems).get(one)!.name!;
    if (!(await page.tick(system))) continue; // who has a card can't be copied
    note(`   ticks ${system}`);
    places.push(one);
  }
  if (isTyped) {
    if (!isBefore) walk.duringNextQuestion(happens);
    const button = what === 'delete' ? 'Delete' : 'Send';
    note(`   presses "${button}"${what === 'delete' ? '' : ` with the code ${gets.code}`}`);
    await page.press(button);
    if (page.has('Confirm')) await page.press('Confirm');
    if (page.isOpen()) for (const text of page.complaints()) ledger.tell(`${name}: ${text}`);
    else
      for (const one of places) {
        const wish = { id: one, list: 'user_codes', name: name || gets.name! };
        // An edit changes people where they are.
        if (what === 'add' || ledger.names(one, 'user_codes').includes(name))
          ledger.wish(what === 'delete' ? wish : { ...wish, gets });
      }
    note(page.isOpen() ? '   it did not go: gives up' : '   the page closes, as all was sent');
  }
  page.close();
  forgetUser(); // the next step may be somebody else's
}
