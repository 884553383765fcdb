import type { Id } from '@/common/api/odata';
import type { PanelTestType } from '@/common/config/panel-tests';
import { sameId } from '@/common/lib/model';
import { service } from '@/common/lib/service';
import { callTestAPI, getTestEvents } from './calls';
import { PanelTest } from './panel-test';

/** The tests that a panel runs on itself, and those that were begun since the application started. */
class PanelTests {
  /** One for each panel and kind: it goes on while its screen is closed. */
  tests: PanelTest[] = [];

  readonly callTestAPI = callTestAPI;
  readonly getTestEvents = getTestEvents;

  /** The test of that panel and kind, with what it has found so far. */
  getPanelTest(dealerId: Id, panelId: Id, testType: PanelTestType, autoUpdate = false): PanelTest {
    const ofPanel = this.tests.filter((test) => sameId(test.panelId, panelId));
    const known = ofPanel.find((test) => test.testType === testType);
    if (!known) {
      this.tests.push(new PanelTest(dealerId, panelId, testType, ofPanel[0]?.bench));
      return this.tests.at(-1)!;
    }
    if (autoUpdate && !known.updateTimer) {
      known.startUpdateTimer();
      // What was reported while nobody asked.
      void known.getStatus();
    }
    return known;
  }

  /** The one test that the panel runs. */
  runningTest(panelId: Id): PanelTest | undefined {
    return this.tests.find((test) => sameId(test.panelId, panelId) && test.status === 'RUNNING');
  }

  signedOut(): void {
    // What is still under way for them must start no timer again.
    for (const test of this.tests) {
      test.status = 'CANCELLED';
      test.bench.turns++;
      test.stopUpdateTimer();
    }
    this.tests = [];
  }
}

export const PanelTestService = service(PanelTests);
