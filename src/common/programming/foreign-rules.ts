import { PanelDefRuleService } from './apply-rules';
import type { Panel } from './panel';

/**
 * Shows the fields of one concept as the settings of another want them, before any item is opened. Defaults are left
 * out: what was read from the panel stays as it is.
 */
export function runForeignConceptRules(panel: Panel): void {
  for (const { key } of panel.fullProgrammingConceptsWithDisplay) {
    for (const group of Object.values(panel.session.panelDefRules?.referenceGroups[key] ?? {})) {
      for (const rules of [group.overrideFieldRules, group.hideRules, group.disableRules]) {
        const foreign = rules.filter(
          ({ REF_TYPE, REF_CONCEPT, TARGET_CONCEPT }) => REF_TYPE === 'CONCEPTS' && REF_CONCEPT !== TARGET_CONCEPT,
        );
        PanelDefRuleService.processRules(foreign, panel);
      }
    }
  }
}
