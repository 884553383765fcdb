import type { PanelEntry } from '@/common/api/systems';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { singleFlight } from '@/common/lib/single-flight';
import { PanelDefinitionService } from '@/common/programming/definitions';
import { runForeignConceptRules } from '@/common/programming/foreign-rules';
import { Panel } from '@/common/programming/panel';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { useCurrentState, useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { OnlinePanelService } from '@/common/systems/online-panel-service';
import { PanelProgArchiveService } from '@/common/systems/panel-prog-archive-service';
import { ReplacePanelService } from '@/common/systems/replace-panel-service';
import { alerts } from '@/common/ui/alerts';
import { guardUnsaved, type Leading } from '@/common/ui/leaving';
import { Popups } from '@/common/ui/popups';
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
import { conceptsFor } from './concepts-for';
import { watchArmMode } from './default-areas';
import { useHandover } from './handover';
import { reasonOf } from './load-error';
import { toSystem } from './way-on';

const FRAME = 'app.panel_programming';
/** Each item of these has an editor that asks for itself, and takes back what is not sent. */
const ASKED_BY_EDITORS: readonly ConceptKey[] = [
  'favorite_schedules',
  'output_schedules',
  'profiles',
  'schedules',
  'time_schedules',
  'user_codes',
];
const SESSION: InjectionKey<ProgrammingSession> = Symbol('programming session');

/** What the definition of a wholly covered model doesn't know, the panel doesn't have. */
function trim(panel: Panel, concepts: readonly ConceptKey[]): ConceptKey[] {
  if (!panel.isPanelFullyDefined(panel.panel_model)) return [...concepts];
  const known = new Set(panel.conceptsWithDisplay.map(({ key }) => key));
  return concepts.filter((concept) => known.has(concept) || concept === 'capabilities' || concept === 'feature_keys');
}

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
  const screen = ref(current.value.name);
  const panel = shallowRef<Panel>();
  const hasFailed = shallowRef(false);
  const asked = new Set<ConceptKey>();
  const there = shallowReactive(new Set<ConceptKey>());
  /** Who is signed out has no system any more while the last screen still stands. */
  let known: PanelEntry | undefined;
  const entry = () => (known = (ControlSystemsService.currentControlSystem.panel as PanelEntry | undefined) ?? known!);
  /** A backup takes the place of the cloud's copy. */
  const backupOf = () => PanelProgArchiveService.cache.backup.data;
  let source = backupOf();

  const handover = useHandover(panel_id);

  const needed = computed(() => {
    if (!panel.value) return undefined;
    const wanted = conceptsFor(screen.value, entry());
    return trim(panel.value, wanted.length ? wanted : panel.value.PDS!.getConcepts());
  });
  const isReady = computed(() => needed.value?.every((concept) => there.has(concept)) === true);

  /** Who moves on to another screen meanwhile waits for the same panel. */
  const begin = singleFlight(String, async () => {
    // A new panel is connected here, once the old programming is read.
    if (!ReplacePanelService.replacingPanel()) await InitialConnectionService.checkForRunningJob(panel_id);
    const { hardware_model, software_version } = entry();
    const definition = await PanelDefinitionService.generate(hardware_model, software_version).catch((failure) => {
      alerts.push({ type: 'error', text: 'error getting panel definition', json: failure });
      throw failure;
    });
    const concepts = conceptsFor(screen.value, entry());
    const begun = new Panel(panel_id, hardware_model!, software_version!, concepts, definition);
    begun.concepts = trim(begun, begun.concepts!);
    scope.run(() => watchArmMode(begun));
    panel.value = begun;
  });

  /** What the screen needs and nobody has asked for. */
  async function readMissing(of: Panel): Promise<void> {
    const missing = needed.value!.filter((concept) => !asked.has(concept));
    if (!missing.length) return;
    for (const concept of missing) asked.add(concept);
    of.concepts = [...new Set([...of.concepts!, ...missing])];
    const show = () => {
      if (missing.every((concept) => there.has(concept))) return;
      for (const concept of missing) there.add(concept);
      runForeignConceptRules(of);
    };
    try {
      if (source) await of.loadProgBackup();
      else await of.fetchAllConcepts(show, missing);
      show();
      UserService.conceptsWithDisplay = of.conceptsWithDisplay;
    } catch (failure) {
      for (const concept of missing) asked.delete(concept);
      throw failure;
    }
  }

  async function load(): Promise<void> {
    hasFailed.value = false;
    try {
      await handover.resume();
      if (!scope.active) return;
      if (!panel.value) source = backupOf();
      if (!panel.value) await begin();
      const opened = panel.value!;
      await readMissing(opened);
      const goOn = await handover.carryOut(opened);
      if (!goOn) return;
      panel.value = undefined;
      await goOn();
    } catch (failure) {
      if (!scope.active || failure === 'STALE_STATE_CALL' || hasFailed.value) return;
      log.debug('The programming could not be read', failure);
      hasFailed.value = true;
      if (OnlinePanelService.isOnline()) await openErrorModal(failure);
    }
  }

  async function openErrorModal(failure?: unknown): Promise<void> {
    const isRetry = await Popups.confirm('Unable to Connect to the Panel', reasonOf(failure), 'Retry');
    if (!scope.active) return;
    if (isRetry) return void states.reload();
    void toSystem();
  }

  watch(
    current,
    ({ name, params }) => {
      if (!staysHere({ next: name, nextParams: params })) return; // on the way out
      if (name === FRAME) return void states.go(`${FRAME}.programming_full`, params, { replace: true });
      screen.value = name;
      // The programming of a backup goes with it: the next screen shows the panel's own.
      if (source !== backupOf()) {
        source = backupOf();
        panel.value = undefined;
        asked.clear();
        there.clear();
      }
      void load();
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

  const isEdited = () => [...changes.value.keys()].some((concept) => !ASKED_BY_EDITORS.includes(concept));
  guardUnsaved({
    isUnsaved: (leading) => !(leading && staysHere(leading)) && !source && isEdited(),
    keep: { name: () => 'programming', take: () => [] },
  });
  PanelProgrammingService.staysOpen = staysHere;
  onScopeDispose(() => {
    if (PanelProgrammingService.staysOpen === staysHere) PanelProgrammingService.staysOpen = undefined;
    PanelProgrammingService.init();
  });

  const session = reactive({
    panel,
    /** What the screen needs is there. */
    isReady,
    hasFailed,
    /** How much was edited here and not sent, by concept. */
    changes,
    /** As last loaded. Screens may have loaded it anew, so don't keep it. */
    get controlSystem() {
      return ControlSystemsService.currentControlSystem;
    },
    /** What the cloud keeps of the panel beside its programming. */
    get entry() {
      return entry();
    },
    load,
    openErrorModal,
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
