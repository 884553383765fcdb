/*
 * Runs once on import and registers two things: the callbacks that panel programming uses to reach
 * systems, connections, online status, notes, cameras and backups, and a listener for route
 * changes. The callbacks keep no state of their own; they look up the system or cache at the
 * moment of the call, so they follow whatever is loaded then. The modules for preparing
 * connections, notes and cameras are imported inside their callbacks and load at the first call.
 */
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { sameId } from '@/common/lib/model';
import { isOffline, providePanelServices } from '@/common/programming/panel-services';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { onStateChange } from '@/common/router/current';
import { ClientEventsService } from '@/common/connections/client-events';
import { controlSystemModel } from './control-system-model';
import { ControlSystemsService } from './control-systems-service';
import { OnlinePanelService } from './online-panel-service';
import { PanelProgArchiveService } from './panel-prog-archive-service';
import { ReplacePanelService } from './replace-panel-service';
import { refusal } from '@/common/ui/failures';
import { whyUnfinished } from './send-again';
import { unsentPanels } from './unsent-panels';

// Programming, connecting and the loaded systems depend on each other. This file gives each the functions of the
// others, so that they don't have to import each other. Import it before the first system is loaded.

providePanelServices({
  systemOf: (panelId) => ControlSystemsService.systemOf(panelId),
  async ensureConnectionReady(panelId, options) {
    // The check for unfinished programming applies only to a caller that has its turn and doesn't
    // bypass it. With { hasTurn: true, bypass: true }, or without options, the reason is falsy and
    // the connection goes ahead.
    const reason = options?.hasTurn && !options.bypass && whyUnfinished(panelId);
    if (reason) throw refusal(reason);
    return InitialConnectionService.ensureConnectionReady(panelId, options);
  },
  hasBeenEstablished: ClientEventsService.initialConnection.hasBeenEstablished,
  async canBeRead(panelId) {
    const { initialConnection } = ClientEventsService;
    // Comes before the events are requested, so an offline or unsent panel is answered without
    // waiting for them.
    if (isOffline(panelId) || unsentPanels().has(panelId)) return false;
    await initialConnection.getEvents(panelId); // a colleague may have replaced it
    return initialConnection.hasBeenEstablished(panelId);
  },
  bringOnline: (panelId) => OnlinePanelService.bringOnline(panelId),
  isOnlineNow(panelId) {
    // Needs a loaded system: without one, the destructuring throws.
    const { customer_id } = ControlSystemsService.systemOf(panelId)!;
    return OnlinePanelService.getUpdatedOnlineStatus(
      new controlSystemModel({ control_system_id: panelId, customer_id }),
    );
  },
  systemChanged: (panelId) => ControlSystemsService.noteChanged(panelId),
  getsAll: (panelId) => PanelProgrammingService.isSendingAll(panelId) || ReplacePanelService.replacingPanel(panelId),
  connectPrepared: async (...args) => (await import('./connect-prepared')).connectPrepared(...args),
  sendAppFeatures: (panelId) => PanelProgrammingService.sendAppFeatures(panelId),
  async keepNote(panelId, title, text) {
    const { keepNote } = await import('./notes/keep-note');
    // Without a loaded system, the note is filed under the panel's own id.
    await keepNote(ControlSystemsService.systemOf(panelId)?.id ?? panelId, title, text);
  },
  async camerasOnZones(panelId) {
    const { camerasOnZones } = await import('@/common/video/devices/cameras-on-zones');
    return camerasOnZones(panelId, ControlSystemsService.systemOf(panelId)?.id ?? panelId);
  },
  backupOf(panelId) {
    const backup = PanelProgArchiveService.cache.backup.data;
    // The cache holds one backup at a time, perhaps of another panel, so its PanelId must match.
    return sameId(backup?.PanelId, panelId) ? backup?.Data : undefined;
  },
});

// Ends the running reads of a screen when the user leaves it.
onStateChange((change) => {
  // Where staysOpen is not defined, the optional call gives undefined, and every state change
  // resets.
  if (!PanelProgrammingService.staysOpen?.(change)) PanelProgrammingService.init();
});
