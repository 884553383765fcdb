/*
 * Prepares the editor of a schedule that can be copied to other systems part by part. The ticks in
 * `taken` are shared state: they decide what `dataFor` sends to the others, what `needsOf` demands
 * of them, and whether `askForTicks` has to warn. On a save the frame calls these callbacks, and
 * the system the schedule comes from gets it whole. Deleting on several systems first asks about
 * what would be lost there.
 */
import { editedRecord } from '@/common/api/keep-edits';
import { askOnArrival } from '@/common/forms/ask-on-arrival';
import type { Form } from '@/common/forms/form';
import { firstFew } from '@/common/lib/first-few';
import { noteRead, saysSame } from '@/common/lib/record-edits';
import { findItem, isSameContent } from '@/common/programming/compare';
import type { PanelFilter } from '@/common/programming/multi-panel/choices';
import type { Panel } from '@/common/programming/panel';
import { timeScheduleModel } from '@/common/programming/schedules/models';
import { weekText } from '@/common/programming/schedules/schedule-texts';
import type { Item } from '@/common/programming/types';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { computed, reactive } from 'vue';
import { askForLossesOn, readAnew } from '../../multi-panel/same-number';
import { useProgrammingSession } from '../../session/session';
import { firmwareFilter, useScheduleFrame } from '../schedule-frame';
import { needsOf } from './driven';
import { deleteSchedule, mayEditSchedules } from './schedules';

/** Filters out the systems that can't get this schedule. */
const filtersFor = (schedule?: Item): PanelFilter[] => [
  firmwareFilter(schedule?.temp_sched === 'Y' ? 172 : undefined),
  { field: 'ITEM.hardware_family', operator: '==', value: 'ZQ580', action: 'hide' },
];

/** When a schedule applies. Other systems keep their own, unless it was edited here and the times are copied. */
const PERIOD = ['temp_sched', 'begin_date', 'end_date'];

/** Edits the schedule in the address, or a new one. */
export function useScheduleEditor(form: Form) {
  const { panel } = useProgrammingSession();
  const { schedule_number: number } = useParams<{ schedule_number?: string }>();
  const states = useStates();
  /** Which parts of the schedule are copied to other systems. */
  const taken = reactive({ times: false, areas: false, doors: false, outputs: false, favorites: false });
  noteRead(taken);
  // A function and not a value, so that each call sees the pristine list as it is then, also after
  // it was read again.
  const stored = () => findItem(panel.pristine.time_schedules, 'number', number);

  /** Whoever has set the times here believes that the other systems get them, too. */
  async function askForTicks(schedule: Item): Promise<void> {
    const others = frame.copies.several.filter(({ templateSystem }) => !templateSystem);
    if (!others.length || taken.times) return;
    // The lists of the others may be old. They are read before `isThere` looks into them, or the
    // wrong question could be asked.
    await readAnew(others, 'time_schedules');
    const isThere = (system: Panel) => findItem(system.time_schedules, 'number', schedule.number) !== undefined;
    // A schedule without times loses nothing by arriving without them, so no system is listed
    // then.
    const newOn = weekText(schedule, 'time_schedules') ? others.filter((system) => !isThere(system)) : [];
    const before = stored();
    // Puts the stored name back before comparing, so this is true if nothing but the name differs,
    // and also if nothing was edited at all. A new schedule has no stored copy and gives
    // undefined.
    const isNameEdited = before && isSameContent({ ...schedule, name: before.name }, before);
    const namesOf = (systems: typeof others) => firstFew(systems.map(({ name }) => name));
    const [title, words] = newOn.length
      ? ['Copy Without Times?', `"Times" is not ticked, so the new schedule on ${namesOf(newOn)} will have none.`]
      : ['Copy Only the Name?', `Nothing is ticked to be copied, so only the name goes to ${namesOf(others)}.`];
    // Missing times on a new schedule are reported even if areas or doors are ticked. The other
    // question is for the case that nothing is ticked and more than the name was edited. If one of
    // two systems lacks the schedule, only that one is named.
    if (!newOn.length && (!isNameOnly.value || isNameEdited)) return;
    // Throwing is how a refusal stops the save; returning would let it go on.
    if (!(await askOnArrival(title, words, 'Send'))) throw 'USER_CANCELLED';
  }
  // `askForTicks` uses `frame`, and also `isNameOnly` from further down. That works because it
  // runs on a save, when both exist; it must not be called during this setup.
  const frame = useScheduleFrame(form, {
    copied: 'ZQ Schedule',
    concept: 'time_schedules',
    jobs: 'ZQ_SCHEDULE',
    list: 'app.panel_programming.schedules_zq',
    model: timeScheduleModel,
    mayEdit: mayEditSchedules(),
    found: number ? findItem(panel.time_schedules, 'number', number) : undefined,
    missing: number && `This system has no schedule ${number}`,
    alsoSent: { taken: editedRecord(taken) },
    ask: askForTicks,
    dataFor({ schedule, prepareToSendMultiPanel }, { templateSystem }, isThere) {
      if (templateSystem) return { time_schedule: prepareToSendMultiPanel() };
      const isSame = (field: string) => saysSame((schedule as Item)[field], stored()?.[field]);
      // A system that has the schedule keeps its period if the times are not ticked or no field of
      // the period was edited. If they are ticked and only `end_date` changed, all three fields go
      // along, so the period stays consistent. A system without the schedule gets the period in
      // either case.
      const kept = isThere && (!taken.times || PERIOD.every(isSame)) ? PERIOD : [];
      const sent = Object.entries(prepareToSendMultiPanel(taken)).filter(([field]) => !kept.includes(field));
      return { time_schedule: Object.fromEntries(sent) };
    },
    needs: (schedule) => needsOf(panel, schedule, taken),
    failed: 'Error saving data to the system.',
    address: (saved) =>
      states.go('app.panel_programming.schedule_edit_zq', { schedule_number: saved }, { replace: true }),
  });

  // Without other systems there is nothing to copy, so missing ticks mean nothing then.
  const isNameOnly = computed(() => frame.copies.several.length > 0 && !Object.values(taken).some(Boolean));

  return reactive({
    frame,
    taken,
    isNameOnly,
    filters: computed(() => filtersFor(frame.model?.schedule as Item | undefined)),
    async destroy(): Promise<void> {
      // An order for several systems does not call `deleteSchedule`, which asks this otherwise.
      await askForLossesOn(panel, 'time_schedules', frame.model!.schedule as Item, frame.copies.several);
      await frame.destroy((schedule, turn) => deleteSchedule(panel, schedule, turn));
    },
  });
}
