/*
 * Checks how panel reports become chart series, values of the moment, carrier data and the text
 * for a panel without statistics. The `daily reports` group gives `transport.send` a fixed answer,
 * while the last group sends its calls to a test cloud. In both, a screen from `makeScreen` goes
 * into the service, which writes its results there, and the assertions then read that object. The
 * alerts and the transport are shared by the whole module, so the alerts are emptied before each
 * test and the groups that send requests set `transport.send` themselves.
 */
import { testCloud } from '../../../cloud/core/testing';
import { transport } from '@/common/api/http';
import type { PanelStatistic, RefreshedStatistic, StatisticValues } from '@/common/api/statistics';
import { PROPS } from '@/common/config/props';
import { alerts } from '@/common/ui/alerts';
import { showFailure } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { effectScope } from 'vue';
import { baseStationIn, decodeBaseStation } from './carrier';
import type { Series } from './daily';
import { type AnalyticsScreen, PanelDataService } from './panel-statistics-service';
import { realTimeStatsOf } from './real-time';
import { whyNoStatistics } from './why-no-statistics';

/**
 * Each measured value is null here. Cases spread their own values over it, so whatever a case
 * doesn't name reaches the code as null rather than as an absent key.
 */
const NOTHING: StatisticValues = {
  current_cell_signal: null,
  strongest_cell_signal: null,
  weakest_cell_signal: null,
  cell_retries: null,
  network_retries: null,
  ac_voltage: null,
  dc_voltage: null,
};

/**
 * The busy and loading flags start as true, so a later false proves that the service cleared them.
 * Each call makes new mocks, which keeps call counts apart. `satisfies` checks the shape but keeps
 * the mock types, without which `.mock.calls` and `mockImplementation` wouldn't compile.
 */
const makeScreen = () =>
  ({
    jsonSignalData: {} as Series,
    jsonRetryData: {},
    jsonHardwareData: {},
    lastDataDate: '',
    panelStatisticsData: true,
    noStatisticsMessage: '',
    devicesIsBusy: true,
    changeChart: vi.fn<AnalyticsScreen['changeChart']>(),
    realTimeStats: {},
    realTimeStatsLoading: true,
    openStatusModal: vi.fn<() => void>(),
    carrierCellStatus: '',
    carrierLastConnection: '',
    carrierConnectionStatus: '',
    carrierErrorMessage: '',
    carrierApiCallStatus: 'Retrieving Carrier Information... ',
    baseStationBsid: '',
  }) satisfies AnalyticsScreen;

beforeEach(() => {
  // The array is an import and can't be replaced from here, so it is emptied in place.
  alerts.length = 0;
  // The expected local texts depend on the zone. In late March Chicago is five hours behind UTC,
  // so 16:39 UTC is written as 11:39 AM.
  vi.stubEnv('TZ', 'America/Chicago');
});
afterEach(() => vi.unstubAllEnvs());

// The versions stand on both sides of each limit: 108 and 109 for ZQ, 121 and 122 for ZN. `/^$/`
// demands an empty text, which an unknown version gets too. The last row has a high version, but
// its model belongs to neither family, so the model is named as the reason and not the firmware.
test.each([
  ['ZQ580', 'ZQ580', '108', /^A firmware update/],
  ['ZQ580', 'ZQ580', '109', /^$/],
  ['ZNLP', 'ZN20', '121', /^A firmware update/],
  ['ZNLP', 'ZN20', '122', /^$/],
  ['ZNLP', 'ZN20', null, /^$/],
  ['ZQ520', 'ZQ520', '200', /for ZQ 580/],
])('a %s of the family %s with firmware %s', (hardware_model, hardware_family, software_version, why) => {
  expect(whyNoStatistics({ hardware_model, hardware_family, software_version })).toMatch(why);
});

describe('daily reports', () => {
  /** The screen after the cloud has answered these, each an hour after the one before. */
  async function show(...reports: Partial<PanelStatistic>[]) {
    // The index becomes the second digit of the hour: 10:39, 11:39, 12:39. That holds for up to
    // ten reports; an eleventh would give a malformed time. A case may set its own `reported_at`,
    // as it is spread last.
    const answer = reports.map((report, hour) => ({
      panel_statistic: { ...NOTHING, reported_at: `2015-03-24T1${hour}:39:34Z`, ...report },
    }));
    // The response is made anew for each request because a body can be read only once.
    transport.send = () => Promise.resolve(Response.json(answer));
    const screen = makeScreen();
    // A rejection is turned into the `reading`, so the busy flag is checked on either outcome.
    const reading = await PanelDataService.getPanelStatistics(1, screen).catch((failure) => failure);
    expect(screen.devicesIsBusy).toBe(false);
    return { screen, reading };
  }
  // Merges the three groups of charts and drops the times. As `toEqual` compares the whole object,
  // a series too many fails as well as one too few.
  const valuesIn = ({ jsonSignalData, jsonRetryData, jsonHardwareData }: AnalyticsScreen) =>
    Object.fromEntries(
      Object.entries({ ...jsonSignalData, ...jsonRetryData, ...jsonHardwareData }).map(([key, points]) => [
        key,
        points.map(([, value]) => value),
      ]),
    );

  // Signals are sent as positive numbers and voltages in tenths: 60 becomes -60 and 138 becomes
  // 13.8. An input voltage lets absent network retries count as 0; absent cellular retries need a
  // signal too. In the last case the input voltage is 0, so no retries are filled in and only the
  // battery's 41 is left, as 4.1.
  test.each<[string, Partial<StatisticValues>, Record<string, number[]>]>([
    [
      'a full report had no retries where it says nothing of them',
      { ac_voltage: 138, current_cell_signal: 60 },
      { CurrentSignal: [-60], RetriesCellular: [0], RetriesNetwork: [0], ACVoltage: [13.8] },
    ],
    ['without a signal there is no cellular path', { ac_voltage: 138 }, { RetriesNetwork: [0], ACVoltage: [13.8] }],
    [
      'a 0 that was sent counts',
      { network_retries: 0, cell_retries: 0 },
      { RetriesCellular: [0], RetriesNetwork: [0] },
    ],
    ['other zeros are no values', { dc_voltage: 41, ac_voltage: 0, current_cell_signal: 0 }, { BatteryVoltage: [4.1] }],
  ])('%s', async (_, report, series) => {
    expect(valuesIn((await show(report)).screen)).toEqual(series);
  });

  test('stand in their order, at the times of UTC, and the newest with a value says how old they are', async () => {
    // The first report has the latest time but no value. It must give no point and must not decide
    // `lastDataDate`.
    const { screen } = await show(
      { reported_at: '2015-03-24T20:05:00Z' },
      { weakest_cell_signal: 70 },
      { weakest_cell_signal: 80 },
    );
    expect(screen.jsonSignalData).toEqual({
      WorstSignal: [
        ['Tue, 24 Mar 2015 16:39:34 GMT', -70],
        ['Tue, 24 Mar 2015 17:39:34 GMT', -80],
      ],
    });
    // Comes from the third report, at 12:39, and not from the one at 20:05.
    expect(screen.lastDataDate).toBe('03-24-2015 12:39 PM');
    expect(screen.changeChart.mock.calls).toEqual([
      ['Worst Signal (dBm)', screen.jsonSignalData.WorstSignal, 'widget2'],
    ]);
  });
});

// Unlike in the daily charts, a `cell_retries` of 0 that was sent is dropped unless the report is
// full and has a signal. Roaming also needs a signal, so the true of the second case isn't shown.
// A `network_retries` of 0 that was sent stays even without an input voltage.
test.each<[string, Partial<RefreshedStatistic>, ReturnType<typeof realTimeStatsOf>]>([
  [
    'of a full report',
    { current_cell_signal: 71, ac_voltage: 136, cell_roaming: false },
    { current_cell_signal: -71, cell_retries: 0, network_retries: 0, ac_voltage: 13.6, cell_roaming: 'No' },
  ],
  ['without a SIM', { ac_voltage: 136, cell_retries: 0, cell_roaming: true }, { network_retries: 0, ac_voltage: 13.6 }],
  ['without an input voltage', { network_retries: 0, cell_retries: 0 }, { network_retries: 0 }],
])('the values of this moment %s', (_, report, shown) => {
  const stats = realTimeStatsOf({ ...NOTHING, created_at: '2015-03-24T16:39:34Z', cell_roaming: null, ...report });
  // JSON leaves out the keys that are undefined, so each case lists just the values that remain.
  expect(JSON.parse(JSON.stringify(stats))).toEqual({ created_at: '03-24-2015 11:39 AM', ...shown });
});

test('a base station is named by the newest connection that tells it', () => {
  const event = (key: string, value: string) => ({
    connection_event_attributes: { connection_event_attribute: [{ key, value }] },
  });
  // The key is matched in either case, and the last event that has it wins. The `Start` event
  // comes later but has no such key, so it is passed over.
  const events = [event('Account3GppBSID', 'OLD'), event('account3gppbsid', '00A100021A2BFF'), event('Type', 'Start')];
  expect(baseStationIn(events)).toBe('00A100021A2BFF');
  // The hexadecimal digits are cut by position: 00A1 is 161, 0002 is 2, 1A2 is 418 and B is 11.
  // The final FF has no part in the result.
  expect(decodeBaseStation('00A100021A2BFF')).toEqual({
    baseStationSid: 161,
    baseStationNid: 2,
    baseStationCid: 418,
    baseStationSectorId: 11,
  });
});

describe('with the cloud', () => {
  const ANSWERING = 5001;
  const REFUSING = 5017;
  // Pads the panel's number to six digits, so 5001 gives 20 digits that end in 005001.
  const simOf = (panel: number) => `89148000000000${String(panel).padStart(6, '0')}`;

  // Sets `transport.send` again for each test, so the failing answer that one test puts there
  // can't reach the next. The token is taken from the same cloud that will receive the requests.
  beforeEach(async () => {
    const cloud = testCloud();
    await cloud.turn('speed', { factor: 0 });
    transport.send = cloud.fetch;
    transport.auth_token = (await cloud.as('tech@example.com')).user.authentication_token;
    Object.assign(PROPS, { pollWaitTime: 1 });
  });

  test('a month of hours is read to its end', async () => {
    const days = await PanelDataService.getHourlyData(ANSWERING);
    expect(days.length).toBeGreaterThan(28);
    expect(await PanelDataService.getYesterdaysHourlyData(ANSWERING)).toHaveLength(24);
  });

  test('a panel that has measured nothing shows no chart, and says so', async () => {
    const screen = makeScreen();
    // The rejection has a length of 60, so it isn't a plain Error. The screen's own message tells
    // the user, which is why no alert may be added.
    await expect(PanelDataService.getPanelStatistics(5011, screen)).rejects.toHaveLength(60);
    expect(screen).toMatchObject({
      panelStatisticsData: false,
      noStatisticsMessage: 'System Analytics Data for this panel is currently unavailable.',
      devicesIsBusy: false,
      lastDataDate: '',
    });
    expect(screen.changeChart).not.toHaveBeenCalled();
    expect(alerts).toEqual([]);
  });

  test('the panel reports now, and no value of an earlier report stays', async () => {
    const screen = makeScreen();
    // Checks the order: `realTimeStats` starts empty and must be filled by the time the modal
    // opens.
    screen.openStatusModal.mockImplementation(() => expect(screen.realTimeStats).toHaveProperty('dc_voltage'));
    await PanelDataService.sendTelvorMessage(5007, screen);
    expect(screen.openStatusModal).toHaveBeenCalledOnce();
    expect(screen.realTimeStatsLoading).toBe(false);
    // With false as the third argument the values are read again but the modal stays shut, so the
    // count remains one.
    await PanelDataService.sendTelvorMessage(5007, screen, false);
    expect(screen.openStatusModal).toHaveBeenCalledOnce();
    // `realTimeStatsOf` returns the key even when there is no value, so undefined takes the place
    // of what the first report had.
    expect(screen.realTimeStats).toMatchObject({ dc_voltage: undefined });
  });

  test('a panel that refuses to report is told of once', async () => {
    const screen = makeScreen();
    // `showFailure` stands in for a caller that shows what it catches. The list of exactly one
    // text proves that service and caller together don't tell the user twice.
    await PanelDataService.sendTelvorMessage(REFUSING, screen).catch(showFailure);
    expect(alerts.map(({ text }) => text)).toEqual(['Error Retrieving Real-Time Analytics Data']);
    expect(screen.openStatusModal).not.toHaveBeenCalled();
    expect(screen.realTimeStatsLoading).toBe(false);
  });

  test('who has left hears nothing of a report that could not be read', async () => {
    const { send } = transport;
    const left = effectScope();
    transport.send = async (request) => {
      if (!request.url.includes('refreshed_panel_statistics')) return send(request);
      // The scope ends while the request is still under way, so the failure arrives after its
      // owner has gone. Other requests pass through to the cloud.
      left.stop();
      return new Response(null, { status: 500 });
    };
    const ask = () => PanelDataService.sendTelvorMessage(5007, makeScreen());
    // `run` returns undefined only for a scope that has already stopped, hence the assertion.
    // `useReading` must be called inside it to be tied to its end.
    const report = left.run(() => useReading('report', ask, { isLater: true }))!;
    await report.read();
    expect(report.value).toBeUndefined();
    expect(alerts).toEqual([]);
  });

  // The 418 is the cell decoded in the base station test above. For 5010 the text stands twice
  // after the two calls, so neither may be lost.
  test.each([
    [5001, { carrierCellStatus: 'Active', carrierConnectionStatus: 'CONNECTED', baseStationCid: 418 }],
    [5009, { carrierErrorMessage: 'Sim is Inactive or Sim Identifier is Not Valid.' }],
    [
      5010,
      {
        carrierErrorMessage:
          'Error: 404  Not Found  Code: X,Message: Not found  Error: 404  Not Found  Code: X,Message: Not found',
      },
    ],
  ])('the carrier tells of the SIM of %i', async (panel, told) => {
    const screen = makeScreen();
    // Either call may reject for these SIMs. What counts is what it left on the screen, so the
    // rejection is ignored and the second call goes on with the same object.
    await PanelDataService.getDeviceInformation(simOf(panel), 'ICCID', screen).catch(() => {});
    const today = new Date().toISOString().slice(0, 10);
    await PanelDataService.getDeviceConnections(simOf(panel), 'ICCID', '2000-01-01', today, screen).catch(() => {});
    expect(screen).toMatchObject({ ...told, carrierApiCallStatus: '' });
  });
});
