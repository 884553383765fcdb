import { HttpFailure } from '@/common/api/http';
import type { JobAnswer } from '@/common/api/jobs';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { UserService } from '@/common/session/user-service';
import { reactive } from 'vue';
import type { LoadedPanel } from './control-system-model';

const NO_PHONE_NUMBER =
  "Phone number is missing.  Please close this window, then click the 'Get Status' button for the MEID/ICCID Number field, or manually enter a phone number.";

/** What the panel itself said, where it said something. */
function reasonOf(failure: unknown): string {
  const words = (failure as Partial<JobAnswer> | undefined)?.job?.details?.message;
  if (words) return words;
  const { errors } = ((failure instanceof HttpFailure && failure.data) || {}) as { errors?: object };
  return errors && 'panels.comm_address' in errors ? NO_PHONE_NUMBER : 'Error Connecting to the System.';
}

export const isWired = ({ comm_type }: LoadedPanel) => comm_type?.startsWith('persistent') === true;
export const hasModem = ({ comm_type }: LoadedPanel) => comm_type?.includes('cell') === true;

/** Whether the cloud reaches a panel now. `read` reads the record that tells of it, once the panel has answered. */
export function useConnectionTest(read: () => Promise<unknown>) {
  const begin = lastRun();
  const test = reactive({
    state: 'busy' as 'busy' | 'connected' | 'failed' | 'declined',
    reason: '',
    /** Undefined until that is known. */
    isSnapwired: undefined as boolean | undefined,
    isModemCheckedIn: undefined as boolean | undefined,

    async run(panel: LoadedPanel): Promise<void> {
      const isLate = begin();
      const { id: panel_id, serial_number } = panel;
      /** Success alone is the answer. */
      async function check(name: 'isSnapwired' | 'isModemCheckedIn', asked: Promise<unknown>): Promise<void> {
        const isThere = await asked.then(
          () => true,
          () => false,
        );
        if (!isLate()) test[name] = isThere;
      }
      Object.assign(test, { state: 'busy', isSnapwired: undefined, isModemCheckedIn: undefined });
      const dealer = UserService.dealerInfo!;
      if (isWired(panel)) void check('isSnapwired', dealer.checkSnapwireStatus(serial_number!));
      if (hasModem(panel)) void check('isModemCheckedIn', dealer.checkModemStatus(panel_id!));
      try {
        const order = { panel_id, additionalParams: { tracked: true }, returnResults: false };
        await PanelProgrammingService.refresh('system_options', order);
        await read();
        if (!isLate()) test.state = 'connected';
      } catch (failure) {
        if (isLate()) return;
        test.state = failure === 'USER_CANCELLED' ? 'declined' : 'failed';
        test.reason = reasonOf(failure);
        // The cloud has noted that too.
        if (test.state === 'failed') await read().catch(log.debug);
      }
    },

    /** The panel is told what the end-user app may do, unless the user wants no connection. Nobody is asked for one. */
    close({ id }: LoadedPanel): void {
      if (test.state === 'declined') return;
      PanelProgrammingService.sendAppFeatures(id, { bypass: true }).catch((failure) =>
        log.debug('The app features were not sent', failure),
      );
    },
  });
  return test;
}
