import { hasStatus, isUnanswered } from '@/common/api/http';
import type { JobAnswer } from '@/common/api/jobs';
import type { ArmedStatus, BadZone } from '@/common/api/panels';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { PanelCapabilitiesService } from '@/common/programming/capabilities';
import { ArmingService, type ArmingRequest } from '@/common/systems/arming-service';
import type { controlSystemModel } from '@/common/systems/control-system-model';
import { tell } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { useTimeoutFn } from '@vueuse/core';
import { computed, reactive, ref } from 'vue';

/** What the panel calls how it stands, and the name of that here. */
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
/** The ways of arming that have a button. All other panels arm area by area. */
const WAYS: Readonly<Record<string, readonly Way[]>> = {
  HA: [HOME, AWAY],
  HSA: [HOME, SLEEP, AWAY],
  AP: [
    { label: 'All', areas: '1,2', state: 'armed_all' },
    { label: 'Perimeter', areas: '1', state: 'armed_perimiter' },
  ],
};

/** A request under way. */
interface Order {
  readonly verb: 'Arming...' | 'Disarming...';
  /** None: the whole system. */
  readonly areas?: string;
}
/** An arming that the panel refused, as zones stand open. */
interface Refusal {
  readonly areas: string;
  readonly zones: readonly BadZone[];
}

type Area = ArmedStatus['area_statuses'][number];

/** A status that is read sooner after a whole disarming may still be the old one. */
const LAG = 5000;

function badZonesOf(failure: unknown): readonly BadZone[] | undefined {
  const { code, bad_zones } = (failure as Partial<JobAnswer> | undefined)?.job?.details ?? {};
  return code === '104' ? (bad_zones ?? []) : undefined;
}

/** How a system stands, and what arms and disarms it. */
export function useArming({ id, panel }: controlSystemModel) {
  const system_id = id!;
  const isEcpOrDsc = ref(false);
  /** What the button under the pointer does. */
  const hint = ref('');
  const orders = reactive<Order[]>([]);
  /** They are asked about one after another. */
  const refusals = reactive<Refusal[]>([]);

  const isLeft = lastRun()();

  const ask = async (cached: boolean) => (await ArmingService.getArmedStatus({ system_id }, cached)).response;
  /** At first the cloud may not know it yet: then the panel is asked. */
  const status = useReading(
    'armed status',
    () =>
      ask(true).catch((failure) => {
        if (!status.value && hasStatus(failure, 404)) return ask(false);
        throw failure;
      }),
    { failed: 'Could Not Get Armed Status' },
  );
  const readLater = useTimeoutFn(status.read, LAG, { immediate: false });

  async function during(order: Order, work: () => Promise<void>): Promise<void> {
    hint.value = '';
    orders.push(order);
    try {
      await work();
    } finally {
      orders.splice(orders.indexOf(order), 1);
    }
  }

  const armedAreas = () => status.value?.armed_areas?.split(',') ?? [];
  /** The user hears that it failed, unless it was only the answer that got lost. */
  async function lookAfter(failure: unknown, failed: string, isDone: () => boolean): Promise<void> {
    const isLost = isUnanswered(failure);
    if (isLost) await ask(false).catch(log.debug); // the panel tells the cloud
    await status.read();
    if (!isLost || !isDone()) tell(failure, failed);
  }

  const armSystem = (areas: string, bad_zones: ArmingRequest['bad_zones'] = 'refuse') =>
    during({ verb: 'Arming...', areas }, async () => {
      try {
        await ArmingService.armSystem({ system_id, areas, bad_zones });
      } catch (failure) {
        const zones = badZonesOf(failure);
        const isArmed = () => areas.split(',').every((area) => armedAreas().includes(area));
        if (!zones || isLeft()) return lookAfter(failure, 'Could Not Arm The System', isArmed);
        refusals.push({ areas, zones });
        return;
      }
      await status.read();
    });

  const disarmSystem = (areas?: string) =>
    during({ verb: 'Disarming...', areas }, async () => {
      try {
        await ArmingService.disarmSystem({ system_id, areas });
      } catch (failure) {
        const isDisarmed = () => !armedAreas().some((area) => !areas || areas.split(',').includes(area));
        return lookAfter(failure, 'Could Not Disarm The System', isDisarmed);
      }
      if (areas) return status.read();
      status.value = { ...status.value!, armed_areas: null, armed_mode: 'OFF' };
      readLater.start();
    });

  /** Arming keeps busy what is not armed yet, disarming what is. */
  const isAreaBusy = ({ number, armed_status }: Area) =>
    orders.some(
      ({ verb, areas }) =>
        areas?.split(',').includes(String(number)) && (verb === 'Arming...') === (armed_status === 'disarmed'),
    );

  PanelCapabilitiesService.isEcpOrDsc(panel!).then(
    (is) => (isEcpOrDsc.value = is),
    (failure) => log.debug('The buttons keep their usual names', failure),
  );

  const areas = computed(() => status.value?.area_statuses ?? []);
  const allAreas = computed(() => areas.value.map(({ number }) => number).join(','));
  const armedState = computed<string>((before = '') => ARMED_STATES[status.value?.armed_mode ?? ''] ?? before);
  /** Once it could not be read, nobody trusts what is read later. */
  const unknownStatus = computed<boolean>((before) => before || status.hasFailed);
  const hasGottenInitialArmedStatus = computed(() => unknownStatus.value || status.value !== undefined);
  const systemArmed = computed(() => !!status.value?.armed_areas);

  return reactive({
    armedState,
    unknownStatus,
    hasGottenInitialArmedStatus,
    systemArmed,
    isBusy: computed(() => orders.length > 0 || !hasGottenInitialArmedStatus.value),

    /** Nothing where areas are armed one by one. */
    buttons: computed(() => {
      const ways = WAYS[status.value?.arming_system ?? ''];
      const named = ways?.map((way) => (isEcpOrDsc.value && way === HOME ? { ...way, label: 'Stay' } : way));
      if (!systemArmed.value)
        return named?.map(({ label, areas }) => ({ label, does: 'arm', run: () => armSystem(areas) }));
      return named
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

    allAreas,
    areaStatuses: computed(() =>
      areas.value.map((area) => ({ ...area, isArmed: area.armed_status === 'armed', isBusy: isAreaBusy(area) })),
    ),
    disableArmAll: computed(() => status.value?.armed_areas === allAreas.value),
    disableDisarmAll: computed(() => !systemArmed.value),

    /** The refused arming that waits for an answer. */
    refusal: computed(() => refusals.at(0)),
    answer: (bad_zones: 'force' | 'bypass') => armSystem(refusals.shift()!.areas, bad_zones),
    clearPendingInfo(): void {
      refusals.shift();
    },

    armSystem,
    disarmSystem,
    async toggleArmedStateArea(area: Area): Promise<void> {
      if (isAreaBusy(area)) return;
      await (area.armed_status === 'armed' ? disarmSystem : armSystem)(String(area.number));
    },
  });
}
