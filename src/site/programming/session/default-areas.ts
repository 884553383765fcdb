import { lacksDefaultAreas } from '@/common/config/panel-models';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { PanelDefRuleService } from '@/common/programming/apply-rules';
import { areasOfMode } from '@/common/programming/arming';
import { findItem } from '@/common/programming/compare';
import { incoming } from '@/common/programming/concepts';
import { applyEdits, editsOfItem, type ItemEdits } from '@/common/programming/item-edits';
import type { Panel } from '@/common/programming/panel';
import { toRaw, watch } from 'vue';

const CONCEPT = 'area_informations';
const modeOf = (options?: object) => (options as { arm_mode?: string } | undefined)?.arm_mode;

async function replaceAreas(panel: Panel, count: number, isLate: () => boolean): Promise<void> {
  const fields = Object.values(panel.session.panelDefRules?.targetGroups.area_informations ?? {});
  const rules = fields.flatMap(({ defaultRules }) => defaultRules);
  // Without such a rule the new areas would have no names.
  if (!rules.some(({ TARGET_FIELD }) => TARGET_FIELD === 'name')) return;
  panel.area_informations = [];
  await panel.whileBusy(CONCEPT, async () => {
    const areas = await Promise.all(Array.from({ length: count }, () => panel.newItem(CONCEPT)));
    if (isLate()) {
      await Promise.all(areas.map((area) => panel.deleteItem(CONCEPT, area, false)));
      return;
    }
    for (const area of areas) {
      PanelDefRuleService.processRules(rules, panel, area.number);
      // An area whose number the panel already has is not new, but changed.
      Object.assign(area, { isOpen: false, isNew: !findItem(panel.pristine.area_informations, 'number', area.number) });
      panel.touch(CONCEPT, area.number);
    }
  });
}

/**
 * If the user chooses another arming mode, its default areas replace the old ones, and are sent together with the mode.
 * A mode that was read from the panel changes nothing.
 */
export function watchArmMode(panel: Panel): void {
  const begin = lastRun();
  let replacing = Promise.resolve();
  /** The edits of the panel's own areas. They are back when its own mode is. */
  let edits: ItemEdits[] = [];
  watch(
    () => ({ options: toRaw(panel.system_options), mode: modeOf(panel.system_options) }),
    (now, before) => {
      const isTyped = before.options === now.options && before.mode && !incoming.isMerging;
      if (!isTyped || now.mode === before.mode || lacksDefaultAreas(panel.panel_model)) return;
      if (!panel.area_informations) return;
      // Back to the panel's own mode: its areas return with their names.
      const own = modeOf(panel.pristine.system_options);
      const isLate = begin();
      if (now.mode === own) {
        panel.cancelEdit(CONCEPT);
        for (const edit of edits) applyEdits(panel, edit);
        return;
      }
      if (before.mode === own) edits = panel.changed(CONCEPT).map((area) => editsOfItem(panel, CONCEPT, area));
      const { length } = areasOfMode(panel);
      if (length)
        replacing = replacing.catch(log.debug).then(() => (isLate() ? undefined : replaceAreas(panel, length, isLate)));
    },
    { flush: 'sync' },
  );
}
