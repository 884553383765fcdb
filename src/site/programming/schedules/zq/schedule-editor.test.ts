/*
 * Plays the copying of a schedule from one system to another against a simulated cloud, and checks
 * which questions are asked before anything is sent. Each test loads the panel, opens the editor
 * through `openCopy` and saves, with `Popups.confirm` replaced by a prepared answer. What counts
 * is the title and number of the questions, and what reached the other system.
 */
import { MultiPanelService } from '@/common/programming/multi-panel/multi-panel-service';
import type { Panel } from '@/common/programming/panel';
import { programmingCloud } from '@/common/programming/testing';
import type { Item } from '@/common/programming/types';
import { readAlert } from '@/common/ui/alert-text';
import { alerts } from '@/common/ui/alerts';
import { Popups } from '@/common/ui/popups';
import { atPlace, form } from '@/two-people/play';
import { expect, test, vi } from 'vitest';
import { type ProgrammingSession, SESSION } from '../../session/session';
import { useScheduleEditor } from './schedule-editor';

const [LODGE, STAFF_HOUSE] = [5001, 5003];

/** Opens the first schedule of the lodge, to be copied to the staff house. */
async function openCopy(panel: Panel, withTimes = true) {
  const editor = atPlace(
    'schedules',
    { customer_id: '2001', panel_id: String(LODGE), schedule_number: '001' },
    () => useScheduleEditor(form),
    (app) => app.provide(SESSION, { panel, changes: new Map() } as unknown as ProgrammingSession),
  );
  const { frame, taken } = editor;
  // The model and the list of systems arrive later. Without this wait the next line would filter
  // an undefined list.
  await vi.waitFor(() => expect([frame.model, frame.copies.systems.value]).not.toContain(undefined));
  // The lodge is selected along with the staff house, because it is the system the schedule is
  // copied from.
  frame.copies.selected = frame.copies.systems.value!.filter(({ id }) => [LODGE, STAFF_HOUSE].includes(id));
  taken.times = withTimes;
  return frame;
}

test('opening hours are copied with their name, so that only the first copy asks whether to replace another', async () => {
  const { loadPanel, turn, me } = await programmingCloud();
  const panel = await loadPanel(LODGE, ['time_schedules']);
  const confirm = vi.spyOn(Popups, 'confirm').mockResolvedValue(true);
  for (const copy of [1, 2]) {
    const frame = await openCopy(panel);
    expect(await frame.save()).toBe(true);
    await turn('clock', { now: String(Date.now() + copy * 60_000) });
  }
  // The spy was made before the loop, so this counts the questions of both rounds. By the second,
  // the staff house already has a schedule of that name.
  expect(confirm).toHaveBeenCalledOnce();
  const [{ time_schedule }] = (await me('GET', `apiUrl/v2/panels/${STAFF_HOUSE}/time_schedules`)).data;
  expect(time_schedule.name).toBe('OPENING HOURS');
  confirm.mockRestore();
});

test('a schedule that is deleted while a question is open comes back only if its user wants that', async () => {
  const { loadPanel, me } = await programmingCloud();
  // The profiles are loaded too, as the question further down must name the one that still uses
  // the number.
  const frame = await openCopy(await loadPanel(LODGE, ['time_schedules', 'profiles']));
  // The deletion happens while the first question is open, so the save has already begun when the
  // schedule disappears. Only that question is answered with yes; whatever is asked later is
  // refused.
  const confirm = vi.spyOn(Popups, 'confirm').mockImplementation(async (title) => {
    if (title === 'Replace Others?') await me('DELETE', `apiUrl/v2/panels/${LODGE}/time_schedules/001`);
    return title === 'Replace Others?';
  });
  const order = vi.spyOn(MultiPanelService, 'createMultiPanelJob');
  expect(await frame.save()).toBe(false);
  expect(readAlert(alerts[0])?.text).toContain('OPENING HOURS Was Deleted Meanwhile');
  expect(await frame.save()).toBe(false);
  expect(confirm).toHaveBeenLastCalledWith('Number Still in Use', expect.stringContaining('Profile MASTER'), 'Send');
  // Covers both attempts: the first stops at the alert, the second at the refused question.
  expect(order).not.toHaveBeenCalled();
  confirm.mockRestore();
});

test('who still refers to the number of a schedule on another system is named before it gets a copy', async () => {
  const { loadPanel, me } = await programmingCloud();
  // The schedule goes but the profile there keeps its number, so a copy would silently take effect
  // for that profile.
  await me('DELETE', `apiUrl/v2/panels/${STAFF_HOUSE}/time_schedules/001`);
  const frame = await openCopy(await loadPanel(LODGE, ['time_schedules']));
  const confirm = vi.spyOn(Popups, 'confirm').mockResolvedValue(false);
  expect(await frame.save()).toBe(false);
  const words = expect.stringMatching(/^Staff House: Profile PROFILE 1.* will get OPENING HOURS/);
  expect(confirm).toHaveBeenCalledExactlyOnceWith('Number Still in Use', words, 'Send');
  confirm.mockRestore();
});

// Each row gives the edits, whether the staff house already has the schedule, and the question
// expected. A changed name is what gets copied anyway, so the first row skips the question about
// ticks. A changed Monday would be left behind, and in the last row a new schedule would arrive
// empty, so those two ask.
test.each<[string, Item, boolean, string]>([
  ['others get only the name that was edited', { name: 'SUMMER' }, true, 'Replace Others?'],
  [
    'others get only the name, though the times were edited',
    { mon_open: '2000-01-02T07:15:00' },
    true,
    'Copy Only the',
  ],
  ['others get a new schedule without times', {}, false, 'Copy Without Times?'],
])('if nothing is ticked to be copied, %s', async (_, edits, isThere, asked) => {
  const { loadPanel, me } = await programmingCloud();
  if (!isThere) await me('DELETE', `apiUrl/v2/panels/${STAFF_HOUSE}/time_schedules/001`);
  const frame = await openCopy(await loadPanel(LODGE, ['time_schedules']), false);
  Object.assign(frame.model!.schedule, edits);
  // A refusal ends the save at its first question, so exactly one title is recorded.
  const confirm = vi.spyOn(Popups, 'confirm').mockResolvedValue(false);
  await frame.save();
  expect(confirm.mock.calls.map(([title]) => title)).toEqual([expect.stringContaining(asked)]);
  confirm.mockRestore();
});
