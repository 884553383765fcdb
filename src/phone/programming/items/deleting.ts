/*
 * Deletes an item from the panel after checking that it may go and asking the user. `remove` first
 * looks for a reason against it, then lets `isWanted` collect the losses and confirm, and only
 * then sends the deletion. The result is announced and the list read again. A refusal or a
 * cancelled question ends it before the panel is touched.
 */
import { lastRun } from '@/common/lib/last-run';
import { handlingOf, NOT_ADDED_AGAIN } from '@/common/programming/handling';
import { lossesOf } from '@/common/programming/identity/holders';
import { turnOf } from '@/common/programming/multi-panel/pending-jobs';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';
import { showFailureOf } from '@/common/systems/use-system';
import { named, withReason } from '@/common/ui/failures';
import { Popups } from '@/common/ui/popups';
import { showWork } from './first-connection';
import { type ItemKind, nameOf, singleName } from './kind';
import type { ListReading } from './list-reading';
import { whyLocked } from './lock';
import type { OpenItem } from './open-item';
import type { Unsent } from './unsent';

interface Parts {
  readonly choose: OpenItem['choose'];
  readonly unsent: Unsent;
  readonly list: ListReading;
  readonly announce: (text: string) => void;
}

/** Returns the function that deletes an item from the panel. */
export function useDeleting(panel: Panel, kind: ItemKind, { choose, unsent, list, announce }: Parts) {
  const { concept } = kind;
  const panelId = panel.panel_id!;
  const name = singleName(concept);
  const isLeft = lastRun()();

  /** Asks the user, and says what is lost with the item. False if they have turned to another item meanwhile. */
  async function isWanted(item: Item): Promise<boolean> {
    const isLost = handlingOf(panel, concept, item, { hasCodes: true }).addedBy === 'nobody';
    // `choose` is also what cancelling the check calls. That makes this run late, so the question
    // isn't asked once the losses arrive.
    const isLate = choose();
    const losses = await Popups.busy(lossesOf(panel, concept, item), `Checking ${name}...`, choose);
    if (isLate()) return false;
    // False and empty parts are filtered out, so an item that can be added again and takes nothing
    // with it gives only the first sentence.
    const words = [`${name} ${nameOf(item)} will be deleted from the panel.`, isLost && NOT_ADDED_AGAIN, losses];
    const isConfirmed = await Popups.confirm(`Delete ${name}`, words.filter(Boolean).join(' '), 'Delete', {
      danger: true,
    });
    // Only a confirmed deletion drops the unsent changes; whoever cancels keeps them.
    if (isConfirmed) unsent.forget(item);
    return isConfirmed;
  }
  const deleteNow = (item: Item) => panel.deleteItem(concept, item, false, turnOf(panel, concept, item));

  return async function remove(item: Item): Promise<void> {
    // The lock of the panel takes precedence over the reason of the item's kind. A kind without
    // `whyNotDeletable` sets no condition of its own.
    const reason = whyLocked(panelId) ?? kind.whyNotDeletable?.(item);
    if (reason) return Popups.tell(String(item.name), reason);
    if (!(await unsent.hold(() => isWanted(item)))) return;
    // Empties the last announcement, so that an earlier success isn't still standing while this
    // deletion runs or after it fails.
    announce('');
    const deleting = showWork(panelId, deleteNow(item), `Removing ${name}...`);
    try {
      await named(withReason(`Error removing ${name.toLowerCase()}`, item.name as string), deleting);
    } catch (failure) {
      // The caller gets the failure unless `isLeft()` holds. Then it is shown by the panel's id
      // instead, and `remove` ends without an error.
      if (!isLeft()) throw failure;
      return showFailureOf(panelId, failure);
    }
    announce(`${name} ${nameOf(item)} deleted`);
    // Reached only after a successful deletion, as both failure paths leave before it.
    await list.refreshAfter();
  };
}
