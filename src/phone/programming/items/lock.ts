import type { Id } from '@/common/api/odata';
import { ClientEventsService } from '@/common/connections/client-events';
import { isOnline } from '@/common/programming/panel-services';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { whyUnfinished } from '@/common/systems/send-again';

// Whether a panel can be programmed now, and why not.

const { hasBeenEstablished } = ClientEventsService.initialConnection;

/** Changes are sent to the panel. */
export const isConnected = (panelId: Id): boolean => isOnline(panelId) && hasBeenEstablished(panelId);
/** The panel is online, but was never connected. Nothing can be sent to it before that. */
export const needsFirstConnection = (panelId: Id): boolean => isOnline(panelId) && !hasBeenEstablished(panelId);

const STILL_SENDING = 'The saved programming is still being sent to the panel. Try again when that has ended.';
/**
 * Undefined if the panel can be programmed. If a part of what was prepared did not reach it, that would overwrite what is
 * added before. A message offers to send or discard the rest.
 */
export function whyLocked(panelId: Id): string | undefined {
  // What was prepared is read before the panel is connected, so this also counts until then.
  if (PanelProgrammingService.isSendingAll(panelId)) return STILL_SENDING;
  return whyUnfinished(panelId);
}
