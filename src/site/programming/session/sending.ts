import { type ConceptKey, PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import { gate } from '@/common/programming/gate';
import type { Panel } from '@/common/programming/panel';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { alerts } from '@/common/ui/alerts';
import { named, tell } from '@/common/ui/failures';
import { useEventListener } from '@vueuse/core';

const keyOf = (panel: Panel) => panel.pristine.remote_options?.crypt_key as string | undefined;

/** The system's record holds the remote key, too: with an old one the next connection would fail. */
async function send(panel: Panel, sending: () => Promise<unknown>): Promise<void> {
  const system = ControlSystemsService.systemOf(panel.panel_id!);
  const before = keyOf(panel);
  await sending();
  const now = keyOf(panel);
  if (now === before || now === undefined || !system?.panel || system.panel.remote_key === now) return;
  system.panel.remote_key = now;
  await system.save().catch((failure) => tell(failure, 'The remote key could not be saved to the system'));
}

async function sendTold(
  panel: Panel,
  concepts: ConceptKey | readonly ConceptKey[],
  success: string,
  failed: string,
): Promise<void> {
  await named(
    failed,
    send(panel, () => panel.sendProgramming(concepts)),
  );
  alerts.push({ type: 'success', text: success });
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

/** A first connection puts the panel's own programming in place of what was saved for it: all of that must be here by then. */
async function readSaved(panel: Panel): Promise<void> {
  const missing = panel.PDS!.getConcepts().filter((concept) => !panel.concepts!.includes(concept));
  const reading = [panel.fetchAllConcepts(undefined, missing), ...Object.values(panel.rest)];
  await named('error retrieving programming from the server', Promise.all(reading));
  panel.concepts = [...panel.concepts!, ...missing];
}

/** To a panel that was never connected goes what differs: a forced send leaves out user codes, profiles and schedules. */
async function sendAll(panel: Panel, isForced: boolean): Promise<void> {
  const isConnected = gate.hasBeenEstablished(panel.panel_id!);
  const letGo = useEventListener('beforeunload', (event) => event.preventDefault());
  PanelProgrammingService.sendingAllProgramming = true;
  try {
    if (!isConnected) await readSaved(panel);
    await send(panel, () => panel.sendProgramming([], true, isForced && isConnected));
  } finally {
    PanelProgrammingService.sendingAllProgramming = false;
    letGo();
  }
}
/** Sends what was changed anywhere. */
export const sendAllProgramming = (panel: Panel): Promise<void> => sendAll(panel, false);
/** Sends everything, changed or not. */
export const forceSendAllProgramming = (panel: Panel): Promise<void> => sendAll(panel, true);
