import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { sameId } from '@/common/lib/model';
import { useGate } from '@/common/programming/gate';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { onStateChange } from '@/common/router/current';
import { ClientEventsService } from '@/common/connections/client-events';
import { ControlSystemsService } from './control-systems-service';
import { noteConnected } from './current-system';
import { OnlinePanelService } from './online-panel-service';
import { PanelProgArchiveService } from './panel-prog-archive-service';
import { ReplacePanelService } from './replace-panel-service';

// Programming, connecting and the loaded systems need one another. Here each is told where to find the others, so that
// none imports all. To be imported before the first system is loaded.

useGate({
  systemOf: (panelId) => ControlSystemsService.systemOf(panelId),
  ensureConnectionReady: InitialConnectionService.ensureConnectionReady,
  hasBeenEstablished: ClientEventsService.initialConnection.hasBeenEstablished,
  bringOnline: (panelId) => OnlinePanelService.bringOnline(panelId),
  noteConnected,
  isSendingAll: () => PanelProgrammingService.sendingAllProgramming,
  sendAppFeatures: (panelId) => PanelProgrammingService.sendAppFeatures(panelId),
  replacementOf(panelId) {
    const { panelId: replaced, action } = ReplacePanelService.replacementPanelData;
    if (!action || !sameId(replaced, panelId)) return undefined;
    return { action, canRestoreUserCodes: ReplacePanelService.canRestoreUserCodes };
  },
  cancelReplacement: () => ReplacePanelService.cancelPanelReplacement(),
  backupOf(panelId) {
    const { data } = PanelProgArchiveService.cache.backup;
    if (!data || !sameId(data.PanelId, panelId)) return undefined;
    return {
      data: data.Data,
      hasCodes: data.CodesStored,
      isRestoring: PanelProgArchiveService.restoringPanel,
      finalize: () => PanelProgArchiveService.finalizeRestoral(),
    };
  },
});

// What a screen was still reading when it was left is not read to its end.
onStateChange((change) => {
  if (!PanelProgrammingService.staysOpen?.(change)) PanelProgrammingService.init();
});
