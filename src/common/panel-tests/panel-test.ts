import type { TestEvent } from '@/common/api/dealers';
import { isUnanswered } from '@/common/api/http';
import type { JobAnswer } from '@/common/api/jobs';
import type { Id } from '@/common/api/odata';
import type { UntypedRecord } from '@/common/api/resource';
import { appProperties } from '@/common/config/app-properties';
import {
  COMM_TEST_TYPES,
  PANEL_TEST_TYPES as TYPES,
  type PanelTestStatus,
  type PanelTestType,
  WALK_TEST_TYPE,
} from '@/common/config/panel-tests';
import { log } from '@/common/lib/log';
import { pad } from '@/common/lib/numbers';
import { isSame } from '@/common/programming/identity/whereabouts';
import type { Item } from '@/common/programming/types';
import { showFailure } from '@/common/ui/failures';
import { callTestAPI, getTestEvents } from './calls';

type Valued<T> = T[keyof T];
export type CommPath = 'N' | 'C';

export interface TestedPath {
  readonly connectionType: CommPath;
  /** The code of the path's progress. From the code for success on, the test of the path has ended. */
  status: number;
  /** The item was never tested. */
  isNew: boolean;
  /** The technician has chosen the item. */
  testing?: boolean;
}
export interface TestedZone extends Item {
  /** The zone has reported since the test began. */
  checkedIn?: boolean;
}
export interface TestedDevice extends Item {
  status?: string;
  requests?: number;
  replies?: number;
  isNew?: boolean;
  testing?: boolean;
}

/** The code for a working path. */
export const GOOD: Readonly<Record<CommPath, number>> = { N: 4, C: 6 };
export const REPLIES = 10;

/** Whether the device has missed a request. Fewer requests than usual are no failure. */
export const hasMissed = ({ isNew, requests = 0, replies = 0 }: TestedDevice) => !isNew && replies < requests;

const hasEnded = ({ connectionType, status }: TestedPath) => status >= GOOD[connectionType];
const numberOf = ({ number }: { readonly number?: string | number }) => pad(number ?? '', 3);
/** A zone can be renamed after it was tested. */
const hasSameSensor = (zone: Item, before?: Item) =>
  before !== undefined && ['serial_no', 'contact_no'].every((field) => (zone[field] ?? '') === (before[field] ?? ''));
const first = ({ panel_statistics }: TestEvent) => panel_statistics?.[0] ?? {};

/**
 * How one kind of test reads the panel's reports. Undefined as a verdict means neither passed nor failed. Reports
 * without the expected data change nothing.
 */
interface Kind {
  readonly read: (test: PanelTest, events: readonly TestEvent[]) => void;
  readonly verdict: (test: PanelTest) => boolean | undefined;
  readonly isComplete: (test: PanelTest) => boolean;
}

/** The verdict. Only passed if every item is good, as a test may be ended early. */
function judge<T>(hasFailed: boolean, tested: readonly T[], isGood: (item: T) => boolean): boolean | undefined {
  if (hasFailed) return false;
  return (tested.length > 0 && tested.every(isGood)) || undefined;
}

const communication: Kind = {
  read({ commPaths }, events) {
    for (const { connection_type, status } of events.map(first)) {
      const path = commPaths.find(
        ({ connectionType }) => connectionType === (connection_type === 'W' ? 'N' : connection_type),
      );
      const code = Number.parseInt(String(status), 10);
      if (path && !Number.isNaN(code)) path.status = code;
    }
  },
  verdict({ commPaths }) {
    const tested = commPaths.filter(({ testing }) => testing);
    const hasFailed = tested.some(({ connectionType, status }) => status > GOOD[connectionType]);
    return judge(hasFailed, tested, ({ connectionType, status }) => status === GOOD[connectionType]);
  },
  isComplete: ({ commPaths }) => commPaths.every((path) => !path.testing || hasEnded(path)),
};

const walk = (endsItself: boolean): Kind => ({
  read({ zones }, events) {
    const reported = new Set(events.flatMap(({ event_details }) => event_details ?? []).map(numberOf));
    for (const zone of zones) if (!zone.checkedIn && reported.has(numberOf(zone))) zone.checkedIn = true;
  },
  verdict: ({ zones }) => !zones.some(({ checkedIn }) => checkedIn === false),
  isComplete: ({ zones }) => endsItself && !zones.some(({ checkedIn }) => checkedIn === false),
});

type Statistics = ReturnType<typeof first>;
const readDevices =
  (note: (device: TestedDevice, statistics: Statistics) => void): Kind['read'] =>
  ({ devices }, events) => {
    for (const event of events) {
      const meant = event.event_details?.[0];
      const device = meant && devices.find((one) => numberOf(one) === numberOf(meant));
      if (device) note(device, first(event));
    }
  };

const diagnostics: Kind = {
  read: readDevices((device, { max_count, actual_count }) => {
    device.requests = max_count ?? device.requests;
    device.replies = actual_count ?? device.replies;
  }),
  verdict({ devices }) {
    const tested = devices.filter(({ testing }) => testing);
    return judge(tested.some(hasMissed), tested, ({ replies }) => replies === REPLIES);
  },
  isComplete: ({ devices }) => devices.every(({ testing, replies = 0 }) => !testing || replies >= REPLIES),
};
const optimisation: Kind = {
  read: readDevices((device, { status }) => {
    if (status) device.status = String(status);
  }),
  verdict({ devices }) {
    const hasFailed = devices.some(({ status }) => status === 'F');
    return judge(hasFailed, devices, ({ status }) => status === 'S');
  },
  isComplete: ({ devices }) => !devices.some(({ status }) => status === ''),
};
/** This test is shown by lights on the sensors, and the panel reports nothing. */
const unheard: Kind = { read: () => {}, verdict: ({ testPassed }) => testPassed, isComplete: () => false };

const KINDS: Readonly<Record<PanelTestType, Kind>> = {
  [TYPES.COMM_TEST]: communication,
  [TYPES.SENSOR_TEST]: walk(false),
  [TYPES.WIRELESS_TEST]: walk(true),
  [TYPES.PIR_WALK_TEST]: unheard,
  [TYPES.ZWAVE_DIAGNOSTICS_TEST]: diagnostics,
  [TYPES.ZWAVE_OPTIMIZATION]: optimisation,
};

/** Shared by all tests of a panel, which runs only one at a time. */
interface Bench {
  /** The number of tests started so far. */
  turns: number;
  running?: PanelTest;
}

/** A remote test of a panel. Created and kept by `PanelTestService.getPanelTest`. */
export class PanelTest {
  updateTimer?: ReturnType<typeof setInterval>;
  readonly panelId: Id;
  readonly dealerId: Id;
  readonly testType: PanelTestType;
  status: PanelTestStatus = 'NEW';
  statusMessage = '';
  statusCode = '';
  testPassed?: boolean;
  updateTimerInterval = 3000;
  refreshFailCount = 0;
  refreshFailThreshold = 10;

  zones: TestedZone[] = [];
  commPaths: TestedPath[] = [
    { connectionType: 'N', status: 0, isNew: true, testing: false },
    { connectionType: 'C', status: 0, isNew: true, testing: false },
  ];
  devices: TestedDevice[] = [];
  /** The running part of a test of both paths. */
  commTestMultiState?: 'network' | 'cellular';
  readonly bench: Bench;
  /** The number of this test's run, until it ends. Answers that belong to another run are ignored. */
  turn = 0;
  /** The number of status calls so far, and the latest one that was answered. Older answers are ignored. */
  asked = 0;
  heard = 0;

  constructor(dealerId: Id, panelId: Id, testType: PanelTestType, bench: Bench = { turns: 0 }) {
    this.bench = bench;
    this.dealerId = dealerId;
    this.panelId = panelId;
    this.testType = testType;
  }

  // What is tested

  /**
   * Updates the list of zones. Keeps what they have reported, unless they got another sensor, and drops zones that the
   * panel no longer has.
   */
  takeZones(zones: readonly Item[]): void {
    const reported = new Map(this.zones.filter(({ checkedIn }) => checkedIn).map((zone) => [numberOf(zone), zone]));
    const tested = this.testType === TYPES.SENSOR_TEST ? zones : zones.filter(({ wireless }) => wireless === 'Y');
    this.zones = tested.map((zone) => ({ ...zone, checkedIn: hasSameSensor(zone, reported.get(numberOf(zone))) }));
  }
  /**
   * Updates the list of devices. Keeps their records, as a starting test writes its results into them, but not for
   * another device that has got the number.
   */
  takeDevices(devices: readonly Item[]): void {
    const known = new Map(this.devices.map((device) => [numberOf(device), device]));
    this.devices = devices.map((device) => {
      const before = known.get(numberOf(device));
      const tested = before && isSame(before, device) ? before : { number: device.number };
      const { status = '', requests = 0, replies = 0, isNew = true, testing = false } = tested;
      return Object.assign(tested, device, { status, requests, replies, isNew, testing });
    });
  }

  // Following

  /** Does nothing unless the test is running. */
  startUpdateTimer(): void {
    if (this.status !== 'RUNNING') return;
    this.updateTimer ??= setInterval(() => void this.getStatus(), this.updateTimerInterval);
  }
  stopUpdateTimer(): void {
    clearInterval(this.updateTimer);
    this.updateTimer = undefined;
  }

  /** Reads the panel's reports. */
  async getStatus(): Promise<void> {
    if (this.status !== 'RUNNING') return;
    const question = ++this.asked;
    const isLate = () => this.status !== 'RUNNING' || question < this.heard;
    let events: TestEvent[];
    try {
      events = await getTestEvents(this.dealerId, this.panelId, this.testType);
    } catch (failure) {
      if (!isLate()) this.countFailure(failure);
      return;
    }
    if (isLate()) return;
    this.heard = question;
    this.refreshFailCount = 0;
    if (!events.length) return;
    this.parseEventDetails(...events);
    this.updateTestState();
    this.goOn();
  }

  /** The panel goes on testing, but its reports can't be read at the moment. */
  get isLost(): boolean {
    return this.status === 'RUNNING' && this.refreshFailCount > 0;
  }
  countFailure(json: unknown): void {
    this.refreshFailCount++;
    // Goes on reading: the panel goes on testing, and the network may come back.
    if (this.refreshFailCount === this.refreshFailThreshold) showFailure(json, 'Failed to get updated test results.');
  }

  parseEventDetails(...events: TestEvent[]): void {
    KINDS[this.testType].read(this, events);
  }
  updateTestState(): void {
    this.testPassed = KINDS[this.testType].verdict(this);
  }

  /** Continues with the cellular path after the network path. Ends a test that is complete. */
  goOn(): void {
    if (this.commTestMultiState === 'network' && hasEnded(this.commPaths[0])) void this.startCellularPart();
    if (this.isTestComplete() && this.turn) this.endTest().catch(log.debug);
  }
  isTestComplete(): boolean {
    return !this.commTestMultiState && KINDS[this.testType].isComplete(this);
  }

  // Beginning

  /** Rejects with "USER_CANCELLED" if the technician has cancelled the test meanwhile. */
  async startTest(requestBody?: UntypedRecord, autoUpdate = false): Promise<JobAnswer> {
    this.statusMessage = '';
    this.statusCode = '';
    // Reports of the network path are still read.
    if (this.commTestMultiState !== 'cellular') {
      this.status = 'NEW';
      this.refreshFailCount = 0;
      this.heard = this.asked + 1;
    }
    const { bench, panelId, testType } = this;
    const turn = ++bench.turns;
    this.turn = turn;
    const isGivenUp = () => this.turn !== turn || this.status === 'CANCELLED';
    const endUnseen = () => {
      if (bench.turns === turn) callTestAPI(panelId, testType, 'end', {}).catch(log.debug);
    };
    let answer: JobAnswer;
    try {
      answer = await callTestAPI(panelId, testType, 'begin', requestBody);
    } catch (failure) {
      if (isGivenUp()) throw 'USER_CANCELLED';
      // The panel may have started the test, which nobody could end from here.
      if (isUnanswered(failure)) endUnseen();
      throw failure;
    }
    if (isGivenUp()) {
      // The panel may have started the test after the order to end it.
      endUnseen();
      throw 'USER_CANCELLED';
    }
    this.takeDetails(answer);
    this.takePanel();
    if (autoUpdate) this.startUpdateTimer();
    return answer;
  }

  /**
   * To be called when the panel has started this test, which ends the previous one. The end of a motion test is never
   * reported.
   */
  takePanel(): void {
    const { running } = this.bench;
    if (running !== this && running?.status === 'RUNNING') {
      running.status = 'STOPPED';
      running.stopUpdateTimer();
    }
    if (this.testType === TYPES.PIR_WALK_TEST) return;
    this.bench.running = this;
    this.status = 'RUNNING';
  }

  async startWalkTest(tipe: Valued<typeof WALK_TEST_TYPE>, autoUpdate = false) {
    const kinds = { burg_zones: 'Y', fire_zones: 'Y', panic_zns: 'Y', supv_zones: 'Y', panel_bell: 'N' };
    const answer = await this.startTest({ tipe, ...kinds }, autoUpdate);
    for (const zone of this.zones) zone.checkedIn = false;
    return answer;
  }

  /** Both paths are tested one after the other. */
  async startCommTest(path: Valued<typeof COMM_TEST_TYPES>, autoUpdate = false) {
    this.commTestMultiState = path === COMM_TEST_TYPES.All ? 'network' : undefined;
    const path_no_tt = path === COMM_TEST_TYPES.All ? COMM_TEST_TYPES.Network : path;
    let answer: JobAnswer | undefined;
    try {
      answer = await this.startTest({ path_no_tt }, autoUpdate);
    } catch (failure) {
      if (failure !== 'USER_CANCELLED') this.commTestMultiState = undefined;
      throw failure;
    }
    for (const tested of this.commPaths) if (tested.testing) Object.assign(tested, { status: 0, isNew: false });
    return answer;
  }

  async startCellularPart(): Promise<void> {
    this.commTestMultiState = 'cellular';
    try {
      await this.startTest({ path_no_tt: COMM_TEST_TYPES.Cellular }, true);
    } catch (failure) {
      // A cancelled test was already ended, and another one may be running.
      if (failure === 'USER_CANCELLED') return;
      showFailure(failure, 'The cellular path could not be tested.');
      this.endTest().catch(log.debug);
      return;
    }
    this.commTestMultiState = undefined;
  }

  async startZWaveTest(autoUpdate = false) {
    const chosen = this.devices.filter(({ testing }) => testing);
    const answer = await this.startTest({ device_list: chosen.map(({ number }) => number) }, autoUpdate);
    for (const device of chosen) Object.assign(device, { requests: 0, replies: 0, isNew: false });
    return answer;
  }
  async startZWaveOptimize(autoUpdate = false) {
    const answer = await this.startTest(undefined, autoUpdate);
    for (const device of this.devices) device.status = '';
    return answer;
  }

  // Ending

  /**
   * Ends the test. A cancelled test stays cancelled. Before that it reads the reports once more, as the last sensor is
   * often tripped just before, and the cloud forgets them with the test.
   */
  async endTest(commTestPath?: string | false, tipe?: string): Promise<JobAnswer | undefined> {
    this.statusMessage = '';
    this.statusCode = '';
    this.commTestMultiState = undefined;
    const { turn } = this;
    this.turn = 0;
    if (turn && this.status === 'RUNNING') await this.getStatus();
    const hasKind = tipe && (commTestPath || appProperties.type === 'tradewell');
    const body = { ...(commTestPath && { path_no_tt: commTestPath }), ...(hasKind && { tipe }) };
    const isBegunAnew = () => this.turn > 0;
    try {
      const answer = await callTestAPI(this.panelId, this.testType, 'end', body);
      if (isBegunAnew()) return answer;
      this.takeDetails(answer);
      this.updateTestState();
      if (this.status !== 'CANCELLED') this.status = 'STOPPED';
      this.stopUpdateTimer();
      return answer;
    } catch (failure) {
      if (!isBegunAnew()) {
        this.stopUpdateTimer();
        this.turn = turn;
      }
      throw failure;
    }
  }

  /** Cancels the test without waiting for the panel. */
  cancelTest(commTestPath?: string | false, tipe?: string): void {
    this.status = 'CANCELLED';
    this.endTest(commTestPath, tipe).catch(log.debug);
  }

  takeDetails({ job: { details } }: JobAnswer): void {
    if (!details) return;
    // This message says nothing new.
    this.statusMessage = details.message === 'Remote can remain connected.' ? '' : (details.message ?? '');
    this.statusCode = details.code ?? '';
  }
}
