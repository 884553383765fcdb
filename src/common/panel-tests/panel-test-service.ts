import type { Id } from '@/common/api/odata';
import type { PanelTestType } from '@/common/config/panel-tests';
import { sameId } from '@/common/lib/model';
import { service } from '@/common/lib/service';
import { callTestAPI, getTestEvents } from './calls';
import { PanelTest } from './panel-test';

/** The tests that panels run on themselves. Contains those started since the application was opened. */
class PanelTests {
  /** One for each panel and kind. They continue when their screen is closed. */
  tests: PanelTest[] = [];

  readonly callTestAPI = callTestAPI;
  readonly getTestEvents = getTestEvents;

  /** The test of a panel, with its results so far. */
  getPanelTest(dealerId: Id, panelId: Id, testType: PanelTestType, autoUpdate = false): PanelTest {
    const ofPanel = this.tests.filter((test) => sameId(test.panelId, panelId));
    const known = ofPanel.find((test) => test.testType === testType);
    if (!known) {
      this.tests.push(new PanelTest(dealerId, panelId, testType, ofPanel[0]?.bench));
      return this.tests.at(-1)!;
    }
    if (autoUpdate && !known.updateTimer) {
      known.startUpdateTimer();
      // Reads what was reported meanwhile.
      void known.getStatus();
    }
    return known;
  }

  /** The running test of a panel. There can only be one. */
  runningTest(panelId: Id): PanelTest | undefined {
    return this.tests.find((test) => sameId(test.panelId, panelId) && test.status === 'RUNNING');
  }

  /** The panel can't report alarms while it tests, and nobody else knows of the test. */
  signsOut(): void {
    for (const test of this.tests) if (test.status === 'RUNNING') test.cancelTest();
  }
  /** A running test goes on in the panel. It is followed again when the same user comes back to its screen. */
  signedOut(): void {
    for (const test of this.tests) test.stopUpdateTimer();
    this.drop(({ status }) => status !== 'RUNNING');
  }
  forgetUser(): void {
    this.drop(() => true);
  }
  drop(isMeant: (test: PanelTest) => boolean): void {
    const [dropped, kept] = [this.tests.filter(isMeant), this.tests.filter((test) => !isMeant(test))];
    // cancelled, so that running calls don't start their timers again
    for (const test of dropped) {
      test.status = 'CANCELLED';
      test.bench.turns++;
      test.stopUpdateTimer();
    }
    this.tests = kept;
  }
}

export const PanelTestService = service(PanelTests);
