/*
 * Supplies the rows that check saves of a panel's programming, either on the panel object itself
 * or through the site's pages for user codes and schedules. The pages need more around them: a
 * session for the lodge's panel is provided before their set-up runs, and the conference center's
 * panel is opened beside it. Rows that send a change to both systems read both panels again at the
 * end, which shows what each of them has stored.
 */
import { PROPS } from '@/common/config/props';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { findItem } from '@/common/programming/compare';
import { setMember } from '@/common/programming/profiles/memberships';
import type { Panel } from '@/common/programming/panel';
import { openPanel } from '@/common/programming/testing';
import type { Item } from '@/common/programming/types';
import { UserCode } from '@/common/programming/user-codes/user-code';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { alerts } from '@/common/ui/alerts';
import { Popups } from '@/common/ui/popups';
import type { Copies } from '@/site/programming/multi-panel/copies';
import { useScheduleEditor } from '@/site/programming/schedules/zq/schedule-editor';
import { type ProgrammingSession, SESSION } from '@/site/programming/session/session';
import { useUserCodeEditor } from '@/site/programming/user-codes/user-code-editor';
import { expect, vi } from 'vitest';
import { atPlace, cloud, form, hasRead, row } from './play';

const RESORT = 2001;
const [LODGE, CONFERENCE, CABIN] = [5001, 5002, 5007];

async function open(id: number, ...concepts: ConceptKey[]): Promise<Panel> {
  // Short poll waits and a speed factor of 0 keep the rows from waiting for a panel at its real
  // pace. `signIn` resets the cloud at the start of a test, and setting the speed at each opening
  // puts it after that reset.
  Object.assign(PROPS, { pollWaitTime: 1, multiPanelWatcherInterval: 1 });
  await cloud.turn('speed', { factor: 0 });
  return openPanel(id, RESORT, concepts);
}
/**
 * The `!` checks nothing when the code runs, so the numbers used in the rows have to exist in the
 * cloud's data.
 */
const itemOf = (items: Item[] | undefined, number: number) => findItem(items, 'number', number)!;

/**
 * Opens a page of the site that programs the lodge's panel. Also reads the same list of the conference center's panel.
 */
async function openPage<Page>(params: Record<string, string>, concepts: ConceptKey[], setUp: () => Page) {
  // Only the first concept is read for the other panel, so the list that a row compares between
  // the two has to come first in `concepts`.
  const other = await open(CONFERENCE, concepts[0]);
  const panel = await open(LODGE, ...concepts);
  const controlSystem = ControlSystemsService.systemOf(LODGE)!;
  // Holds just these four members and is cast to the full session type below. A page that reads
  // another member gets undefined, without a complaint from the compiler.
  const session = { panel, entry: controlSystem.panel, controlSystem, changes: new Map() };
  const place = { customer_id: String(RESORT), panel_id: String(LODGE), ...params };
  // `atPlace` calls this function before the set-up, so the session is already provided when the
  // page asks for it.
  const page = atPlace('app.panel_programming', place, setUp, (app) =>
    app.provide(SESSION, session as unknown as ProgrammingSession),
  );
  return { page, panel, other };
}

async function openUser() {
  const concepts: ConceptKey[] = ['user_codes', 'profiles', 'area_informations', 'system_options'];
  const opened = await openPage({ user_number: '0005' }, concepts, () => useUserCodeEditor(form));
  await hasRead(opened.page.reading);
  return { ...opened, user: opened.page.reading.value! };
}
async function openSchedule() {
  const opened = await openPage({ schedule_number: '001' }, ['time_schedules'], () => useScheduleEditor(form));
  // `frame.model` is a plain property and not a ref that `hasRead` could take, so it is looked up
  // again at each try.
  await vi.waitFor(() => expect(opened.page.frame.model).toBeDefined());
  return { ...opened, schedule: opened.page.frame.model!.schedule as Item };
}

/** Also sends the change to the conference center. */
async function chooseBoth(copies: Copies): Promise<void> {
  await hasRead(copies.systems);
  // Both ids are picked from the systems that the page offers, so this has to wait for that list.
  copies.selected = copies.systems.value!.filter(({ id }) => [LODGE, CONFERENCE].includes(id));
}

async function failToSave(page: { save(): Promise<boolean> }): Promise<void> {
  // Makes the cloud answer the PUT of user codes with 503, so the save resolves to false. The
  // tests end by accepting only alerts of type 'success', which is why the list is emptied
  // afterwards, in place, as other modules hold the same array.
  await cloud.turn('calls', { path: 'user_codes', method: 'PUT', status: 503 });
  expect(await page.save()).toBe(false);
  alerts.length = 0;
}

export const rows = [
  row({
    what: 'programming of a panel',
    open: () => open(LODGE, 'zone_informations', 'profiles', 'system_options'),
    theirs({ zone_informations, profiles, system_options }) {
      itemOf(zone_informations, 7).name = 'ATTIC';
      // The colleague takes out area 3 and the user area 4, and the expected [1, 2, 5, 6, 7, 8]
      // lacks both. A save that sent the user's whole list would bring 3 back.
      setMember(itemOf(profiles, 2), 'accessible_areas', 3, false);
      system_options!.ent_dly_1 = '060';
    },
    mine({ zone_informations, profiles, system_options }) {
      itemOf(zone_informations, 7).area_list = '02';
      setMember(itemOf(profiles, 2), 'accessible_areas', 4, false);
      system_options!.ent_dly_2 = '090';
    },
    save: (panel) => panel.sendProgramming(),
    seen: ({ zone_informations, profiles, system_options }) => [
      itemOf(zone_informations, 7).name,
      itemOf(zone_informations, 7).area_list,
      itemOf(profiles, 2).accessible_areas,
      system_options!.ent_dly_1,
      system_options!.ent_dly_2,
    ],
    expected: ['ATTIC', '02', [1, 2, 5, 6, 7, 8], '060', '090'],
  }),
  row({
    what: 'user code of a small panel',
    async open() {
      const panel = await open(CABIN, 'user_codes', 'area_informations');
      // The wrapper needs the areas as well as the code, so `open` reads both lists. The rows then
      // change its `record`.
      return { panel, user: UserCode(itemOf(panel.user_codes, 3), 'ZN20', panel.area_informations!).record };
    },
    theirs: ({ user }) => (user.areas = '1,2'),
    mine: ({ user }) => (user.name = 'COOK'),
    save: ({ panel }) => panel.sendProgramming('user_codes', false, false, 3),
    // Trimmed because spaces around the stored name don't matter here.
    seen: ({ user }) => [String(user.name).trim(), user.areas],
    expected: ['COOK', '1,2'],
  }),
  row({
    what: 'user code, at the second try',
    open: openUser,
    theirs: ({ user }) => (user.active = 'N'),
    // The failed try must not use up the change: the row's own `save` sends 'COOK' again from the
    // same page, and the colleague's 'N' still has to survive it.
    async mine({ page, user }) {
      user.name = 'COOK';
      await failToSave(page);
    },
    save: ({ page }) => page.save(),
    seen: ({ user }) => [user.name, user.active],
    expected: ['COOK', 'N'],
  }),
  row({
    what: 'user code for several systems',
    open: openUser,
    theirs: ({ user }) => Object.assign(user, { active: 'N', profile1: '002' }),
    async mine({ page, user }) {
      user.name = 'COOK';
      await chooseBoth(page.systems.copies as Copies);
    },
    save: ({ page }) => page.save(),
    seen: ({ panel, other }) =>
      [panel, other].map(({ user_codes }) => {
        const { name, active, profile1 } = itemOf(user_codes, 5);
        return [name, active, profile1];
      }),
    expected: [
      ['COOK', 'N', '002'],
      ['COOK', 'Y', '002'], // the colleague has only changed this panel
    ],
  }),
  row({
    what: 'schedule for several systems',
    open: openSchedule,
    theirs: ({ schedule }) => (schedule.mon_open = '2000-01-03T05:00:00Z'),
    async mine({ page, schedule }) {
      schedule.name = 'EARLY';
      // With the times taken along, the conference center is expected to get 05:00 too. That is
      // the colleague's time, which the user's page didn't have when it was opened, so the copy
      // can't come from the old values of that page.
      page.taken.times = true;
      await chooseBoth(page.frame.copies as Copies);
    },
    save({ page }) {
      vi.spyOn(Popups, 'confirm').mockResolvedValueOnce(true); // the other system has another schedule with this number
      return page.frame.save();
    },
    seen: ({ panel, other }) =>
      [panel, other].map(({ time_schedules }) => {
        const { name, mon_open } = itemOf(time_schedules, 1);
        return [name, mon_open];
      }),
    expected: [
      ['EARLY', '2000-01-03T05:00:00Z'],
      ['EARLY', '2000-01-03T05:00:00Z'],
    ],
  }),
];
