/*
 * Drives `useItems` against a simulated cloud and checks what becomes of an item whose save is
 * slow, refused or unanswered while its user has already moved on. An editor is taken through
 * open, ready, typing, save, close and closed in that order; `closed` matters most, as it brings
 * refused items back and lets the list catch up. `openList` wraps these steps in `send` and
 * `leave`, and `refuseBehind` builds on it for a refusal that arrives behind another open zone.
 * `turn` changes how the cloud behaves, so it is awaited before the call it is meant for.
 */
import { unansweredFailures } from '@/common/forms/failed-saves';
import { useForm } from '@/common/forms/form';
import { MultiPanelService } from '@/common/programming/multi-panel/multi-panel-service';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { programmingCloud } from '@/common/programming/testing';
import type { Item } from '@/common/programming/types';
import { ClientEventsService } from '@/common/connections/client-events';
import { PROPS } from '@/common/config/props';
import { alerts } from '@/common/ui/alerts';
import { Popups } from '@/common/ui/popups';
import { atPlace } from '@/two-people/play';
import { flushPromises } from '@vue/test-utils';
import { expect, test, vi } from 'vitest';
import { getCurrentScope, nextTick, toRaw } from 'vue';
import type { ItemKind } from './items/kind';
import { useItems } from './use-items';

/**
 * The hook empties the code, so a code that a test finds in an opened user is one that was typed.
 */
const USERS: ItemKind = { concept: 'user_codes', opened: (user) => void (user.code = '') };

/** The screen of a list. `send` types into the open item or another one, sends it, and leaves it at once. */
async function openList(kind: ItemKind) {
  // Hands the work straight back, so that no popup comes between a test and the promise it waits
  // for.
  vi.spyOn(Popups, 'busy').mockImplementation((work) => work);
  const { loadPanel, turn } = await programmingCloud();
  const panel = await loadPanel(5013, [kind.concept]);
  // The scope can only be taken while the setup runs. A test stops it later to play a user who
  // leaves the whole screen.
  const setUp = () => ({ screen: getCurrentScope()!, form: useForm(), items: useItems(panel, kind) });
  const { screen, form, items } = atPlace('sensors', { customer_id: '2002', panel_id: '5013' }, setUp);
  function leave(): void {
    items.close();
    items.closed();
  }
  function send(values: Item, other?: Item): Promise<void> {
    // Without `other`, the values go into the item that is open already, for example the one from
    // `items.add()`.
    if (other) items.open(other);
    items.ready();
    Object.assign(items.current!, values);
    // Not awaited, so that `leave` runs while the request is still under way. The caller gets the
    // promise and decides when the answer counts. It resolves after a refusal too, which is why
    // tests can simply await it.
    const sending = items.save(form);
    leave();
    return sending;
  }
  return { turn, items, screen, send, leave };
}

test('a user is not sent while a copy from another system is on its way, as that would replace the change', async () => {
  const { loadPanel, turn, writes } = await programmingCloud();
  const panel = await loadPanel(5001, ['user_codes']);
  const setUp = () => ({
    form: useForm(),
    items: useItems(panel, { concept: 'user_codes' }),
  });
  const { form, items } = atPlace('users', { customer_id: '2001', panel_id: '5001' }, setUp);
  await turn('speed', { factor: 1 });
  // The copy carries the user's old name, so if it arrived after the save it would undo 'UNA MAY'.
  const copied = { user_code: { number: '0001', name: panel.user_codes![0].name, active: 'N' } };
  await MultiPanelService.createMultiPanelJob(5001, 'UPDATE_ZQ_USER_V2', [{ id: 5001 }], copied, '0001');

  const user = panel.user_codes![0];
  items.open(user);
  items.ready();
  user.name = 'UNA MAY';
  Object.assign(PROPS, { multiPanelWatcherInterval: 1 });
  // This can not settle while the copy is running, so the test looks at the alert and the writes
  // first and awaits it only after the copy could end.
  const saving = items.save(form);
  await vi.waitFor(() => expect(alerts.at(-1)?.text).toContain('still on their way'));
  expect(writes()).not.toContainEqual(expect.stringContaining('user_codes'));

  await turn('speed', { factor: 0 });
  await turn('clock', { now: String(Date.now() + 60_000) });
  await saving;
  expect(writes()).toContainEqual(expect.stringContaining('user_codes/0001'));
});

test('an item whose answer got lost is in the list if the panel has it, even if the user gives it up', async () => {
  const { loadPanel, turn } = await programmingCloud();
  const panel = await loadPanel(5013, ['device_informations']);
  const setUp = () => ({ form: useForm(), items: useItems(panel, { concept: 'device_informations' }) });
  const { form, items } = atPlace('devices', { customer_id: '2002', panel_id: '5013' }, setUp);
  await items.add();
  items.ready();
  Object.assign(items.current!, { name: 'GARAGE', wireless: 'N' });
  // The cloud carries out the request, but its answer never arrives: the item exists although the
  // save did not succeed.
  await turn('calls', { path: 'device_informations', method: 'POST', status: 0, done: true });
  await items.save(form);
  items.close();
  items.closed();
  // `closed` starts the catching up without returning its promise, so the list has to be polled.
  await expect.poll(() => items.items.map(({ name }) => name)).toContain('GARAGE');
});

test('of two zones that are left while they are being sent, only the one that was refused comes back', async () => {
  const { turn, items, screen, send } = await openList({ concept: 'zone_informations' });
  await turn('calls', { path: 'zone_informations/002', method: 'PUT', status: 500 });
  const ends = [send({ name: 'ATTIC' }, items.items[0]), send({ name: 'SHED' }, items.items[1])];
  // Both requests are under way and their list is gone, so the refusal can only be kept among the
  // unanswered failures.
  screen.stop();
  await Promise.all(ends);
  const [{ place }] = unansweredFailures();
  // The inner list must hold exactly one zone: 001 was saved, so 'ATTIC' must not be offered
  // again.
  expect(place.typed).toEqual([['zone_informations', [expect.objectContaining({ number: '002' })]]]);
});

/** One zone is refused while another one is open. */
async function refuseBehind() {
  const { turn, items, send, ...list } = await openList({ concept: 'zone_informations' });
  const [first, second] = items.items;
  await turn('calls', { path: 'zone_informations/001', method: 'PUT', status: 500 });
  const sending = send({ name: 'ATTIC' }, first);
  // `send` has already left the first zone, so its refusal arrives while the second one is open.
  items.open(second);
  items.ready();
  await sending;
  // The raw objects are compared because the open item may be a reactive proxy. The refusal must
  // not replace what the user is looking at.
  expect(toRaw(items.current)).toBe(toRaw(second));
  return { items, ...list };
}
test('a zone that was refused opens when the other one is closed', async () => {
  const { items, leave } = await refuseBehind();
  leave();
  items.ready();
  expect(items.current).toMatchObject({ number: '001', name: 'ATTIC' });
});
test('a zone that was refused is offered on the next screen if its user has left', async () => {
  const { screen } = await refuseBehind();
  screen.stop();
  expect(unansweredFailures().at(-1)!.text).toBe("Zone 001 ATTIC of O'Neil Home could not be saved");
});

test('a correction that is refused comes back for the zone that was added meanwhile, not as another one', async () => {
  const { turn, items, send } = await openList({ concept: 'zone_informations' });
  await items.add();
  // Read before sending, as `send` closes the editor.
  const { number } = items.current!;
  const adding = send({ name: 'SHET' });
  // Only changes to this zone are refused. Adding it as 'SHET' succeeds, and just the correction
  // to 'SHED' fails.
  await turn('calls', { path: `zone_informations/${number}`, method: 'PUT', status: 500 });
  await Promise.all([adding, send({ name: 'SHED' }, items.items.at(-1))]);
  items.ready();
  expect(items.current).toMatchObject({ number, name: 'SHED' });
  // It has to come back as a stored zone, since saving it as a new one would add it twice.
  expect(items.current!.isNew).toBeFalsy();
  expect(items.items.filter((zone) => zone.number === number)).toHaveLength(1);
});

test('who could not be added while their correction was being typed does not come back once that was sent', async () => {
  const { turn, items, send } = await openList(USERS);
  await items.add();
  await turn('calls', { path: 'user_codes', method: 'POST', status: 500 });
  const adding = send({ name: 'NORA', code: '7788' });
  // The entry in the list is opened for a correction before the refusal of 'NORA' has been
  // awaited.
  items.open(items.items.at(-1)!);
  await adding;
  await send({ name: 'NORAH' });
  expect(items.isOpen).toBe(false);
  // The prefix matches both names, so a leftover 'NORA' beside 'NORAH' would make the list too
  // long.
  expect(items.items.filter(({ name }) => String(name).startsWith('NORA'))).toMatchObject([{ name: 'NORAH' }]);
});

test.each([
  ['the user is asked whether to delete it', true],
  ['it is deleted', false],
])('a new zone that is refused while %s does not open', async (_, isAsked) => {
  const { turn, items, send } = await openList({ concept: 'zone_informations' });
  await items.add();
  await turn('calls', { path: 'zone_informations', method: 'POST', status: 500 });
  const adding = send({ name: 'SHED' });
  vi.spyOn(Popups, 'confirm').mockImplementation(async () => {
    // Holds the question open until the refusal has arrived. In the other case the answer comes at
    // once, and the refusal falls into the deleting.
    if (isAsked) await adding;
    // If the refused zone had opened behind the question, the answer would be no and 'SHED' would
    // stay in the list.
    return !items.isOpen;
  });
  await Promise.all([adding, items.remove(items.items.at(-1)!)]);
  expect(items.isOpen).toBe(false);
  expect(items.items.map(({ name }) => name)).not.toContain('SHED');
});

test('a code that was refused comes back, though its user has been renamed since', async () => {
  const { turn, items, send } = await openList(USERS);
  await turn('calls', { path: 'user_codes/0002', method: 'PUT', status: 500 });
  // Both changes are for the same user: the first has only a new code, the second only a new name.
  await Promise.all([send({ code: '5566' }, items.items[1]), send({ name: 'PATSY' }, items.items[1])]);
  await vi.waitFor(() => expect(items.isOpen).toBe(true));
  items.ready();
  // The refused code is put on top of the newer name, instead of bringing back the user as they
  // were when the code was sent.
  expect(items.current).toMatchObject({ number: '0002', name: 'PATSY', code: '5566' });
});

test('a zone that is opened while a new panel is getting its programming can be edited once that has ended', async () => {
  const { items } = await openList({ concept: 'zone_informations' });
  let end = () => {};
  // The sending lasts until `end` is called. Nothing is awaited before that, so the callback has
  // to run synchronously; otherwise the empty function would be called and the sending would never
  // finish.
  const sending = PanelProgrammingService.whileSendingAll(5013, () => new Promise<void>((done) => (end = done)));
  items.open(items.items[0]);
  const seen = () => [items.mayEdit, items.title];
  expect(seen()).toEqual([false, 'Viewing FRONT DOOR']);
  end();
  await sending;
  await nextTick();
  expect(seen()).toEqual([true, 'Editing FRONT DOOR']);
});

test('what is typed while the panel connects for the first time is sent afterwards', async () => {
  const { loadPanel, writes } = await programmingCloud();
  const { initialConnection } = ClientEventsService;
  vi.spyOn(initialConnection, 'getEvents').mockResolvedValue();
  const panel = await loadPanel(5013, ['zone_informations']);
  const setUp = () => ({ form: useForm(), items: useItems(panel, { concept: 'zone_informations' }) });
  const { form, items } = atPlace('sensors', { customer_id: '2002', panel_id: '5013' }, setUp);
  const zone = panel.zone_informations![2];
  items.open(zone);
  items.ready();
  items.current!.name = 'BACK DOOR';
  // Spied on only after the panel was loaded, so that the results hold just the reads that the
  // connection causes.
  const reads = vi.spyOn(PanelProgrammingService, 'get');
  initialConnection.noteEstablished(5013);
  expect(items.mustConnect).toBe(true); // its list was not read yet
  await vi.waitFor(() => expect(reads).toHaveBeenCalled());
  // Waits for the very reads that were started, then flushes what follows them, before the list
  // counts as connected.
  await Promise.all(reads.mock.results.map(({ value }) => value as unknown));
  await flushPromises();
  expect(items.mustConnect).toBe(false);
  await items.save(form);
  expect(writes()).toContainEqual(expect.stringContaining('zone_informations/003'));
  // The name was typed before the list was read again, so that reading must not have overwritten
  // it.
  expect(items.items[2].name).toBe('BACK DOOR');
});
