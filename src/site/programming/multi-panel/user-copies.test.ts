import { noteRead } from '@/common/lib/record-edits';
import { copy } from '@/common/lib/model';
import { MultiPanelService } from '@/common/programming/multi-panel/multi-panel-service';
import { programmingCloud } from '@/common/programming/testing';
import type { Item } from '@/common/programming/types';
import { openUser } from '@/common/programming/user-codes/edit';
import { Popups } from '@/common/ui/popups';
import { atPlace } from '@/two-people/play';
import { expect, test, vi } from 'vitest';
import { reactive } from 'vue';
import { type ProgrammingSession, SESSION } from '../session/session';
import { useUserCopies } from './user-copies';

const [LODGE, STAFF_HOUSE, BOILER_HOUSE] = [5001, 5003, 5004];
const MARIA = { name: 'MARIA', code: '60711', profile1: '001', active: 'Y' };

/** Three buildings: MARIA has other numbers on each. The editor of her user code is open on the first. */
async function open(isNew = false) {
  const cloud = await programmingCloud();
  const { me, turn } = cloud;
  let ahead = 0;
  const path = (id: number, number = '') => `apiUrl/v2/panels/${id}/user_codes${number && `/${number}`}`;
  const usersOn = async (id: number): Promise<Item[]> =>
    (await me('GET', `${path(id)}?page_size=1000`)).data.map(({ user_code }: { user_code: Item }) => user_code);
  const mariaOn = async (id: number) => (await usersOn(id)).filter(({ name }) => String(name).startsWith('MARIA'));
  if (!isNew)
    for (const [place, id] of [LODGE, STAFF_HOUSE, BOILER_HOUSE].entries())
      await me('POST', path(id), { user_code: { ...MARIA, number: `003${place}` } });

  const panel = await cloud.loadPanel(LODGE, ['user_codes', 'profiles']);
  const stored = panel.user_codes!.find(({ name }) => name === 'MARIA');
  const user = reactive<Item>(copy(stored ?? { ...MARIA, isNew: true }));
  if (stored) openUser(user);
  noteRead(user);
  const session = { panel, entry: { hardware_family: 'ZQ580' } } as unknown as ProgrammingSession;
  const systems = atPlace(
    'user codes',
    { customer_id: '2001', panel_id: String(LODGE) },
    () => useUserCopies(() => user, isNew),
    (app) => app.provide(SESSION, session),
  );
  await vi.waitFor(() => expect(systems.copies.systems.value).toBeDefined());
  const offered = systems.copies.systems.value!;
  systems.copies.selected = [LODGE, STAFF_HOUSE, BOILER_HOUSE].map((id) => offered.find((one) => one.id === id)!);
  const readAgain = () => (isNew ? Promise.resolve() : panel.readBeforeCopy('user_codes', user));
  return {
    ...cloud,
    user,
    systems,
    mariaOn,
    usersOn,
    path,
    send: () => systems.send(async () => {}, readAgain),
    arrive: () => turn('clock', { now: String(Date.now() + (ahead += 60_000)) }),
    /** The codes in the panel's own memory. */
    codesOn: async (id: number): Promise<unknown[]> => {
      const memory: { concept: string; fields: Item }[] = (await me('GET', `console/memory?panel=${id}`)).data;
      return memory.flatMap(({ concept, fields: { name, code } }) =>
        concept === 'user_codes' && name === 'MARIA' ? code : [],
      );
    },
  };
}

test('a changed code replaces the old one everywhere, and nothing else of that person changes', async () => {
  const cloud = await open();
  const { me, user, mariaOn, codesOn, path } = cloud;
  await me('PUT', path(STAFF_HOUSE, '0031'), { user_code: { profile1: '002' } });
  user.code = '60712';
  await cloud.send();
  await cloud.arrive();
  expect(await Promise.all([LODGE, STAFF_HOUSE, BOILER_HOUSE].map(codesOn))).toEqual([['60712'], ['60712'], ['60712']]);
  expect((await mariaOn(STAFF_HOUSE))[0]).toMatchObject({ number: '0031', profile1: '002' });
});

test.each([
  ['send', STAFF_HOUSE, 'Staff House: Choose who is meant.'],
  ['destroy', STAFF_HOUSE, 'Staff House: Choose who is meant.'],
  ['send', LODGE, 'is now TESS WOOD'],
  ['destroy', LODGE, 'is now TESS WOOD'],
] as const)('nobody gets what was meant for somebody whose number they have now: %s, on %i', async (what, id, told) => {
  const cloud = await open();
  const { me, user, systems, usersOn, path } = cloud;
  const number = id === LODGE ? '0030' : '0031';
  await systems.copies.selected![1].fetch('user_codes');
  async function replace(): Promise<void> {
    await me('DELETE', path(id, number));
    await me('POST', path(id), { user_code: { ...MARIA, number, name: 'TESS WOOD' } });
  }
  const confirm = vi.spyOn(Popups, 'confirm').mockImplementation(async () => {
    await replace();
    return true;
  });
  if (what === 'send') {
    await replace();
    user.profile1 = '002';
  }
  await expect(what === 'send' ? cloud.send() : systems.destroy(async () => {})).rejects.toThrow(told);
  await cloud.arrive();
  const found = (await usersOn(id)).find((one) => one.number === number);
  expect(found).toMatchObject({ name: 'TESS WOOD', profile1: '001' });
  confirm.mockRestore();
});

test('who gets the number while a question is open does not get what was meant for somebody else', async () => {
  const { me, user, path, send, usersOn } = await open();
  user.profile1 = '002';
  const confirm = vi.spyOn(Popups, 'confirm').mockImplementation(async () => {
    await me('DELETE', path(STAFF_HOUSE, '0031'));
    await me('POST', path(STAFF_HOUSE), { user_code: { ...MARIA, number: '0031', name: 'TESS WOOD' } });
    return true;
  });
  await expect(send()).rejects.toThrow('Staff House: Choose who is meant.');
  expect(confirm).toHaveBeenCalledOnce();
  expect((await usersOn(STAFF_HOUSE)).find(({ number }) => number === '0031')).toMatchObject({ profile1: '001' });
  confirm.mockRestore();
});

test('who is deleted on several systems is deleted there by their own number, and what they leave is named', async () => {
  const cloud = await open();
  const { me, systems, mariaOn } = cloud;
  const keyfob = { number: '009', user_num: '0031', kf_serial: '05009009' };
  await me('POST', `apiUrl/v2/panels/${STAFF_HOUSE}/keyfobs`, { keyfob });
  const confirm = vi.spyOn(Popups, 'confirm').mockResolvedValue(true);
  await systems.destroy(async () => {});
  expect(confirm.mock.lastCall![1]).toContain('Staff House: The panel goes on taking Key Fob 9');
  await cloud.arrive();
  expect((await Promise.all([LODGE, STAFF_HOUSE, BOILER_HOUSE].map(mariaOn))).flat()).toEqual([]);
  confirm.mockRestore();
});

test('who is being added on several systems can not be changed there before that has arrived', async () => {
  const { turn, send, mariaOn } = await open(true);
  const confirm = vi.spyOn(Popups, 'confirm').mockResolvedValue(true);
  await turn('speed', { factor: 1 });
  await send();
  expect(confirm.mock.lastCall![1]).toContain('Staff House has no MASTER, so MARIA gets PROFILE 1 there.');
  const again = 'still on its way to Main Lodge, Staff House, Boiler House';
  await expect(send()).rejects.toThrow(again);
  expect(await mariaOn(STAFF_HOUSE)).toEqual([]);
  confirm.mockRestore();
});

test('nobody is deleted while an older order would add them again', async () => {
  const { me, turn, systems, path } = await open();
  await me('DELETE', path(BOILER_HOUSE, '0032'));
  await turn('speed', { factor: 1 });
  await MultiPanelService.createMultiPanelJob(LODGE, 'ADD_ZQ_USER_V2', [{ id: BOILER_HOUSE }], { user_code: MARIA });
  await turn('speed', { factor: 0 });
  const confirm = vi.spyOn(Popups, 'confirm').mockResolvedValue(true);
  await expect(systems.destroy(async () => {})).rejects.toThrow('still on its way to Boiler House');
  confirm.mockRestore();
});

test('a code never reaches a system that was moved to another customer since it was ticked', async () => {
  const cloud = await open();
  const { me, user, codesOn } = cloud;
  const move = { controlSystemId: STAFF_HOUSE, oldCustomerId: 2001, newCustomerId: 2002, dealerId: 741 };
  expect((await me('POST', 'dealerApiUrl/api/v1/ControlSystem/Move', move)).status).toBe(200);
  user.code = '60712';
  const told = 'no longer belong to this customer, so nothing was sent: Staff House';
  await expect(cloud.send()).rejects.toThrow(told);
  await cloud.arrive();
  expect(await codesOn(STAFF_HOUSE)).toEqual(['60711']);
});
