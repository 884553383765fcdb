/*
 * Checks by which way a change reaches this system and others: directly, as an ordered job, after
 * waiting for an earlier copy, or not at all if the user declines. Most tests load panels from a
 * simulated cloud, whose clock they turn to decide when a copy arrives. Questions to the user are
 * answered by a spy on the popups, and its recorded texts show what was asked. The last test
 * mounts the dialog itself and looks at the drafts it leaves during a save.
 */
import { type Form, useForm } from '@/common/forms/form';
import { whileSaving } from '@/common/forms/while-saving';
import { PROPS } from '@/common/config/props';
import { type CopyJob } from '@/common/programming/multi-panel/copy-jobs';
import { MultiPanelService, type OfferedPanel } from '@/common/programming/multi-panel/multi-panel-service';
import { Panel } from '@/common/programming/panel';
import { programmingCloud } from '@/common/programming/testing';
import { alerts } from '@/common/ui/alerts';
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
import { ordersByNumber } from './same-number';
import { useUserCopies } from './user-copies';

const own = { id: 5001, templateSystem: true } as OfferedPanel;
// Set once for the whole file and not put back, so the tests below share it.
Object.assign(PROPS, { multiPanelWatcherInterval: 1 });
const other = { id: 5002, templateSystem: false } as OfferedPanel;

// Without a list of systems the answer is yes, whatever is selected. Once the list is there, an
// empty selection is no longer taken for this panel.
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
    copies.deliver({
      list: job.includes('USER') ? 'user_codes' : 'time_schedules',
      job,
      item: { number },
      // `deliver` hands over `when`, and the change runs only once that lets it. What is in `sent`
      // has therefore really been let through.
      own: (when) => when(async () => void sent.push(`${job} ${number}`)),
      ordersFor: async () => [],
    });

  await turn('speed', { factor: 1 });
  const week = { time_schedule: { name: 'OFFICE', mon_open: '2000-01-03T08:00:00Z' } };
  // The copy names the schedule 001 and the changes below name it 1, so the two must be matched as
  // numbers and not as text.
  await MultiPanelService.createMultiPanelJob(5001, 'UPDATE_ZQ_SCHEDULE_V2', [{ id: 5001 }], week, '001');
  // Not awaited yet: both wait for the copy, which arrives only when the clock is turned below.
  // Awaiting them here would block the test.
  const waiting = (['UPDATE_ZQ_SCHEDULE_V2', 'DELETE_ZQ_SCHEDULE_V2'] as const).map((job) => send(job, '1'));
  // These two can be awaited at once. One has another number, and the other has the same number
  // but in another list.
  await send('UPDATE_ZQ_SCHEDULE_V2', '2');
  await send('UPDATE_ZQ_USER_V2', '1');
  expect(sent).toEqual(['UPDATE_ZQ_SCHEDULE_V2 2', 'UPDATE_ZQ_USER_V2 1']);
  await turn('clock', { now: String(Date.now() + 60_000) });
  await Promise.all(waiting);
  // Compared as sets, as the order in which the two waiting changes go out doesn't matter.
  expect(new Set(sent.slice(2))).toEqual(new Set(['DELETE_ZQ_SCHEDULE_V2 1', 'UPDATE_ZQ_SCHEDULE_V2 1']));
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
  const changed = vi.fn<() => void>();
  const changing = users.changeHere((when) => when(async () => changed()));
  // The message proves that the change has reached the point where it waits. Without it, the next
  // check could pass merely because nothing had happened yet.
  await vi.waitFor(() => expect(alerts.map(({ text }) => text).join()).toContain('still on their way to the system'));
  expect(changed).not.toHaveBeenCalled();
  await turn('clock', { now: String(Date.now() + 60_000) });
  await changing;
});

// The name there is compared with both names of the schedule here, the stored OFFICE and the new
// OFFICE HOURS. Capitals and a space at the end make no difference, but a mere beginning such as
// OFF is not enough.
test.each([
  ['is the same one', 'OFFICE', false],
  ['has the name that is being given here', 'Office Hours ', false],
  ['begins like it', 'OFF', true],
  ['is something else', 'CLEANERS', true],
])('before the holder of the number on another system is replaced, which %s', async (_, name, isAsked) => {
  const { loadPanel, me } = await programmingCloud();
  // Stored before the panel is loaded, so that OFFICE is the name it was read with and the edit
  // below is an unsaved change.
  await me('PUT', 'apiUrl/v2/panels/5001/time_schedules/001', { time_schedule: { name: 'OFFICE' } });
  const here = await loadPanel(5001, ['time_schedules']);
  const schedule = here.time_schedules!.find(({ number }) => number === '001')!;
  schedule.name = 'OFFICE HOURS';
  await me('PUT', 'apiUrl/v2/panels/5003/time_schedules/001', { time_schedule: { name } });
  const there = Object.assign(new Panel(5003), { id: 5003, name: 'Staff House' }) as OfferedPanel;
  // The user declines. If no question is asked, this answer has no effect and the orders come
  // back.
  const confirm = vi.spyOn(Popups, 'confirm').mockResolvedValue(false);
  const orders = ordersByNumber(here, 'time_schedules', schedule, 'UPDATE', [own, there], () => ({}));
  // Turns a rejection into a value, so that one comparison covers both the orders and
  // USER_CANCELLED.
  const result: unknown = await orders.catch((reason: unknown) => reason);
  expect(result).toEqual(
    isAsked ? 'USER_CANCELLED' : [own, there].map((panel) => ({ panel, verb: 'UPDATE', number: '001', data: {} })),
  );
  const words = confirm.mock.calls.map(([, text]) => text).join();
  expect(words.includes(`replaced there: Staff House (${name})`)).toBe(isAsked);
  confirm.mockRestore();
});

// Number 011 is taken on 5002 only. Leaving that out of 5001, 5002 and 5003 gives a job for two
// systems. Leaving it out of 5001 and 5002 leaves this panel alone, which is then changed directly
// and without a job.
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
  // The other systems are read asynchronously, and nothing can be selected from them before.
  await vi.waitFor(() => expect(copies.systems.value).toBeDefined());
  copies.selected = copies.systems.value!.filter(({ id }) => to.includes(id));
  // Where no question is expected, the answer is no as well, so an unexpected question would
  // cancel the delivery and fail the row.
  const confirm = vi.spyOn(Popups, 'confirm').mockResolvedValue(mayLeaveOut === true);
  const order = vi.spyOn(MultiPanelService, 'createMultiPanelJob').mockResolvedValue();
  const send = vi.fn<() => Promise<void>>();
  const item = { number: '011', name: 'LATE SHIFT', isNew: true };
  const ordersFor = (chosen: readonly OfferedPanel[]) =>
    ordersByNumber(panel, 'time_schedules', item, 'ADD', chosen, () => ({}));
  const delivery = copies.deliver({ list: 'time_schedules', job: 'ADD_ZQ_SCHEDULE_V2', item, own: send, ordersFor });
  const failure: unknown = await delivery.catch((reason: unknown) => reason);
  const ordered = order.mock.calls.map(([, , panels]) => `ordered for ${panels.map(({ id }) => id).join(', ')}`);
  // Puts the three possible ends into one value: the failure first, then the ordered job, then the
  // direct change. If none of them happened, the value is 0 and matches no row.
  expect(failure ?? ordered[0] ?? (send.mock.calls.length && 'sent to this panel')).toBe(result);
  const words = confirm.mock.calls.map(([, text]) => text).join();
  expect(words.includes('Conference Centre (SCHEDULE 11)')).toBe(mayLeaveOut !== undefined);
  // The spies sit on objects that the other tests share, so they must be taken off again.
  confirm.mockRestore();
  order.mockRestore();
});

test('the chosen systems are kept if the session ends during the save', async () => {
  let form!: Form;
  // Both systems are selected, yet the draft below is expected to hold 5002 alone, without this
  // panel.
  const offered = [own, other].map((panel) => reactive({ ...panel, name: 'Mill', online: true, selected: true }));
  const page = mount(
    {
      setup() {
        // The form is made inside a component and handed out, as the save is started from outside
        // of it.
        form = useForm();
        const systems = useReading('other systems', async () => offered as unknown as OfferedPanel[]);
        const copies = reactive({ isOffered: true, systems }) as unknown as Copies;
        return () => h(ApplyToSystems, { copies });
      },
    },
    { global: { plugins: [[Quasar, {}] as never] } },
  );
  // Lets the reading of the systems finish, so that the dialog has them before the save begins.
  await flushPromises();
  await whileSaving(form, async () => {
    await flushPromises();
    // Looked at while the save is still running, as that is when the session would end.
    expect(collectDrafts().get('ticked systems')).toEqual([[5002, []]]);
  });
  page.unmount();
});
