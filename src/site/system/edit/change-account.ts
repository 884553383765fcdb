import { isOldZQ, isVideoOnly } from '@/common/config/panel-models';
import { ChangeConnectionInfoService } from '@/common/connections/change-connection-info-service';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { UserService } from '@/common/session/user-service';
import { ClientEventsService } from '@/common/connections/client-events';
import type { ControlSystemEditor } from '@/common/systems/editor/editor';
import { isAccountTaken } from '@/common/systems/editor/field-rules';
import { named } from '@/common/ui/failures';
import { watchDebounced } from '@vueuse/core';
import { reactive } from 'vue';

/** Once a panel is connected, its account is changed by way of the panel itself. */
export function offersAccountChange(editor: ControlSystemEditor): boolean {
  const { id, online, hardware_model } = editor.panel;
  const isReached = online && ClientEventsService.initialConnection.hasBeenEstablished(id);
  const mayBeChanged = isReached && !isVideoOnly(hardware_model) && !isOldZQ(hardware_model);
  const isFree = !ChangeConnectionInfoService.isAtWork(id!);
  return mayBeChanged && isFree && UserService.canEditSystems() && UserService.canViewProgramming();
}

/** The account that the panel is being given, also when the dialog of that was left. */
export function accountUnderWay({ panel }: ControlSystemEditor): string | undefined {
  if (!ChangeConnectionInfoService.isAtWork(panel.id!)) return undefined;
  const { account_prefix, account_number } = ChangeConnectionInfoService.jobOf(panel.id!)!.desired;
  return `${account_prefix}-${account_number}`;
}

/** Another account for a connected panel. The form behind it changes only once the panel has it. */
export function useAccountChange(editor: ControlSystemEditor) {
  const { id: panel_id, account_prefix, account_number } = editor.panel;
  const dealer_id = UserService.dealer_id!;
  const account = reactive({ account_prefix, account_number });

  /** The remote key goes along, and a colleague may have changed it since the system was read. */
  async function send(): Promise<void> {
    await editor.getControlSystem();
    const { remote_key } = editor.panel;
    await ChangeConnectionInfoService.changeConnectionInfo(panel_id!, { ...account, remote_key });
  }

  const change = reactive({
    account,
    isTaken: false,
    /** The cloud changes only what it holds a copy of. */
    isReady: undefined as boolean | undefined,

    /**
     * True once the panel has it, or when the user leaves while it goes on. However else it ends, what was typed can be
     * tried again.
     */
    async run(): Promise<boolean> {
      if (!(await reading)) return false;
      try {
        await named(ChangeConnectionInfoService.kind.failed, send());
      } catch (failure) {
        if (ChangeConnectionInfoService.isAtWork(panel_id!)) return true;
        throw failure;
      }
      if (editor.panel.remote_key) editor.sysForm.control('panels_remote_key')?.pristine(); // the panel has it, too
      return true;
    },
  });

  async function read(): Promise<boolean> {
    const { system_options } = (await PanelProgrammingService.get('system_options', { panel_id })) as {
      system_options?: { arm_mode?: unknown };
    };
    return Boolean(system_options?.arm_mode);
  }
  const reading = read()
    .catch((failure) => {
      log.error('The programming of the panel could not be read', failure);
      return false;
    })
    .then((isReady) => (change.isReady = isReady));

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
