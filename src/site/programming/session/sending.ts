import { type ConceptKey, PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import { showFailureAfterLeaving, untilArrived } from '@/common/forms/failed-saves';
import { pristineOf } from '@/common/programming/concepts';
import { type ItemEdits, unsentEdits } from '@/common/programming/item-edits';
import { isOffline, panelServices } from '@/common/programming/panel-services';
import type { Panel } from '@/common/programming/panel';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { type Given, settle, type Settled } from '@/common/programming/sending/changes';
import { sendSettled, whileSent } from '@/common/programming/sending/send';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { sendAll } from '@/common/systems/connect-prepared';
import { askIfTaken, sendAndFollow } from '@/common/systems/shared-fields';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { type NotedPlace, notePlace } from '@/common/ui/leaving';
import { handOverFrom, isSuccessor, mayHandOver } from '../../system/replacement/handover';

const titleOf = ({ panel_id }: Panel) => ControlSystemsService.systemOf(panel_id!)?.name ?? undefined;

/** The name under which the session's unsent edits are kept until the user has signed in again. */
export const EDITS = 'programming';

/** The place where a send began, without the edits that the panel has accepted since. */
function withoutSent(panel: Panel, place: NotedPlace): NotedPlace {
  const unsent = (edits: readonly ItemEdits[]) => {
    const concepts = [...new Set(edits.map(({ concept }) => concept))];
    const unread = edits.filter(({ concept }) => !pristineOf(panel, concept));
    return [...unread, ...unsentEdits(panel, concepts)];
  };
  const typed = place.typed.map(
    ([name, edits]) => [name, name === EDITS ? unsent(edits as readonly ItemEdits[]) : edits] as const,
  );
  return { ...place, typed };
}

/**
 * If sending fails after the user has left the session, the message names the system, and leads back to the unsent
 * edits.
 */
async function orComeBack(panel: Panel, settled: Settled, sending: () => Promise<void>): Promise<void> {
  const { staysOpen: session } = PanelProgrammingService;
  const { place } = notePlace();
  const title = titleOf(panel);
  try {
    await whileSent(panel, settled, sending);
  } catch (failure) {
    await untilArrived();
    if (PanelProgrammingService.staysOpen === session) throw failure;
    const words = `The programming of ${title} could not be sent`;
    showFailureAfterLeaving(failure, words, { place: withoutSent(panel, place) });
    throw 'STALE_STATE_CALL';
  }
}

export async function sendWithMessages(
  panel: Panel,
  concepts: ConceptKey | readonly ConceptKey[],
  success: string,
  failed: string,
): Promise<void> {
  const settled = settle(panel, concepts);
  async function send(): Promise<void> {
    await askIfTaken(panel, [concepts].flat());
    await sendAndFollow(panel, () => sendSettled(panel, settled));
  }
  await orComeBack(panel, settled, () => named(failed, send()));
  // else it waits for the panel, and a message says so
  if (!isOffline(panel.panel_id)) alerts.push({ type: 'success', title: titleOf(panel), text: success });
}

/** Sends what was changed in one concept. */
export function sendConcept(panel: Panel, concept: ConceptKey): Promise<void> {
  const { data_name: name } = PANEL_CONCEPTS[concept];
  const success = `Successfully sent ${name} programming changes to the system.`;
  return sendWithMessages(panel, concept, success, `Error sending ${name} programming to the system.`);
}

/** Large panels show these concepts in one card. */
export const saveZQCombinedDeviceInfo = (panel: Panel): Promise<void> =>
  sendWithMessages(
    panel,
    ['device_informations', 'card_formats'],
    'successfully sent device programming changes to the system.',
    'Error sending device programming to the system.',
  );
export const saveZQAreaInformation = (panel: Panel): Promise<void> =>
  sendWithMessages(
    panel,
    ['system_area_information', 'area_informations'],
    'successfully sent area programming changes to the system.',
    'Error sending area programming to the system.',
  );

/** A panel in place of another one gets all programming of that one, whatever was changed. */
async function sendOrHandOver(panel: Panel, isForced: boolean, first?: Given['first']): Promise<void> {
  const isNew = !panelServices.hasBeenEstablished(panel.panel_id!); // it gets everything
  const settled = settle(panel, [], { toasts: true, isForced: isForced && !isNew, first });
  await orComeBack(panel, settled, async () => {
    await askIfTaken(panel);
    const isNewPanel = mayHandOver() && (await isSuccessor(panel));
    await (isNewPanel ? handOverFrom(panel, settled) : sendAll(panel, settled));
  });
}
/** Sends what was changed anywhere. */
export const sendAllProgramming = (panel: Panel, first?: Given['first']): Promise<void> =>
  sendOrHandOver(panel, false, first);
/** Sends everything, changed or not. */
export const forceSendAllProgramming = (panel: Panel): Promise<void> => sendOrHandOver(panel, true);
