import { programmingCloud } from '@/common/programming/testing';
import { Popups } from '@/common/ui/popups';
import { atPlace, form } from '@/two-people/play';
import { expect, test, vi } from 'vitest';
import { type ProgrammingSession, SESSION } from '../../session/session';
import { useScheduleEditor } from './schedule-editor';

const [LODGE, STAFF_HOUSE] = [5001, 5003];

test('opening hours are copied with their name, so that only the first copy asks whether to replace another', async () => {
  const { loadPanel, turn, me } = await programmingCloud();
  const panel = await loadPanel(LODGE, ['time_schedules']);
  const confirm = vi.spyOn(Popups, 'confirm').mockResolvedValue(true);
  for (const copy of [1, 2]) {
    const { frame, taken } = atPlace(
      'schedules',
      { customer_id: '2001', panel_id: String(LODGE), schedule_number: '001' },
      () => useScheduleEditor(form),
      (app) => app.provide(SESSION, { panel, changes: new Map() } as unknown as ProgrammingSession),
    );
    await vi.waitFor(() => expect([frame.model, frame.copies.systems.value]).not.toContain(undefined));
    frame.copies.selected = frame.copies.systems.value!.filter(({ id }) => [LODGE, STAFF_HOUSE].includes(id));
    taken.times = true;
    expect(await frame.save()).toBe(true);
    await turn('clock', { now: String(Date.now() + copy * 60_000) });
  }
  expect(confirm).toHaveBeenCalledOnce();
  const [{ time_schedule }] = (await me('GET', `apiUrl/v2/panels/${STAFF_HOUSE}/time_schedules`)).data;
  expect(time_schedule.name).toBe('OPENING HOURS');
  confirm.mockRestore();
});
