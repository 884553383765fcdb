import { itemsOf } from '@/common/programming/concepts';
import type { Item } from '@/common/programming/types';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { whileCutOff } from './cut-offs';
import { editOnPage } from './edits';
import type { Office } from './office';
import { type List, whatOthersDo } from './others';
import { changeOnSeveral } from './several';
import { restoreBackup, swapPanel } from './swaps';
import type { Walk } from './walk';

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
/** Other fields follow these, or they change what else there is. */
const LEADING = ['number', 'kpad_input', 'arm_mode', 'wireless', 'comm_type', 'tipe', 'DISPLAY'];

type Step = (walk: Walk, office: Office) => unknown;

function anyItem({ pick }: Walk, office: Office): readonly [List, Item] {
  const list = pick(office.lists(NAMED));
  return [list, pick(itemsOf(office.panel, list)!)];
}
function rename(walk: Walk, office: Office): void {
  const [list, item] = anyItem(walk, office);
  const name = walk.newName('');
  walk.note(`the office renames ${String(item.name)} to ${name}`);
  office.type(list, item, { name });
}
function choose(walk: Walk, office: Office): void {
  const [list, item] = anyItem(walk, office);
  const metas = Object.entries(office.panel.PDS!.panel_def!.CONCEPTS[list] ?? {}) as [string, { VALUES?: object }][];
  const choices = metas.filter(([field, { VALUES }]) => field in item && VALUES && !LEADING.includes(field));
  if (!choices.length) return;
  const [field, { VALUES }] = walk.pick(choices);
  const value = walk.pick(Object.values(VALUES!)) as string;
  walk.note(`the office gives ${String(item.name)} the ${field} "${value}"`);
  office.type(list, item, { [field]: value });
}
function othersWork(walk: Walk): Promise<void> {
  const list = walk.pick(NAMED.filter((one) => walk.ledger.names(walk.id, one).length));
  return whatOthersDo(walk, list, walk.pick(walk.ledger.names(walk.id, list)))();
}
async function sendWhileOffline({ cloud, id, note }: Walk, office: Office): Promise<void> {
  note('the panel goes offline');
  await cloud.turn('panel', { id, state: 'offline' });
  await office.send();
  await cloud.turn('panel', { id, state: 'online' });
  await ControlSystemsService.noteChanged(id);
  note('the panel is online again');
}

async function sendTwice(walk: Walk, office: Office): Promise<void> {
  const isCutOff = await whileCutOff(walk, office.trySend, ['the cloud has an outage', 'answers get lost']);
  if (!isCutOff) office.takeBack(...office.panel.concepts!); // what was refused is not sent again
  await office.send();
}

/** What people do, and how often. */
export const STEPS: Record<string, readonly [often: number, step: Step]> = {
  'edit on its own page': [8, editOnPage],
  'others work': [7, othersWork],
  rename: [6, rename],
  choose: [4, choose],
  add: [
    5,
    (walk, office) => {
      const free = office.lists(NAMED).filter((one) => one !== 'area_informations' && office.panel.itemsAvailable(one));
      return office.add(walk.pick(free));
    },
  ],
  remove: [3, (walk, office) => office.remove(...anyItem(walk, office))],
  send: [6, (_, office) => office.send()],
  'send a list': [2, ({ pick }, office) => office.send(pick(office.lists(NAMED)))],
  'type during a send': [2, (walk, office) => office.send(undefined, () => rename(walk, office))],
  'refused name': [1, (walk, office) => office.sendRefused(...anyItem(walk, office))],
  'send twice': [2, sendTwice],
  'send while offline': [1, sendWhileOffline],
  retrieve: [
    2,
    ({ press }, { panel }) => press('the office retrieves the panel', () => panel.refresh(undefined, false, 'open')),
  ],
  'edit on several systems': [4, changeOnSeveral],
  'swap the panel': [2, swapPanel],
  'restore a backup': [1, restoreBackup],
  'take back': [
    1,
    ({ pick, note }, office) => (note('the office takes back a list'), office.takeBack(pick(office.lists(NAMED)))),
  ],
  reopen: [1, ({ note }, office) => (note('the office opens the page anew'), office.open())],
};
