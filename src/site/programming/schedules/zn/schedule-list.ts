/*
 * Builds the list of all schedules of a panel, with the actions to edit, delete and add them. Rows
 * come from the panel's own items, kind by kind, while the pending jobs supply both the job shown
 * on a row and the new schedules that have no row yet. The lists are computed, so they follow the
 * panel and the jobs. Editing and adding only change the state; deleting goes straight to
 * `deleteSchedule`.
 */
import { ITEM_KEYS } from '@/common/programming/item-keys';
import { MultiPanelService } from '@/common/programming/multi-panel/multi-panel-service';
import { dayTexts, weekText } from '@/common/programming/schedules/schedule-texts';
import { shownItems } from '@/common/programming/sending/underway';
import type { Item } from '@/common/programming/types';
import { useStates } from '@/common/router/use-states';
import { computed, reactive } from 'vue';
import { usePendingJobs } from '../../multi-panel/pending-jobs';
import { useProgrammingSession } from '../../session/session';
import { deleteSchedule, type Kind, KINDS, nameFor, threeDigits, unscheduled } from './schedules';

/**
 * The order of the keys in `KINDS` is the order of the rows: arming, favorites, outputs.
 */
const ALL = Object.keys(KINDS) as Kind[];
const keyOf = (kind: Kind) => ITEM_KEYS[KINDS[kind].concept];

/** The arming, favorite and output schedules of a small panel, in one list. */
export function useScheduleList() {
  const { panel, retrieve } = useProgrammingSession();
  const states = useStates();

  const pending = usePendingJobs(MultiPanelService.ZN_SCHEDULE_JOBS, retrieve);

  // A favorite and an output may both have number 4, so a number alone does not identify a row.
  // The key therefore becomes "favorite 4" or "output 4", and the pending job is looked up by
  // number and item key together.
  function rowOf(kind: Kind, schedule: Item) {
    const { concept } = KINDS[kind];
    const { number } = schedule;
    const name = nameFor(panel, kind, number);
    return {
      key: `${kind} ${number}`,
      name,
      kind,
      about: weekText(schedule, concept) || 'No times',
      days: dayTexts(schedule, concept).filter(({ begin, end }) => begin || end),
      job: pending.of(number, keyOf(kind)),
      edit: () => states.go(`app.panel_programming.schedule_edit_${kind}_zn`, { number: threeDigits(number) }),
      /** The arming schedule can't be deleted, only cleared in its editor. */
      destroy: kind === 'arming' ? undefined : () => deleteSchedule(panel, kind, schedule, 'the schedule'),
    };
  }

  return reactive({
    retrieve,
    notice: computed(() => pending.notice),
    rows: computed(() =>
      ALL.flatMap((kind) => shownItems(panel, KINDS[kind].concept).map((schedule) => rowOf(kind, schedule))),
    ),
    /** New schedules that are on their way to the panel. */
    added: computed(() =>
      pending.added.map(({ id, name, number, label, kind: key }) => {
        // A pending job carries an item key, not a kind, so `keyOf` is searched backwards. If no
        // kind matches, the entry keeps the name it came with.
        const kind = ALL.find((one) => keyOf(one) === key);
        return { id, label, kind, name: kind ? nameFor(panel, kind, number).toUpperCase() : name };
      }),
    ),
    /** The kinds of which another schedule can be added. */
    addable: computed(() =>
      (['favorite', 'output'] as const)
        .filter((kind) => unscheduled(panel, kind).length)
        .map((kind) => ({
          label: `${KINDS[kind].what}s`,
          // No number goes along: the editor offers the favorites or outputs that are still
          // without a schedule.
          add: () => states.go(`app.panel_programming.schedule_new_${kind}_zn`),
        })),
    ),
  });
}
