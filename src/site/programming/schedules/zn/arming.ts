import { editedRecord } from '@/common/api/keep-edits';
import type { EditedRecord } from '@/common/forms/keep-record';
import { merge } from '@/common/lib/record-edits';
import type { Panel } from '@/common/programming/panel';
import { settle } from '@/common/programming/sending/changes';
import { sendSettled } from '@/common/programming/sending/send';
import type { ConceptValues } from '@/common/programming/types';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { onScopeDispose } from 'vue';

// These settings belong to the arming schedule, but stand in other records of the panel: whether it arms and disarms each
// area, and whether the panel reminds people to arm.

const OF_AREA = ['auto_arm', 'auto_disrm'] as const;
/** The numbers of the areas, and the reminder. */
type Arming = Record<(typeof OF_AREA)[number], readonly number[]> & { readonly close_chk?: unknown };

function armingOf({ area_informations: areas = [], system_options }: ConceptValues): Arming {
  const having = (field: string) => areas.flatMap((area) => (area[field] === 'Y' ? [Number(area.number)] : []));
  return { auto_arm: having('auto_arm'), auto_disrm: having('auto_disrm'), close_chk: system_options?.close_chk };
}

function setArming(panel: Panel, arming: Arming): void {
  for (const area of panel.area_informations ?? []) {
    for (const field of OF_AREA) {
      const isOn = arming[field].includes(Number(area.number));
      if (isOn !== (area[field] === 'Y')) area[field] = isOn ? 'Y' : 'N';
    }
    panel.touch('area_informations', area.number);
  }
  if (panel.system_options) panel.system_options.close_chk = arming.close_chk;
}

export const clearAreas = (panel: Panel): void => setArming(panel, { auto_arm: [], auto_disrm: [], close_chk: 'N' });

/**
 * These settings for the editor of the schedule. When it closes, the unsent changes that were made in it are dropped.
 * Changes from other screens of the session stay.
 */
export function useArming(panel: Panel): EditedRecord & { readonly send: (isSaving: boolean) => Promise<void> } {
  const stored = () => armingOf(panel.pristine);
  const edited = () => editedRecord(armingOf(panel), stored);
  const before = stored();
  let opened = armingOf(panel);
  onScopeDispose(() => setArming(panel, merge(stored(), before, opened) as Arming));
  return {
    record: panel,
    changes: () => edited().changes(),
    take: (names) => edited().take(names),
    put(edits) {
      opened = before; // they were made in this editor, though the session has kept them, too
      const arming = armingOf(panel);
      editedRecord(arming, stored).put(edits as Parameters<EditedRecord['put']>[0]);
      setArming(panel, arming);
    },
    /** Says nothing if only times were edited. */
    async send(isSaving) {
      const settled = settle(panel, ['area_informations', 'system_options'], { isSaving });
      const isEdited = [...settled.edited.values()].flat().some((edits) => edits !== undefined);
      opened = armingOf(panel); // that goes on when the editor closes
      await named('Error occurred when attempting to save area information.', sendSettled(panel, settled));
      if (isEdited) alerts.push({ type: 'success', text: 'Area information saved.' });
    },
  };
}
