/*
 * Holds the table from which the test draws what happens next, and the steps short enough to be
 * written beside it. A step gets the walk, with its dice, notes, ledger and cloud, and the office,
 * which holds the open panel and types, sends or takes back. Many steps only type and leave the
 * edit unsent, so that a later step sends it together with others. Choices made here go through
 * `walk.pick` and `walk.chance`, which is why a seed takes the same steps again; another source of
 * chance would break that.
 */
import { wait } from '@/common/lib/wait';
import { copy } from '@/common/lib/model';
import { findItem } from '@/common/programming/compare';
import { itemsOf } from '@/common/programming/concepts';
import { REFERENCES } from '@/common/programming/identity/references';
import { nameIn } from '@/common/programming/item-keys';
import { V_PLEX_BUS } from '@/common/programming/numbering';
import type { Item } from '@/common/programming/types';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { forceSendAllProgramming, sendConcept } from '@/site/programming/session/sending';
import { changeArmingSchedule } from './arming';
import { correctOnSeveral } from './corrections';
import { whileCutOff } from './cut-offs';
import { editOnPage } from './edits';
import { hurry } from './hurry';
import { type Office, ON_OWN_PAGES } from './office';
import { type List, whatOthersDo } from './others';
import { changeOnSeveral, copySchedule } from './several';
import { connectNewPanel } from './new-panel';
import { workBesideSilent } from './silent';
import { restoreBackup, swapPanel } from './swaps';
import { until, type Walk } from './walk';

/** The lists whose items have names. */
const NAMED: readonly List[] = [
  'zone_informations',
  'output_informations',
  'device_informations',
  'area_informations',
  'time_schedules',
  'user_codes',
  'profiles',
];
/** Those that Full Programming keeps when the session ends. */
const EDITED_HERE = NAMED.filter((list) => !ON_OWN_PAGES.includes(list as never));
/** Those in which the office chooses other values. */
const CHOSEN_IN: readonly List[] = [...NAMED, 'card_formats'];
/** Other fields follow these, or they change what else there is. */
const LEADING = ['number', 'kpad_input', 'arm_mode', 'wireless', 'comm_type', 'tipe', 'DISPLAY'];

/**
 * Whatever a step returns is awaited and then dropped. A step with asynchronous work must
 * therefore return its promise, or the walk goes on while that work still runs. In `STEPS`, the
 * number before a step is how many copies of it go into the test's bag: 8 makes it eight times as
 * likely as 1.
 */
type Step = (walk: Walk, office: Office) => unknown;

/**
 * Draws the list first and the item second, so an item in a short list comes up more often than
 * one in a long list. The lists that `office.lists` returns must have items, as `pick` gives
 * undefined for an empty one.
 */
function anyItem({ pick }: Walk, office: Office, lists = NAMED): readonly [List, Item] {
  const list = pick(office.lists(lists));
  return [list, pick(itemsOf(office.panel, list)!)];
}
/**
 * Without a pair it draws an item of its own. Callers that go on to use the item pass the pair, so
 * that both mean the same one. The counter in `newName` keeps names unique: after six it may give
 * "IDA 7", which the ledger can't confuse with another.
 */
function rename(walk: Walk, office: Office, [list, item] = anyItem(walk, office)): void {
  const name = walk.newName('');
  walk.note(`the office renames ${String(item.name)} to ${name}`);
  office.type(list, item, { name });
}
interface Field {
  readonly VALUES?: Readonly<Record<string, string>>;
  readonly DISPLAY?: { readonly Data_Type?: string; readonly PATTERN?: string };
}
/** Some of the values that a field can have. Texts have none. */
function valuesFor({ VALUES, DISPLAY: { Data_Type, PATTERN } = {} }: Field): readonly string[] {
  if (VALUES) return Object.values(VALUES);
  if (Data_Type === 'Boolean') return ['Y', 'N'];
  // The group keeps alternatives inside the anchors, so the whole number has to match: `\d{2}`
  // leaves 12 and 25, and `\d` leaves 3 and 7.
  return Data_Type === 'Numeric' && PATTERN
    ? ['3', '7', '12', '25'].filter((one) => RegExp(`^(${PATTERN})$`).test(one))
    : [];
}
function choose(walk: Walk, office: Office): void {
  const [list, item] = anyItem(walk, office, CHOSEN_IN);
  const fields = Object.entries((office.panel.PDS!.panel_def!.CONCEPTS[list] ?? {}) as Record<string, Field>);
  const missing = item.tipe === V_PLEX_BUS ? office.panel.vplexDashFields : []; // the panel doesn't keep them
  const isOffered = (field: string) => field in item && ![...LEADING, ...missing].includes(field);
  const choices = fields.filter(([field, one]) => isOffered(field) && valuesFor(one).length);
  // Fields without values were filtered out above, so the second `pick` below never meets an empty
  // list. An item with nothing to choose makes this a step that changes nothing.
  if (!choices.length) return;
  const [field, meta] = walk.pick(choices);
  const value = walk.pick(valuesFor(meta));
  walk.note(`the office gives ${String(item.name)} the ${field} "${value}"`);
  office.type(list, item, { [field]: value });
}
function othersWork(walk: Walk): Promise<void> {
  // Only lists in which the ledger knows names are drawn, or there would be nobody to pick in the
  // next line.
  const list = walk.pick(NAMED.filter((one) => walk.ledger.names(walk.id, one).length));
  return whatOthersDo(walk, list, walk.pick(walk.ledger.names(walk.id, list)))();
}
async function sendWhileOffline({ cloud, id, note }: Walk, office: Office): Promise<void> {
  note('the panel goes offline');
  await cloud.turn('panel', { id, state: 'offline' });
  // This has to end while the panel is still offline, because the panel comes back only
  // afterwards.
  await office.send();
  await cloud.turn('panel', { id, state: 'online' });
  await ControlSystemsService.noteChanged(id);
  note('the panel is online again');
}

function sendList({ pick }: Walk, office: Office): Promise<boolean> {
  const list = pick(office.lists(NAMED));
  return office.send(`"Send" for ${list}`, (panel) => sendConcept(panel, list));
}
/** Sends a single item. All others that were edited wait. */
async function sendOne(walk: Walk, office: Office): Promise<void> {
  const [list, item] = anyItem(walk, office);
  // The pair is passed on so that the item renamed is the one whose number is sent.
  rename(walk, office, [list, item]);
  await office.send('"Send" for this alone', (panel) => panel.sendProgramming(list, true, false, item.number));
}
async function signInAgain(walk: Walk, office: Office): Promise<void> {
  const [list, item] = anyItem(walk, office, EDITED_HERE);
  // Prepared before the renaming, while the item still has the name by which the others know it.
  // It runs only when `office.signInAgain` calls it.
  const happens = whatOthersDo(walk, list, nameIn(item));
  rename(walk, office, [list, item]);
  walk.note('the session ends over Full Programming');
  await office.signInAgain(happens);
  walk.note('the same user signs in again');
}
const OF_AREAS = REFERENCES.filter(({ to }) => to === 'area_informations');
/**
 * Matches the areas and every field that refers to them. It has no anchors, so a match anywhere in
 * the text counts, and the `from` names go into the pattern unescaped.
 */
const WITH_AREAS = new RegExp(['area_informations', ...OF_AREAS.map(({ from }) => from)].join('|'));
/** Another arming mode brings areas of its own. The panel gets those that the screen shows. */
async function changeArmingMode(
  { id, ledger, pick, note }: Walk,
  office: Office,
  send = () => office.send(),
): Promise<void> {
  const { panel } = office;
  const { val, display } = pick(panel.getFieldValues('system_options', 'arm_mode'));
  // Unsent edits of areas go first, so that the copy below has the names from before this step.
  office.takeBack('area_informations');
  const before = copy(panel.area_informations!);
  note(`the office chooses the arming mode ${display}`);
  office.type('system_options', panel.system_options!, { arm_mode: val });
  // Gives the screen a turn to react to the new mode. Otherwise `isBusy` could be asked before any
  // work has begun, and the areas copied too early.
  await wait(0);
  await until(() => !panel.isBusy());
  const shown = copy(panel.area_informations!);
  if (!(await send())) return office.takeBack('system_options', 'area_informations');
  ledger.accept(WITH_AREAS); // zones, users and the like keep the numbers of their areas
  for (const { number, ...area } of before) {
    // Areas are compared by number. If 1 HALL, 2 STAIRS and 3 ATTIC become 1 HALL and 2 LOBBY, the
    // first is skipped, STAIRS is wished to get the name LOBBY, and ATTIC gets a wish without
    // `gets`, which means deleted.
    const next = findItem(shown, 'number', number);
    if (next?.name === area.name) continue;
    ledger.wish({ id, list: 'area_informations', name: nameIn(area), ...(next && { gets: { name: nameIn(next) } }) });
  }
}

async function sendTwice(walk: Walk, office: Office): Promise<void> {
  const isCutOff = await whileCutOff(walk, office.trySend, ['the cloud has an outage', 'answers get lost']);
  // After a cut-off the edits stay, and the second send carries them again.
  if (!isCutOff) office.takeBack(...office.panel.concepts!); // what was refused is not sent again
  await office.send();
}

/** What somebody who doesn't wait sends from Full Programming: the same thing again, or another arming mode. */
function atCards(walk: Walk, office: Office): (() => Promise<unknown>)[] {
  if (walk.chance() < 0.4) return [() => changeArmingMode(walk, office, office.trySend)]; // others refer to its areas
  const { panel } = office;
  const lists = EDITED_HERE.filter((one) => one !== 'area_informations');
  // Only the number is kept. Each press finds the item anew, since the panel may hold other
  // objects by then, and gives it another new name before sending.
  const [list, { number }] = anyItem(walk, office, lists);
  const renameIt = () => rename(walk, office, [list, findItem(itemsOf(panel, list), 'number', number)!]);
  return [
    () => (renameIt(), office.trySend(`"Send" for ${list}`, () => sendConcept(panel, list))),
    () => (renameIt(), office.trySend()),
  ];
}

/** What people do, and how often. */
export const STEPS: Record<string, readonly [often: number, step: Step]> = {
  'edit on its own page': [8, editOnPage],
  'others work': [7, othersWork],
  rename: [6, rename],
  choose: [6, choose],
  add: [
    5,
    (walk, office) => {
      // Lists with no room for another item are left out. If none remains, the step adds nothing.
      const free = office.lists(NAMED).filter((one) => one !== 'area_informations' && office.panel.itemsAvailable(one));
      return free.length && office.add(walk.pick(free));
    },
  ],
  remove: [3, (walk, office) => office.remove(...anyItem(walk, office))],
  send: [6, (_, office) => office.send()],
  'send all': [2, (_, office) => office.send('"Send All"', forceSendAllProgramming)],
  'send a list': [2, sendList],
  'send one': [2, sendOne],
  'type during a send': [2, (walk, office) => office.send(undefined, undefined, () => rename(walk, office))],
  'refused name': [1, (walk, office) => office.sendRefused(...anyItem(walk, office))],
  'send twice': [2, sendTwice],
  'send while offline': [1, sendWhileOffline],
  'sign in again': [3, signInAgain],
  retrieve: [
    2,
    ({ press }, { panel }) => press('the office retrieves the panel', () => panel.refresh(undefined, false, 'open')),
  ],
  'another arming mode': [1, (walk, office) => changeArmingMode(walk, office)],
  hurry: [4, (walk, office) => walk.inHurry(() => hurry(walk, office, atCards))],
  'edit on several systems': [4, changeOnSeveral],
  'correct on several systems': [2, (walk) => walk.inHurry(() => correctOnSeveral(walk))],
  'copy a schedule': [2, copySchedule],
  'change the arming schedule': [2, (walk) => walk.inHurry(() => changeArmingSchedule(walk))],
  'work beside a silent panel': [2, (walk) => walk.inHurry(() => workBesideSilent(walk))],
  'connect a new panel': [2, (walk, office) => walk.inHurry(() => connectNewPanel(walk, office))],
  'swap the panel': [2, swapPanel],
  'restore a backup': [1, restoreBackup],
  'take back': [
    1,
    ({ pick, note }, office) => (note('the office takes back a list'), office.takeBack(pick(office.lists(NAMED)))),
  ],
  reopen: [1, ({ note }, office) => (note('the office opens the page anew'), office.open())],
};
