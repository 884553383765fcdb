import { DealerSettingsAPI, type TestEvent } from '@/common/api/dealers';
import { JobService } from '@/common/api/job-service';
import type { JobAnswer } from '@/common/api/jobs';
import type { Id } from '@/common/api/odata';
import { PanelTestV2API } from '@/common/api/panels';
import type { Open } from '@/common/api/resource';
import { PANEL_TEST_TYPES as TYPES, type PanelTestType } from '@/common/config/panel-tests';
import { Panel } from '@/common/programming/panel';
import { tell } from '@/common/ui/failures';

const event = (name: string) => `Event::Subcategory::SystemMessage::${name}`;
const SUBCATEGORIES: Readonly<Record<PanelTestType, string>> = {
  [TYPES.COMM_TEST]: event('CommTestFinalResult'),
  [TYPES.SENSOR_TEST]: event('WalkTestZoneTrip'),
  [TYPES.WIRELESS_TEST]: event('WalkTestWirelessCheckIn'),
  [TYPES.ZWAVE_DIAGNOSTICS_TEST]: event('ZwaveTestCheckIn'),
  [TYPES.ZWAVE_OPTIMIZATION]: event('ZwaveOptimizeDeviceStatus'),
  [TYPES.PIR_WALK_TEST]: '',
};
const WALK_TESTS: readonly PanelTestType[] = [TYPES.SENSOR_TEST, TYPES.WIRELESS_TEST, TYPES.PIR_WALK_TEST];

/** With this code a panel asks to be left alone. */
const TO_DISCONNECT = '602';

/** Begins or ends a test. Resolves when the panel has done so. */
export async function callTestAPI(
  panel_id: Id,
  testType: PanelTestType,
  method: 'begin' | 'end',
  requestBody?: Open,
): Promise<JobAnswer> {
  const test = WALK_TESTS.includes(testType) ? 'walk_test' : testType;
  const started: Partial<JobAnswer> = await PanelTestV2API.callAPI(requestBody, { panel_id, test, method });
  if (!started.job) throw started;
  const answer = await JobService.process(started.job.uuid);
  // None of the test's: it neither waits for that nor fails with it.
  if (answer.job.details?.code === TO_DISCONNECT) new Panel(panel_id).disconnect().catch((failure) => tell(failure));
  return answer;
}

export function getTestEvents(dealer_id: Id, id: Id, testType: PanelTestType): Promise<TestEvent[]> {
  return DealerSettingsAPI.getTestEvents({ dealer_id, id, subcategory: SUBCATEGORIES[testType] });
}
