import { type ConceptKey, PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import { showFailureAfterLeaving, untilArrived } from '@/common/forms/failed-saves';
import { pristineOf } from '@/common/programming/concepts';
import { type ItemEdits, unsentEdits } from '@/common/programming/item-edits';
import { isOffline, panelServices } from '@/common/programming/panel-services';
import type { Panel } from '@/common/programming/panel';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { editedLists, settle } from '@/common/programming/sending/changes';
import { sendSettled } from '@/common/programming/sending/send';
import { inOrder, type Turn } from '@/common/programming/sending/turns';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { sendAll } from '@/common/systems/connect-prepared';
import { whyUnfinished } from '@/common/systems/send-again';
import { askIfTaken, sendAndFollow } from '@/common/systems/shared-fields';
import { alerts } from '@/common/ui/alerts';
import { named, refusal } from '@/common/ui/failures';
import { type NotedPlace, notePlace } from '@/common/ui/leaving';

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
async function orComeBack(panel: Panel, sending: Promise<void>): Promise<void> {
  const { staysOpen: session } = PanelProgrammingService;
  const { place } = notePlace();
  const title = titleOf(panel);
  try {
    await sending;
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
  const turn: Turn = (work) =>
    inOrder(panel.panel_id, editedLists(settled), async () => {
      await askIfTaken(panel, [concepts].flat());
      await sendAndFollow(panel, work);
    });
  await orComeBack(panel, named(failed, sendSettled(panel, settled, turn)));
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

async function sendEverything(panel: Panel, isForced: boolean, before?: Promise<unknown>): Promise<void> {
  const panelId = panel.panel_id!;
  const isNew = !panelServices.hasBeenEstablished(panelId); // it gets everything
  const settled = settle(panel, [], { toasts: true, isForced: isForced && !isNew });
  const isWhole = whyUnfinished(panelId) !== undefined;
  const turn: Turn = (work) =>
    inOrder(panelId, isWhole ? undefined : editedLists(settled), async () => {
      await before;
      const reason = isWhole ? undefined : whyUnfinished(panelId); // it has become so since the press
      if (reason) throw refusal(reason);
      await askIfTaken(panel);
      await sendAll(panel, work);
    });
  await orComeBack(panel, sendSettled(panel, settled, turn));
}
/** Sends what was changed anywhere. If `before` fails, which was pressed before, nothing is sent. */
export const sendAllProgramming = (panel: Panel, before?: Promise<unknown>): Promise<void> =>
  sendEverything(panel, false, before);
/** Sends everything, changed or not. */
export const forceSendAllProgramming = (panel: Panel): Promise<void> => sendEverything(panel, true);
