/*
 * Runs the panel model, the programming service and the messages on the screen together against a
 * simulated cloud with panels in it. A typical test loads a panel, edits its items in place, sends
 * them, and then compares three things: the writes that the cloud received, what it has stored,
 * and what the loaded panel and the alerts show. Before each test the panel services are reset and
 * a new cloud is made. Many tests leave a promise pending on purpose, to type, cancel or open
 * another panel while it runs, so the order of their lines matters.
 */
import { transport } from '@/common/api/http';
import { PanelV2API } from '@/common/api/panels';
import { alerts } from '@/common/ui/alerts';
import { showFailure } from '@/common/ui/failures';
import { beforeEach, expect, test, vi } from 'vitest';
import { watch } from 'vue';
import { duplicateOf } from './form/field-checks';
import { panelServices, isOffline, providePanelServices } from './panel-services';
import { Panel } from './panel';
import { PanelProgrammingService } from './panel-programming-service';
import { programmingCloud } from './testing';

/**
 * A copy, because providePanelServices changes the shared object in place. A mere reference would
 * contain the replacements of an earlier test, such as a connection that fails, and could not undo
 * them.
 */
const given = { ...panelServices };
let cloud: Awaited<ReturnType<typeof programmingCloud>>;
beforeEach(async () => {
  providePanelServices(given);
  cloud = await programmingCloud();
});

/**
 * Compares as numbers, so 7 finds "007". Returns the item of the list itself, so setting a field
 * on it is an edit. The result can be undefined in spite of its type, which the test of a lost
 * deletion relies on.
 */
const zone = (panel: Panel, number: number) => panel.zone_informations!.find((item) => Number(item.number) === number)!;
/**
 * Asks the cloud directly, past the loaded panel, so edits that were not sent do not show. A page
 * of 600 has room for the 500 zones of the longest list here. Each zone row wraps its item, as in
 * `zone_information`.
 */
const stored = async (id: number, concept: string) =>
  (await cloud.me('GET', `apiUrl/v2/panels/${id}/${concept}?page_size=600`)).data;
const texts = () => alerts.map(({ type, text }) => `${type}: ${text}`);
/** As the button that began it does. */
const pressed = (work: Promise<unknown>) =>
  work.catch((failure) => {
    // Shows the failure and throws it again, so a test can check both the message on the screen
    // and the rejection.
    showFailure(failure);
    throw failure;
  });

test.each([
  [5001, 100],
  [5002, 500],
])('panel %i lists its %i zones, in order', async (id, count) => {
  const panel = await cloud.loadPanel(id, ['zone_informations']);
  const numbers = panel.zone_informations!.map(({ number }) => Number(number));
  expect(numbers).toHaveLength(count);
  // toSorted returns a new array. Sorting in place would compare the list with itself and pass in
  // any order.
  expect(numbers).toEqual(numbers.toSorted((a, b) => a - b));
});

test('a long list begins with its first page; what is typed there stays, and a new zone waits for the rest', async () => {
  // This first load only supplies the model, version and definition. The panel under test is built
  // by hand, so that the test can step in between the first page of its zones and the rest.
  const { panel_model, panel_version, PDS } = await cloud.loadPanel(5002, ['area_informations']);
  const panel = new Panel(5002, panel_model, panel_version, ['zone_informations', 'area_informations'], PDS);
  const { send } = transport;
  let readRest!: () => void;
  const isWanted = new Promise<void>((done) => (readRest = done));
  transport.send = async (request) => {
    // Holds back the further pages until readRest is called. With 100 rows to a page,
    // PanelProgrammingService.get asks for page 1 alone and, as that is full, for pages 2 to 6 at
    // once. The pattern lets `page_size=` pass, because it wants the equals sign right after
    // "page".
    if (/[?&]page=[2-9]/.test(request.url)) await isWanted;
    return send(request);
  };
  // Waits for the callback and not for the result of the call, as the later pages are still held
  // back at this point.
  const begun = new Promise<void>((done) => void panel.fetchAllConcepts(done));
  await begun;
  expect(panel.zone_informations).toHaveLength(100);
  expect(panel.area_informations!.length).toBeGreaterThan(0);
  // Undefined and not 0, which would mean a full list: nobody can count the free numbers before
  // the rest is there.
  expect(panel.itemsAvailable('zone_informations')).toBeUndefined();
  const edited = zone(panel, 7);
  edited.name = 'ATTIC';
  // Begun before the rest is released and awaited after it. A number chosen from the first 100
  // zones alone could belong to a zone on a later page.
  const adding = panel.newItem('zone_informations');
  readRest();
  const added = await adding;
  // The 500 zones of the panel and the new one.
  expect(panel.zone_informations).toHaveLength(501);
  expect(panel.zone_informations!.filter(({ number }) => number === added.number)).toHaveLength(1);
  // The very same object has to survive the arrival of the rest, since an open editor would go on
  // writing to the old one otherwise.
  expect(zone(panel, 7)).toBe(edited);
  expect(edited.name).toBe('ATTIC');
  expect(panel.itemsAvailable('zone_informations')).toBeGreaterThan(0);
});

test('who may program but not see user codes opens the programming without them', async () => {
  cloud = await programmingCloud('kvr.tech@example.org');
  const panel = await cloud.loadPanel(5013, ['area_informations', 'user_codes']);
  expect(panel.area_informations!.length).toBeGreaterThan(0);
  // A list that may not be read stays undefined instead of empty, and the refusal causes no
  // message.
  expect(panel.user_codes).toBeUndefined();
  expect(alerts).toEqual([]);
});

test('what was changed at the panel itself shows after a refresh, and not before', async () => {
  // Changes the memory of the panel but not the cloud's copy. Loading reads that copy, so the new
  // name appears only after refresh has made the cloud ask the panel.
  await cloud.turn('panel', { id: 5001, memory: { zone_informations: { 2: { name: 'CELLAR' } } } });
  const panel = await cloud.loadPanel(5001, ['zone_informations']);
  expect(zone(panel, 2).name).not.toBe('CELLAR');
  await panel.refresh('zone_informations');
  expect(zone(panel, 2).name).toBe('CELLAR');
  expect(texts()).toEqual(['success: Zone Information programming retrieved from the system']);
});

test('of 100 zones only the renamed one is written, and what is typed meanwhile stays', async () => {
  const panel = await cloud.loadPanel(5001);
  const edited = zone(panel, 7);
  edited.name = 'ATTIC';
  // Not awaited, so the next line types while the sending is under way. What goes out is the value
  // at the time of the call, "ATTIC".
  const sending = panel.sendProgramming(null, true);
  edited.name = 'ATTIC EAST';
  await sending;
  expect(cloud.writes()).toEqual(['PUT panels/5001/zone_informations/007']);
  expect((await stored(5001, 'zone_informations'))[6].zone_information.name).toBe('ATTIC');
  expect(zone(panel, 7)).toBe(edited);
  expect(edited.name).toBe('ATTIC EAST');
  expect(panel.isDirty('zone_informations', 'number', 7)).toBe(true);
  // Canceling goes back to what was sent, "ATTIC", and not to the name from before the send. The
  // comparison copy must therefore have moved on with the write, while the later "ATTIC EAST"
  // counted as a new edit.
  panel.cancelEdit('zone_informations');
  expect(zone(panel, 7).name).toBe('ATTIC');
  expect(texts()).toEqual(['success: programming changes successfully sent to the system']);
});

test('a name typed with the curly apostrophe of a phone gets the plain one, on the panel and here', async () => {
  const panel = await cloud.loadPanel(5001, ['zone_informations']);
  zone(panel, 4).name = 'KID’S ROOM';
  await panel.sendProgramming('zone_informations');
  expect(JSON.stringify(await stored(5001, 'zone_informations'))).toContain("KID'S ROOM");
  // The item here has to take over the plain apostrophe as well. If only the sent text were
  // converted, the zone would still differ from the stored one and count as edited.
  expect([zone(panel, 4).name, panel.isDirty('zone_informations')]).toEqual(["KID'S ROOM", false]);
});

test('what is sent to a panel that has gone offline since waits for it, and nobody hears that it has arrived', async () => {
  const panel = await cloud.loadPanel(5001, ['zone_informations']);
  // Happens after loading, so the loaded record still says online when the sending begins. That
  // isOffline is true at the end shows that the record was brought up to date.
  await cloud.turn('panel', { id: 5001, state: 'offline' });
  zone(panel, 7).name = 'ATTIC';
  await panel.sendProgramming(null, true);
  expect(texts()).toEqual([expect.stringMatching(/^warning: The panel has gone offline/)]);
  expect(isOffline(5001)).toBe(true);
});

test('one of three schedules is refused: that is told, its edit stays, and the next try writes only that', async () => {
  const panel = await cloud.loadPanel(5001, ['time_schedules']);
  const [first, second, third] = panel.time_schedules!;
  Object.assign(first, { name: 'ONE' });
  Object.assign(second, { name: 'X'.repeat(99) });
  Object.assign(third, { name: 'THREE' });
  await expect(pressed(panel.sendProgramming('time_schedules', true))).rejects.toMatchObject({ status: 422 });
  // A refusal does not stop the others: all three schedules are tried, and the two accepted ones
  // are not written again later.
  expect(cloud.writes()).toHaveLength(3);
  expect(texts()).toEqual([expect.stringMatching(/^error: error sending programming to system: Schedule 002 X+$/)]);
  expect(panel.time_schedules![1].name).toBe('X'.repeat(99));
  expect(panel.errors!.time_schedules![String(second.number)]).toHaveProperty('name');
  const isMarked = () => panel.session.CONCEPTS!.time_schedules!.invalidForm;
  expect(isMarked()).toBe(true);

  // Forgets the calls of the first try, so that the writes below are those of the second alone.
  cloud.calls.length = 0;
  second.name = 'TWO';
  await panel.sendProgramming('time_schedules');
  expect(cloud.writes()).toEqual([`PUT panels/5001/time_schedules/${second.number}`]);
  expect(isMarked()).toBe(false);
  expect((await stored(5001, 'time_schedules')).slice(0, 3).map((row: never) => row['time_schedule']['name'])).toEqual([
    'ONE',
    'TWO',
    'THREE',
  ]);
});

test.each([
  ['comes online', true],
  ['is connected for the first time', false],
])('a write reaches the panel it was meant for, though the user goes on while that %s', async (_, isEstablished) => {
  const panel = await cloud.loadPanel(5001, ['zone_informations']);
  zone(panel, 1).name = 'FOR 5001';
  let confirm = () => {};
  const confirmed = new Promise<void>((go) => {
    confirm = go;
  });
  // A set, since one send may ask for the connection more than once; what counts is which panels
  // were asked for.
  const asked = new Set<unknown>();
  providePanelServices({
    hasBeenEstablished: () => isEstablished,
    ensureConnectionReady(id) {
      asked.add(id);
      return confirmed;
    },
  });
  // Hangs in ensureConnectionReady until confirm is called. Until then the user changes the screen
  // and opens panel 5013, which must not redirect the write.
  const sending = panel.sendProgramming('zone_informations');
  // Draws a new session key. That makes pending reads with the old key fail as stale, but a write
  // has to go on.
  PanelProgrammingService.init(); // as with every change of the screen
  await cloud.loadPanel(5013, ['zone_informations']);
  confirm();
  await sending;
  expect([...asked]).toEqual([5001]);
  expect((await stored(5001, 'zone_informations'))[0].zone_information.name).toBe('FOR 5001');
  expect((await stored(5013, 'zone_informations'))[0].zone_information.name).not.toBe('FOR 5001');
});

test('an offline panel: the change waits in the cloud, and reaches the panel when it comes online', async () => {
  const panel = await cloud.loadPanel(5005);
  zone(panel, 1).name = 'WAITING';
  const saving = panel.saveProgramming();
  // The save has already begun with the typed name, so canceling must not take it back. Once the
  // save is done, "WAITING" is shown again.
  panel.cancelEdit('zone_informations'); // the screen closes at once
  await saving;
  expect(texts()).toEqual(['success: programming changes successfully saved to Tradewell']);
  expect(zone(panel, 1).name).toBe('WAITING');
  expect(cloud.writes()).toEqual(['PUT panels/5005/zone_informations/001']);
});

test('another way of arming brings its areas with it', async () => {
  const panel = await cloud.loadPanel(5013);
  // Switches to the other mode whichever one the panel starts with, so there is a change to send
  // in both cases. Mode A has two areas and mode H three.
  panel.system_options!.arm_mode = panel.system_options!.arm_mode === 'A' ? 'H' : 'A';
  const names =
    panel.system_options!.arm_mode === 'A' ? ['PERIMETER', 'INTERIOR'] : ['PERIMETER', 'INTERIOR', 'BEDROOMS'];
  await panel.sendProgramming('system_options');
  // Only the system options were sent, so the new area names come from the change of the mode.
  const areas = (await stored(5013, 'area_informations')) as { area_information: { name: string } }[];
  expect(areas.map(({ area_information: { name } }) => name.trim())).toEqual(names);
});

test('the page shows that it is sending until all is sent, though the areas of the new arming mode are sent in between', async () => {
  const panel = await cloud.loadPanel(5013);
  panel.system_options!.arm_mode = panel.system_options!.arm_mode === 'A' ? 'H' : 'A';
  const shown: string[] = [];
  const tell = () => shown.push(`${panel.allConceptsBusy} ${panel.busyBanner}`);
  // A watcher that runs at once sees each change of the banner. By default Vue gathers changes,
  // and a banner that is replaced quickly could be missed.
  const stop = watch(() => panel.busyBanner, tell, { flush: 'sync' });
  await panel.sendProgramming();
  stop();
  const all = 'true sending all programming to the system';
  // The areas are sent within the larger send, which afterwards gets its own banner back. The
  // first part stays true throughout, so the page does not look idle in between.
  expect(shown).toEqual([all, 'true sending Area Information programming to the system', all, 'false ']);
});

test('a new zone gets the next free number and goes to the panel; a deleted one leaves it, other edits stay', async () => {
  const panel = await cloud.loadPanel(5013);
  // Noted before the zone is added, because this list serves twice: the new number must not be in
  // it, and after the deletion exactly these numbers must be left.
  const taken = panel.zone_informations!.map(({ number }) => Number(number));
  const item = await panel.newItem('zone_informations');
  expect(taken).not.toContain(Number(item.number));
  Object.assign(item, { name: 'NEW ONE' });
  await panel.sendProgramming('zone_informations');
  expect(cloud.writes()).toEqual(['POST panels/5013/zone_informations']);
  expect(panel.isDirty('zone_informations')).toBe(false);

  // An unsent edit of another zone, to show that deleting the new one does not reset the list
  // around it.
  zone(panel, taken[0]).name = 'STILL TYPING';
  await panel.deleteItem('zone_informations', zone(panel, Number(item.number)));
  expect(panel.zone_informations!.map(({ number }) => Number(number))).toEqual(taken);
  expect(zone(panel, taken[0]).name).toBe('STILL TYPING');
  expect(texts().at(-1)).toBe(`success: Zone ${item.number} was deleted from the system`);
});

test('a new zone keeps its number and sensor, though the panel has it from a try without an answer', async () => {
  const panel = await cloud.loadPanel(5013, ['zone_informations']);
  const entity = Object.assign(await panel.newItem('zone_informations'), { name: 'ATTIC', serial_no: '02009876' });
  // The last argument limits the sending to the item with that number.
  const send = () => panel.sendProgramming('zone_informations', false, false, entity.number);
  const isTaken = (field: string) => duplicateOf({ panel, concept: 'zone_informations', entity }, field);
  // Both ways of losing an answer: first the creation does not take place, then it does and just
  // the answer is missing. For the sender they look the same, a failure with status -1.
  for (const done of [false, true]) {
    await cloud.turn('calls', { path: '5013/zone_informations', method: 'POST', status: 0, done });
    await expect(send()).rejects.toMatchObject({ status: -1 });
    // After the second round the panel has a zone with the same number and sensor. That is this
    // zone itself, so the form must not report it as a duplicate.
    expect([isTaken('number'), isTaken('serial_no')]).toEqual([undefined, undefined]);
    // Typed after the failure, so the final send has to bring the new name to the zone that is
    // already there, instead of adding another.
    entity.name = 'ATTIC DOOR';
  }
  await send();
  const now = panel.zone_informations!.filter(({ name }) => String(name).startsWith('ATTIC'));
  expect(now).toMatchObject([{ number: entity.number, name: 'ATTIC DOOR' }]);
});

test('a new zone is there once, though the panel got it only after the next try had read the list', async () => {
  const panel = await cloud.loadPanel(5013, ['zone_informations']);
  const entity = Object.assign(await panel.newItem('zone_informations'), { name: 'ATTIC', serial_no: '02009876' });
  const send = () => panel.sendProgramming('zone_informations', false, false, entity.number);
  // The list without the new zone, kept to be served once more as an outdated answer.
  const before = await stored(5013, 'zone_informations');
  await cloud.turn('calls', { path: '5013/zone_informations', method: 'POST', status: 0, done: true });
  await expect(send()).rejects.toMatchObject({ status: -1 });
  // The next read gets the old list, so the second try can not see that the first one has arrived.
  // Later reads reach the cloud again. Even so, the list may grow by one zone only.
  const reading = vi.spyOn(PanelV2API, 'index').mockResolvedValueOnce({ array_data: before });
  await send();
  reading.mockRestore();
  expect((await stored(5013, 'zone_informations')).length).toBe(before.length + 1);
});

test('a new zone without an answer is found on the panel, though nothing was typed since', async () => {
  const panel = await cloud.loadPanel(5013, ['zone_informations']);
  Object.assign(await panel.newItem('zone_informations'), { name: 'ATTIC', serial_no: '02009876' });
  await cloud.turn('calls', { path: '5013/zone_informations', method: 'POST', status: 0, done: true });
  // Sends without naming an item, and nothing is edited before the next call. The zone then equals
  // the one on the panel, and must be recognized and no longer count as a change.
  await expect(panel.sendProgramming()).rejects.toMatchObject({ status: -1 });
  await panel.sendProgramming();
  expect(panel.zone_informations!.filter(({ name }) => String(name).startsWith('ATTIC'))).toHaveLength(1);
  expect(panel.changesOf('zone_informations')).toBe(0);
});

test('a zone is deleted even if the answer to the deletion gets lost', async () => {
  const panel = await cloud.loadPanel(5013, ['zone_informations']);
  // The deletion takes place and only its answer is lost. deleteItem still has to resolve, as the
  // zone is gone.
  await cloud.turn('calls', { path: '5013/zone_informations', method: 'DELETE', status: 0, done: true });
  await panel.deleteItem('zone_informations', zone(panel, 4), false);
  expect(zone(panel, 4)).toBeUndefined();
});

test('a new user whose creation got no answer is there once, with what was typed since', async () => {
  const panel = await cloud.loadPanel(5013, ['user_codes']);
  const user = Object.assign(await panel.newItem('user_codes'), { name: 'NED', code: '8271' });
  const send = () => panel.sendProgramming('user_codes', false, false, user.number);
  await cloud.turn('calls', { path: '5013/user_codes', method: 'POST', status: 0, done: true });
  await expect(send()).rejects.toMatchObject({ status: -1 });
  // The lost creation has left "NED" on the panel. The next send must turn that user into "NED
  // RAY" under the same number.
  user.name = 'NED RAY';
  await send();
  const now = panel.user_codes!.filter(({ name }) => String(name).startsWith('NED'));
  expect(now).toMatchObject([{ number: user.number, name: 'NED RAY' }]);
  expect(panel.isDirty('user_codes')).toBe(false);
});

test('a new schedule has no name, and is there once all the same when its creation got no answer', async () => {
  const panel = await cloud.loadPanel(5013, ['output_schedules']);
  // The number replaces the one from newItem. Without a name, it is what the test finds the
  // schedule by afterwards.
  const schedule = Object.assign(await panel.newItem('output_schedules'), { number: '004', mon_on: '07:15 AM' });
  const send = () => panel.sendProgramming('output_schedules', false, false, schedule.number);
  await cloud.turn('calls', { path: '5013/output_schedules', method: 'POST', status: 0, done: true });
  await expect(send()).rejects.toMatchObject({ status: -1 });
  await send();
  expect(panel.output_schedules!.filter(({ number }) => Number(number) === 4)).toHaveLength(1);
});

test('a new zone with the number of another does not take its place, here or on the panel', async () => {
  const panel = await cloud.loadPanel(5013, ['zone_informations']);
  const before = await stored(5013, 'zone_informations');
  // Overwrites the number that newItem has chosen with that of an existing zone, so two items of
  // the list are now "002".
  const twin = Object.assign(await panel.newItem('zone_informations'), { name: 'TWIN', number: '002' });
  zone(panel, 2).name = 'RENAMED';
  await expect(panel.sendProgramming('zone_informations', false, false, '002')).rejects.toMatchObject({ status: 422 });
  expect(panel.errors!.zone_informations!['002']).toHaveProperty('number');
  expect(twin).toMatchObject({ name: 'TWIN', isNew: true });
  // The twin was never created, so removing it must leave the real zone 2 alone, here and on the
  // panel. The errors are kept by number, and the entry "002" has to go with the twin.
  await panel.deleteItem('zone_informations', twin);
  expect(zone(panel, 2).name).toBe('RENAMED');
  expect(panel.errors!.zone_informations).not.toHaveProperty('002');
  const now = await stored(5013, 'zone_informations');
  // Zone 2 differs from before in its name alone, so no field of the twin has reached it.
  expect(now[1].zone_information).toEqual({ ...before[1].zone_information, name: 'RENAMED' });
});

test('who sends everything puts nothing back that a colleague has changed or deleted', async () => {
  // Two separate copies of one panel, as two users have them. Both are loaded before anything
  // changes, so `mine` still has the old zone 1 and the deleted zone 2.
  const [mine, theirs] = [await cloud.loadPanel(5013), await cloud.loadPanel(5013)];
  zone(theirs, 1).name = 'ATTIC';
  await theirs.sendProgramming('zone_informations');
  const remove = () => theirs.deleteItem('zone_informations', zone(theirs, 2));
  // The first try fails because the zone has another name by now. That informs the user, so the
  // same call goes through the second time.
  await expect(remove()).rejects.toThrow('is now BACK DOOR'); // renamed at the keypad
  await remove();
  zone(mine, 3).name = 'CELLAR';
  // The third argument sends items that were not edited, too. Here that must bring back neither
  // the old name of zone 1 nor zone 2, while the own edit of zone 3 arrives.
  await mine.sendProgramming(null, true, true);
  const zones = (await stored(5013, 'zone_informations')) as { zone_information: { number: string; name: string } }[];
  expect(zones.slice(0, 2).map(({ zone_information: { number, name } }) => [Number(number), name.trim()])).toEqual([
    [1, 'ATTIC'],
    [3, 'CELLAR'],
  ]);
});

test('what could not be read is not there, instead of being empty', async () => {
  const panel = await cloud.loadPanel(5001, ['system_options']);
  providePanelServices({ ensureConnectionReady: () => Promise.reject(new Error('no answer')) });
  await expect(panel.refresh('zone_informations')).rejects.toThrow('no answer');
  // Undefined, not an empty list: with an empty one, all zone numbers would seem to be free.
  expect(panel.zone_informations).toBeUndefined();
});

test('a panel that refuses to be read says nothing once the user has left its screen', async () => {
  await cloud.turn('jobs', { id: 5001, result: 'error' });
  // Taken before the refresh begins. The init below draws another key, so the failing job is
  // reported as "STALE_STATE_CALL" instead of its own error, and no screen shows it. That is a
  // plain text, hence toBe.
  const key = PanelProgrammingService.getSessionKey();
  const refreshing = PanelProgrammingService.refresh('zone_informations', { panel_id: 5001, key });
  PanelProgrammingService.init(); // called when another screen opens
  await expect(refreshing).rejects.toBe('STALE_STATE_CALL');
});

test('a send that can not ask the panel first says so', async () => {
  const panel = await cloud.loadPanel(5001, ['zone_informations']);
  providePanelServices({
    hasBeenEstablished: () => false,
    ensureConnectionReady: () => Promise.reject(new Error('no answer')),
  });
  await expect(pressed(panel.sendProgramming(null, true))).rejects.toThrow('no answer');
  // One message, although the failure passes through both the sending and the button's handler.
  expect(texts()).toEqual(['error: error sending programming to system']);
});

test('sending everything anew leaves out what the panel tells of itself', async () => {
  const panel = await cloud.loadPanel(5001, ['system_options', 'capabilities']);
  await panel.sendProgramming(null, true, true);
  // The capabilities are loaded as well, but are not written. The system options are, though
  // nothing in them was edited, because everything is sent.
  expect(cloud.writes()).toEqual(['PUT panels/5001/system_options']);
  expect(texts()).toEqual(['success: programming successfully sent to the system']);
});

test('another way of arming leaves alone what is typed at the areas', async () => {
  const panel = await cloud.loadPanel(5001);
  panel.area_informations![0].name = 'TYPED';
  panel.system_options!.arm_mode = 'G';
  // Sends the options alone. The typed area name is not part of that, and has to survive what the
  // new mode does to the areas.
  await panel.sendProgramming('system_options');
  expect(panel.area_informations![0].name).toBe('TYPED');
});

test('a new way of arming and new areas in one send: the typed areas stand', async () => {
  const panel = await cloud.loadPanel(5013);
  const { system_options: options, area_informations: areas } = panel;
  options!.arm_mode = options!.arm_mode === 'A' ? 'H' : 'A';
  areas![0].name = 'SHOP';
  // Both are sent together. The new mode would name the first area "PERIMETER", so the typed
  // "SHOP" can only be stored if the areas are written after it.
  await panel.sendProgramming();
  expect((await stored(5013, 'area_informations'))[0].area_information.name.trim()).toBe('SHOP');
});

/**
 * Writes to the cloud directly, so the loaded panel does not learn of it, and cloud.writes() does
 * not count it. Without fields, as for a deletion, no body is sent.
 */
const byColleague = (method: string, number: string, fields?: object) =>
  cloud.me(method, `apiUrl/v2/panels/5013/zone_informations/${number}`, fields && { zone_information: fields });

test('a zone renamed here keeps the type that a colleague gave it meanwhile, also in the list', async () => {
  const panel = await cloud.loadPanel(5013, ['zone_informations']);
  // Copies the zone before it is renamed below, so the colleague's write has the old name and the
  // new type. The result must combine one field from each side.
  await byColleague('PUT', '009', { ...zone(panel, 9), tipe: 'FI' });
  zone(panel, 9).name = 'RENAMED';
  await panel.sendProgramming('zone_informations', false, false, '009');
  const now = (await stored(5013, 'zone_informations')).find(
    ({ zone_information: { number } }: { zone_information: { number: string } }) => Number(number) === 9,
  );
  expect(now.zone_information).toMatchObject({ name: 'RENAMED', tipe: 'FI' });
  expect(zone(panel, 9)).toMatchObject({ name: 'RENAMED', tipe: 'FI' });
});

test('a zone that a colleague has deleted is not added again without a word', async () => {
  const panel = await cloud.loadPanel(5013, ['zone_informations']);
  await byColleague('DELETE', '009');
  zone(panel, 9).name = 'RENAMED';
  const send = () => panel.sendProgramming('zone_informations', false, false, '009');
  await expect(send()).rejects.toThrow('Zone 009 ZONE 9 was deleted meanwhile');
  expect(cloud.writes()).toEqual([]);
  // Sending again after the message counts as consent. The zone no longer exists, so it is created
  // with a POST instead of updated.
  await send();
  expect(cloud.writes()).toEqual(['POST panels/5013/zone_informations']);
});

test('nor if the panel was read again before it is sent, and all that are gone are named at once', async () => {
  const panel = await cloud.loadPanel(5013, ['zone_informations']);
  await byColleague('DELETE', '009');
  await byColleague('DELETE', '010');
  Object.assign(zone(panel, 9), { name: 'NINE' });
  Object.assign(zone(panel, 10), { name: 'TEN' });
  zone(panel, 1).name = 'ONE';
  // Sends another zone first, which reads the list again. That the edited zones 9 and 10 are
  // missing from it must not be lost, nor turn them silently into new ones.
  await panel.sendProgramming('zone_informations', false, false, '001');
  await expect(panel.sendProgramming('zone_informations')).rejects.toThrow(
    'Zone 009 NINE, Zone 010 TEN were deleted meanwhile. Send them again to add them anew.',
  );
  expect(cloud.writes()).toEqual(['PUT panels/5013/zone_informations/001']);
});

test('an item that a colleague has deleted is not copied to other panels without a word', async () => {
  const panel = await cloud.loadPanel(5013, ['output_schedules']);
  const [schedule] = panel.output_schedules!;
  await cloud.me('DELETE', `apiUrl/v2/panels/5013/output_schedules/${schedule.number}`);
  const words = `Output Schedule ${schedule.number} was deleted meanwhile`;
  await expect(panel.readBeforeCopy('output_schedules', schedule)).rejects.toThrow(words);
  // Resolves this time, without the message.
  await panel.readBeforeCopy('output_schedules', schedule); // who sends it again wants it back
});

// The columns are the colleague's change, the own one, the message of the first try, and what the
// zone shows here after it. In the last row both have changed the type: the own "DY" stays, and so
// does area "01", although the colleague's "FI" came with "--".
test.each([
  [{ name: 'SMOKE ATTIC', chime_snd: '2' }, { area_list: '03' }, 'ZONE 9 is now SMOKE ATTIC', { area_list: '03' }],
  [{ tipe: 'FI', area_list: '--' }, { area_list: '03' }, 'Zone Type of Zone 009 ZONE 9 is now Fire', { tipe: 'FI' }],
  [{ tipe: 'FI', area_list: '--' }, { tipe: 'DY' }, 'ZONE 9 is now Fire', { tipe: 'DY', area_list: '01' }],
])(
  'after a colleague has changed a zone to %o, %o is sent only when that is known',
  async (theirs, mine, told, left) => {
    const panel = await cloud.loadPanel(5013, ['zone_informations']);
    await byColleague('PUT', '009', { ...zone(panel, 9), ...theirs });
    Object.assign(zone(panel, 9), mine);
    const send = () => panel.sendProgramming('zone_informations', false, false, '009');
    await expect(send()).rejects.toThrow(told);
    expect(cloud.writes()).toEqual([]);
    expect(zone(panel, 9)).toMatchObject(left);
    // The same edit again, now that the user knows of the change: nothing holds it back, and no
    // edit is left over.
    await send();
    expect(panel.isDirty('zone_informations')).toBe(false);
  },
);

test('who asks for the deletion of an item does not delete another one that has its number by now', async () => {
  const panel = await cloud.loadPanel(5013, ['zone_informations']);
  await byColleague('PUT', '009', { ...zone(panel, 9), name: 'SMOKE ATTIC' });
  await expect(panel.deleteItem('zone_informations', zone(panel, 9))).rejects.toThrow('is now SMOKE ATTIC');
  expect(cloud.writes()).toEqual([]);
  await panel.deleteItem('zone_informations', zone(panel, 9));
  expect(cloud.writes()).toEqual(['DELETE panels/5013/zone_informations/009']);
});

test('a user does not get another profile under the number of the chosen one', async () => {
  const panel = await cloud.loadPanel(5001, ['user_codes', 'profiles']);
  const [user] = panel.user_codes!;
  // Keeps the name from before the colleague's change, because the message has to say what the
  // chosen profile was called.
  const { number, name } = panel.profiles!.at(-1)!;
  await cloud.me('PUT', `apiUrl/v2/panels/5001/profiles/${number}`, { profile: { name: 'OWNER ALL' } });
  user.profile4 = number;
  const send = () => panel.sendProgramming('user_codes', false, false, user.number);
  // The user record itself is unchanged in the cloud. What has changed is the profile that its
  // number points to, so the check has to cover referenced items, too.
  await expect(send()).rejects.toThrow(`Profile ${number} ${String(name).trim()} is now OWNER ALL`);
  await send();
  expect(cloud.writes()).toHaveLength(1);
});

test('while a new zone is on its way its number is taken, also when its editor or its list was left', async () => {
  const panel = await cloud.loadPanel(5013, ['zone_informations']);
  const first = Object.assign(await panel.newItem('zone_informations'), { name: 'FIRST' });
  // Stays pending over the next lines, in which the editor is closed and the panel is loaded a
  // second time.
  const sending = panel.sendProgramming('zone_informations', false, false, first.number);
  panel.cancelEdit('zone_informations');
  const second = await panel.newItem('zone_informations');
  expect(Number(second.number)).toBeGreaterThan(Number(first.number));
  // Another object for the same panel, loaded while the creation is under way. It must know of
  // that number as well, though its own list may have been read without the zone.
  const elsewhere = await cloud.loadPanel(5013, ['zone_informations']);
  await sending;
  expect(Number((await elsewhere.newItem('zone_informations')).number)).toBeGreaterThan(Number(first.number));
  expect(zone(panel, Number(first.number)).name).toBe('FIRST');
  // The second zone was not sent. Reading the list again after the first has arrived must not drop
  // it.
  expect(panel.zone_informations).toContain(second);
});

test('what is typed while the panel is asked stays, and is sent', async () => {
  const panel = await cloud.loadPanel(5013, ['zone_informations']);
  const open = zone(panel, 2);
  // Started before the typing and awaited after it, so the answer with the old name arrives when
  // "TYPED" is already there.
  const reading = panel.refresh('zone_informations', false, 'open');
  open.name = 'TYPED';
  await reading;
  await panel.sendProgramming('zone_informations', false, false, '002');
  expect((await stored(5013, 'zone_informations'))[1].zone_information.name).toBe('TYPED');
});

test('programming that was sent counts as sent, though it can not be read back', async () => {
  const panel = await cloud.loadPanel(5013, ['zone_informations']);
  const { send } = transport;
  let isWritten = false;
  transport.send = async (request) => {
    // The PUT itself passes, because the flag is set after this check. From then on, requests for
    // the zones fail as without a network, so the list can not be read back. The send must still
    // resolve.
    if (isWritten && request.url.includes('zone_informations')) throw new TypeError('no network');
    isWritten ||= request.method === 'PUT';
    return send(request);
  };
  zone(panel, 2).name = 'SENT';
  await panel.sendProgramming('zone_informations');
  expect(panel.isDirty('zone_informations')).toBe(false);
});

test('a refused card is sent with the next try as well', async () => {
  const panel = await cloud.loadPanel(5001, ['user_codes']);
  const [user] = panel.user_codes!;
  const seen: (string | null)[] = [];
  const { send } = transport;
  transport.send = (request) => {
    // Notes for each PUT whether the card is to be written. The mark on the user goes into the
    // address as `use_credential` and not into the body, so it is looked for there.
    if (request.method === 'PUT') seen.push(new URL(request.url).searchParams.get('use_credential'));
    return send(request);
  };
  // The name of 99 letters gets the first try refused. The mark must outlast that, or the second
  // try would leave out the card. After the success it must not count as an edit.
  Object.assign(user, { name: 'N'.repeat(99), setCredentialQueryFlag: true });
  await expect(panel.sendProgramming('user_codes')).rejects.toMatchObject({ status: 422 });
  user.name = 'ANNA';
  await panel.sendProgramming('user_codes');
  expect(seen).toEqual(['true', 'true']);
  expect(panel.isDirty('user_codes')).toBe(false);
});
