/*
 * Decides whether the system tests of a panel can be run, and words the reason if not. Model and
 * firmware come from the given panel, permission and connection from `UserService`. `whyNoTests`
 * goes through the reasons in a fixed order and gives the first that applies; undefined means that
 * tests can run.
 */
import { PANEL_TEST_VERSIONS } from '@/common/config/firmware-gates';
import { isZQ580Family } from '@/common/config/panel-models';
import type { Panel } from '@/common/programming/panel';
import { canRunTests as knowsTests } from '@/common/session/panel-gates';
import { UserService } from '@/common/session/user-service';

type Of = Pick<Panel, 'panel_model' | 'panel_version'>;

/** The large panels know all tests from here on. */
const FIRST_LARGE = 182;
/**
 * Named for firmware numbered 600 or higher, which has long passed 182.
 */
const FIRST_LARGE_INTERNATIONAL = 682;

const isLarge = ({ panel_model }: Of) => isZQ580Family(panel_model);
const updateTo = (version: number | string) =>
  `Please update panel to at least version ${version} to use system tests.`;

/**
 * A connection that is not known yet counts as none.
 */
export const canRunTests = (): boolean => UserService.canRunPanelTests() && UserService.panelConnected === true;

/** A panel whose firmware knows no tests. */
export function needsUpdate(panel: Of): string | undefined {
  const first = isLarge(panel) ? PANEL_TEST_VERSIONS.ZQ_MIN_VERSION : PANEL_TEST_VERSIONS.ZN_MIN_VERSION;
  return Number(panel.panel_version) < Number(first) ? updateTo(first) : undefined;
}

/** Why there is no test to run. */
export function whyNoTests(panel: Of): string | undefined {
  // A needed update is reported even to users who could run tests. Without one `update` is
  // undefined, which is then the answer for them.
  const update = needsUpdate(panel);
  if (update || canRunTests()) return update;
  if (!knowsTests({ hardware_model: panel.panel_model, software_version: String(panel.panel_version) }))
    return isLarge(panel)
      ? updateTo(Number(panel.panel_version) < 600 ? FIRST_LARGE : FIRST_LARGE_INTERNATIONAL)
      : 'This model has no system tests.';
  // `canRunTests` was false above, so if the permission is there, the connection is missing.
  if (UserService.canRunPanelTests()) return 'The panel is not connected. It can be tested when it is.';
  return 'You may not run tests on this system.';
}
