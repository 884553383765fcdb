import type { TestEvent } from '@/common/api/dealers';
import type { JobAnswer } from '@/common/api/jobs';
import type { Id } from '@/common/api/odata';
import type { Open } from '@/common/api/resource';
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
import type { Item } from '@/common/programming/types';
import { alerts } from '@/common/ui/alerts';
import { callTestAPI, getTestEvents } from './calls';

type Valued<T> = T[keyof T];
export type CommPath = 'N' | 'C';

interface TestedPath {
  readonly connectionType: CommPath;
  /** How far it has come: from the success code on it has ended. */
  status: number;
  /** It was never tested. */
  isNew: boolean;
  /** The technician chose it. */
  testing?: boolean;
}
export interface TestedZone extends Item {
  /** It has reported since the test began. */
  checkedIn?: boolean;
}
export interface TestedDevice extends Item {
  status?: string;
  requests?: number;
  replies?: number;
  isNew?: boolean;
  testing?: boolean;
}

/** The code with which a path is good. */
const GOOD: Readonly<Record<CommPath, number>> = { N: 4, C: 6 };
const REPLIES = 10;

const hasEnded = ({ connectionType, status }: TestedPath) => status >= GOOD[connectionType];
const numberOf = ({ number }: { readonly number?: string | number }) => pad(number ?? '', 3);
const first = ({ panel_statistics }: TestEvent) => panel_statistics?.[0] ?? {};

/**
 * What one kind of test makes of the panel's reports. No verdict yet is neither passed nor failed. A report that lacks
 * what is looked for changes nothing.
 */
interface Kind {
  readonly read: (test: PanelTest, event: TestEvent) => void;
  readonly verdict: (test: PanelTest) => boolean | undefined;
  readonly isComplete: (test: PanelTest) => boolean;
}

const judge = <T>(items: readonly T[], isGood: (item: T) => boolean, isBad: (item: T) => boolean) =>
  items.some(isBad) ? false : items.some(isGood) || undefined;

const communication: Kind = {
  read({ commPaths }, event) {
    const { connection_type, status } = first(event);
    const path = commPaths.find(
      ({ connectionType }) => connectionType === (connection_type === 'W' ? 'N' : connection_type),
    );
    const code = Number.parseInt(String(status), 10);
    if (path && !Number.isNaN(code)) path.status = code;
  },
  verdict: ({ commPaths }) =>
    judge(
      commPaths,
      ({ connectionType, status }) => status === GOOD[connectionType],
      ({ connectionType, status, testing }) => testing === true && status > GOOD[connectionType],
    ),
  isComplete: ({ commPaths }) => commPaths.every((path) => !path.testing || hasEnded(path)),
};

const walk = (endsItself: boolean): Kind => ({
  read({ zones }, { event_details }) {
    const numbers = (event_details ?? []).map(numberOf);
    for (const zone of zones) if (numbers.includes(numberOf(zone))) zone.checkedIn = true;
  },
  verdict: ({ zones }) => !zones.some(({ checkedIn }) => checkedIn === false),
  isComplete: ({ zones }) => endsItself && !zones.some(({ checkedIn }) => checkedIn === false),
});

const deviceOf = ({ devices }: PanelTest, { event_details }: TestEvent) => {
  const meant = event_details?.[0];
  return meant && devices.find((device) => numberOf(device) === numberOf(meant));
};

const diagnostics: Kind = {
  read(test, event) {
    const device = deviceOf(test, event);
    if (!device) return;
    const { max_count, actual_count } = first(event);
    device.requests = max_count ?? device.requests;
    device.replies = actual_count ?? device.replies;
  },
  verdict: ({ devices }) =>
    judge(
      devices,
      ({ replies }) => replies === REPLIES,
      ({ isNew, requests = 0, replies = 0 }) => !isNew && requests > 0 && replies < REPLIES,
    ),
  isComplete: ({ devices }) => devices.every(({ testing, replies = 0 }) => !testing || replies >= REPLIES),
};
const optimisation: Kind = {
  read(test, event) {
    const device = deviceOf(test, event);
    const { status } = first(event);
    if (device && status) device.status = String(status);
  },
  verdict: ({ devices }) => !devices.some(({ status }) => status === 'F'),
  isComplete: ({ devices }) => !devices.some(({ status }) => status === ''),
};
/** Its lights are on the sensors themselves. */
const unheard: Kind = { read: () => {}, verdict: ({ testPassed }) => testPassed, isComplete: () => false };

const KINDS: Readonly<Record<PanelTestType, Kind>> = {
  [TYPES.COMM_TEST]: communication,
  [TYPES.SENSOR_TEST]: walk(false),
  [TYPES.WIRELESS_TEST]: walk(true),
  [TYPES.PIR_WALK_TEST]: unheard,
  [TYPES.ZWAVE_DIAGNOSTICS_TEST]: diagnostics,
  [TYPES.ZWAVE_OPTIMIZATION]: optimisation,
};

/** One remote test of a panel. `PanelTestService.getPanelTest` makes and keeps it. */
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
    { connectionType: 'N', status: 0, isNew: true },
    { connectionType: 'C', status: 0, isNew: true },
  ];
  devices: TestedDevice[] = [];
  /** The part of a test of both paths that is under way. */
  commTestMultiState?: 'network' | 'cellular';
  isEnding = false;
  /** Counts the begins: what is still under way for an earlier one has no say. */
  run = 0;
  /** The questions asked so far, and the latest that was answered: an older answer is old news. */
  asked = 0;
  heard = 0;

  constructor(dealerId: Id, panelId: Id, testType: PanelTestType) {
    this.dealerId = dealerId;
    this.panelId = panelId;
    this.testType = testType;
  }

  // Following

  startUpdateTimer(): void {
    this.updateTimer ??= setInterval(() => void this.getStatus(), this.updateTimerInterval);
  }
  stopUpdateTimer(): void {
    clearInterval(this.updateTimer);
    this.updateTimer = undefined;
  }

  /** Asks what the panel has reported. */
  async getStatus(): Promise<void> {
    if (this.status !== 'RUNNING') return;
    const question = ++this.asked;
    const isLate = () => this.status !== 'RUNNING' || question < this.heard;
    let events: TestEvent[];
    try {
      events = await getTestEvents(this.dealerId, this.panelId, this.testType);
    } catch (json) {
      if (!isLate()) this.countFailure(json);
      return;
    }
    if (isLate()) return;
    this.heard = question;
    this.refreshFailCount = 0;
    if (!events.length) return;
    for (const event of events) this.parseEventDetails(event);
    this.updateTestState();
    this.goOn();
  }

  countFailure(json: unknown): void {
    this.refreshFailCount++;
    if (this.refreshFailCount < this.refreshFailThreshold) return;
    alerts.push({ type: 'error', text: 'Failed to get updated test results.', json });
    this.stopUpdateTimer();
  }

  parseEventDetails(event: TestEvent): void {
    KINDS[this.testType].read(this, event);
  }
  updateTestState(): void {
    this.testPassed = KINDS[this.testType].verdict(this);
  }

  /** After the network the cellular path; a test that has nothing more to find out is ended. */
  goOn(): void {
    if (this.commTestMultiState === 'network' && hasEnded(this.commPaths[0])) void this.startCellularPart();
    if (this.isTestComplete() && !this.isEnding) this.endTest().catch(log.debug);
  }
  isTestComplete(): boolean {
    return !this.commTestMultiState && KINDS[this.testType].isComplete(this);
  }

  // Beginning

  /** Rejects with "USER_CANCELLED" when the technician gave it up meanwhile. */
  async startTest(requestBody?: Open, autoUpdate = false, requestJobStatus = true): Promise<JobAnswer | undefined> {
    this.statusMessage = '';
    this.statusCode = '';
    // What the network path reports goes on to be heard.
    if (this.commTestMultiState !== 'cellular') this.startAnew();
    const { panelId, testType, run, status } = this;
    const isGivenUp = () => this.run !== run || this.status !== status || this.isEnding;
    let answer: JobAnswer | undefined;
    try {
      answer = await callTestAPI(panelId, testType, 'begin', requestBody, requestJobStatus);
    } catch (failure) {
      throw isGivenUp() ? 'USER_CANCELLED' : failure;
    }
    if (isGivenUp()) throw 'USER_CANCELLED';
    this.takeDetails(answer);
    if (requestJobStatus) this.status = 'RUNNING';
    if (autoUpdate) this.startUpdateTimer();
    return answer;
  }

  startAnew(): void {
    this.status = 'NEW';
    this.run++;
    this.heard = this.asked + 1;
    this.isEnding = false;
  }

  async startWalkTest(tipe: Valued<typeof WALK_TEST_TYPE>, autoUpdate = false, requestJobStatus = true) {
    const kinds = { burg_zones: 'Y', fire_zones: 'Y', panic_zns: 'Y', supv_zones: 'Y', panel_bell: 'N' };
    const answer = await this.startTest({ tipe, ...kinds }, autoUpdate, requestJobStatus);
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
    } catch (json) {
      // Whoever gave it up has ended it, and may have begun another.
      if (json === 'USER_CANCELLED') return;
      alerts.push({ type: 'error', text: 'The cellular path could not be tested.', json });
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

  /** A test that was cancelled stays so. */
  async endTest(commTestPath?: string | false, tipe?: string): Promise<JobAnswer | undefined> {
    this.statusMessage = '';
    this.statusCode = '';
    this.commTestMultiState = undefined;
    this.isEnding = true;
    const { run } = this;
    const hasKind = tipe && (commTestPath || appProperties.type === 'tradewell');
    const body = { ...(commTestPath && { path_no_tt: commTestPath }), ...(hasKind && { tipe }) };
    try {
      const answer = await callTestAPI(this.panelId, this.testType, 'end', body);
      if (run !== this.run) return answer;
      if (this.takeDetails(answer)) this.updateTestState();
      if (this.status !== 'CANCELLED') this.status = 'STOPPED';
      return answer;
    } finally {
      if (run === this.run) {
        this.isEnding = false;
        this.stopUpdateTimer();
      }
    }
  }

  takeDetails(answer?: JobAnswer): boolean {
    const { details } = answer?.job ?? {};
    if (!details) return false;
    // That it can is no news.
    this.statusMessage = details.message === 'Remote can remain connected.' ? '' : (details.message ?? '');
    this.statusCode = details.code ?? '';
    return true;
  }
}
