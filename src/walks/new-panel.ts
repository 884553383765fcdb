/*
 * Creates a system through plain API calls, fills its lists while no panel is connected, then
 * installs the panel and at once starts renaming things in Full Programming. addSystem returns a
 * walk narrowed to the new system and the install call that connectNewPanel makes later. Presses
 * run unawaited while the loop goes on, so several can overlap, and are gathered at the end. Each
 * rename is entered in the ledger as a wish, to be compared with the panel when the ledger judges.
 */
import type { ConceptKey } from '@/common/config/panel-concepts';
import { forgetUser } from '@/common/lib/service';
import { wait } from '@/common/lib/wait';
import { itemsOf } from '@/common/programming/concepts';
import { nameIn } from '@/common/programming/item-keys';
import { isOffline } from '@/common/programming/panel-services';
import type { Panel } from '@/common/programming/panel';
import { isAtWork } from '@/site/programming/full/cards';
import { forceSendAllProgramming, sendAllProgramming, sendConcept } from '@/site/programming/session/sending';
import { type Office, openOffice } from './office';
import { NOT_NAMED_HERE, type Walk } from './walk';

// A system is programmed before its panel is there. Then somebody connects that, and doesn't wait.

/** What Full Programming shows. */
const SHOWN = ['zone_informations', 'output_informations'] as const;
const PREPARED = ['zone_informations', 'output_informations', 'user_codes', 'profiles', 'time_schedules'] as const;

/** A system whose panel isn't there yet. */
async function addSystem(walk: Walk) {
  const { cloud, customer, ledger, pick, note, newName, newCode } = walk;
  const path = `apiUrl/v2/customers/${customer}/control_systems`;
  async function save(method: string, address: string, entry: object): Promise<number> {
    const control_system = { name, panels_attributes: [entry] };
    return (await cloud.me(method, address, { control_system })).data.control_system.id;
  }
  // save reads this name when called, so it has to be set before the first call; install sends it
  // again.
  const name = newName('HUT ');
  const hardware_model = pick(['ZN40', 'ZQ180']);
  note(`${name} is added, a ${hardware_model}`);
  const id = await save('POST', path, {
    hardware_model,
    software_version: '212',
    comm_type: 'persistent',
    account_prefix: 1,
    account_number: 77,
    remote_key: 'OLD',
    online: false,
  });
  // The ledger needs an entry for this id before any wish, as it looks up the renames of that
  // panel.
  ledger.begin(id);
  const install = (online: boolean) =>
    save('PUT', `${path}/${id}`, { serial_number: `00BF${newCode()}`, account_number: 78, remote_key: 'KEY', online });
  return { there: { ...walk, id, ids: [id] }, install };
}

/** What somebody presses in Full Programming, after a change in this list. */
const BUTTONS: Record<string, (panel: Panel, list: ConceptKey) => Promise<unknown>> = {
  '"Send"': (panel) => sendAllProgramming(panel),
  '"Send All"': forceSendAllProgramming,
  '"Send" for the list': sendConcept,
  '"Save Programming"': (panel) => panel.saveProgramming(),
};

export async function connectNewPanel(walk: Walk, office: Office): Promise<void> {
  const { ledger, chance, pick, note, press, newName } = walk;
  const { there, install } = await addSystem(walk);
  const { id } = there;
  ledger.expectNobodyElse();
  const desk = await openOffice(there);
  const lists = PREPARED.filter((list) => desk.panel.itemsAvailable(list));
  for (const list of lists) await desk.add(list);
  /** All names that the things in Full Programming have had. */
  const things = SHOWN.flatMap((list) => itemsOf(desk.panel, list)!.map((item) => ({ list, names: [nameIn(item)] })));
  await desk.send('"Save Programming"', (panel) => panel.saveProgramming());
  const isOnline = chance() < 0.5;
  note(`the panel is there, and ${isOnline ? 'online' : 'still offline'}`);
  await install(isOnline);

  const running: Promise<unknown>[] = [];
  await desk.open();
  // Between 2 and 5 rounds: a chance of 0.6 gives 2 + 2 = 4.
  for (let presses = 2 + Math.floor(chance() * 4); presses; presses--) {
    const { panel } = desk;
    const { list, names } = pick(things);
    // A reopened panel may still show an earlier name, so any name the thing has had will match.
    const item = itemsOf(panel, list)!.find((one) => names.includes(nameIn(one)));
    if (chance() < 0.2) running.push(press('   "Retrieve" is pressed', () => panel.refresh(undefined, false, 'open')));
    else if (item) {
      const name = newName('');
      const maySave = isOffline(id) && presses > 1; // in the end somebody connects it
      // Saving is offered only while the panel is offline and never in the last round, so that the
      // last rename is sent.
      const button = pick(Object.keys(BUTTONS).filter((one) => !one.includes('Save') || maySave));
      // The wish goes by the latest name, so it must come before the new one is pushed.
      ledger.wish({ id, list, name: names.at(-1)!, gets: { name } });
      const change = `   ${nameIn(item)} is renamed to ${name}, and ${button} pressed`;
      item.name = name;
      names.push(name);
      running.push(press(change, () => BUTTONS[button](panel, list)));
    }
    // Multiplying two chances favours short waits: 0.5 and 0.5 give 15 seconds of the possible 60.
    await wait(chance() * chance() * 60_000);
    // While the panel is at work the page is always left; otherwise it stays open half the time.
    if (!isAtWork(panel) && chance() < 0.5) continue;
    note('   Full Programming is left, and opened again');
    await desk.open();
  }
  await Promise.all(running);
  await walk.wait();
  desk.close();
  // Only entries matching this pattern are taken as they are now; the others keep their earlier
  // state, against which the wishes are judged.
  ledger.accept(NOT_NAMED_HERE);
  await office.open();
  forgetUser(); // the next step may be somebody else's
}
