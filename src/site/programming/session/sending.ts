import { type ConceptKey, PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import { isOffline } from '@/common/programming/panel-services';
import type { Panel } from '@/common/programming/panel';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { keepingKey, sendAll } from '@/common/systems/connect-prepared';
import { alerts } from '@/common/ui/alerts';
import { named, tell } from '@/common/ui/failures';
import { notePlace } from '@/common/ui/leaving';

/** Who has gone elsewhere hears whose programming it was should it fail, and finds back to what was typed. */
async function orComeBack(panel: Panel, sending: () => Promise<unknown>): Promise<void> {
  const { staysOpen: session } = PanelProgrammingService;
  const comeBack = notePlace();
  const title = ControlSystemsService.systemOf(panel.panel_id!)?.name ?? undefined;
  try {
    await sending();
  } catch (failure) {
    if (PanelProgrammingService.staysOpen === session) throw failure;
    const action = { label: 'Show', run: comeBack };
    tell(failure, 'The programming could not be sent', { title, stays: true, action });
    throw 'STALE_STATE_CALL';
  }
}

export async function sendTold(
  panel: Panel,
  concepts: ConceptKey | readonly ConceptKey[],
  success: string,
  failed: string,
): Promise<void> {
  const send = () => keepingKey(panel, () => panel.sendProgramming(concepts));
  await orComeBack(panel, () => named(failed, send()));
  if (!isOffline(panel.panel_id)) alerts.push({ type: 'success', text: success }); // else it waits, which is told
}

/** Sends what was changed in one concept. */
export function sendConcept(panel: Panel, concept: ConceptKey): Promise<void> {
  const { data_name: name } = PANEL_CONCEPTS[concept];
  const success = `Successfully sent ${name} programming changes to the system.`;
  return sendTold(panel, concept, success, `Error sending ${name} programming to the system.`);
}

/** The large panels show these as one card each. */
export const saveZQCombinedDeviceInfo = (panel: Panel): Promise<void> =>
  sendTold(
    panel,
    ['device_informations', 'card_formats'],
    'successfully sent device programming changes to the system.',
    'Error sending device programming to the system.',
  );
export const saveZQAreaInformation = (panel: Panel): Promise<void> =>
  sendTold(
    panel,
    ['system_area_information', 'area_informations'],
    'successfully sent area programming changes to the system.',
    'Error sending area programming to the system.',
  );

/** Sends what was changed anywhere. */
export const sendAllProgramming = (panel: Panel): Promise<void> => orComeBack(panel, () => sendAll(panel));
/** Sends everything, changed or not. */
export const forceSendAllProgramming = (panel: Panel): Promise<void> => orComeBack(panel, () => sendAll(panel, true));
