/*
 * Prepares everything the screen needs to edit one arming, favorite or output schedule. The name
 * of the current state gives the kind and whether the schedule is new, and `KINDS` supplies the
 * matching concept, model and job. These go to `useScheduleFrame` with callbacks for the body to
 * send, the things other systems must have, and the address after a save. The returned object
 * joins that frame with the choices, the filters and `destroy`. Arming takes its own path: it also
 * sends areas, keeps its address after a save, and is cleared instead of deleted.
 */
import type { Form } from '@/common/forms/form';
import { findItem } from '@/common/programming/compare';
import { ITEM_KEYS } from '@/common/programming/item-keys';
import type { PanelFilter } from '@/common/programming/multi-panel/choices';
import type { Item } from '@/common/programming/types';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { computed, reactive } from 'vue';
import { useProgrammingSession } from '../../session/session';
import { firmwareFilter, useScheduleFrame } from '../schedule-frame';
import { clearAreas, useArming } from './arming';
import { deleteSchedule, type Kind, KINDS, mayEditSchedules, nameFor, threeDigits, unscheduled } from './schedules';

/** Filters out the systems that can't get a schedule of this kind. */
function filtersFor(kind: Kind, hardware_model: unknown): PanelFilter[] {
  const hide = { operator: '==', action: 'hide' } as const;
  if (kind === 'output') return [firmwareFilter(), { ...hide, field: 'ITEM.hardware_model', value: hardware_model }];
  const isSmall = { ...hide, field: 'ITEM.hardware_family', value: 'ZN20' } as const;
  return kind === 'favorite' ? [firmwareFilter(), isSmall] : [isSmall];
}

/** Edits a schedule. The name of the state says which kind it is, and whether it is new. */
export function useScheduleEditor(form: Form) {
  const { panel, entry } = useProgrammingSession();
  const { number } = useParams<{ number?: string }>();
  const states = useStates();
  // The state "app.panel_programming.schedule_edit_favorite_zn" ends in "edit", "favorite" and
  // "zn"; the first two are used. The cast checks nothing, so a state whose name is built
  // otherwise would find no entry in `KINDS` on the next line.
  const [does, kind] = states.current.value.name.split('_').slice(-3) as ['new' | 'edit', Kind];
  const { concept, of, jobs, model, title } = KINDS[kind];
  const isArming = kind === 'arming';
  // An undefined list is not the same as an empty one. With an empty list a new schedule can be
  // started; with an undefined one `missing` gets its text even then.
  const isKnown = panel[concept] !== undefined;
  // There is only one arming schedule, so even a new one is this one.
  const found = isArming ? panel.schedules?.[0] : number && findItem(panel[concept], 'number', number);

  const arming = isArming ? useArming(panel) : undefined;
  const frame = useScheduleFrame(form, {
    copied: 'ZN Schedule',
    concept,
    jobs,
    list: 'app.panel_programming.schedules_list_zn',
    model,
    begin(schedule) {
      if (!isArming) schedule.number = ''; // until its favorite or output is chosen
    },
    mayEdit: mayEditSchedules(),
    found: found || undefined,
    missing: isKnown && does === 'new' ? undefined : `This system has no ${title.toLowerCase()} ${number ?? ''}`.trim(),
    sendBefore: arming?.send,
    alsoSent: arming && { arming },
    dataFor: ({ prepareToSendMultiPanel }) => ({ [ITEM_KEYS[concept]]: prepareToSendMultiPanel() }),
    // Arming has no `of`, and a new schedule has an empty number until something is chosen, so
    // neither needs anything. Once favorite "004" is chosen, the need is number 4 among the
    // favorites; both sides are turned into numbers, so leading zeros don't matter.
    needs: ({ number: own }) =>
      of && own
        ? [
            {
              concept: of,
              what: kind,
              numbers: [Number(own)],
              numberOf: (item) => Number(item.number),
              own: panel[of] ?? [],
            },
          ]
        : [],
    failed: 'Error occurred when attempting to send the data to the system.',
    // The arming schedule has no number in its address, so it stays where it is. Others go to
    // their edit state, 4 becoming "004", and replace the history entry so that Back does not
    // return to the form for a new schedule.
    address: (saved) =>
      isArming ||
      states.go(`app.panel_programming.schedule_edit_${kind}_zn`, { number: threeDigits(saved) }, { replace: true }),
  });

  const choices = computed(() => {
    const { number: own, isNew } = frame.model!.schedule as Item;
    // A stored schedule belongs to its favorite or output for good, so its own number is the only
    // choice.
    if (!isNew) return [{ label: nameFor(panel, kind, own), value: own }];
    return unscheduled(panel, kind).map((one) => ({
      label: nameFor(panel, kind, one.number),
      value: panel.padNumber(concept, one.number!),
    }));
  });

  return reactive({
    frame,
    kind,
    title: `${title} - ${does === 'new' ? 'New' : 'Edit'}`,
    choices,
    filters: computed(() => filtersFor(kind, entry.hardware_model)),
    async destroy(): Promise<void> {
      if (!isArming) return frame.destroy((schedule, turn) => deleteSchedule(panel, kind, schedule, 'data', turn));
      // The emptied model and areas must be in place before the save, because the save is what
      // brings them to the system.
      frame.model!.clear();
      clearAreas(panel);
      await frame.save();
    },
  });
}
