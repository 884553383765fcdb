import type { ConceptKey } from '@/common/config/panel-concepts';
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { lastRun } from '@/common/lib/last-run';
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
import { type Typed, typeAgain, typedInto, withoutSecrets } from '@/common/programming/typed';
import { useCurrentState, useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { readable } from '@/common/programming/read';
import { UserService } from '@/common/session/user-service';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { OnlinePanelService } from '@/common/systems/online-panel-service';
import { useSystem } from '@/common/systems/use-system';
import { isSilent, named } from '@/common/ui/failures';
import { guardUnsaved, type Leading, typedBefore } from '@/common/ui/leaving';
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
import { watchArmMode } from './default-areas';
import { reasonOf } from './load-error';

const FRAME = 'app.panel_programming';
const FULL = `${FRAME}.programming_full`;
/** Each item of these has an editor that asks for itself, and takes back what is not sent. */
const ASKED_BY_EDITORS: readonly ConceptKey[] = [
  'favorite_schedules',
  'output_schedules',
  'profiles',
  'schedules',
  'time_schedules',
  'user_codes',
];
export const SESSION: InjectionKey<ProgrammingSession> = Symbol('programming session');

/** What the definition of a wholly covered model doesn't know, the panel doesn't have. */
function trim(panel: Panel, concepts: readonly ConceptKey[]): ConceptKey[] {
  if (!panel.isPanelFullyDefined(panel.panel_model)) return [...concepts];
  const known = new Set(panel.conceptsWithDisplay.map(({ key }) => key));
  return concepts.filter((concept) => known.has(concept) || concept === 'capabilities' || concept === 'feature_keys');
}

/** What was edited and not sent waits under this name while a session ends. */
const EDITS = 'programming';

/**
 * The programming of the panel in the address. All screens of the session share it, with what was edited and not sent. What
 * a screen needs is read when it is first opened; the screen is built when that is there, of a long list the beginning.
 */
export function useSession() {
  const { customer_id, control_system_id, panel_id } = useParams();
  // Changes may go to several systems: to this one, unless others were chosen.
  if (!ControlSystemsService.control_systems_list.length)
    ControlSystemsService.control_systems_list = [{ customer_id, control_system_id }];
  const current = useCurrentState();
  const staysHere = ({ next, nextParams }: Leading) =>
    `${next}.`.startsWith(`${FRAME}.`) && sameId(nextParams.panel_id, panel_id);
  const states = useStates();
  const scope = getCurrentScope()!;
  const controlSystem = useSystem(panel_id);
  const entry = computed(() => controlSystem.value.panel!);
  const screen = ref(current.value.name);
  const panel = shallowRef<Panel>();
  /** By concept: who moves on to another screen meanwhile waits for the same answers. */
  const asked = new Map<ConceptKey, Promise<void>>();
  const there = shallowReactive(new Set<ConceptKey>());
  /** A backup takes the place of the cloud's copy. */
  const backupOf = () => panelServices.backupOf(panel_id)?.data;
  let source = backupOf();
  /** Edits of concepts that are not read yet. */
  let waiting = typedBefore<Typed>(EDITS);

  const neededOf = (of: Panel) => {
    const wanted = conceptsFor(states.rowOf(screen.value)?.needs, entry.value);
    return trim(of, wanted.length ? wanted : of.PDS!.getConcepts());
  };
  const needed = computed(() => (panel.value ? neededOf(panel.value) : []));
  /** Of many cards the first one is used while the others are read. Without a connection they may still be filled. */
  const firstOf = (of: Panel, concepts: readonly ConceptKey[]) =>
    screen.value === FULL && panelServices.hasBeenEstablished(panel_id) ? firstNeeds(of, concepts) : concepts;

  async function define(): Promise<Panel> {
    const { hardware_model, software_version } = entry.value;
    const defining = PanelDefinitionService.generate(hardware_model, software_version);
    const definition = await named('error getting panel definition', defining);
    const defined = new Panel(panel_id, hardware_model!, software_version!, [], definition);
    defined.concepts = []; // as they are needed
    return defined;
  }

  /** While the cloud says whether the panel is being connected. */
  async function askAhead(defining: Promise<Panel>): Promise<void> {
    const of = await defining;
    const concepts = readable(neededOf(of));
    if (!source) PanelProgrammingService.askAhead(panel_id, [...new Set([...firstOf(of, concepts), ...concepts])]);
  }

  const begin = singleFlight(String, async () => {
    const before = entry.value;
    const defining = define();
    askAhead(defining).catch(log.debug); // told below
    await InitialConnectionService.checkForRunningJob(panel_id);
    // Only with its first connection a panel tells what it is.
    const begun = await (entry.value === before ? defining : define());
    scope.run(() => watchArmMode(begun));
    panel.value = begun;
  });

  async function read(of: Panel, concepts: readonly ConceptKey[]): Promise<void> {
    of.concepts = [...new Set([...of.concepts!, ...concepts])];
    const show = (read = concepts) => {
      if (read.every((concept) => there.has(concept))) return;
      for (const concept of read) there.add(concept);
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
    const isRead = ({ concept }: Typed) => there.has(concept);
    for (const typed of waiting.filter(isRead)) typeAgain(of, typed);
    waiting = waiting.filter((typed) => !isRead(typed));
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

  watch(
    current,
    ({ name, params }) => {
      if (!staysHere({ next: name, nextParams: params })) return; // on the way out
      if (name === FRAME) return void states.go(`${FRAME}.programming_full`, params, { replace: true });
      screen.value = name;
      // The programming of a backup goes with it: the next screen shows the panel's own.
      if (source !== backupOf()) {
        panel.value = undefined;
        asked.clear();
        there.clear();
      }
      void reading.read();
    },
    { immediate: true, flush: 'sync' },
  );

  // Each remembers its own: a key typed in one concept asks the others nothing.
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
    source ? [] : [...changes.value.keys()].filter((concept) => !ASKED_BY_EDITORS.includes(concept));
  const takeFrom = (of: Panel) =>
    edited().flatMap((concept) => of.changed(concept).map((item) => withoutSecrets(of, typedInto(of, concept, item))));
  guardUnsaved({
    isUnsaved: (leading) => !(leading && staysHere(leading)) && edited().length + waiting.length > 0,
    keep: { name: () => EDITS, take: () => [...waiting, ...(panel.value ? takeFrom(panel.value) : [])] },
    isSaving: () => (panel.value?.sends ?? 0) > 0,
  });
  PanelProgrammingService.staysOpen = staysHere;
  onScopeDispose(() => {
    if (PanelProgrammingService.staysOpen === staysHere) PanelProgrammingService.staysOpen = undefined;
    PanelProgrammingService.init();
  });

  const session = reactive({
    panel,
    /** What the screen needs to be built is there. */
    isReady: computed(
      () => panel.value !== undefined && firstOf(panel.value, needed.value).every((one) => there.has(one)),
    ),
    /** All of it is, of long lists the beginning. */
    isWhole: computed(() => needed.value.every((concept) => there.has(concept))),
    reading,
    /** How much was edited here and not sent, by concept. */
    changes,
    controlSystem,
    /** What the cloud keeps of the panel beside its programming. */
    entry,
    /** Has the panel tell what the screen shows. What is edited on the other screens of the session stays. */
    retrieve: () => panel.value!.refresh(needed.value, true, 'open'),
  });
  provide(SESSION, session as ProgrammingSession);
  return session;
}

/** A screen of the session is built when its programming is there. */
export type ProgrammingSession = Omit<ReturnType<typeof useSession>, 'panel'> & { panel: Panel };

export function useProgrammingSession(): ProgrammingSession {
  const session = inject(SESSION);
  if (!session) throw new Error('This screen stands in the session of a panel');
  return session;
}
