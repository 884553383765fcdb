import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { isOffline, isOnline, panelServices } from '@/common/programming/panel-services';
import type { Panel } from '@/common/programming/panel';
import { isLong, readAgain } from '@/common/programming/read';
import { named, refusal } from '@/common/ui/failures';
import { whenBack } from '@/common/ui/when-back';
import type { Ref } from 'vue';
import { showWork } from './first-connection';
import { type ItemKind, singleName } from './kind';
import { needsFirstConnection, whyLocked } from './lock';

/** Reads the list again, when the user asks for it and when it may have changed elsewhere. */
export function useListReading(
  panel: Panel,
  { concept, alsoRefreshed = [], refreshesAfter }: ItemKind,
  isItemOpen: Readonly<Ref<boolean>>,
  readConnected: () => Promise<void>,
) {
  const panelId = panel.panel_id!;
  const name = singleName(concept);

  async function readFromPanel(show = (reading: Promise<void>) => reading): Promise<void> {
    // Reading the users of a new panel would delete those that the cloud has kept for it.
    const reason = concept === 'user_codes' && whyLocked(panelId);
    if (reason) throw refusal(reason);
    const reading = panel.refresh([concept, ...alsoRefreshed], false, 'open');
    await named(`Error refreshing ${name.toLowerCase()}s.`, show(reading));
  }
  /** Reads it from the panel, as the user wants. An open editor must not be covered. */
  const refresh = () =>
    readFromPanel((reading) => (isItemOpen.value ? reading : showWork(panelId, reading, `Refreshing ${name} List...`)));
  /** To be called when an item was sent or deleted. The user can go on meanwhile. */
  async function refreshAfter(): Promise<void> {
    if (refreshesAfter && isOnline(panelId)) await readFromPanel();
  }

  /** The list may have changed since it was read. */
  let isBehind = false;
  /** Reads the list again if it is behind. While an item is open, that waits. */
  async function catchUp(): Promise<void> {
    if (!isBehind || isItemOpen.value) return;
    isBehind = false;
    if (needsFirstConnection(panelId)) {
      if (!InitialConnectionService.isAtWork(panelId)) await readConnected();
    } else if (!panel.isBusy(concept) && !isLong(panel, concept)) await readAgain(panel, concept);
  }
  /** To be called when nobody knows whether the panel has got an item. */
  function noteBehind(): void {
    isBehind = true;
  }
  // While the user was away, the panel may have been connected or programmed, also by the user on the site.
  whenBack(async () => {
    noteBehind();
    if (isOffline(panelId)) await panelServices.systemChanged(panelId); // it may be online by now
    await catchUp();
  });

  return { refresh, refreshAfter, noteBehind, catchUp };
}
export type ListReading = ReturnType<typeof useListReading>;
