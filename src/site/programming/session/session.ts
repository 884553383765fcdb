import type { ConceptKey } from '@/common/config/panel-concepts';
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { lastRun } from '@/common/lib/last-run';
import { untilWorkEnds } from '@/common/lib/hold-page';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { singleFlight } from '@/common/lib/single-flight';
import { PanelDefinitionService } from '@/common/programming/definitions';
import { runForeignConceptRules } from '@/common/programming/foreign-rules';
import { pristineOf } from '@/common/programming/concepts';
import { panelServices } from '@/common/programming/panel-services';
import { conceptsFor } from '@/common/programming/needs';
import { Panel } from '@/common/programming/panel';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { applyEdits, type ItemEdits, tellDeleted, unsentEdits, unsentItems } from '@/common/programming/item-edits';
import { useCurrentState, useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { viewableConcepts } from '@/common/programming/read';
import { isUnderWay } from '@/common/programming/sending/underway';
import { UserService } from '@/common/session/user-service';
import { readAll } from '@/common/systems/connect-prepared';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { OnlinePanelService } from '@/common/systems/online-panel-service';
import { whyUnfinished } from '@/common/systems/send-again';
import { useSystem } from '@/common/systems/use-system';
import { isSilent, named } from '@/common/ui/failures';
import { guardUnsaved, keepDraft, type Leading, takeDrafts } from '@/common/ui/leaving';
import { Popups } from '@/common/ui/popups';
import { useReading } from '@/common/ui/reading';
import { until } from '@vueuse/core';
import {
  computed,
  getCurrentScope,
  inject,
  type InjectionKey,
  onScopeDispose,
  provide,
  reactive,
  ref,
  shallowReactive,
  shallowRef,
  watch,
} from 'vue';
import { firstNeeds, isAtWork } from '../full/cards';
import { useCatchUp } from './catch-up';
import { watchArmMode } from './default-areas';
import { reasonOf } from './load-error';
import { EDITS } from './sending';

const FRAME = 'app.panel_programming';
const FULL = `${FRAME}.programming_full`;
/** Each item of these has its own editor. The lists never contain unsent changes. */
const EDITED_ALONE: readonly ConceptKey[] = [
  'favorite_schedules',
  'output_schedules',
  'profiles',
  'schedules',
  'time_schedules',
  'user_codes',
];
export const SESSION: InjectionKey<ProgrammingSession> = Symbol('programming session');

/** Leaves out concepts that the panel doesn't have. Only a complete definition of the model can tell that. */
function trim(panel: Panel, concepts: readonly ConceptKey[]): ConceptKey[] {
  if (!panel.isPanelFullyDefined(panel.panel_model)) return [...concepts];
  const known = new Set(panel.conceptsWithDisplay.map(({ key }) => key));
  return concepts.filter((concept) => known.has(concept) || concept === 'capabilities' || concept === 'feature_keys');
}

/** The name under which a typed feature key is kept until the user has signed in again. */
const FEATURE_KEY = 'feature key';

/**
 * The programming of the panel in the address. All screens of the session share it, with all unsent edits. What a
 * screen needs is read when it is first opened. The screen appears when that is there; of long lists the beginning is
 * enough.
 */
export function useSession() {
  const { customer_id, control_system_id, panel_id } = useParams();
  // Changes can be sent to several systems. Unless others were chosen, only this one gets them.
  if (!ControlSystemsService.control_systems_list.length)
    ControlSystemsService.control_systems_list = [{ customer_id, control_system_id }];
  const current = useCurrentState();
  const staysHere = ({ next, nextParams }: Leading) =>
    `${next}.`.startsWith(`${FRAME}.`) && sameId(nextParams.panel_id, panel_id);
  const states = useStates();
  const scope = getCurrentScope()!;
  const controlSystem = useSystem(panel_id);
  // A save of the system may still be on its way, like that of another name, or of the serial number of a new panel.
  untilWorkEnds()
    ?.then(() => ControlSystemsService.getControlSystem(panel_id, customer_id))
    .catch(log.debug);
  const entry = computed(() => controlSystem.value.panel!);
  const screen = ref(current.value.name);
  const panel = shallowRef<Panel>();
  /** The running reads by concept. If the user opens another screen meanwhile, it waits for the same answers. */
  const asked = new Map<ConceptKey, Promise<void>>();
  const there = shallowReactive(new Set<ConceptKey>());
  /** An open backup is used instead of the cloud's copy. */
  const backupOf = () => panelServices.backupOf(panel_id);
  let source = backupOf();
  /** Restored edits of concepts that are not read yet. */
  let waiting = takeDrafts<ItemEdits>(EDITS);

  const neededOf = (of: Panel) => {
    const wanted = conceptsFor(states.rowOf(screen.value)?.needs, entry.value);
    return trim(of, wanted.length ? wanted : of.PDS!.getConcepts());
  };
  const needed = computed(() => (panel.value ? neededOf(panel.value) : []));
  /**
   * Full programming opens with its first card, while the others are read. If a panel was never connected, the cloud
   * may lack records, which then begin with default values. So the screen waits for everything.
   */
  const firstOf = (of: Panel, concepts: readonly ConceptKey[]) =>
    screen.value === FULL && panelServices.hasBeenEstablished(panel_id) ? firstNeeds(of, concepts) : concepts;

  async function define(): Promise<Panel> {
    const { hardware_model, software_version } = entry.value;
    const defining = PanelDefinitionService.generate(hardware_model, software_version);
    const definition = await named('error getting panel definition', defining);
    const defined = new Panel(panel_id, hardware_model!, software_version!, [], definition);
    defined.concepts = []; // added as screens need them
    return defined;
  }

  /** Requests the programming early, while the cloud still checks whether the panel is being connected. */
  async function prefetchProgramming(defining: Promise<Panel>): Promise<void> {
    const of = await defining;
    const concepts = viewableConcepts(neededOf(of));
    if (!source) PanelProgrammingService.prefetch(panel_id, [...new Set([...firstOf(of, concepts), ...concepts])]);
  }

  const begin = singleFlight(String, async () => {
    const before = entry.value;
    const defining = define();
    prefetchProgramming(defining).catch(log.debug); // reported below
    await InitialConnectionService.checkForRunningJob(panel_id);
    // The first connection may have changed what is known of the panel, like its model.
    const begun = await (entry.value === before ? defining : define());
    begun.feature_key_value = takeDrafts<string>(FEATURE_KEY)[0] ?? null;
    scope.run(() => watchArmMode(begun));
    panel.value = begun;
  });

  /** Applies the restored edits of these concepts, before the screen shows them. */
  function putBack(of: Panel, concepts: readonly ConceptKey[]): void {
    const isRead = ({ concept }: ItemEdits) => concepts.includes(concept) && !of.rest[concept];
    for (const typed of waiting.filter(isRead)) if (!applyEdits(of, typed)) tellDeleted(of, typed);
    waiting = waiting.filter((typed) => !isRead(typed));
  }

  async function read(of: Panel, concepts: readonly ConceptKey[]): Promise<void> {
    of.concepts = [...new Set([...of.concepts!, ...concepts])];
    const show = (arrived = concepts) => {
      putBack(of, arrived);
      if (arrived.every((concept) => there.has(concept))) return;
      for (const concept of arrived) there.add(concept);
      runForeignConceptRules(of);
    };
    const first = firstOf(of, concepts);
    const isBegun = () => first.every((concept) => pristineOf(of, concept) && !isAtWork(of, [concept]));
    if (first !== concepts) void scope.run(() => until(isBegun).toBe(true))!.then(() => show(first));
    if (source) await of.loadProgBackup();
    else
      await named(
        'error retrieving programming from the server',
        of.fetchAllConcepts(() => show(), concepts),
      );
    show();
    UserService.conceptsWithDisplay = of.conceptsWithDisplay;
  }

  async function readNeeded(of: Panel): Promise<void> {
    const missing = needed.value.filter((concept) => !asked.has(concept));
    if (missing.length) {
      const reading = read(of, missing).catch((failure) => {
        for (const concept of missing) asked.delete(concept);
        throw failure;
      });
      for (const concept of missing) asked.set(concept, reading);
    }
    await Promise.all(needed.value.map((concept) => asked.get(concept)!));
  }

  async function load(): Promise<void> {
    if (!panel.value) {
      source = backupOf();
      await begin();
    }
    await readNeeded(panel.value!);
  }

  const beginLoad = lastRun();
  const reading = useReading(
    'programming',
    async () => {
      const isLate = beginLoad();
      await load().catch((failure) => {
        if (!isLate() && !isSilent(failure) && OnlinePanelService.isOnline(controlSystem.value))
          void openErrorModal(failure);
        throw failure;
      });
    },
    { isLater: true },
  );

  async function openErrorModal(failure?: unknown): Promise<void> {
    const isRetry = await Popups.confirm('Unable to Connect to the Panel', reasonOf(failure), 'Retry');
    void (isRetry ? states.reload() : states.go('app.control_system'));
  }

  /** Only lists are read again when the user returns to the window. Forms do so before they send. */
  const isList = () => {
    const { needs, under } = states.rowOf(screen.value)!;
    return needs !== undefined && !under && !source;
  };
  const catchUp = useCatchUp(
    EDITED_ALONE,
    () => panel.value,
    () => (isList() ? needed.value : []),
  );

  watch(
    current,
    ({ name, params }) => {
      if (!staysHere({ next: name, nextParams: params })) return; // the user is leaving the session
      if (name === FRAME) return void states.go(`${FRAME}.programming_full`, params, { replace: true });
      screen.value = name;
      // If a backup was opened or closed meanwhile, drops the old programming. The next screen reads it again.
      if (source !== backupOf()) {
        panel.value = undefined;
        asked.clear();
        there.clear();
      }
      void reading.read();
      catchUp().catch(log.debug);
    },
    { immediate: true, flush: 'sync' },
  );

  // Several screens show when the panel was last reached.
  watch(
    () => panel.value?.isSending,
    (isSending, wasSending) => {
      if (wasSending && !isSending) controlSystem.value.readAgain().catch(log.debug);
    },
  );

  // A message can send the rest of what was prepared, or discard it.
  watch(
    () => whyUnfinished(panel_id),
    async (reason) => {
      if (reason) return;
      await until(() => PanelProgrammingService.isSendingAll(panel_id)).toBe(false);
      if (panel.value) await readAll(panel.value).catch(log.debug);
    },
  );

  // Each concept has its own count, so that typing in one doesn't count the others again.
  const counts = computed(() =>
    (panel.value?.concepts ?? []).map((concept) => ({
      concept,
      count: computed(() => panel.value?.changesOf(concept) ?? 0),
    })),
  );
  const changes = computed(
    () => new Map(counts.value.filter(({ count }) => count.value).map(({ concept, count }) => [concept, count.value])),
  );

  const edited = () =>
    (source ? [] : (panel.value?.concepts ?? [])).filter((concept) => unsentItems(panel.value!, concept).length > 0);
  const typedKeys = () => [panel.value?.feature_key_value ?? []].flat();
  const isBeingSent = (concept: ConceptKey) =>
    unsentItems(panel.value!, concept).every((item) => isUnderWay(panel.value!, concept, item));
  guardUnsaved({
    isUnsaved: (leading) =>
      !(leading && staysHere(leading)) && edited().length + waiting.length + typedKeys().length > 0,
    keep: { name: () => EDITS, take: () => [...waiting, ...(panel.value ? unsentEdits(panel.value, edited()) : [])] },
    isSaving: () => !waiting.length && !typedKeys().length && edited().every(isBeingSent),
  });
  keepDraft(FEATURE_KEY, typedKeys);
  PanelProgrammingService.staysOpen = staysHere;
  onScopeDispose(() => {
    if (PanelProgrammingService.staysOpen === staysHere) PanelProgrammingService.staysOpen = undefined;
    PanelProgrammingService.init();
  });

  const session = reactive({
    panel,
    /** Whether everything is there that the screen needs to open. */
    isReady: computed(
      () => panel.value !== undefined && firstOf(panel.value, needed.value).every((one) => there.has(one)),
    ),
    /** Whether all concepts of the screen are there, at least the beginning of long lists. */
    isWhole: computed(() => needed.value.every((concept) => there.has(concept))),
    reading,
    /** The number of unsent edits, by concept. */
    changes,
    controlSystem,
    /** What the cloud knows of the panel besides its programming. */
    entry,
    /** Reads what the screen shows from the panel itself. Unsent edits on other screens of the session stay. */
    retrieve: () => panel.value!.refresh(needed.value, true, 'open'),
  });
  provide(SESSION, session as ProgrammingSession);
  return session;
}

/** For the screens of a session: they open only after the panel's programming is there. */
export type ProgrammingSession = Omit<ReturnType<typeof useSession>, 'panel'> & { panel: Panel };

export function useProgrammingSession(): ProgrammingSession {
  const session = inject(SESSION);
  if (!session) throw new Error('This screen stands in the session of a panel');
  return session;
}
