/*
 * Follows one schedule from its order to its row in the list, for an order placed before the list
 * opens and for one placed while it is open. Rows are counted over the panel's own schedules and
 * `added` together, so a gap would give 0 and a double would give 2. Moving the clock lets the job
 * end.
 */
import { PROPS } from '@/common/config/props';
import { MultiPanelService } from '@/common/programming/multi-panel/multi-panel-service';
import { programmingCloud } from '@/common/programming/testing';
import { atPlace } from '@/two-people/play';
import { flushPromises } from '@vue/test-utils';
import { expect, test } from 'vitest';
import { type ProgrammingSession, SESSION } from '../session/session';
import { noteOrdered, usePendingJobs } from './pending-jobs';

test.each([
  ['before the list opens', false],
  ['while the list is open', true],
])(
  'a schedule that is ordered %s stays there while it moves from the running jobs into the list',
  async (_, isOpen) => {
    const { loadPanel, turn } = await programmingCloud();
    Object.assign(PROPS, { multiPanelWatcherInterval: 1 });
    const panel = await loadPanel(5001, ['time_schedules']);
    await turn('speed', { factor: 1 });
    const time_schedule = { number: '050', name: 'EVENING', mon_open: '2000-01-03T08:00:00Z' };
    async function order(): Promise<void> {
      await MultiPanelService.createMultiPanelJob(5001, 'ADD_ZQ_SCHEDULE_V2', [{ id: 5001 }], { time_schedule });
      noteOrdered(panel, 'ADD_ZQ_SCHEDULE_V2');
    }
    if (!isOpen) await order();

    let endReading!: () => void;
    const othersRead = new Promise<void>((done) => (endReading = done));
    let readList: (() => Promise<void>) | undefined;
    // Splits the reading in two: the test starts the read of the schedules itself, while the
    // promise returned here stays open, as if other lists were still being read.
    const ended = () => {
      readList = () => panel.fetch('time_schedules');
      return othersRead;
    };
    const pending = atPlace(
      'schedules',
      {},
      () => usePendingJobs(MultiPanelService.ZQ_SCHEDULE_JOBS, ended),
      (app) => app.provide(SESSION, { panel } as unknown as ProgrammingSession),
    );
    await flushPromises();
    if (isOpen) await order();
    const rows = () => [...panel.time_schedules!, ...pending.added].filter(({ name }) => name === 'EVENING').length;
    await expect.poll(rows).toBe(1);
    await turn('clock', { now: String(Date.now() + 60_000) });
    await expect.poll(() => readList).toBeDefined();
    expect([rows(), pending.notice]).toEqual([1, expect.stringMatching('^1 scheduled job is')]);

    // With the schedule in the panel, `hasArrived` takes it out of `added`. The job itself stays
    // in `jobs`, and so in the notice, until `ended` resolves.
    await readList!();
    expect([rows(), pending.added, pending.notice]).toEqual([1, [], expect.stringMatching('^1 scheduled job is')]);
    endReading();
    await expect.poll(() => pending.notice).toBe('');
  },
);
