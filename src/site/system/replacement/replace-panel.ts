import type { ProgBackup } from '@/common/api/backups';
import { isOldZQ, isSetUpBySim, isVideoOnly } from '@/common/config/panel-models';
import { date } from '@/common/filters/dates';
import { log } from '@/common/lib/log';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { ClientEventsService } from '@/common/connections/client-events';
import type { controlSystemModel } from '@/common/systems/control-system-model';
import type { ControlSystemEditor } from '@/common/systems/editor/editor';
import { PanelProgArchiveService } from '@/common/systems/panel-prog-archive-service';
import { ReplacePanelService } from '@/common/systems/replace-panel-service';
import { named } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { reactive } from 'vue';

/** Only a panel that is connected can be replaced, and programming it must be possible here. */
export function offersReplacement(editor: ControlSystemEditor): boolean {
  const { id, online, hardware_model, programming_type } = editor.panel;
  const isReached = online && ClientEventsService.initialConnection.hasBeenEstablished(id);
  const isProgrammed = !isVideoOnly(hardware_model) && !isOldZQ(hardware_model) && !isSetUpBySim(programming_type);
  return isReached && isProgrammed && UserService.canEditSystems() && UserService.canEditProgramming();
}

/** What the new panel is given: what the cloud holds of the old one, or one of its backups. */
type Source = 'cache' | ProgBackup['Id'];

/** The user's choice, in a backup's own words. */
const labelOf = ({ CreatedUtc, Type }: ProgBackup) =>
  `Backup from ${date(CreatedUtc, 'short')}${Type === 'Original' ? ' (original)' : ''}`;
const newestFirst = (one: ProgBackup, other: ProgBackup) => (one.CreatedUtc < other.CreatedUtc ? 1 : -1);

/** Another panel of the same model for this system. The programming session carries it out. */
export function useReplacement({ id, customer_id, services_manager }: controlSystemModel) {
  const states = useStates();
  const panel_id = id!;
  const keepsCodes = services_manager.store_user_codes && UserService.dealerInfo?.store_user_codes === true;

  async function isCached(): Promise<boolean> {
    const { system_options } = (await PanelProgrammingService.get('system_options', { panel_id })) as {
      system_options?: { arm_mode?: unknown };
    };
    return Boolean(system_options?.arm_mode);
  }
  const sources = useReading('sources', async () => {
    const readBackups = PanelProgArchiveService.getBackupsForPanel(panel_id);
    // What can't be read is not offered.
    const [hasCopy, backups] = await Promise.all([isCached().catch(log.error), readBackups.catch(log.error)]);
    return [
      ...(hasCopy ? [{ label: 'Most Recent Programming', value: 'cache' as Source }] : []),
      ...(backups ?? [])
        .toSorted(newestFirst)
        .map((backup) => ({ label: labelOf(backup), value: backup.Id as Source })),
    ];
  });

  async function start(action: 'push' | 'pull'): Promise<void> {
    const { backup } = PanelProgArchiveService.cache;
    backup.clear(false); // it may still be open from a look at it
    if (action === 'push' && typeof replacement.source === 'number')
      await named('error caching backup', backup.load(replacement.source));
    ReplacePanelService.setReplacementData(panel_id, action, replacement.serial, keepsCodes);
    const params = { customer_id: customer_id!, control_system_id: panel_id, panel_id };
    const isThere = await states.go('app.panel_programming.programming_full', params, { reload: true });
    if (isThere) return;
    ReplacePanelService.init(); // the user stays with what they have typed
    backup.clear(false);
  }

  const replacement = reactive({
    serial: '',
    source: undefined as Source | undefined,
    sources,
    push: () => start('push'),
    pull: () => start('pull'),
  });
  return replacement;
}
