import type { Id } from '@/common/api/odata';
import type { PanelTestType } from '@/common/config/panel-tests';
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
    const isMeant = (test: PanelTest) => String(test.panelId) === String(panelId) && test.testType === testType;
    if (!this.tests.some(isMeant)) this.tests.push(new PanelTest(dealerId, panelId, testType));
    const test = this.tests.find(isMeant)!;
    if (autoUpdate) test.startUpdateTimer();
    return test;
  }

  signedOut(): void {
    // What is still under way for them must start no timer again.
    for (const test of this.tests) {
      test.status = 'CANCELLED';
      test.stopUpdateTimer();
    }
    this.tests = [];
  }
}

export const PanelTestService = service(PanelTests);
