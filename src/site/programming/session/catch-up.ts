import type { ConceptKey } from '@/common/config/panel-concepts';
import { pristineOf } from '@/common/programming/concepts';
import type { Panel } from '@/common/programming/panel';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { isLong, readAgain } from '@/common/programming/read';
import type { Item } from '@/common/programming/types';
import { whenBack } from '@/common/ui/when-back';

/** Whether a list has become longer or shorter in the cloud. Reads only its last item, and the one after that. */
async function hasOtherLength(panel: Panel, concept: ConceptKey): Promise<boolean> {
  const { panel_id } = panel;
  const { length } = pristineOf(panel, concept) as Item[];
  const hasItem = async (pageNumber: number) =>
    ((await PanelProgrammingService.get(concept, { panel_id, pageNumber, pageSize: 1 }))[concept] as Item[]).length > 0;
  const [hasLast, hasNext] = await Promise.all([hasItem(length), hasItem(length + 1)]);
  return !hasLast || hasNext;
}

async function readChanged(panel: Panel, concept: ConceptKey): Promise<void> {
  if (panel.isBusy(concept)) return; // it is being read
  if (!isLong(panel, concept) || (await hasOtherLength(panel, concept))) await readAgain(panel, concept);
}

const MINUTE = 60_000;

/**
 * Colleagues may change `lists` while the user is away, or empty them for a restore. Those that the screen shows are read
 * again when the user returns to the window. The others wait for a screen that shows them, which then calls the returned
 * function. That also reads what was not read for a minute.
 */
export function useCatchUp(
  lists: readonly ConceptKey[],
  panelOf: () => Panel | undefined,
  shown: () => readonly ConceptKey[],
): () => Promise<void> {
  const behind = new Set<ConceptKey>();
  const readAt = new Map<ConceptKey, number>();

  async function catchUp(): Promise<void> {
    const panel = panelOf();
    if (!panel) return;
    const now = Date.now();
    function isOld(concept: ConceptKey): boolean {
      const since = readAt.get(concept) ?? now;
      const isBehind = behind.delete(concept) || now - since > MINUTE;
      if (lists.includes(concept)) readAt.set(concept, isBehind ? now : since);
      return isBehind;
    }
    const old = shown().filter((concept) => isOld(concept) && pristineOf(panel, concept));
    await Promise.all(old.map((concept) => readChanged(panel, concept)));
  }
  whenBack(() => {
    for (const concept of lists) behind.add(concept);
    return catchUp();
  });
  return catchUp;
}
