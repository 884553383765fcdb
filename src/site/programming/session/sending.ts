import { type ConceptKey, PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import { log } from '@/common/lib/log';
import type { Panel } from '@/common/programming/panel';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { alerts } from '@/common/ui/alerts';

interface Told {
  readonly concepts: ConceptKey | readonly ConceptKey[];
  readonly success: string;
  readonly error: string;
}

const keyOf = (panel: Panel) => panel.pristine.remote_options?.crypt_key as string | undefined;

/** The system's record holds the remote key, too: with an old one the next connection would fail. */
async function sending(panel: Panel, send: () => Promise<unknown>): Promise<void> {
  const system = ControlSystemsService.currentControlSystem;
  const before = keyOf(panel);
  await send();
  const now = keyOf(panel);
  if (now === before || now === undefined || !system.panel || system.panel.remote_key === now) return;
  system.panel.remote_key = now;
  try {
    await system.save();
  } catch (json) {
    alerts.push({ type: 'error', text: 'The remote key could not be saved to the system', json });
  }
}

async function sendTold(panel: Panel, { concepts, success, error }: Told): Promise<void> {
  try {
    await sending(panel, () => panel.sendProgramming(concepts));
    alerts.push({ type: 'success', text: success });
  } catch (json) {
    alerts.push({ type: 'error', text: error, json });
  }
}

/** Sends what was changed in one concept. */
export function sendConcept(panel: Panel, concept: ConceptKey): Promise<void> {
  const { data_name: name } = PANEL_CONCEPTS[concept];
  return sendTold(panel, {
    concepts: concept,
    success: `Successfully sent ${name} programming changes to the system.`,
    error: `Error sending ${name} programming to the system.`,
  });
}

const together = (...concepts: ConceptKey[]) => concepts;
/** The large panels show these as one card each. */
const DEVICES = together('device_informations', 'card_formats');
const AREAS = together('system_area_information', 'area_informations');

export const saveZQCombinedDeviceInfo = (panel: Panel): Promise<void> =>
  sendTold(panel, {
    concepts: DEVICES,
    success: 'successfully sent device programming changes to the system.',
    error: 'Error sending device programming to the system.',
  });
export const saveZQAreaInformation = (panel: Panel): Promise<void> =>
  sendTold(panel, {
    concepts: AREAS,
    success: 'successfully sent area programming changes to the system.',
    error: 'Error sending area programming to the system.',
  });

async function sendAll(panel: Panel, isForced: boolean): Promise<void> {
  PanelProgrammingService.sendingAllProgramming = true;
  try {
    await sending(panel, () => panel.sendProgramming([], true, isForced));
  } catch (failure) {
    log.debug('The panel has told it', failure);
  } finally {
    PanelProgrammingService.sendingAllProgramming = false;
  }
}
/** Sends what was changed anywhere. */
export const sendAllProgramming = (panel: Panel): Promise<void> => sendAll(panel, false);
/** Sends everything, changed or not. */
export const forceSendAllProgramming = (panel: Panel): Promise<void> => sendAll(panel, true);
