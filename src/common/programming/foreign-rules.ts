import { PanelDefRuleService } from './apply-rules';
import type { Panel } from './panel';

/**
 * Applies the rules between different concepts, so that fields are right before an item is opened. Rules that set
 * default values are left out, as values read from the panel must not change.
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
