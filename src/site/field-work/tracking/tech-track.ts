import type { TechDay, TechPoint, TechStop } from '@/common/api/field-work';
import { DealerService } from '@/common/customers/dealer-service';
import { TechTrackingService } from '@/common/field-work/tech-tracking-service';
import { date } from '@/common/filters/dates';
import { techTrackTechList } from '@/common/filters/times';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { same } from '@/common/lib/model';
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { showFailure } from '@/common/ui/failures';
import { dropErrors } from '@/common/ui/popups';
import { useReading } from '@/common/ui/reading';
import type { Spot } from '@/common/widgets/map/clusters';
import type { Mover } from '@/common/widgets/map/movers';
import { mdiAccount, mdiFlagCheckered, mdiMapMarkerStar, mdiPin } from '@quasar/extras/mdi-v7';
import { useTimeoutFn } from '@vueuse/core';
import { computed, reactive, shallowReactive, toRefs, watch } from 'vue';

/** A position, with the phone's local time. */
interface Seen extends Spot {
  readonly time: string;
}
export interface Technician extends Seen {
  readonly id: number;
  readonly name: string;
  readonly picture: string | null;
}
/** A place in a technician's day that "Next" leads to. */
export interface Mark extends Seen, Mover {
  readonly id: string;
  readonly stop?: TechStop;
}
interface Day {
  /** How many days ago it was. Today is updated all the time. */
  readonly back: number;
  readonly is: 'loading' | 'failed' | 'there';
  readonly start?: Seen;
  /** Unknown until the day is over. */
  readonly finish?: Seen;
  readonly stops: ReadonlyMap<number, TechStop>;
}
/** Where the map moves to. */
export type Look = { readonly to: Spot; readonly animate?: boolean } | { readonly fit: readonly Spot[] };

/** Milliseconds between an answer and the next request, for all technicians and for a single one. */
const PAUSE = { all: 3000, one: 1000 };
/**
 * How many milliseconds this device's clock may be ahead of the cloud's. Requests overlap by that much, to miss
 * nothing.
 */
const SKEW = 600_000;

/** In a narrow window the open list would cover the map. */
const hasRoom = () => innerWidth >= 600;

const seenAt = ({ Latitude: latitude, Longitude: longitude, DeviceLocalTime: time }: TechPoint): Seen => ({
  latitude,
  longitude,
  time,
});
const byId = (stops: readonly TechStop[]) => stops.map((stop) => [stop.Id, stop] as const);
const newDay = (back = 0): Day => ({ back, is: 'loading', stops: new Map() });

/** Like "20261219T160540Z". */
const compactTime = (time: Date) =>
  `${time.toISOString().slice(0, 'yyyy-mm-ddThh:mm:ss'.length).replace(/[-:]/g, '')}Z`;
export const isToday = ({ time }: Seen) => new Date(time).toDateString() === new Date().toDateString();

function marksOf({ start, finish, stops }: Day): Mark[] {
  const inOrder = [...stops.values()].toSorted((one, other) => one.Id - other.Id);
  return [
    ...(start ? [{ ...start, id: 'start', name: 'Start', sign: mdiMapMarkerStar }] : []),
    ...inOrder.map((stop, place) => ({
      ...seenAt(stop),
      id: `stop ${stop.Id}`,
      name: `Stop #${place + 1}`,
      sign: mdiPin,
      stop,
    })),
    ...(finish ? [{ ...finish, id: 'finish', name: 'Finish', sign: mdiFlagCheckered }] : []),
  ];
}

/** Where the dealer's technicians are, and how one of them spent the day. */
export function useTechTrack(dealerId: string) {
  const state = shallowReactive({
    is: 'loading' as 'loading' | 'failed' | 'there',
    /** All technicians who were seen since the page was opened. */
    technicians: [] as readonly Technician[],
    /** The id of the technician whose day is shown. */
    chosen: undefined as number | undefined,
    day: newDay(),
    /** Whether the map keeps the technician in view. */
    follows: true,
    /** The id of the mark from which "Next" continues. */
    selected: 'start',
    /** The id of the technician or mark whose bubble is open. */
    open: undefined as Mover['id'] | undefined,
    look: undefined as Look | undefined,
    isListOpen: hasRoom(),
  });
  const names = new Map<number, string>();
  const systems = useReading('systems', () => DashboardDataService.getDealerMapData(dealerId), { isLater: true });

  const technician = computed(() => state.technicians.find(({ id }) => id === state.chosen));
  const filterTechs = computed(() => (technician.value ? [technician.value] : state.technicians));
  /** The chosen technician, if the map can follow them. */
  const live = computed(() =>
    technician.value && !state.day.back && isToday(technician.value) ? technician.value : undefined,
  );
  const marks = computed(() => marksOf(state.day));
  const movers = computed((): Mover[] => {
    const seen = state.day.back ? [] : filterTechs.value.filter(isToday);
    return [...seen.map((one) => ({ ...one, sign: mdiAccount })), ...marks.value];
  });
  watch([live, () => state.follows], ([spot, follows], [before, followed]) => {
    // Only the first move is animated. To animate each step of a driving technician would cost ten times as much.
    if (spot && follows) state.look = { to: spot, animate: !followed || spot.id !== before?.id };
  });

  // Only one kind of request is repeated at a time. The next one is sent after the answer.
  const begin = lastRun();
  const timer = useTimeoutFn(
    (again: () => void) => again(),
    () => (state.chosen === undefined ? PAUSE.all : PAUSE.one),
    { immediate: false },
  );
  function beginAnew(): () => boolean {
    timer.stop();
    return begin();
  }

  /** Repeats a request until something else is shown. Of several failures in a row only the first is reported. */
  async function repeat<T>(trouble: string, ask: () => Promise<T>, show: (answer: T) => void): Promise<void> {
    const isLate = beginAnew();
    let hasFailed = false;
    const next = async () => {
      try {
        const answer = await ask();
        if (isLate()) return;
        if (hasFailed) dropErrors();
        hasFailed = false;
        show(answer);
      } catch (failure) {
        if (isLate()) return;
        if (!hasFailed) showFailure(failure, trouble);
        hasFailed = true;
      }
      timer.start(next);
    };
    await next();
  }

  /** Shows all technicians. */
  async function runMasterLoop(): Promise<void> {
    Object.assign(state, { chosen: undefined, day: newDay(), open: undefined });
    let isFirst = true;
    const ask = () => TechTrackingService.getLiveTechLocations(dealerId);
    await repeat('Unable to get Tech Locations.', ask, (answer) => {
      const known = new Map(state.technicians.map((one) => [one.id, one]));
      for (const { UserId: id, UserImageUrl: picture, ...point } of answer)
        known.set(id, { ...seenAt(point), id, picture, name: names.get(id) ?? `Technician ${id}` });
      state.technicians = [...known.values()].toSorted((one, other) => one.id - other.id);
      if (isFirst)
        Object.assign(state, { is: 'there', isListOpen: hasRoom(), look: { fit: state.technicians.filter(isToday) } });
      isFirst = false;
    });
  }

  function runSingleTechLoop(id: number): void {
    let before: Date | undefined;
    const ask = async () => {
      const now = new Date();
      // At midnight, or when a laptop wakes up the next morning, a new day begins.
      const isNewDay = before?.toDateString() !== now.toDateString();
      if (isNewDay) state.day = newDay();
      const from = before && !isNewDay ? compactTime(new Date(before.getTime() - SKEW)) : 0;
      const answer = await TechTrackingService.getSingleTechLocations(id, from, dealerId);
      before = now;
      return answer;
    };
    void repeat('Unable to get Tech Location Data.', ask, ({ TechLocations, Stops }) => {
      const { day } = state;
      const [first, last] = [TechLocations[0], TechLocations.at(-1)];
      if (last && last.DeviceLocalTime !== technician.value?.time)
        state.technicians = state.technicians.map((one) => (one.id === id ? { ...one, ...seenAt(last) } : one));
      const start = day.start ?? (first && seenAt(first));
      const hasNewStops = Stops.some((stop) => !same(stop, day.stops.get(stop.Id)));
      if (day.is === 'loading' || start !== day.start || hasNewStops)
        state.day = { ...day, is: 'there', start, stops: new Map([...day.stops, ...byId(Stops)]) };
    });
  }

  async function readPastDay(id: number, back: number): Promise<void> {
    const isLate = beginAnew();
    const day = date(techTrackTechList(back), 'M-d-y');
    let answer: TechDay;
    try {
      answer = await TechTrackingService.getSingleTechHistoryLocations(id, day, dealerId);
    } catch (failure) {
      log.error('The day of a technician could not be read', failure);
      if (!isLate()) state.day = { ...state.day, is: 'failed' };
      return;
    }
    if (isLate()) return;
    const points = answer.TechLocations.map(seenAt);
    state.day = { back, is: 'there', start: points[0], finish: points.at(-1), stops: new Map(byId(answer.Stops)) };
    state.look = { fit: answer.Stops.length ? answer.Stops.map(seenAt) : points };
  }

  function showIndividualDay(back: number): void {
    Object.assign(state, { day: newDay(back), selected: 'start' });
    if (back) void readPastDay(state.chosen!, back);
    else runSingleTechLoop(state.chosen!);
  }

  function viewTechnician(id: number): void {
    const isShown = id === state.chosen && !state.day.back;
    Object.assign(state, { chosen: id, follows: true, open: id, isListOpen: hasRoom() });
    if (!isShown) showIndividualDay(0);
  }

  function panTo(mark: Mark): void {
    Object.assign(state, { follows: false, selected: mark.id, open: mark.id, look: { to: mark } });
  }

  /** Goes to the next mark (1) or the previous one (-1). After the last comes the first. */
  function updateStopIndex(step: number): void {
    const place = marks.value.findIndex(({ id }) => id === state.selected);
    panTo(marks.value.at((place + step) % marks.value.length)!);
  }

  /** Handles a click on the map: on a technician or a mark, or without an id when a bubble was closed. */
  function choose(id?: Mover['id']): void {
    if (typeof id === 'number') return viewTechnician(id);
    const mark = marks.value.find((one) => one.id === id);
    if (mark) panTo(mark);
    else state.open = undefined;
  }

  const beginLoad = lastRun();
  async function load(): Promise<void> {
    const isLate = beginLoad();
    state.is = 'loading';
    try {
      for (const { user } of await new DealerService().getPersonnel(dealerId)) {
        const { id, first_name, last_name, email } = user;
        names.set(id, first_name && last_name ? `${first_name} ${last_name}` : email);
      }
      if (!isLate()) await runMasterLoop();
    } catch (failure) {
      if (isLate()) return;
      state.is = 'failed';
      showFailure(failure, 'Unable to get Personnel.');
    }
    // Not earlier, as the many answers would delay the technicians.
    if (!isLate()) void systems.read();
  }
  void load();

  return reactive({
    ...toRefs(state),
    systems: computed(() => systems.value ?? []),
    marks,
    movers,
    isReadingDay: computed(() => state.day.back > 0 && state.day.is === 'loading'),
    /** The user has moved the map away from the followed technician. */
    hasLeft: computed(() => Boolean(live.value && !state.follows)),
    filterTechs,
    load,
    runMasterLoop,
    viewTechnician,
    showIndividualDay,
    updateStopIndex,
    panTo,
    choose,
    followTech: () => (state.follows = true),
    stopFollowing: () => (state.follows = false),
  });
}
