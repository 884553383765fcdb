import type { Id } from '@/common/api/odata';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { singleFlight } from '@/common/lib/single-flight';
import { itemsOf } from '@/common/programming/concepts';
import type { Panel } from '@/common/programming/panel';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { isOnline, panelServices } from '@/common/programming/panel-services';
import { readAgain, viewableConcepts } from '@/common/programming/read';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { useSystemScreen } from '@/common/systems/editor/screen';
import { showFailure } from '@/common/ui/failures';
import { Popups } from '@/common/ui/popups';
import { computed, ref, watch } from 'vue';
import { isConnected, needsFirstConnection, whyLocked } from './lock';

const WAITING = () => {}; // closing the message ends the waiting, not the work
/**
 * Shows a message while work runs on a panel, but not before its first connection: that may ask a question, which the
 * message would cover.
 */
export const showWork = <T>(panelId: Id, work: Promise<T>, message: string): Promise<T> =>
  isConnected(panelId) ? Popups.busy(work, message, WAITING) : work;

/** Connects a panel for the first time. Whoever does that, the screen then shows what is in the panel. */
export function useFirstConnection(panel: Panel, concept: ConceptKey) {
  const panelId = panel.panel_id!;
  /** The list shows what is in the panel, and not only what the cloud knew before the first connection. */
  const isRead = ref(panelServices.hasBeenEstablished(panelId));
  const isLeft = lastRun()();
  /** For reads, whose failures mean nothing on other screens. If not all was sent to the panel, a message says that. */
  function showHere(failure: unknown, text: string): void {
    if (!isLeft() && !whyLocked(panelId)) showFailure(failure, text);
  }

  /** Keeps what is being typed. */
  const readWhole = () => Promise.all(viewableConcepts(panel.concepts ?? []).map((one) => readAgain(panel, one)));
  /** Before its first connection the cloud knew nothing about the panel, so system and programming are read again. */
  const readConnected = singleFlight(
    () => 'connected',
    async () => {
      const system = ControlSystemsService.systemOf(panelId);
      if (!system) return; // the session has ended
      await ControlSystemsService.getControlSystem(panelId, system.customer_id!).catch((failure) =>
        showHere(failure, 'Error refreshing system status.'),
      );
      if (!isConnected(panelId) || isLeft()) return;
      if (!whyLocked(panelId)) {
        const reading = itemsOf(panel, concept) ? readWhole() : panel.fetchAllConcepts();
        await reading.catch((failure) => showHere(failure, 'error retrieving programming from the server'));
      }
      isRead.value = true;
    },
  );

  async function triggerInitialConnect(): Promise<void> {
    const order = { panel_id: panelId, additionalParams: { tracked: true } };
    const connecting = PanelProgrammingService.refresh('system_options', order);
    await connecting.catch((failure) => showHere(failure, 'The first connection failed.'));
    await readConnected();
  }

  /** Waits for a first connection that began on another screen or with a template. */
  async function takeUp(): Promise<void> {
    if (!needsFirstConnection(panelId)) {
      if (await InitialConnectionService.settle(panelId)) await readWhole();
      return;
    }
    const page = useSystemScreen();
    await InitialConnectionService.checkForRunningJob(panelId);
    if (!isConnected(panelId)) await page.checkAutoProgStatus();
    await readConnected();
  }

  // Until the panel has everything, it has less than the list shows.
  watch(
    () => whyLocked(panelId) !== undefined,
    (now) => !now && isConnected(panelId) && readWhole().catch(log.debug),
  );
  takeUp().catch(log.debug); // a failed connection has already shown its message
  // Who has stopped waiting for the connection stays on this screen while it ends.
  watch(
    () => isConnected(panelId),
    (now) => now && readConnected().catch(log.debug),
  );

  return {
    /** Until the programming of a new panel was read, nothing can be added. */
    mustConnect: computed(() => isOnline(panelId) && !(isRead.value && isConnected(panelId))),
    triggerInitialConnect,
    readConnected,
  };
}
