import { isZNFamily, isZQ580Family } from '@/common/config/panel-models';
import type { Panel } from '@/common/programming/panel';
import { firstWithTests } from '@/common/session/panel-support';
import { UserService } from '@/common/session/user-service';

type Of = Pick<Panel, 'panel_model' | 'panel_version'>;

export const canRunTests = (): boolean => UserService.canRunPanelTests() && UserService.panelConnected === true;

/** The message for a panel whose firmware is too old for tests. */
export function needsUpdate(panel: Of): string | undefined {
  const first = firstWithTests(isZQ580Family(panel.panel_model), panel.panel_version);
  if (Number(panel.panel_version) >= Number(first)) return undefined;
  return `Please update panel to at least version ${first} to use system tests.`;
}

/** The reason why no test can be run. Undefined if there is none. */
export function whyNoTests(panel: Of): string | undefined {
  if (!isZNFamily(panel.panel_model) && !isZQ580Family(panel.panel_model)) return 'This model has no system tests.';
  const update = needsUpdate(panel);
  if (update || canRunTests()) return update;
  if (UserService.canRunPanelTests()) return 'The panel is not connected. It can be tested when it is.';
  return 'You may not run tests on this system.';
}
