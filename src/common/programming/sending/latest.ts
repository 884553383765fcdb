import type { Id } from '@/common/api/odata';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { inTurn } from '@/common/api/save-edits';
import { until } from '@vueuse/core';
import { PanelProgrammingService } from '../panel-programming-service';
import { panelServices } from '../panel-services';

/** The last thing that this user has sent to each panel, or deleted there. */
const latest = new Map<string, symbol>();

/** To be called when the user sends or deletes something. Returns whether that is still the last thing. */
export function beginWork(panelId: Id | null): () => boolean {
  const [key, mark] = [String(panelId), Symbol('work')];
  latest.set(key, mark);
  return () => latest.get(key) === mark;
}

/**
 * To be put around all that changes these lists or records of a panel. Items travel whole, so of two changes at the same
 * time, each would undo the other: the later one waits, on whatever screen the user is by then. What belongs to a change
 * must not come here again, as it would wait for itself.
 */
export function inOrder<T>(panelId: Id | null, lists: readonly ConceptKey[], change: () => Promise<T>): Promise<T> {
  const isNew = !panelServices.hasBeenEstablished(panelId!) && !PanelProgrammingService.isSaving(panelId);
  return inTurn(
    [...lists, ...(isNew ? ['first connection'] : [])].map((one) => `${one} of panel ${panelId}`),
    async () => {
      // Whoever changes a new panel has seen what was prepared for it. That gets there first, by whatever connects it.
      if (isNew) await until(() => PanelProgrammingService.isSendingAll(panelId)).toBe(false);
      return change();
    },
  );
}
