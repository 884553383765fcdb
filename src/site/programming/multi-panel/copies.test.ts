import { type CopyJob } from '@/common/programming/multi-panel/copy-jobs';
import { MultiPanelService, type OfferedPanel } from '@/common/programming/multi-panel/multi-panel-service';
import { programmingCloud } from '@/common/programming/testing';
import { atPlace } from '@/two-people/play';
import { expect, test, vi } from 'vitest';
import { type ProgrammingSession, SESSION } from '../session/session';
import { isOnlyThisPanel, useCopies } from './copies';
import { useUserCopies } from './user-copies';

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
