import type { Id } from '@/common/api/odata';
import { ClientEventsService } from '@/common/connections/client-events';
import { isOnline } from '@/common/programming/panel-services';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { unfinished } from '@/common/systems/unsent-panels';

// Whether a panel can be programmed now, and why not.

const { hasBeenEstablished } = ClientEventsService.initialConnection;

/** Changes are sent to the panel. */
export const isConnected = (panelId: Id): boolean => isOnline(panelId) && hasBeenEstablished(panelId);
/** The panel is online, but was never connected. Nothing can be sent to it before that. */
export const needsFirstConnection = (panelId: Id): boolean => isOnline(panelId) && !hasBeenEstablished(panelId);

/** All that was prepared for the panel, or that its predecessor had, is being sent. */
export const isSendingAll = (panelId: Id): boolean =>
  isConnected(panelId) && PanelProgrammingService.isSendingAll(panelId);
/** A part of that did not reach the panel. What is added before would be overwritten by it. */
export const isUnfinished = (panelId: Id): boolean => !isSendingAll(panelId) && unfinished.sends[panelId] !== undefined;

const STILL_SENDING = 'The saved programming is still being sent to the panel. Try again when that has ended.';
const UNFINISHED = 'Not all that was prepared for this panel has reached it. Send or discard the rest first.';
/** Undefined if the panel can be programmed. */
export function whyLocked(panelId: Id): string | undefined {
  if (isSendingAll(panelId)) return STILL_SENDING;
  return isUnfinished(panelId) ? UNFINISHED : undefined;
}
