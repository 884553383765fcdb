import type { TechDay, TechPoint, TechStop } from '@/common/api/field-work';
import { DealerService } from '@/common/customers/dealer-service';
import { TechTrackingService } from '@/common/field-work/tech-tracking-service';
import { date } from '@/common/filters/dates';
import { techTrackTechList } from '@/common/filters/times';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { same } from '@/common/lib/model';
import { DashboardDataService } from '@/common/reports/dashboard-data-service';
import { tell } from '@/common/ui/failures';
import { dropErrors } from '@/common/ui/popups';
import { useReading } from '@/common/ui/reading';
import type { Spot } from '@/common/widgets/map/clusters';
import type { Mover } from '@/common/widgets/map/movers';
import { mdiAccount, mdiFlagCheckered, mdiMapMarkerStar, mdiPin } from '@quasar/extras/mdi-v7';
import { useTimeoutFn } from '@vueuse/core';
import { computed, reactive, shallowReactive, toRefs, watch } from 'vue';

/** Where somebody was, and when by the clock of the phone. */
interface Seen extends Spot {
  readonly time: string;
}
export interface Technician extends Seen {
  readonly id: number;
  readonly name: string;
  readonly picture: string | null;
}
/** What "Next" leads to on a technician's day. */
export interface Mark extends Seen, Mover {
  readonly id: string;
  readonly stop?: TechStop;
}
interface Day {
  /** So many days ago; today's grows. */
  readonly back: number;
  readonly is: 'loading' | 'failed' | 'there';
  readonly start?: Seen;
  /** Nobody knows it before the day is over. */
  readonly finish?: Seen;
  readonly stops: ReadonlyMap<number, TechStop>;
}
/** Where the map goes. */
export type Look = { readonly to: Spot; readonly animate?: boolean } | { readonly fit: readonly Spot[] };

/** Milliseconds between an answer and the next question, about everybody and about one. */
const PAUSE = { all: 3000, one: 1000 };
/** Milliseconds that this device's clock may be ahead of the cloud's: so much of what is known is asked for again. */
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

/** "20261219T160540Z" */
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

/** Where the dealer's technicians are, and the day of one of them. */
export function useTechTrack(dealerId: string) {
  const state = shallowReactive({
    is: 'loading' as 'loading' | 'failed' | 'there',
    /** All who were seen while the screen is open. */
    technicians: [] as readonly Technician[],
    /** Whose day is shown. */
    chosen: undefined as number | undefined,
    day: newDay(),
    /** The map keeps the technician in view. */
    follows: true,
    /** The mark from which "Next" goes on. */
    selected: 'start',
    /** Whose bubble is open. */
    open: undefined as Mover['id'] | undefined,
    look: undefined as Look | undefined,
    isListOpen: hasRoom(),
  });
  const names = new Map<number, string>();
  const systems = useReading('systems', () => DashboardDataService.getDealerMapData(dealerId), { isLater: true });

  const technician = computed(() => state.technicians.find(({ id }) => id === state.chosen));
  const filterTechs = computed(() => (technician.value ? [technician.value] : state.technicians));
  /** Whose marker may be followed. */
  const live = computed(() =>
    technician.value && !state.day.back && isToday(technician.value) ? technician.value : undefined,
  );
  const marks = computed(() => marksOf(state.day));
  const movers = computed((): Mover[] => {
    const seen = state.day.back ? [] : filterTechs.value.filter(isToday);
    return [...seen.map((one) => ({ ...one, sign: mdiAccount })), ...marks.value];
  });
  watch([live, () => state.follows], ([spot, follows], [before, followed]) => {
    // Whoever drives is followed in small steps: to glide would cost ten times as much.
    if (spot && follows) state.look = { to: spot, animate: !followed || spot.id !== before?.id };
  });

  // One thing is asked for at a time, and the next question waits for the answer.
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

  /** Until something else is shown. Of several failures in a row the first is told. */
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
        if (!hasFailed) tell(failure, trouble);
        hasFailed = true;
      }
      timer.start(next);
    };
    await next();
  }

  /** All technicians. */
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

  /** With 1 to the next mark, with -1 to the one before; after the last comes the first. */
  function updateStopIndex(step: number): void {
    const place = marks.value.findIndex(({ id }) => id === state.selected);
    panTo(marks.value.at((place + step) % marks.value.length)!);
  }

  /** What was clicked on the map; nothing when its bubble was closed. */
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
      tell(failure, 'Unable to get Personnel.');
    }
    // Their many answers would hold up the technicians.
    if (!isLate()) void systems.read();
  }
  void load();

  return reactive({
    ...toRefs(state),
    systems: computed(() => systems.value ?? []),
    marks,
    movers,
    isReadingDay: computed(() => state.day.back > 0 && state.day.is === 'loading'),
    /** Somebody looks elsewhere. */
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
