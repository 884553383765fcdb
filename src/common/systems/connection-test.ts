import { HttpFailure } from '@/common/api/http';
import type { JobAnswer } from '@/common/api/jobs';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { panelEntryOf, panelServices } from '@/common/programming/panel-services';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { UserService } from '@/common/session/user-service';
import { reactive } from 'vue';
import type { LoadedPanel } from './control-system-model';

const NO_PHONE_NUMBER =
  "Phone number is missing.  Please close this window, then click the 'Get Status' button for the MEID/ICCID Number field, or manually enter a phone number.";

/** What the panel or the cloud has said about the connection, if anything. */
function toldBy(failure: unknown): string | undefined {
  const answer = failure instanceof HttpFailure ? failure.data : failure;
  const { job, errors } = (answer ?? {}) as Partial<JobAnswer> & { errors?: object };
  if (job?.details?.message) return job.details.message;
  return errors && 'panels.comm_address' in errors ? NO_PHONE_NUMBER : undefined;
}

export const isWired = ({ comm_type }: LoadedPanel) => comm_type?.startsWith('persistent') === true;
export const hasModem = ({ comm_type }: LoadedPanel) => comm_type?.includes('cell') === true;

/**
 * Tests whether the cloud can reach a panel now. `read` reads the panel's record after the test. If the test fails and
 * neither panel nor cloud says why, `otherwise` is the reason, or without it the failure itself.
 */
export function useConnectionTest(read: () => Promise<unknown>, otherwise?: string) {
  const begin = lastRun();
  const test = reactive({
    state: 'busy' as 'busy' | 'connected' | 'failed' | 'declined',
    reason: '',
    /** Undefined until they are known. */
    isSnapwired: undefined as boolean | undefined,
    isModemCheckedIn: undefined as boolean | undefined,

    async run(panel: LoadedPanel): Promise<void> {
      const isLate = begin();
      const panel_id = panel.id!;
      /** The call only succeeds if the answer is yes. */
      async function check(name: 'isSnapwired' | 'isModemCheckedIn', asked: Promise<unknown>): Promise<void> {
        const isThere = await asked.then(
          () => true,
          () => false,
        );
        if (!isLate()) test[name] = isThere;
      }
      function checkLinks({ serial_number }: Partial<LoadedPanel>): void {
        Object.assign(test, { isSnapwired: undefined, isModemCheckedIn: undefined });
        const dealer = UserService.dealerInfo!;
        if (isWired(panel)) void check('isSnapwired', dealer.checkSnapwireStatus(serial_number!));
        if (hasModem(panel)) void check('isModemCheckedIn', dealer.checkModemStatus(panel_id));
      }
      test.state = 'busy';
      const wasKnown = panelServices.hasBeenEstablished(panel_id);
      if (wasKnown) checkLinks(panel);
      try {
        const order = { panel_id, additionalParams: { tracked: true }, returnResults: false };
        await PanelProgrammingService.refresh('system_options', order);
        await read();
        if (isLate()) return;
        test.state = 'connected';
        if (!wasKnown) checkLinks(panelEntryOf(panel_id) ?? panel); // before, the cloud knew nothing about its links
      } catch (failure) {
        if (isLate()) return;
        test.state = failure === 'USER_CANCELLED' ? 'declined' : 'failed';
        test.reason = toldBy(failure) ?? otherwise ?? (failure instanceof Error ? failure.message : String(failure));
        if (test.state !== 'failed') return;
        if (!wasKnown) checkLinks(panel);
        await read().catch(log.debug); // the cloud's record has changed, too
      }
    },

    /**
     * Sends the panel the features of the end-user app, unless the user has declined to connect. Does not ask for a
     * connection.
     */
    close({ id }: LoadedPanel): void {
      if (test.state === 'declined') return;
      PanelProgrammingService.sendAppFeatures(id, { bypass: true }).catch((failure) =>
        log.debug('The app features were not sent', failure),
      );
    },
  });
  return test;
}
