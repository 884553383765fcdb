import { notYet } from './not-yet';
import type { Panel } from './panel';
import { getRules } from './rules';
import type { Rule } from './types';

/** Applies rules to a panel, for one item if its number is given. All is done when it returns. */
function processRules(_rules: readonly Rule[], _panel: Panel, _number?: string | number): void {
  throw notYet('processRules');
}

export const PanelDefRuleService = { getRules, processRules };
