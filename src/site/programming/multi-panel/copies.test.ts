import { type Form, useForm } from '@/common/forms/form';
import { whileSaving } from '@/common/forms/while-saving';
import { type CopyJob } from '@/common/programming/multi-panel/copy-jobs';
import { MultiPanelService, type OfferedPanel } from '@/common/programming/multi-panel/multi-panel-service';
import { programmingCloud } from '@/common/programming/testing';
import type { Item } from '@/common/programming/types';
import { collectDrafts } from '@/common/ui/leaving';
import { Popups } from '@/common/ui/popups';
import { useReading } from '@/common/ui/reading';
import { atPlace } from '@/two-people/play';
import { flushPromises, mount } from '@vue/test-utils';
import { Quasar } from 'quasar';
import { expect, test, vi } from 'vitest';
import { h, reactive } from 'vue';
import { type ProgrammingSession, SESSION } from '../session/session';
import ApplyToSystems from './apply-to-systems.vue';
import { type Copies, isOnlyThisPanel, useCopies } from './copies';
import { askForOthers, tellSameName } from './same-number';
import { isWithoutAccess, mustEndEverywhere, mustFitCodes, useUserCopies } from './user-copies';

const own = { id: 5001, templateSystem: true } as OfferedPanel;
const other = { id: 5002, templateSystem: false } as OfferedPanel;

test.each([
  ['while the systems are read', undefined, [], true],
  ['when they could not be read', undefined, undefined, true],
  ['when no other is chosen', [own, other], [own], true],
  ['when another is chosen, too', [own, other], [own, other], false],
  ['when another is chosen in its place', [own, other], [other], false],
  ['when it is ruled out', [own, other], [], false],
])('a change goes directly to this panel only if no other system is meant: %s', (_, panels, selected, isOwn) => {
  expect(isOnlyThisPanel(panels, selected)).toBe(isOwn);
});

test('nothing is changed that a copy on its way would replace, before that has arrived', async () => {
  const { loadPanel, turn } = await programmingCloud();
  const panel = await loadPanel(5001, ['time_schedules']);
  const session = { panel } as unknown as ProgrammingSession;
  const place = { customer_id: '2001', panel_id: '5001' };
  const copies = atPlace(
    'schedules',
    place,
    () => useCopies('ZQ Schedule'),
    (app) => app.provide(SESSION, session),
  );
  const sent: unknown[] = [];
  const send = (job: CopyJob, number: string) =>
    copies.deliver({ job, number, own: async () => sent.push(`${job} ${number}`) });

  await turn('speed', { factor: 1 });
  const week = { time_schedule: { name: 'OFFICE', mon_open: '2000-01-03T08:00:00Z' } };
  await MultiPanelService.createMultiPanelJob(5001, 'UPDATE_ZQ_SCHEDULE_V2', [{ id: 5001 }], week, '001');
  for (const job of ['UPDATE_ZQ_SCHEDULE_V2', 'DELETE_ZQ_SCHEDULE_V2'] as const)
    await expect(send(job, '1')).rejects.toThrow('Another change of this is still on its way');
  await send('UPDATE_ZQ_SCHEDULE_V2', '2');
  await send('UPDATE_ZQ_USER_V2', '1');
  await turn('clock', { now: String(Date.now() + 60_000) });
  await send('UPDATE_ZQ_SCHEDULE_V2', '1');
  expect(sent).toEqual(['UPDATE_ZQ_SCHEDULE_V2 2', 'UPDATE_ZQ_USER_V2 1', 'UPDATE_ZQ_SCHEDULE_V2 1']);
});

test('a user with a card, who is never copied, also waits for a copy on its way', async () => {
  const { loadPanel, turn } = await programmingCloud();
  const panel = await loadPanel(5001, ['user_codes']);
  const session = { panel, entry: { hardware_family: 'ZQ580' } } as unknown as ProgrammingSession;
  const users = atPlace(
    'user codes',
    { customer_id: '2001', panel_id: '5001' },
    () => useUserCopies(() => ({ number: '0001' }), false),
    (app) => app.provide(SESSION, session),
  );
  await turn('speed', { factor: 1 });
  const copied = { user_code: { number: '0001', name: 'UNA' } };
  await MultiPanelService.createMultiPanelJob(5001, 'UPDATE_ZQ_USER_V2', [{ id: 5001 }], copied, '0001');
  const change = vi.fn<() => Promise<void>>();
  await expect(users.changeHere(change)).rejects.toThrow('Another change of this is still on its way');
  expect(change).not.toHaveBeenCalled();
});

test.each([
  ['is the same one', 'MARIA', false],
  ['has the name that is being given here', ' Maria Lopez', false],
  ['has no name', null, false],
  ['is somebody else', 'USER 5', true],
])('before the holder of the number on another system is replaced, who %s', async (_, name, isAsked) => {
  const { loadPanel } = await programmingCloud();
  const here = await loadPanel(5001, ['user_codes']);
  const number = '0005';
  const user = here.user_codes!.find((one) => one.number === number)!;
  user.name = 'MARIA';
  here.noteWritten('user_codes', { ...user });
  user.name = 'MARIA LOPEZ';
  const there = { id: 5003, name: 'Staff House', user_codes: [{ number: 5, name }] } as unknown as OfferedPanel;
  const confirm = vi.spyOn(Popups, 'confirm').mockResolvedValue(false);
  const asking = askForOthers(here, 'user_codes', number, [own, there], 'Replace').catch((reason: unknown) => reason);
  expect(await asking).toBe(isAsked ? 'USER_CANCELLED' : undefined);
  const words = confirm.mock.calls.map(([, text]) => text).join();
  expect(words.includes('replaced there: Staff House (USER 5)')).toBe(isAsked);
  confirm.mockRestore();
});

test.each([
  ['free on some others', [5001, 5002, 5003], true, 'ordered for 5001, 5003'],
  ['free on no other', [5001, 5002], true, 'sent to this panel'],
  ['free on some others, but the user wants it everywhere', [5001, 5002, 5003], false, 'USER_CANCELLED'],
  ['free on all', [5001, 5003], undefined, 'ordered for 5001, 5003'],
])('a new schedule only goes where its number is free: %s', async (_, to, mayLeaveOut, result) => {
  const { loadPanel } = await programmingCloud();
  const panel = await loadPanel(5001, ['time_schedules']);
  const copies = atPlace(
    'schedules',
    { customer_id: '2001', panel_id: '5001' },
    () => useCopies('ZQ Schedule'),
    (app) => app.provide(SESSION, { panel } as unknown as ProgrammingSession),
  );
  await vi.waitFor(() => expect(copies.systems.value).toBeDefined());
  copies.selected = copies.systems.value!.filter(({ id }) => to.includes(id));
  const confirm = vi.spyOn(Popups, 'confirm').mockResolvedValue(mayLeaveOut === true);
  const order = vi.spyOn(MultiPanelService, 'createMultiPanelJob').mockResolvedValue();
  const send = vi.fn<() => Promise<void>>();
  const change = { job: 'ADD_ZQ_SCHEDULE_V2', concept: 'time_schedules', number: '011', own: send } as const;
  const failure: unknown = await copies.deliver(change).catch((reason: unknown) => reason);
  const ordered = order.mock.calls.map(([, , panels]) => `ordered for ${panels.map(({ id }) => id).join(', ')}`);
  expect(failure ?? ordered[0] ?? (send.mock.calls.length && 'sent to this panel')).toBe(result);
  const words = confirm.mock.calls.map(([, text]) => text).join();
  expect(words.includes('Conference Centre (SCHEDULE 11)')).toBe(mayLeaveOut !== undefined);
  confirm.mockRestore();
  order.mockRestore();
});

test.each([
  ['alone', [], 'Lodge (2001), Mill (0003), Mill (0005)'],
  ['also on Mill, where it is the same number', [5003], 'Lodge (2001), Mill (0005)'],
])('who has other numbers elsewhere is not forgotten when one is deleted: %s', (_, chosen, places) => {
  const john = (number: string): Item => ({ number, name: 'John Adler' });
  const panels = [
    { ...own, name: 'Here', user_codes: [john('0003')] },
    { ...other, name: 'Lodge', user_codes: [{ number: '0003', name: 'ANNA' }, john('2001')] },
    { id: 5003, name: 'Mill', user_codes: [john('0003'), john('0005')] },
    { id: 5004, name: 'Not read' },
  ] as unknown as OfferedPanel[];
  const deleted = chosen.map((id) => ({ id }));
  expect(tellSameName({ number: '0003', name: 'JOHN ADLER' }, panels, deleted)).toContain(`a code on ${places}. `);
  expect(tellSameName({ number: '0003', name: '' }, panels, deleted)).toBe('');
});

test('the chosen systems are kept if the session ends during the save', async () => {
  let form!: Form;
  const offered = [own, other].map((panel) => reactive({ ...panel, name: 'Mill', online: true, selected: true }));
  const page = mount(
    {
      setup() {
        form = useForm();
        const systems = useReading('other systems', async () => offered as unknown as OfferedPanel[]);
        const copies = reactive({ isOffered: true, systems }) as unknown as Copies;
        return () => h(ApplyToSystems, { copies });
      },
    },
    { global: { plugins: [[Quasar, {}] as never] } },
  );
  await flushPromises();
  await whileSaving(form, async () => {
    await flushPromises();
    expect(collectDrafts().get('ticked systems')).toEqual([[5002, []]]);
  });
  page.unmount();
});

const large = { hardware_family: 'ZQ580' };
const small = { hardware_family: 'ZN20', arming_system: 'AREA' };
const third = { number: '003', name: 'STAFF' };
test.each<[string, object, Item, boolean]>([
  ['has no profile', { ...large, profiles: [third] }, { profile1: '' }, true],
  ['has a profile that is missing there', { ...large, profiles: [third] }, { profile1: '4' }, true],
  ['has a profile that exists there', { ...large, profiles: [third] }, { profile1: '', profile2: '3' }, false],
  ['gets a profile there', { ...large, profiles: [{ ...third, selected: true }] }, {}, false],
  ['has a profile, and those there are being read', { ...large, profiles: { isBusy: true } }, { profile1: '3' }, false],
  ['has no area', { ...small, area_informations: [third] }, { areas: '' }, true],
  ['has an area that exists there', { ...small, area_informations: [third] }, { areas: '1,3' }, false],
  ['needs no area there', { ...small, arming_system: 'HOME' }, {}, false],
])('who has no access on another system is known before the code is sent: the user %s', (_, there, user, isWithout) => {
  expect(isWithoutAccess(there as OfferedPanel, user)).toBe(isWithout);
});

const old = { ...large, name: 'Boiler House', software_version: '108' };
const young = { ...large, name: 'Staff House', software_version: '171' };
const recent = { ...large, name: 'Lodge', software_version: '202' };
const failureOf = (work: () => void): string => {
  try {
    work();
  } catch (failure) {
    return String(failure);
  }
  return '';
};
test.each<[string, Item, string]>([
  ['a lasting user', { active: 'Y', temp_user: 'N' }, ''],
  ['a blocked user', { active: 'N' }, 'Staff House, Boiler House'],
  ['a temporary user', { active: 'Y', temp_user: 'Y' }, 'Staff House, Boiler House'],
])('no code stays valid on a system that can not end it: %s', (_, user, named) => {
  const panels = [recent, young, old] as unknown as OfferedPanel[];
  const failure = failureOf(() => mustEndEverywhere(panels, user));
  expect(/Staff House, Boiler House|^$/.exec(failure)?.[0]).toBe(named);
});

test.each<[string, Item, boolean]>([
  ['a new code', { number: '0001', code: '7788' }, true],
  ['a new name', { number: '0001', name: 'UNA' }, false],
  ['a user without a code who is new there', { number: '0003', name: 'UNA' }, true],
  ['a user with a code who is new there', { number: '0003', code: '7788' }, false],
])('what can not go to another system is refused: %s', async (_, user, isRefused) => {
  const holders = [{ number: '0001', credential_id: 17 }, { number: '0002' }];
  const there = { name: 'Main Lodge', user_codes: holders } as unknown as OfferedPanel;
  const failure = await mustFitCodes([own, there], user).catch(String);
  expect(failure?.includes(': Main Lodge') === true).toBe(isRefused);
});
