import { forgetUser } from '@/common/lib/service';
import { wait } from '@/common/lib/wait';
import { nameIn } from '@/common/programming/item-keys';
import { openPanel } from '@/common/programming/testing';
import { openSystem } from '@/common/systems/testing';
import { sendAllProgramming } from '@/site/programming/session/sending';
import { ARMING_SCHEDULE, openPage } from './pages';
import { tickSystems } from './several';
import type { Walk } from './walk';

// Small panels have one arming schedule. Its page also changes their areas, but only those of the open system.

/** The schedule has no name, only this number. */
const NAME = '1';

async function sendSchedule(walk: Walk, after: number): Promise<void> {
  const { id, ledger, chance, pick, note } = walk;
  const page = await openPage(walk, ARMING_SCHEDULE, '');
  if (!page) return;
  const minute = 10 + Math.floor(chance() * 50);
  note(`   lets it disarm at 6:${minute} on Mondays`);
  await page.type('Mon Disarm', `6:${minute} AM`);
  const area = pick(ledger.names(id, 'area_informations'));
  const isTicked = chance() < 0.5 && (await page.tick(`Auto Arm ${area}`));
  if (isTicked) note(`   ticks "Auto Arm" for ${area}`);
  // Areas within others follow these.
  const areas = (isTicked && page.panel.area_informations) || [];
  const armed = areas.map((one) => ({ name: nameIn(one), gets: { auto_arm: String(one.auto_arm) } }));
  const places = await tickSystems(walk, page);
  note('   presses "Send Programming"');
  if (await page.click('Send Programming', after)) {
    const gets = { mon_open: `2000-01-03T06:${minute}:00.000Z` };
    ledger.wish(...places.map((one) => ({ id: one, list: 'schedules', name: NAME, gets })));
    ledger.wish(...armed.map((one) => ({ id, list: 'area_informations', ...one })));
  } else for (const text of page.complaints()) ledger.tell(`Arming Schedule ${NAME}: ${text}`);
  await page.leave();
}

/**
 * Somebody changes the arming schedule of several systems, leaves, and changes it again before that has arrived, there or
 * on one of them, or sends something else from Full Programming.
 */
export async function changeArmingSchedule(walk: Walk): Promise<void> {
  const { id, ids, customer, ledger, chance, pick, note, press, newName } = walk;
  const small = ids.filter((one) => ledger.of(one).has(`schedules ${NAME}`));
  if (small.length < 2) return;
  ledger.expectNobodyElse();
  const running: Promise<unknown>[] = [];
  for (let presses = 2 + Math.floor(chance() * 3); presses; presses--) {
    const place = pick(small);
    const after = Math.round(chance() * 3000);
    note(`the arming schedule is opened on ${place}, for ${after} ms`);
    await sendSchedule({ ...walk, id: place }, after);
    if (chance() < 0.5) continue;
    const panel = await openPanel(place, customer);
    const [zone] = panel.zone_informations!;
    const name = newName('');
    ledger.wish({ id: place, list: 'zone_informations', name: String(zone.name), gets: { name } });
    zone.name = name;
    running.push(press(`   renames a zone to ${name}, and presses "Send"`, () => sendAllProgramming(panel)));
    await wait(after);
  }
  await Promise.all(running);
  await wait(180_000); // each order waits for the one before
  await openSystem(id, customer);
  forgetUser(); // the next step may be somebody else's
}
