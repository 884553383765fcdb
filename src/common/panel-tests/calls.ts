/*
 * Starts and ends the tests that a panel runs on itself, and reads the events reported for them.
 * `callTestAPI` sends the request, then waits for the job that it started; `getTestEvents` asks
 * separately for the events of one kind of test. No state is kept here, so the caller decides when
 * to ask for events and where to keep them.
 */
import { DealerSettingsAPI, type TestEvent } from '@/common/api/dealers';
import { JobService } from '@/common/api/job-service';
import type { JobAnswer } from '@/common/api/jobs';
import type { Id } from '@/common/api/odata';
import { PanelTestV2API } from '@/common/api/panels';
import type { UntypedRecord } from '@/common/api/resource';
import { PANEL_TEST_TYPES as TYPES, type PanelTestType } from '@/common/config/panel-tests';
import { Panel } from '@/common/programming/panel';
import { showFailure } from '@/common/ui/failures';

const event = (name: string) => `Event::Subcategory::SystemMessage::${name}`;
/**
 * The type demands an entry for each kind, so a new kind of test does not compile until it is
 * added here.
 */
const SUBCATEGORIES: Readonly<Record<PanelTestType, string>> = {
  [TYPES.COMM_TEST]: event('CommTestFinalResult'),
  [TYPES.SENSOR_TEST]: event('WalkTestZoneTrip'),
  [TYPES.WIRELESS_TEST]: event('WalkTestWirelessCheckIn'),
  [TYPES.ZWAVE_DIAGNOSTICS_TEST]: event('ZwaveTestCheckIn'),
  [TYPES.ZWAVE_OPTIMIZATION]: event('ZwaveOptimizeDeviceStatus'),
  [TYPES.PIR_WALK_TEST]: '',
};
const WALK_TESTS: readonly PanelTestType[] = [TYPES.SENSOR_TEST, TYPES.WIRELESS_TEST, TYPES.PIR_WALK_TEST];

/** With this code a panel asks to be disconnected. */
const TO_DISCONNECT = '602';

/** Starts or ends a test. Resolves when the panel has done so. */
export async function callTestAPI(
  panel_id: Id,
  testType: PanelTestType,
  method: 'begin' | 'end',
  requestBody?: UntypedRecord,
): Promise<JobAnswer> {
  // The walk tests share one name in the API, so a sensor test is called as `walk_test`. The other
  // kinds go by their own type.
  const test = WALK_TESTS.includes(testType) ? 'walk_test' : testType;
  const started: Partial<JobAnswer> = await PanelTestV2API.callAPI(requestBody, { panel_id, test, method });
  // Without a job there is nothing to wait for. The answer itself is thrown, so the caller must
  // not expect an `Error`.
  if (!started.job) throw started;
  const answer = await JobService.process(started.job.uuid);
  // Disconnecting does not belong to the test, which neither waits for it nor fails with it.
  if (answer.job.details?.code === TO_DISCONNECT)
    new Panel(panel_id).disconnect().catch((failure) => showFailure(failure));
  return answer;
}

export function getTestEvents(dealer_id: Id, id: Id, testType: PanelTestType): Promise<TestEvent[]> {
  return DealerSettingsAPI.getTestEvents({ dealer_id, id, subcategory: SUBCATEGORIES[testType] });
}
