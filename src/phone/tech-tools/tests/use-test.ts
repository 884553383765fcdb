import type { PanelTestType } from '@/common/config/panel-tests';
import { lastRun } from '@/common/lib/last-run';
import type { PanelTest } from '@/common/panel-tests/panel-test';
import { PanelTestService } from '@/common/panel-tests/panel-test-service';
import { useParams } from '@/common/router/router';
import { UserService } from '@/common/session/user-service';
import { showFailureOf } from '@/common/systems/use-system';
import { named } from '@/common/ui/failures';
import { dropErrors, Popups } from '@/common/ui/popups';
import { computed, onScopeDispose, reactive } from 'vue';

interface Orders {
  readonly start: (test: PanelTest) => Promise<unknown>;
  readonly starting: string;
  readonly notStarted: string;
  readonly end: (test: PanelTest) => Promise<unknown>;
  readonly ending: string;
  readonly cancel: (test: PanelTest) => void;
}

/** A test of the panel in the address. The panel continues it when the user leaves the screen. */
export function useTest(type: PanelTestType, { start, starting, notStarted, end, ending, cancel }: Orders) {
  const { panel_id } = useParams<{ panel_id: string }>();
  const test = PanelTestService.getPanelTest(UserService.dealer_id!, panel_id, type, true);
  const isLeft = lastRun()();
  onScopeDispose(() => test.stopUpdateTimer());

  /** Waits for the panel, which can take minutes. Closing the message cancels the test. */
  async function order(work: Promise<unknown>, told: string, failed: string): Promise<void> {
    dropErrors();
    try {
      await Popups.busy(named(failed, work), told, () => cancel(test));
    } catch (failure) {
      if (test.status === 'CANCELLED') return;
      if (isLeft()) return showFailureOf(panel_id, failure);
      // A test that could not be ended still runs, so its results are still read.
      test.startUpdateTimer();
      throw failure;
    }
  }

  return reactive({
    test,
    isRunning: computed(() => test.status === 'RUNNING'),
    start: () => order(start(test), starting, notStarted),
    end: () => order(end(test), ending, 'Error ending test.'),
  });
}
