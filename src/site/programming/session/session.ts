import type { PanelEntry } from '@/common/api/systems';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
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

const FRAME = 'app.panel_programming';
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
  const { panel_id } = useParams<{ panel_id: string }>();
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
  const entry = () => ControlSystemsService.currentControlSystem.panel as PanelEntry;
  /** A backup takes the place of the cloud's copy. */
  const backupOf = () => PanelProgArchiveService.cache.backup.data;
  let source = backupOf();

  const needed = computed(() => {
    if (!panel.value) return undefined;
    const wanted = conceptsFor(screen.value, entry());
    return trim(panel.value, wanted.length ? wanted : panel.value.PDS!.getConcepts());
  });
  const isReady = computed(() => needed.value?.every((concept) => there.has(concept)) === true);

  async function begin(): Promise<Panel> {
    const { hardware_model, software_version } = entry();
    const definition = await PanelDefinitionService.generate(hardware_model, software_version).catch((failure) => {
      alerts.push({ type: 'error', text: 'error getting panel definition', json: failure });
      throw failure;
    });
    const concepts = conceptsFor(screen.value, entry());
    const begun = new Panel(panel_id, hardware_model!, software_version!, concepts, definition);
    begun.concepts = trim(begun, begun.concepts!);
    panel.value = begun;
    return begun;
  }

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
      await InitialConnectionService.checkForRunningJob(panel_id);
      await readMissing(panel.value ?? (await begin()));
    } catch (failure) {
      if (!scope.active || failure === 'STALE_STATE_CALL') return;
      log.debug('The programming could not be read', failure);
      hasFailed.value = true;
      if (OnlinePanelService.isOnline()) await openErrorModal();
    }
  }

  async function openErrorModal(): Promise<void> {
    const words = 'The programming could not be read. Nothing on the panel has changed.';
    const isRetry = await Popups.confirm('Unable to Connect to the Panel', words, 'Retry');
    if (!scope.active) return;
    if (isRetry) return void states.reload();
    const { customer_id, control_system_id } = UserService;
    void states.go('app.control_system', { customer_id, control_system_id });
  }

  watch(
    current,
    ({ name, params }) => {
      if (!staysHere({ next: name, nextParams: params })) return; // on the way out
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

  const changes = computed(
    () =>
      new Map(
        (panel.value?.concepts ?? [])
          .map((concept) => [concept, panel.value!.changesOf(concept)] as const)
          .filter(([, count]) => count),
      ),
  );

  guardUnsaved((leading) => !(leading && staysHere(leading)) && !source && changes.value.size > 0);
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
