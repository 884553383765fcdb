import { PANEL_TEST_TYPES as TYPES } from '@/common/config/panel-tests';
import { lastRun } from '@/common/lib/last-run';
import type { PanelTest } from '@/common/panel-tests/panel-test';
import { showFailureOf } from '@/common/systems/use-system';
import { named } from '@/common/ui/failures';
import { dropErrors } from '@/common/ui/popups';
import { reactive } from 'vue';
import { KINDS } from './kinds';

/** Makes the panel start a test, or end the running one. */
export function useOrder() {
  const begin = lastRun();
  const order = reactive({
    underWay: undefined as 'start' | 'end' | undefined,
    /** The panel doesn't report when the motion test ends. */
    isMotionTestStarted: false,

    async give(test: PanelTest): Promise<void> {
      if (order.underWay) return;
      dropErrors();
      const isLate = begin();
      const { start, end, notStarted } = KINDS[test.testType];
      const isEnd = test.status === 'RUNNING';
      order.underWay = isEnd ? 'end' : 'start';
      try {
        await (isEnd ? named('Error ending test.', end(test)) : named(notStarted, start(test)));
        if (test.testType === TYPES.PIR_WALK_TEST) order.isMotionTestStarted = true;
      } catch (failure) {
        // The test could not be ended. So it still runs, and its reports are still read.
        test.startUpdateTimer();
        if (!isLate()) throw failure;
        showFailureOf(test.panelId, failure);
      } finally {
        if (!isLate()) order.underWay = undefined;
      }
    },

    /** Stops waiting. If a panel doesn't answer, that would take minutes. */
    takeBack(test: PanelTest): void {
      begin();
      order.underWay = undefined;
      test.cancelTest();
    },
  });
  return order;
}
