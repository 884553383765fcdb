import { isZQ580Family } from '@/common/config/panel-models';
import { COMM_TEST_TYPES, PANEL_TEST_TYPES } from '@/common/config/panel-tests';
import { pathsOf } from '@/common/panel-tests/items';
import type { PanelTest, TestedPath } from '@/common/panel-tests/panel-test';
import type { Panel } from '@/common/programming/panel';
import { computed } from 'vue';
import { useTest } from './use-test';

function markedOf({ commPaths: [network, cellular] }: PanelTest) {
  if (network.testing && cellular.testing) return COMM_TEST_TYPES.All;
  return network.testing ? COMM_TEST_TYPES.Network : COMM_TEST_TYPES.Cellular;
}

/** The communication paths of a panel, and the test of those that the user marks. */
export function usePaths(panel: Panel) {
  const run = useTest(PANEL_TEST_TYPES.COMM_TEST, {
    start: (test) => test.startCommTest(markedOf(test), true),
    starting: 'Starting communication test...',
    notStarted: 'Error starting communication test.',
    end: (test) => test.endTest(markedOf(test)),
    ending: 'Ending communication test...',
    cancel: (test) => test.cancelTest(),
  });
  const { commPaths } = run.test;
  const paths = pathsOf(panel);
  const offered = commPaths.filter(({ connectionType }) => paths.includes(connectionType));
  /** Large panels test one path at a time. */
  const isOneAtATime = isZQ580Family(panel.panel_model);

  function mark(path: TestedPath, testing: boolean): void {
    if (isOneAtATime) for (const one of commPaths) one.testing = false;
    path.testing = testing;
  }
  // Unmarks paths that the panel no longer has. If no other is marked, marks as many as can be tested at a time.
  for (const path of commPaths) if (!offered.includes(path)) path.testing = false;
  if (!offered.some(({ testing }) => testing)) for (const path of offered.toReversed()) mark(path, true);

  return { run, offered, isOneAtATime, mark, isReady: computed(() => offered.some(({ testing }) => testing)) };
}
