import { lacksDefaultAreas } from '@/common/config/panel-models';
import { PanelDefRuleService } from '@/common/programming/apply-rules';
import { areasOfMode } from '@/common/programming/arming';
import { findItem } from '@/common/programming/compare';
import { incoming } from '@/common/programming/concepts';
import type { Panel } from '@/common/programming/panel';
import { toRaw, watch } from 'vue';

const modeOf = (options?: object) => (options as { arm_mode?: string } | undefined)?.arm_mode;

async function replaceAreas(panel: Panel, count: number): Promise<void> {
  const fields = Object.values(panel.session.panelDefRules?.targetGroups.area_informations ?? {});
  const rules = fields.flatMap(({ defaultRules }) => defaultRules);
  // Without such a rule the new areas would have no names.
  if (!rules.some(({ TARGET_FIELD }) => TARGET_FIELD === 'name')) return;
  panel.area_informations = [];
  await panel.whileBusy('area_informations', async () => {
    const areas = await Promise.all(Array.from({ length: count }, () => panel.newItem('area_informations')));
    for (const area of areas) {
      PanelDefRuleService.processRules(rules, panel, area.number);
      // An area whose number the panel already has is not new, but changed.
      Object.assign(area, { isOpen: false, isNew: !findItem(panel.pristine.area_informations, 'number', area.number) });
      panel.touch('area_informations', area.number);
    }
  });
}

/**
 * If the user chooses another arming mode, its default areas replace the old ones, and are sent together with the mode.
 * A mode that was read from the panel changes nothing.
 */
export function watchArmMode(panel: Panel): void {
  watch(
    () => ({ options: toRaw(panel.system_options), mode: modeOf(panel.system_options) }),
    (now, before) => {
      const isTyped = before.options === now.options && before.mode && !incoming.isMerging;
      if (!isTyped || now.mode === before.mode || lacksDefaultAreas(panel.panel_model)) return;
      if (!panel.area_informations) return;
      // Back to the panel's own mode: its areas return with their names.
      if (now.mode === modeOf(panel.pristine.system_options)) return panel.cancelEdit('area_informations');
      const { length } = areasOfMode(panel);
      if (length) void replaceAreas(panel, length);
    },
    { flush: 'sync' },
  );
}
