import { copy } from '@/common/lib/model';
import { findItem } from '@/common/programming/compare';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { onScopeDispose } from 'vue';

// These fields belong to the arming schedule, but stand in other records of the panel: whether it arms and disarms each
// area, and whether the panel reminds people to arm.

const OF_AREA = ['auto_arm', 'auto_disrm'] as const;
const OF_SYSTEM = ['close_chk'] as const;

export async function sendAreas(panel: Panel): Promise<void> {
  const sending = panel.sendProgramming(['area_informations', 'system_options'], false);
  await named('Error occurred when attempting to save area information.', sending);
  alerts.push({ type: 'success', text: 'Area information saved.' });
}

export function clearAreas({ area_informations, system_options }: Panel): void {
  for (const area of area_informations ?? []) for (const field of OF_AREA) area[field] = 'N';
  if (system_options) system_options.close_chk = 'N';
}

/**
 * When the editor closes, drops the unsent changes that were made to these fields in it. Changes from other screens of
 * the session stay.
 */
export function takeBackAreas(panel: Panel): void {
  const opened = copy({ areas: panel.area_informations, options: panel.system_options });
  const restore = (
    now: Item | undefined,
    before: Item | undefined,
    sent: Item | undefined,
    fields: readonly string[],
  ) => {
    for (const field of fields) if (now && sent && now[field] !== before?.[field]) now[field] = sent[field];
  };
  onScopeDispose(() => {
    const { area_informations, system_options } = panel.pristine;
    for (const area of panel.area_informations ?? []) {
      const [before, sent] = [opened.areas, area_informations].map((areas) => findItem(areas, 'number', area.number));
      restore(area, before, sent, OF_AREA);
    }
    restore(panel.system_options, opened.options, system_options, OF_SYSTEM);
  });
}
