import { isOldZQ, isVideoOnly } from '@/common/config/panel-models';
import { ChangeConnectionInfoService } from '@/common/connections/change-connection-info-service';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { UserService } from '@/common/session/user-service';
import { ClientEventsService } from '@/common/connections/client-events';
import type { ControlSystemEditor } from '@/common/systems/editor/editor';
import { isAccountTaken } from '@/common/systems/editor/field-rules';
import { askIfHeld } from '@/common/systems/shared-fields';
import { named } from '@/common/ui/failures';
import { watchDebounced } from '@vueuse/core';
import { reactive } from 'vue';
import { hasProgrammingCopy } from '../programming-copy';

/**
 * Whether the account can be changed in its own dialog. Once a panel is connected, it must itself be told its new
 * account, so the form can't do that any more.
 */
export function offersAccountChange(editor: ControlSystemEditor): boolean {
  const { id, online, hardware_model } = editor.panel;
  const isReached = online && ClientEventsService.initialConnection.hasBeenEstablished(id);
  const mayBeChanged = isReached && !isVideoOnly(hardware_model) && !isOldZQ(hardware_model);
  const isFree = !ChangeConnectionInfoService.isAtWork(id!);
  return mayBeChanged && isFree && UserService.canEditSystems() && UserService.canViewProgramming();
}

/** The account that the panel is just getting, even if the dialog for it was closed. */
export function accountUnderWay({ panel }: ControlSystemEditor): string | undefined {
  if (!ChangeConnectionInfoService.isAtWork(panel.id!)) return undefined;
  const { account_prefix, account_number } = ChangeConnectionInfoService.jobOf(panel.id!)!.desired;
  return `${account_prefix}-${account_number}`;
}

/** Gives a connected panel another account. The form behind the dialog changes only after the panel has accepted it. */
export function useAccountChange(editor: ControlSystemEditor) {
  const { id: panel_id, account_prefix, account_number } = editor.panel;
  const dealer_id = UserService.dealer_id!;
  const account = reactive({ account_prefix, account_number });

  /** Also sends the remote key. A colleague may have changed that, so the system is read again first. */
  async function send(): Promise<void> {
    await askIfHeld(dealer_id, { id: panel_id, ...account }); // the warning may come too late for a quick user
    await editor.getControlSystem();
    const { remote_key } = editor.panel;
    await ChangeConnectionInfoService.changeConnectionInfo(panel_id!, { ...account, remote_key });
  }

  const change = reactive({
    account,
    isTaken: false,
    /** Whether the cloud has a copy of the panel's programming. Without one it can't change the account. */
    isReady: undefined as boolean | undefined,

    /**
     * Returns true when the panel has the account, or when the user leaves while the change goes on. If it fails in any
     * other way, the typed account can be tried again.
     */
    async run(): Promise<boolean> {
      if (!((await reading) ?? (await named('The programming of the panel could not be read', read())))) return false;
      try {
        await named(ChangeConnectionInfoService.kind.failed, send());
      } catch (failure) {
        if (ChangeConnectionInfoService.isAtWork(panel_id!)) return true;
        throw failure;
      }
      // the panel has this key, too
      if (editor.panel.remote_key) editor.sysForm.control('panels_remote_key')?.pristine();
      return true;
    },
  });

  const read = async () => (change.isReady = await hasProgrammingCopy(panel_id!));
  const reading = read().catch((failure) => log.debug('It is read again before the change', failure));

  const begin = lastRun();
  watchDebounced(
    account,
    async () => {
      const isLate = begin();
      const isTaken = await isAccountTaken(dealer_id, { id: panel_id, ...account });
      if (!isLate()) change.isTaken = isTaken;
    },
    { debounce: 250 },
  );
  return change;
}
