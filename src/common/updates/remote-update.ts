/*
 * Gives a page reactive state about the firmware of the current system and lets it order an
 * update. A read runs its steps one after another and fills RemoteUpdateService, from which view
 * and the other values are computed; watchers then react when the service reports the end of an
 * update or loses sight of it. It must be called inside an effect scope, with a current system
 * whose panel is loaded. When the scope ends, an update that is or may be at work is handed to the
 * functions of after-leaving, which tell its end elsewhere.
 */
import type { JobGroup } from '@/common/api/jobs';
import type { Id } from '@/common/api/odata';
import { appProperties } from '@/common/config/app-properties';
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { date } from '@/common/filters/dates';
import { trusted } from '@/common/filters/links';
import { control_system_hardware_model, versionOf } from '@/common/filters/systems';
import { JobSchedulerService } from '@/common/jobs/job-scheduler-service';
import { lastRun } from '@/common/lib/last-run';
import { states } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import type { controlSystemModel } from '@/common/systems/control-system-model';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { showFailure } from '@/common/ui/failures';
import { notePlace } from '@/common/ui/leaving';
import { dropErrors } from '@/common/ui/popups';
import { computed, onScopeDispose, reactive, ref, watch } from 'vue';
import { endSearch, isAtWork, showsUpdate, tellEndIfAny, tellEndLater } from './after-leaving';
import { firmwareText, installedText, updateFor } from './firmware';
import { RemoteUpdateService } from './remote-update-service';

type View =
  | 'busy'
  | 'failed'
  /** The user has declined to connect to the panel. */
  | 'declined'
  | 'neverConnected'
  | 'incompatible'
  | 'current'
  | 'available'
  | 'updating';

const { updateStatuses } = RemoteUpdateService;
/**
 * Typed as string[] so that includes accepts any status text, not just these two.
 */
const UPDATING: string[] = [updateStatuses.UPDATE_PENDING, updateStatuses.UPDATE_IN_PROGRESS];

/** Opens the screen again after the panel's first connection, as all data of the panel is old then. */
const openAnew = (dealer_id: Id, { customer_id }: controlSystemModel) =>
  appProperties.type === 'tradewell'
    ? states.reload()
    : states.go('dealer.customer.customersystems', { dealer_id, customer_id: customer_id! });

/** The firmware of the current system: available updates, and the progress of a running one. */
export function useRemoteUpdate() {
  const dealer_id = UserService.dealer_id!;
  // Taken once, so that reads and late messages stay with this system even if another one has
  // become current by then.
  const system = ControlSystemsService.currentControlSystem;
  const panel = computed(() => system.panel!);
  const panelId = panel.value.id!;
  // Must come before the first read, as it clears what the service holds about the previous panel.
  RemoteUpdateService.initialize(panelId);
  const comeBack = notePlace();
  onScopeDispose(() => {
    RemoteUpdateService.stopUpdateWatcher();
    tellLater();
  });

  const offered = computed(() => updateFor(panel.value, RemoteUpdateService.availableUpdates));
  /** The running update, which may have been started by somebody else. There can only be one at a time. */
  const atWork = computed(() => RemoteUpdateService.updateJobGroups.find(isAtWork));

  const reading = ref<'busy' | 'failed' | 'declined' | 'done'>('busy');
  // The order of the checks matters. While 212 is being replaced by 214, the offer of 214 still
  // stands, but the running update is checked first and hides it. The status counts as well, so
  // the view stays "updating" when the list holds no job at work.
  const view = computed<View>(() => {
    if (!panel.value.arming_system) return 'neverConnected';
    if (reading.value !== 'done') return reading.value;
    if (atWork.value || UPDATING.includes(RemoteUpdateService.currentStatus)) return 'updating';
    if (!UserService.activePanelSupportsUpdate()) return 'incompatible';
    return offered.value ? 'available' : 'current';
  });

  /** For the time when the page doesn't show how an update goes on. */
  function tellLater(): void {
    // A known job is followed by its group. While a read is unfinished or has failed, nobody knows
    // whether one is running, so it has to be searched for. After "done" without a job, or
    // "declined", there is nothing to tell.
    if (atWork.value) tellEndLater(atWork.value, system, comeBack);
    else if (reading.value === 'busy' || reading.value === 'failed') tellEndIfAny(system, comeBack);
  }

  type Step = (isLate: () => boolean) => Promise<unknown>;
  const connect: Step = async (isLate) => {
    const found = await InitialConnectionService.ensureConnectionReady(panelId);
    // Any other answer means that the panel's data is old now. A late run must not navigate, as it
    // would take the user away from the page opened since.
    if (found !== 'was ready' && !isLate()) await openAnew(dealer_id, system);
  };
  const readSystem = () => ControlSystemsService.getControlSystem(panelId, system.customer_id!);
  const readOffers = () => RemoteUpdateService.getAvailableUpdates();
  const readUpdates = () => Promise.all([RemoteUpdateService.getUpdatesForPanel(), readOffers()]);

  const begin = lastRun();
  // Each read and each update calls begin, which makes the runs before it late. This second
  // counter is started just once, so a newer read can't make isLeft true.
  const isLeft = lastRun()();
  async function read(...steps: Step[]): Promise<void> {
    const isLate = begin();
    reading.value = 'busy';
    try {
      for (const step of steps) {
        await step(isLate);
        // A late run leaves reading alone, as it belongs to the newer run.
        if (isLate()) return;
      }
      endSearch(system);
      // Sets the status before reading becomes "done", so that isPending is right as soon as the
      // update is shown.
      if (atWork.value) follow(atWork.value);
      reading.value = 'done';
    } catch (failure) {
      if (isLate()) return;
      // Must be set before tellLater, which starts a search for "failed" but not for "declined".
      reading.value = failure === 'USER_CANCELLED' ? 'declined' : 'failed';
      showFailure(failure, 'The updates could not be checked');
      tellLater();
    }
  }
  function follow(group: JobGroup): void {
    showsUpdate(group);
    const isPending = JobSchedulerService.isPendingStatus(group.GroupStatus);
    RemoteUpdateService.setStatus(isPending ? updateStatuses.UPDATE_PENDING : updateStatuses.UPDATE_IN_PROGRESS);
    RemoteUpdateService.startUpdateWatcher(group.Id);
  }
  void read(connect, readUpdates);
  watch(
    () => RemoteUpdateService.panelUpdateComplete,
    () => read(readSystem, readOffers),
  );

  // True if the status could not be read. The update continues then.
  const isLost = ref(false);
  watch(
    () => RemoteUpdateService.activeUpdateWatcher,
    (watched) => {
      // A watcher that has just started, an update that has ended and a read that is still to
      // decide are no loss. Otherwise the watcher stopped with the job still at work, so it is
      // started again.
      if (watched || !atWork.value || reading.value !== 'done') return;
      isLost.value = true;
      follow(atWork.value);
    },
  );
  // Without deep, this reacts when the list is replaced, which shows that an answer has come
  // again.
  watch(
    () => RemoteUpdateService.updateJobGroups,
    () => (isLost.value = false),
  );

  return reactive({
    view,
    /** True if the progress of the update can't be read. */
    isLost,
    name: computed(() => system.name ?? ''),
    installed: computed(() => versionOf(panel.value)),
    /** The available firmware, like "ZQ580 214 (06-13-22)". */
    offered: computed(() => {
      if (!offered.value) return '';
      const { model, version, version_modifier, code_date } = offered.value;
      const modelName = control_system_hardware_model(model, panel.value.hardware_model_name);
      // UTC keeps the day the same in all time zones.
      return `${modelName} ${version}${version_modifier} (${date(code_date, 'MM-dd-yy', 'UTC')})`;
    }),
    /** The address of the release notes, if there are any. */
    notes: computed(() => trusted(offered.value?.release_notes_url)),
    isPending: computed(() => RemoteUpdateService.currentStatus === updateStatuses.UPDATE_PENDING),
    percent: computed(() => RemoteUpdateService.updatePercent),
    isCellular: computed(() => panel.value.comm_type === 'cell'),
    isButtonShown: computed(() => ['available', 'updating'].includes(view.value) && !UserService.parentDealerOnChild()),
    mayUpdate: computed(() => view.value === 'available' && UserService.canUpdatePanel()),

    // Unlike the first read, this one begins with the system, whose data may have become old since
    // the page was opened.
    tryAgain(): Promise<void> {
      dropErrors();
      return read(readSystem, connect, readUpdates);
    },
    async update(): Promise<void> {
      // Needs an offer, so it may only be called while mayUpdate is true. Starting a run here also
      // makes a read that is still going on late.
      const isLate = begin();
      const [from, to] = [installedText(panel.value), firmwareText(offered.value!)];
      try {
        const group = await RemoteUpdateService.updatePanel(from, to, undefined, undefined, offered.value);
        if (isLeft()) tellEndLater(group, system, comeBack);
      } catch (failure) {
        // The update may have started anyway, or another one may be running. The page then shows its progress.
        const isHere = !isLate();
        // isHere is stored before this line because read calls begin itself, after which isLate
        // would be true even for a user who has stayed.
        if (isHere) await read(readSystem, readUpdates);
        else tellEndIfAny(system, comeBack);
        // No message if the new read has found an update at work, as the page shows that one. A
        // user who has left gets the message in any case.
        if (!isHere || view.value !== 'updating') showFailure(failure, `Error starting the update of ${system.name}`);
      }
    },
  });
}
