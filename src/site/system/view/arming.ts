import { hasStatus, isUnanswered } from '@/common/api/http';
import type { JobAnswer } from '@/common/api/jobs';
import type { ArmedStatus, BadZone } from '@/common/api/panels';
import { holdPage } from '@/common/lib/hold-page';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { PanelCapabilitiesService } from '@/common/programming/capabilities';
import { newsAmong } from '@/common/programming/identity/tell';
import type { Item } from '@/common/programming/types';
import { ArmingService, type ArmingRequest } from '@/common/systems/arming-service';
import type { controlSystemModel } from '@/common/systems/control-system-model';
import { refusal, showFailure } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { whenBack } from '@/common/ui/when-back';
import { useTimeoutFn } from '@vueuse/core';
import { computed, reactive, ref } from 'vue';

/** The armed states that the panel reports, with their names on this page. */
const ARMED_STATES: Readonly<Record<string, string>> = {
  OFF: 'disarmed',
  HOME: 'armed_home',
  SLEEP: 'armed_sleep',
  AWAY: 'armed_away',
  ALL: 'armed_all',
  PERIMETER: 'armed_perimiter',
  ARMED: 'armed_areas',
};

interface Way {
  readonly label: string;
  readonly areas: string;
  readonly state: string;
}
const HOME: Way = { label: 'Home', areas: '1', state: 'armed_home' };
const SLEEP: Way = { label: 'Sleep', areas: '1,2', state: 'armed_sleep' };
const AWAY: Way = { label: 'Away', areas: '1,2,3', state: 'armed_away' };
/** The ways of arming that have a button of their own. All other panels arm area by area. */
const WAYS: Readonly<Record<string, readonly Way[]>> = {
  HA: [HOME, AWAY],
  HSA: [HOME, SLEEP, AWAY],
  AP: [
    { label: 'All', areas: '1,2', state: 'armed_all' },
    { label: 'Perimeter', areas: '1', state: 'armed_perimiter' },
  ],
};

/** All areas that the panel has when it gets the order, also one that was added meanwhile. */
const ALL = 'all';

/** An arming or disarming that is under way. */
interface Order {
  readonly verb: 'Arming...' | 'Disarming...';
  /** If missing, the order is for the whole system. */
  readonly areas?: string;
}
/** An arming that the panel has refused, because zones are open. */
interface Refusal {
  readonly areas: string;
  readonly zones: readonly BadZone[];
  /** The areas that the user saw when they gave the order. */
  readonly seen: ArmedStatus;
  readonly at: number;
}

type Area = ArmedStatus['area_statuses'][number];
const numbersOf = ({ area_statuses }: ArmedStatus) => area_statuses.map(({ number }) => number).join(',');
const itemsOf = ({ area_statuses }: ArmedStatus) => area_statuses.map((area): Item => ({ ...area }));
const isAmong = (areas: string, number: unknown) => areas === ALL || areas.split(',').includes(String(number));

/** For so many milliseconds after the whole system was disarmed, the status may still be the old one. */
const STATUS_DELAY = 5000;
/** After so many milliseconds, other zones may be open than those that the user was asked about. */
const REFUSAL_LASTS = 60_000;

function badZonesOf(failure: unknown): readonly BadZone[] | undefined {
  const { code, bad_zones } = (failure as Partial<JobAnswer> | undefined)?.job?.details ?? {};
  return code === '104' ? (bad_zones ?? []) : undefined;
}

/** The armed state of a system, and the actions that change it. */
export function useArming({ id, name, panel }: controlSystemModel) {
  const system_id = id!;
  const isEcpOrDsc = ref(false);
  /** What the button under the mouse does. */
  const hint = ref('');
  const orders = reactive<Order[]>([]);
  /** The user is asked about them one after the other. */
  const refusals = reactive<Refusal[]>([]);

  const isLeft = lastRun()();

  const ask = async (cached: boolean) => (await ArmingService.getArmedStatus({ system_id }, cached)).response;
  /** At first the cloud may not know the status. Then the panel is asked. */
  const status = useReading(
    'armed status',
    () =>
      ask(true).catch((failure) => {
        if (!status.value && hasStatus(failure, 404)) return ask(false);
        throw failure;
      }),
    { failed: 'Could Not Get Armed Status' },
  );
  const readLater = useTimeoutFn(status.read, STATUS_DELAY, { immediate: false });
  // The customer arms it, too. Without an answer, the status stays as it is.
  whenBack(async () => {
    const now = await ask(true);
    if (!orders.length && !readLater.isPending.value) status.value = now;
  });

  /** Returns the numbers of these areas. Throws if one of them is another area by now than the user saw. */
  const meantBy = (areas: string, seen: ArmedStatus): Promise<string> =>
    holdPage(async () => {
      const now = await ask(true);
      if (areas === ALL) return numbersOf(now);
      // A button names a way of arming, whatever the areas are called.
      if (WAYS[now.arming_system] && now.arming_system === seen.arming_system) return areas;
      const meant = itemsOf(seen).filter(({ number }) => isAmong(areas, number));
      const news = newsAmong('area_informations', meant, itemsOf(seen), itemsOf(now));
      if (news.length) throw refusal(`${news.join(', ')}. Nothing was armed or disarmed.`);
      return areas;
    });

  async function during(order: Order, work: () => Promise<void>): Promise<void> {
    hint.value = '';
    orders.push(order);
    try {
      await holdPage(work);
    } finally {
      orders.splice(orders.indexOf(order), 1);
    }
  }

  /**
   * Reads the status after a failure. The user is told about the failure, even after leaving this page, unless only the
   * answer was lost.
   */
  async function lookAfter(
    failure: unknown,
    failed: string,
    isDone: (armed: readonly string[]) => boolean,
  ): Promise<void> {
    const isLost = isUnanswered(failure);
    const told = isLost ? await ask(false).catch(log.debug) : undefined; // makes the panel tell the cloud
    await status.read();
    if (isLost && isDone((told ?? status.value)?.armed_areas?.split(',') ?? [])) return;
    showFailure(failure, failed, isLeft() ? { title: name ?? undefined, stays: true } : undefined);
  }

  const armSystem = (areas: string, bad_zones: ArmingRequest['bad_zones'] = 'refuse', seen = status.value!) =>
    during({ verb: 'Arming...', areas }, async () => {
      try {
        await ArmingService.armSystem({ system_id, areas: await meantBy(areas, seen), bad_zones });
      } catch (failure) {
        const zones = badZonesOf(failure);
        const isArmed = (armed: readonly string[]) =>
          (areas === ALL ? allAreas.value : areas).split(',').every((area) => armed.includes(area));
        if (!zones || isLeft()) return lookAfter(failure, 'Could Not Arm The System', isArmed);
        refusals.push({ areas, zones, seen, at: Date.now() });
        return;
      }
      await status.read();
    });

  const disarmSystem = (areas?: string) =>
    during({ verb: 'Disarming...', areas }, async () => {
      try {
        await ArmingService.disarmSystem({ system_id, areas: areas && (await meantBy(areas, status.value!)) });
      } catch (failure) {
        const isDisarmed = (armed: readonly string[]) => !armed.some((area) => !areas || isAmong(areas, area));
        return lookAfter(failure, 'Could Not Disarm The System', isDisarmed);
      }
      if (areas) return status.read();
      status.value = { ...status.value!, armed_areas: null, armed_mode: 'OFF' };
      readLater.start();
    });

  /** Arming only changes areas that are disarmed, and disarming only those that are armed. */
  const isAreaBusy = ({ number, armed_status }: Area) =>
    orders.some(
      ({ verb, areas }) => areas && isAmong(areas, number) && (verb === 'Arming...') === (armed_status === 'disarmed'),
    );

  PanelCapabilitiesService.isEcpOrDsc(panel!).then(
    (is) => (isEcpOrDsc.value = is),
    (failure) => log.debug('The buttons keep their usual names', failure),
  );

  const areaStatuses = computed(() => status.value?.area_statuses ?? []);
  const allAreas = computed(() => (status.value ? numbersOf(status.value) : ''));
  const armedState = computed<string>((before = '') => ARMED_STATES[status.value?.armed_mode ?? ''] ?? before);
  /** After the status could not be read once, later answers are not trusted, either. */
  const unknownStatus = computed<boolean>((before) => before || status.hasFailed);
  const hasGottenInitialArmedStatus = computed(() => unknownStatus.value || status.value !== undefined);
  const systemArmed = computed(() => !!status.value?.armed_areas);

  return reactive({
    armedState,
    unknownStatus,
    hasGottenInitialArmedStatus,
    systemArmed,
    isBusy: computed(() => orders.length > 0 || !hasGottenInitialArmedStatus.value),

    /** Undefined if areas are armed one by one. */
    buttons: computed(() => {
      const ways = WAYS[status.value?.arming_system ?? ''];
      const offered = ways?.map((way) => (isEcpOrDsc.value && way === HOME ? { ...way, label: 'Stay' } : way));
      if (!systemArmed.value)
        return offered?.map(({ label, areas }) => ({ label, does: 'arm', run: () => armSystem(areas) }));
      return offered
        ?.filter(({ state }) => state === armedState.value)
        .map(({ label }) => ({ label: `Armed ${label}`, does: 'disarm', run: () => disarmSystem() }));
    }),
    notificationString: computed(() => {
      const state = `The system is currently ${systemArmed.value ? 'armed' : 'disarmed'}.`;
      return orders[0]?.verb ?? (hint.value || state);
    }),
    updateNotificationString(text: string): void {
      hint.value = text;
    },

    areaStatuses: computed(() =>
      areaStatuses.value.map((area) => ({ ...area, isArmed: area.armed_status === 'armed', isBusy: isAreaBusy(area) })),
    ),
    disableArmAll: computed(() => status.value?.armed_areas === allAreas.value),
    disableDisarmAll: computed(() => !systemArmed.value),

    /** The refused arming about which the user is asked now. */
    refusal: computed(() => refusals.at(0)),
    answer(bad_zones: 'force' | 'bypass'): Promise<void> {
      const { areas, seen, at } = refusals.shift()!;
      return armSystem(areas, Date.now() - at < REFUSAL_LASTS ? bad_zones : 'refuse', seen);
    },
    clearPendingInfo(): void {
      refusals.shift();
    },

    armSystem,
    disarmSystem,
    armAll: () => armSystem(ALL),
    disarmAll: () => disarmSystem(ALL),
    async toggleArmedStateArea(area: Area): Promise<void> {
      if (isAreaBusy(area)) return;
      await (area.armed_status === 'armed' ? disarmSystem : armSystem)(String(area.number));
    },
  });
}
