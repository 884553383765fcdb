/*
 * Runs the editor of a user code against a simulated cloud and checks what reaches each building's
 * memory when one person is changed, added or deleted on several systems. The helper open() builds
 * the state that a test starts from, and returns the editor's user, the ways to send or delete,
 * and readers of the simulated panels. A test typically changes a building behind the editor's
 * back, answers the questions through mocked popups, and then sends or deletes. Orders take effect
 * when the simulated clock is moved on, so arrive() has to come before memory is compared.
 */
import { noteRead } from '@/common/lib/record-edits';
import { copy } from '@/common/lib/model';
import type { CopyJob } from '@/common/programming/multi-panel/copy-jobs';
import { MultiPanelService } from '@/common/programming/multi-panel/multi-panel-service';
import { noteSeen } from '@/common/programming/identity/sight';
import { mustStillBe } from '@/common/programming/items';
import { takeNews } from '@/common/programming/sending/catch-up';
import { openCopy, sendCopy } from '@/common/programming/sending/own-copy';
import { programmingCloud } from '@/common/programming/testing';
import type { Item } from '@/common/programming/types';
import { openUser } from '@/common/programming/user-codes/edit';
import { alerts } from '@/common/ui/alerts';
import { PROPS } from '@/common/config/props';
import { Popups } from '@/common/ui/popups';
import { atPlace } from '@/two-people/play';
import { expect, test, vi } from 'vitest';
import { reactive } from 'vue';
import { type ProgrammingSession, SESSION } from '../session/session';
import { useUserCopies } from './user-copies';

/**
 * The position in this list decides MARIA's number in open(): 0030 on the first, 0031 on Staff
 * House and 0032 on Boiler House. The expected texts and paths below rely on these numbers.
 */
const [LODGE, STAFF_HOUSE, BOILER_HOUSE] = [5001, 5003, 5004];
/**
 * Has no number, so whoever posts her adds one, and an addition without one leaves the choice of
 * the number to the other side.
 */
const MARIA = { name: 'MARIA', code: '60711', profile1: '001', active: 'Y' };

/** Three buildings: MARIA has other numbers on each. The editor of her user code is open on the first. */
async function open(isNew = false) {
  const cloud = await programmingCloud();
  Object.assign(PROPS, { multiPanelWatcherInterval: 1 });
  const { me, turn } = cloud;
  // Grows with each call of arrive(), because the real time hardly moves during a test: the first
  // call sets the clock 60 seconds ahead of now, the second 120 seconds.
  let ahead = 0;
  const path = (id: number, number = '') => `apiUrl/v2/panels/${id}/user_codes${number && `/${number}`}`;
  const usersOn = async (id: number): Promise<Item[]> =>
    (await me('GET', `${path(id)}?page_size=1000`)).data.map(({ user_code }: { user_code: Item }) => user_code);
  // Compares the beginning of the name, so MARIA PAZ or MARIA KING is found too, while TESS WOOD
  // is not.
  const mariaOn = async (id: number) => (await usersOn(id)).filter(({ name }) => String(name).startsWith('MARIA'));
  if (!isNew)
    for (const [place, id] of [LODGE, STAFF_HOUSE, BOILER_HOUSE].entries())
      await me('POST', path(id), { user_code: { ...MARIA, number: `003${place}` } });

  // Has to come after the posts above, since MARIA is looked up in the list that is loaded here.
  const panel = await cloud.loadPanel(LODGE, ['user_codes', 'profiles']);
  const stored = panel.user_codes!.find(({ name }) => name === 'MARIA');
  // Nobody is posted for a new user, so there the editor starts from MARIA's fields, marked as new
  // and without a number.
  const user = reactive<Item>(copy(stored ?? { ...MARIA, isNew: true }));
  if (stored) openUser(user);
  noteRead(user);
  noteSeen(panel, user);
  // Holds just a panel and a hardware family, hence the cast through unknown. Code under test that
  // needs more of the session must get it added here.
  const session = { panel, entry: { hardware_family: 'ZQ580' } } as unknown as ProgrammingSession;
  const systems = atPlace(
    'user codes',
    { customer_id: '2001', panel_id: String(LODGE) },
    () => useUserCopies(() => user, isNew),
    (app) => app.provide(SESSION, session),
  );
  // The systems are undefined until they have been loaded, and the next lines read them without a
  // check.
  await vi.waitFor(() => expect(systems.copies.systems.value).toBeDefined());
  const offered = systems.copies.systems.value!;
  // Keeps a fixed order whatever order they are offered in. Tests depend on it: index 1 is Staff
  // House, and the first two are Main Lodge and Staff House.
  systems.copies.selected = [LODGE, STAFF_HOUSE, BOILER_HOUSE].map((id) => offered.find((one) => one.id === id)!);
  // A new user isn't on the panel yet, so there is nothing to read again before sending.
  const readAgain = () => (isNew ? Promise.resolve() : panel.readBeforeCopy('user_codes', user, openUser));
  // The speed belongs to the whole simulated cloud, so it is changed just around this order. What
  // is ordered later isn't slowed down by it.
  async function slowly(order: () => Promise<unknown>): Promise<void> {
    await turn('speed', { factor: 1 });
    await order();
    await turn('speed', { factor: 0 });
  }
  return {
    ...cloud,
    panel,
    user,
    systems,
    mariaOn,
    usersOn,
    path,
    send: () => systems.send(async () => {}, readAgain),
    async destroy(): Promise<void> {
      // The check comes first: if the number now belongs to somebody else, it rejects with their
      // name, and neither the news is taken over nor anything deleted.
      async function mustStillBeHere(): Promise<void> {
        await mustStillBe(panel, 'user_codes', user, 'Nothing was deleted.');
        takeNews(panel, 'user_codes', user, openUser);
      }
      await systems.destroy(async () => {}, mustStillBeHere);
    },
    /** What is ordered here takes some seconds. */
    slowly,
    /** Orders a change on Staff House. */
    orderSlowly: (job: CopyJob, data: object, number?: string) =>
      slowly(() => MultiPanelService.createMultiPanelJob(LODGE, job, [{ id: STAFF_HOUSE }], data, number)),
    arrive: () => turn('clock', { now: String(Date.now() + (ahead += 60_000)) }),
    /** Everybody in the panel's own memory who was typed in here. */
    async memoryOf(id: number): Promise<string> {
      // Gives one text per person, such as "MARIA 60711 001 002" with a second profile, and an
      // empty text if nobody matches. TESS WOOD isn't matched here, so tests about her read the
      // list of users instead.
      const memory: { concept: string; fields: Item }[] = (await me('GET', `console/memory?panel=${id}`)).data;
      const users = memory.flatMap(({ concept, fields }) => (concept === 'user_codes' ? [fields] : []));
      const typed = users.filter(({ name }) => /MARIA|INES/.test(String(name)));
      return typed
        .map(({ name, code, profile1, profile2 }) => [name, code, profile1, profile2].filter(Boolean).join(' '))
        .join();
    },
    /** The codes in the panel's own memory. */
    codesOn: async (id: number): Promise<unknown[]> => {
      // Takes the exact name MARIA, so a renamed person doesn't count. Somebody left over with an
      // old code would show up as a second entry.
      const memory: { concept: string; fields: Item }[] = (await me('GET', `console/memory?panel=${id}`)).data;
      return memory.flatMap(({ concept, fields: { name, code } }) =>
        concept === 'user_codes' && name === 'MARIA' ? code : [],
      );
    },
  };
}

type Opened = Awaited<ReturnType<typeof open>>;

/** Changes Staff House before the editor or its question is used. MARIA is user 31 there. */
const SITUATIONS = {
  // The keypad cases write straight into the panel's memory, where 0031 is user 31. They set a
  // name and a code but no profile, so INES PARK keeps MARIA's profile and reads "INES PARK 47110
  // 001" below.
  there: () => {},
  'not there': ({ me, path }: Opened) => me('DELETE', path(STAFF_HOUSE, '0031')),
  'there with another number': async ({ me, path }: Opened) => {
    // She is deleted before she is added again, so that she is there once, under 0040, and can't
    // be found by her old number.
    await me('DELETE', path(STAFF_HOUSE, '0031'));
    await me('POST', path(STAFF_HOUSE), { user_code: { ...MARIA, number: '0040' } });
  },
  'there with a similar name': ({ me, path }: Opened) =>
    me('PUT', path(STAFF_HOUSE, '0031'), { user_code: { name: 'MARIA KING' } }),
  'replaced at the keypad': ({ turn }: Opened) =>
    turn('panel', { id: STAFF_HOUSE, memory: { user_codes: { 31: { name: 'INES PARK', code: '47110' } } } }),
  'replaced at the keypad of this panel': ({ turn }: Opened) =>
    turn('panel', { id: LODGE, memory: { user_codes: { 30: { name: 'INES PARK', code: '47110' } } } }),
  'on a panel that does not answer': ({ turn }: Opened) => turn('panel', { id: STAFF_HOUSE, state: 'silent' }),
};

/**
 * Title and first choice, joined in the way the mocked Popups.choose records them.
 */
const LEFT_OUT = 'MARIA Is Not on Staff House: Leave out this system';
const NEW_CODE = { code: '60712' };
// The columns are the situation on the panels, the edit, a part of what the user is told, and
// Staff House's memory afterwards. The validity of a code isn't part of that memory text, so the
// rows with active N show the same person as before.
test.each<[keyof typeof SITUATIONS, Item | 'delete', string, string]>([
  ['there', NEW_CODE, 'nothing', 'MARIA 60712 001'],
  ['there', { name: 'MARIA PAZ' }, 'nothing', 'MARIA PAZ 60711 001'],
  ['there', { profile2: '002' }, 'Staff House has no STAFF, so MARIA gets PROFILE 1, PROFILE 2', 'MARIA 60711 001 002'],
  ['there', { active: 'N' }, 'Staff House: The code would stay valid there', 'MARIA 60711 001'],
  ['there', 'delete', 'MARIA is deleted on Main Lodge (0030), Staff House (0031).', ''],
  ['not there', NEW_CODE, LEFT_OUT, ''],
  ['not there', { name: 'MARIA PAZ' }, LEFT_OUT, ''],
  ['not there', { active: 'N' }, 'nothing', ''],
  ['not there', 'delete', 'MARIA is deleted on Main Lodge (0030). Not there: Staff House.', ''],
  ['there with another number', NEW_CODE, 'nothing', 'MARIA 60712 001'],
  ['there with a similar name', NEW_CODE, 'Staff House: Choose who is meant.', 'MARIA KING 60711 001'],
  ['replaced at the keypad', NEW_CODE, LEFT_OUT, 'INES PARK 47110 001'],
  ['replaced at the keypad', { active: 'N' }, 'nothing', 'INES PARK 47110 001'],
  [
    'replaced at the keypad',
    'delete',
    'MARIA is deleted on Main Lodge (0030). Not there: Staff House.',
    'INES PARK 47110 001',
  ],
  ['replaced at the keypad of this panel', NEW_CODE, 'MARIA is now INES PARK', 'MARIA 60711 001'],
  ['replaced at the keypad of this panel', 'delete', 'MARIA is now INES PARK', 'MARIA 60711 001'],
  ['on a panel that does not answer', NEW_CODE, 'Staff House did not answer', 'MARIA 60711 001'],
])('who is %s gets only what was meant for them: %o', async (where, edits, told, after) => {
  // The situation is set up after the editor has opened, so what the editor has read may be out of
  // date when the order is given.
  const cloud = await open();
  const { user, systems, send, arrive, memoryOf } = cloud;
  await SITUATIONS[where](cloud);
  systems.copies.selected = systems.copies.selected!.slice(0, 2);
  const asked: string[] = [];
  // push returns the new length, which is at least 1, so this records the words and answers yes at
  // once.
  vi.spyOn(Popups, 'confirm').mockImplementation(async (_, words) => asked.push(words) > 0);
  // Takes the first choice, which leaves the system out when the person isn't there.
  vi.spyOn(Popups, 'choose').mockImplementation(async (title, [first]) => {
    asked.push(`${title}: ${first.label}`);
    return first.value;
  });
  if (edits !== 'delete') Object.assign(user, edits);
  const work = edits === 'delete' ? cloud.destroy() : send();
  // A refusal is recorded next to the questions, so the expected text may come from either. With
  // neither, the list is empty and reads as "nothing".
  await work.catch(({ message }: Error) => asked.push(message));
  await arrive();
  expect(asked.join() || 'nothing').toContain(told);
  expect(await memoryOf(STAFF_HOUSE)).toBe(after);
  vi.restoreAllMocks();
});

test('who is not there is added if the user wants it, and this is asked only once', async () => {
  const cloud = await open();
  const { user, send, arrive, memoryOf } = cloud;
  await SITUATIONS['not there'](cloud);
  // The second choice adds the person; the first would leave the system out.
  const choose = vi.spyOn(Popups, 'choose').mockImplementation(async (_, choices) => choices[1].value);
  vi.spyOn(Popups, 'confirm').mockResolvedValue(true);
  user.name = 'MARIA PAZ';
  // The wish to add her survives this refusal: the second send goes through without the question,
  // which is why one call is expected for both.
  await expect(send()).rejects.toThrow('Staff House: Type the code again');
  user.code = '60712';
  await send();
  await arrive();
  expect(await memoryOf(STAFF_HOUSE)).toBe('MARIA PAZ 60712 001');
  expect(choose).toHaveBeenCalledOnce();
  vi.restoreAllMocks();
});

test('a new user can be sent before it is known what they get on the other systems', async () => {
  const { systems, send, arrive, mariaOn } = await open(true);
  const [, there] = systems.copies.selected!;
  // Without Main Lodge, so the new user goes to Staff House alone.
  systems.copies.selected = [there];
  await there.fetch('user_codes'); // and not yet its profiles
  vi.spyOn(Popups, 'confirm').mockResolvedValue(true); // another profile has this number there
  await send();
  await arrive();
  // Comparing with a list of one also checks that she wasn't added twice. Her number there is left
  // open.
  expect(await mariaOn(STAFF_HOUSE)).toMatchObject([{ profile1: '001' }]);
  vi.restoreAllMocks();
});

test('a changed code replaces the old one everywhere, and nothing else of that person changes', async () => {
  const cloud = await open();
  const { me, user, mariaOn, codesOn, path } = cloud;
  // Staff House now differs from the editor, which still has profile 001. If the whole user were
  // sent instead of the changed code, 002 would be lost.
  await me('PUT', path(STAFF_HOUSE, '0031'), { user_code: { profile1: '002' } });
  user.code = '60712';
  await cloud.send();
  await cloud.arrive();
  expect(await Promise.all([LODGE, STAFF_HOUSE, BOILER_HOUSE].map(codesOn))).toEqual([['60712'], ['60712'], ['60712']]);
  expect((await mariaOn(STAFF_HOUSE))[0]).toMatchObject({ number: '0031', profile1: '002' });
});

test.each([
  ['destroy', STAFF_HOUSE, 'Staff House: MARIA is not there'],
  ['send', LODGE, 'is now TESS WOOD'],
  ['destroy', LODGE, 'is now TESS WOOD'],
] as const)('nobody gets what was meant for somebody whose number they have now: %s, on %i', async (what, id, told) => {
  const cloud = await open();
  const { me, user, systems, usersOn, path } = cloud;
  const number = id === LODGE ? '0030' : '0031';
  // Staff House's list is read while MARIA still has 0031, so the replacement below happens after
  // she was found there.
  await systems.copies.selected![1].fetch('user_codes');
  async function replace(): Promise<void> {
    await me('DELETE', path(id, number));
    await me('POST', path(id), { user_code: { ...MARIA, number, name: 'TESS WOOD' } });
  }
  // For a deletion the number changes hands while the question is open, after the first checks.
  // For sending, it happens before the order is given.
  const confirm = vi.spyOn(Popups, 'confirm').mockImplementation(async () => {
    await replace();
    return true;
  });
  if (what === 'send') {
    await replace();
    // A change that would be visible on TESS WOOD: she must still have 001 at the end.
    user.profile1 = '002';
  }
  await expect(what === 'send' ? cloud.send() : cloud.destroy()).rejects.toThrow(told);
  await cloud.arrive();
  const found = (await usersOn(id)).find((one) => one.number === number);
  expect(found).toMatchObject({ name: 'TESS WOOD', profile1: '001' });
  confirm.mockRestore();
});

test('who gets the number while a question is open does not get what was meant for somebody else', async () => {
  const { me, user, path, send, usersOn } = await open();
  user.profile1 = '002';
  // Somebody else takes 0031 between the question and the order, so an answer given for MARIA must
  // not be applied to the number alone.
  const confirm = vi.spyOn(Popups, 'confirm').mockImplementation(async () => {
    await me('DELETE', path(STAFF_HOUSE, '0031'));
    await me('POST', path(STAFF_HOUSE), { user_code: { ...MARIA, number: '0031', name: 'TESS WOOD' } });
    return true;
  });
  await expect(send()).rejects.toThrow('Staff House: MARIA is not there');
  expect(confirm).toHaveBeenCalledOnce();
  expect((await usersOn(STAFF_HOUSE)).find(({ number }) => number === '0031')).toMatchObject({ profile1: '001' });
  confirm.mockRestore();
});

test('who is deleted on several systems is deleted there by their own number, and what they leave is named', async () => {
  const cloud = await open();
  const { me, mariaOn } = cloud;
  // Belongs to MARIA through user_num, which is her number on Staff House and not the 0030 she has
  // in the editor.
  const keyfob = { number: '009', user_num: '0031', kf_serial: '05009009' };
  await me('POST', `apiUrl/v2/panels/${STAFF_HOUSE}/keyfobs`, { keyfob });
  const confirm = vi.spyOn(Popups, 'confirm').mockResolvedValue(true);
  await cloud.destroy();
  expect(confirm.mock.lastCall![1]).toContain('Staff House: The panel goes on taking Key Fob 9');
  await cloud.arrive();
  expect((await Promise.all([LODGE, STAFF_HOUSE, BOILER_HOUSE].map(mariaOn))).flat()).toEqual([]);
  confirm.mockRestore();
});

test.each(['MARIA is being added', 'her code is being changed'])(
  'a typo that is noticed while the first order is still on its way is corrected after that: %s',
  async (what) => {
    const cloud = await open();
    if (what === 'MARIA is being added') {
      await SITUATIONS['not there'](cloud);
      await cloud.orderSlowly('ADD_ZQ_USER_V2', { user_code: MARIA });
    } else await cloud.orderSlowly('UPDATE_ZQ_USER_V2', { user_code: { code: '60711' } }, '0031');
    Object.assign(cloud.user, { name: 'MARIA PAZ', code: '60712' });
    // Not awaited yet: sending waits for the first order, which arrives when the clock is moved on
    // below.
    const sending = cloud.send();
    await vi.waitFor(() => expect(alerts.map(({ text }) => text).join()).toContain('on their way to Staff House'));
    await cloud.arrive();
    await sending;
    // The first arrive() completes the earlier order, this one the correction that was sent after
    // it.
    await cloud.arrive();
    expect(await cloud.memoryOf(STAFF_HOUSE)).toBe('MARIA PAZ 60712 001');
  },
);

test('who follows somebody whose deletion is on its way does not wait for that', async () => {
  const { me, path, user, send, arrive, slowly, orderSlowly, memoryOf } = await open(true);
  // INES PARK gets the same code as MARIA, whose deletion is still under way when the new user is
  // sent.
  await me('POST', path(STAFF_HOUSE), { user_code: { ...MARIA, number: '0031' } });
  await orderSlowly('DELETE_ZQ_USER_V2', {}, '0031');
  user.name = 'INES PARK';
  const confirm = vi.spyOn(Popups, 'confirm').mockResolvedValue(true);
  await slowly(send);
  confirm.mockRestore();
  expect(alerts.map(({ text }) => text).join()).not.toContain('on their way');
  await arrive();
  expect(await memoryOf(STAFF_HOUSE)).toBe('INES PARK 60711 001');
});

test.each(['corrected', 'deleted'])('who was renamed on several systems can be %s at once', async (what) => {
  const cloud = await open();
  const { user, send, arrive, memoryOf } = cloud;
  const { copies } = cloud.systems;
  copies.selected = copies.selected!.slice(0, 2);
  vi.spyOn(Popups, 'confirm').mockResolvedValue(true);
  // Bound before the spy is installed. Calling the method through the service inside the mock
  // would reach the spy again.
  const order = MultiPanelService.createMultiPanelJob.bind(MultiPanelService);
  const ordering = vi.spyOn(MultiPanelService, 'createMultiPanelJob');
  // Slows down the first order alone; the spy passes later ones to the real method.
  ordering.mockImplementationOnce((...all) => cloud.slowly(() => order(...all)));
  user.name = 'MARIA PAZ';
  await send();
  // Removes the messages of the first order, so that the wait below can't be satisfied by an old
  // one.
  alerts.splice(0);
  user.name = what === 'deleted' ? 'MARIA' : 'MARIA LUZ';
  const next = what === 'deleted' ? cloud.destroy() : send();
  await vi.waitFor(() => expect(alerts.map(({ text }) => text).join()).toContain('on their way to'));
  await arrive();
  await next;
  await arrive();
  const after = what === 'deleted' ? '' : 'MARIA LUZ 60711 001';
  expect(await Promise.all([LODGE, STAFF_HOUSE].map(memoryOf))).toEqual([after, after]);
  vi.restoreAllMocks();
});

test('who gets a new code on several systems is found there, though they are renamed here before that has gone out', async () => {
  const { panel, user, send, arrive, memoryOf } = await open();
  user.code = '60712';
  const sending = send();
  // A second copy of the same user, renamed while the new code is still being sent. The rename
  // goes to this panel alone, so Staff House ends with the new code and the old name.
  const again = openCopy(panel, 'user_codes', user);
  again.name = 'MARIA LUZ';
  await Promise.all([sending, sendCopy(panel, 'user_codes', again)]);
  await arrive();
  expect(await memoryOf(STAFF_HOUSE)).toBe('MARIA 60712 001');
  expect(await memoryOf(LODGE)).toBe('MARIA LUZ 60712 001');
});

test('who is still on the way to a system is deleted when they are there, and the question names that system', async () => {
  const cloud = await open();
  await SITUATIONS['not there'](cloud);
  await cloud.orderSlowly('ADD_ZQ_USER_V2', { user_code: MARIA });
  const confirm = vi.spyOn(Popups, 'confirm').mockResolvedValue(true);
  const deleting = cloud.destroy();
  await vi.waitFor(() => expect(alerts.map(({ text }) => text).join()).toContain('on their way to Staff House'));
  // The question must wait for the addition, because her number on Staff House isn't known before
  // that. She was added without one and gets 0005, which the question then names.
  expect(confirm).not.toHaveBeenCalled();
  await Promise.all([deleting, cloud.arrive()]);
  expect(confirm.mock.lastCall![1]).toMatch(/^MARIA is deleted on .*Staff House \(0005\)/);
  await cloud.arrive();
  expect(await cloud.codesOn(STAFF_HOUSE)).toEqual([]);
  confirm.mockRestore();
});

test('a code never reaches a system that was moved to another customer since it was ticked', async () => {
  const cloud = await open();
  const { me, user, codesOn } = cloud;
  // The editor was opened for customer 2001 with Staff House already selected, so the selection is
  // out of date after this move.
  const move = { controlSystemId: STAFF_HOUSE, oldCustomerId: 2001, newCustomerId: 2002, dealerId: 741 };
  expect((await me('POST', 'dealerApiUrl/api/v1/ControlSystem/Move', move)).status).toBe(200);
  user.code = '60712';
  const told = 'no longer belong to this customer, so nothing was sent: Staff House';
  await expect(cloud.send()).rejects.toThrow(told);
  // Time moves on even though sending was refused, so that an order which had slipped out would
  // show in the memory.
  await cloud.arrive();
  expect(await codesOn(STAFF_HOUSE)).toEqual(['60711']);
});
