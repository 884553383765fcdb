import { PANEL_COMM_TYPE, ZQ_PANEL_COMM_TYPE } from '@/common/config/panel-connection';
import { isZQ580Family } from '@/common/config/panel-models';
import { COMM_TEST_RESPONSE_MESSAGES, PANEL_TEST_TYPES as TYPES } from '@/common/config/panel-tests';
import type { Panel } from '@/common/programming/panel';
import {
  type CommPath,
  GOOD,
  hasMissed,
  type PanelTest,
  REPLIES,
  type TestedDevice,
  type TestedPath,
  type TestedZone,
} from './panel-test';

// The items of a test and their results, for the screens of both front ends.

export type Result = 'running' | 'passed' | 'failed';

const { NETWORK, WIFI, CELL } = PANEL_COMM_TYPE;
const ZQ = ZQ_PANEL_COMM_TYPE;

/** The paths of a panel that can be tested. */
export function pathsOf(panel: Pick<Panel, 'panel_model' | 'communication' | 'communication_paths'>): CommPath[] {
  const isLarge = isZQ580Family(panel.panel_model);
  const { com_type, back_cell } = panel.communication ?? {};
  const types = isLarge ? (panel.communication_paths ?? []).map(({ comm_type }) => comm_type) : [com_type];
  const has = (...wanted: string[]) => types.some((type) => wanted.includes(String(type)));
  const hasNetwork = isLarge ? has(ZQ.NETWORK, ZQ.WIFI) : has(NETWORK, WIFI);
  const hasCell = isLarge ? has(ZQ.CELL) : has(CELL) || back_cell === 'Y';
  return [...(hasNetwork ? (['N'] as const) : []), ...(hasCell ? (['C'] as const) : [])];
}

const isRunning = ({ status }: PanelTest) => status === 'RUNNING';

/** The last status of a path. Empty if the test ended before the path was tested. */
export function stepOf(test: PanelTest, { isNew, connectionType, status }: TestedPath): string {
  if (isNew || (!status && !isRunning(test))) return '';
  return COMM_TEST_RESPONSE_MESSAGES[connectionType === 'N' ? 'NET' : 'CELL'][status] ?? '';
}

/** The result of a test. Undefined if it was cancelled. */
export function testResult({ status, testPassed }: PanelTest): Result | undefined {
  if (status === 'RUNNING') return 'running';
  if (status !== 'STOPPED' || testPassed === undefined) return undefined;
  return testPassed ? 'passed' : 'failed';
}

export function pathResult(
  test: PanelTest,
  { connectionType, status, isNew, testing }: TestedPath,
): Result | undefined {
  const good = GOOD[connectionType];
  if (!isNew && status >= good) return status === good ? 'passed' : 'failed';
  return testing && isRunning(test) ? 'running' : undefined;
}

/** The result of a zone. A missing zone has only failed at the end of the test. */
export function zoneResult(test: PanelTest, { checkedIn }: TestedZone): Result | undefined {
  if (checkedIn) return 'passed';
  if (isRunning(test)) return 'running';
  return test.status === 'STOPPED' ? 'failed' : undefined;
}

export function deviceResult(test: PanelTest, device: TestedDevice): Result | undefined {
  const { status, isNew, testing, replies = 0 } = device;
  if (test.testType === TYPES.ZWAVE_OPTIMIZATION) {
    if (status) return status === 'S' ? 'passed' : 'failed';
    return isRunning(test) ? 'running' : undefined;
  }
  if (!isNew && replies >= REPLIES) return 'passed';
  if (testing && isRunning(test)) return 'running';
  return hasMissed(device) ? 'failed' : undefined;
}
