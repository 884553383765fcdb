import type { Id } from '@/common/api/odata';
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { sameId } from '@/common/lib/model';
import { providePanelServices } from '@/common/programming/panel-services';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { onStateChange } from '@/common/router/current';
import { ClientEventsService } from '@/common/connections/client-events';
import { controlSystemModel } from './control-system-model';
import { ControlSystemsService } from './control-systems-service';
import { OnlinePanelService } from './online-panel-service';
import { PanelProgArchiveService } from './panel-prog-archive-service';
import { ReplacePanelService } from './replace-panel-service';

// Programming, connecting and the loaded systems depend on each other. This file gives each the functions of the
// others, so that they don't have to import each other. Import it before the first system is loaded.

/** The backup that is being sent to that panel. */
const sentTo = (panelId: Id) =>
  ReplacePanelService.steps[panelId] === 'sending' ? ReplacePanelService.replacementPanelData[panelId] : undefined;

providePanelServices({
  systemOf: (panelId) => ControlSystemsService.systemOf(panelId),
  ensureConnectionReady: InitialConnectionService.ensureConnectionReady,
  hasBeenEstablished: ClientEventsService.initialConnection.hasBeenEstablished,
  bringOnline: (panelId) => OnlinePanelService.bringOnline(panelId),
  isOnlineNow(panelId) {
    const { customer_id } = ControlSystemsService.systemOf(panelId)!;
    return OnlinePanelService.getUpdatedOnlineStatus(
      new controlSystemModel({ control_system_id: panelId, customer_id }),
    );
  },
  systemChanged: (panelId) => ControlSystemsService.noteChanged(panelId),
  isSendingAll: (panelId) =>
    PanelProgrammingService.isSendingAll(panelId) || ReplacePanelService.replacingPanel(panelId),
  connectPrepared: async (panelId) => (await import('./connect-prepared')).connectPrepared(panelId),
  sendAppFeatures: (panelId) => PanelProgrammingService.sendAppFeatures(panelId),
  backupOf(panelId) {
    const sent = sentTo(panelId);
    const backup = sent ? ReplacePanelService.backups[panelId] : PanelProgArchiveService.cache.backup.data;
    if (!backup || !sameId(backup.PanelId, panelId)) return undefined;
    const restore = () =>
      sent?.replaced?.canRestoreUserCodes && !backup.CodesStored
        ? PanelProgrammingService.restore('user_codes', { panel_id: panelId })
        : PanelProgArchiveService.finalizeRestoral(backup);
    return {
      data: backup.Data,
      hasCodes: backup.CodesStored,
      goesTo: sent && (sent.replaced ? 'a new panel' : 'its own panel'),
      finalize: sent && ReplacePanelService.lacksCodes(panelId) ? undefined : restore,
    };
  },
});

// Ends the running reads of a screen when the user leaves it.
onStateChange((change) => {
  if (!PanelProgrammingService.staysOpen?.(change)) PanelProgrammingService.init();
});
