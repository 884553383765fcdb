/*
 * Keeps the state of a statistics page in one reactive object and derives from it what is drawn.
 * The daily series are loaded first, then, for panels that support them, the hourly readings, so
 * that a chart can be seen before the hours arrive. The chosen tile, the period and the day decide
 * between a chart over days and one of 24 hours. Setting the active tile goes through show, which
 * keeps tile and period consistent.
 */
import { date } from '@/common/filters/dates';
import { PanelCapabilitiesService } from '@/common/programming/capabilities';
import { DAILY_CHARTS, type Series } from '@/common/statistics/daily';
import { whyNoStatistics } from '@/common/statistics/why-no-statistics';
import type { HourlyDay } from '@/common/statistics/hourly';
import { PanelDataService } from '@/common/statistics/panel-statistics-service';
import type { LoadedPanel } from '@/common/systems/control-system-model';
import { useReading } from '@/common/ui/reading';
import { computed, reactive } from 'vue';
import { DAY } from '@/common/lib/time-spans';
import { drawDays, drawHours } from './draw';
import { isSmall, type Source, UNITS } from './measures';

const NEVER_CONNECTED = 'System Analytics shows data once this panel has connected and told its firmware version.';
const [CURRENT_SIGNAL] = DAILY_CHARTS;
/** A day as the calendar field writes it. */
const dayOf = (moment: Date) => date(moment, 'yyyy/MM/dd');

/** The history of a panel: one series over several days, or the signal of one day, hour by hour. */
export function usePanelData(panel: LoadedPanel, carrier: () => string | null | undefined) {
  const panel_id = panel.id!;
  // Any text here also turns panelStatisticsData off and keeps the first reading from starting by
  // itself.
  const noStatisticsMessage = whyNoStatistics(panel) || (panel.software_version ? '' : NEVER_CONNECTED);

  const page = reactive({
    panelStatisticsData: !noStatisticsMessage,
    noStatisticsMessage,
    devicesIsBusy: false,
    jsonSignalData: {} as Series,
    jsonRetryData: {} as Series,
    jsonHardwareData: {} as Series,
    lastDataDate: '',
    /** The tile of the chart that is shown. */
    active: '',
    kind: 'bars' as 'bars' | 'line',
    /** The period in days. 1 stands for the hours of a single day. */
    dataDaysBack: 30,
    /** Newest first. */
    hourlyPanelData: [] as HourlyDay[],
    whichDay: new Date(),
    changeChart: (_title: string, _series: unknown, widget: string) => show(widget),
  });

  const source = computed((): Source => ({ hardware_model: panel.hardware_model, carrier: carrier() }));
  const tiles = computed(() =>
    DAILY_CHARTS.flatMap((chart) => {
      const series = page[chart.map][chart.key];
      return series ? [{ chart, series }] : [];
    }),
  );
  const shown = computed(() => tiles.value.find(({ chart }) => chart.widget === page.active));
  const hasHours = computed(() => page.active === CURRENT_SIGNAL.widget && page.hourlyPanelData.length > 0);
  const showHourlyData = computed(() => hasHours.value && page.dataDaysBack === 1);
  /** Always 24 hours, even if the newest day has only begun. A day without data is shown, too, as an empty chart. */
  const day = computed((): HourlyDay => {
    const { whichDay, hourlyPanelData } = page;
    // toDateString leaves out the time of day, so midnight from the calendar field finds a day
    // whose currentDate is 9:42 AM.
    const wanted = whichDay.toDateString();
    const found = hourlyPanelData.find(({ currentDate }) => currentDate.toDateString() === wanted);
    if (!found) return { currentDate: whichDay, dayBefore: new Date(whichDay.getTime() - DAY), signal: [] };
    const [from, to] = [found.dayBefore.getTime(), found.currentDate.getTime()];
    // The 24 hours can reach into the day before, so the readings of all days are joined, oldest
    // first. toReversed makes a copy; reverse would turn around the list in page itself.
    const hours = hourlyPanelData.toReversed().flatMap(({ signal }) => signal);
    // The start is excluded and the end included. From 12 June 9:42 to 13 June 9:42, the reading
    // of 12 June 9:42 is dropped, and those of 12 June 23:42 and 13 June 9:42 stay.
    return { ...found, signal: hours.filter(([at]) => at > from && at <= to) };
  });

  const chartTitle = computed(() => {
    if (!shown.value) return '';
    const { title, map, key } = shown.value.chart;
    if (map !== 'jsonHardwareData') return title;
    return `${key === 'ACVoltage' && isSmall(source.value) ? 'DC Voltage' : title} (${UNITS[map].short})`;
  });
  const chart = computed(() => {
    if (!shown.value) return undefined;
    const look = { chart: shown.value.chart, source: source.value, kind: page.kind };
    return showHourlyData.value ? drawHours(look, day.value) : drawDays(look, shown.value.series, page.dataDaysBack);
  });

  /** Only the signal has hourly data. */
  function show(widget: string): void {
    page.active = widget;
    // From the hours, another series goes back to 30 days, as it has none. A period of 7 stays 7.
    if (widget !== CURRENT_SIGNAL.widget && page.dataDaysBack === 1) page.dataDaysBack = 30;
  }
  function changeDayOfData(whichDay: Date): void {
    Object.assign(page, { whichDay, dataDaysBack: 1 });
  }
  /** Opens the hours of a day after a click on that day in the chart. */
  const jumpToHourlyView = computed(() => {
    const { time } = chart.value ?? {};
    // Undefined means that a click leads nowhere: there are no times, no hours, or the hours are
    // already shown.
    if (!time || !hasHours.value || showHourlyData.value) return undefined;
    return (index: number) => changeDayOfData(new Date(time.at[index]));
  });

  async function load(): Promise<void> {
    page.devicesIsBusy = true;
    try {
      await PanelDataService.getPanelStatistics(panel_id, page);
    } catch (failure) {
      // The message already explains why there is nothing to show.
      if (page.noStatisticsMessage) return;
      throw failure;
    }
    if (!PanelCapabilitiesService.supportsHourlyData(panel)) return;
    const days = await PanelDataService.getHourlyData(panel_id);
    if (!days.length) return;
    // Must come before the check below, because hasHours is computed from this list.
    page.hourlyPanelData = days;
    page.whichDay = days[0].currentDate;
    // If the user has chosen something else meanwhile, that stays.
    if (hasHours.value && page.dataDaysBack === 30) page.dataDaysBack = 1;
  }
  const reading = useReading('analytics', load, { isLater: !page.panelStatisticsData });

  return reactive({
    page,
    source,
    tiles,
    chart,
    chartTitle,
    hasHours,
    showHourlyData,
    day,
    jumpToHourlyView,
    start: reading.read,
    active: computed({ get: () => page.active, set: show }),
    whichDay: computed({
      get: () => dayOf(day.value.currentDate),
      // An emptied field changes nothing. A date with slashes is read as local midnight; with
      // dashes it would be UTC midnight, which in America is still the day before.
      set: (text: string | null) => text && changeDayOfData(new Date(text)),
    }),
    // Zero-padded year, month and day sort as text just as they do as dates. There must be hourly
    // data, or reading currentDate throws.
    isOffered: (text: string) =>
      text >= dayOf(page.hourlyPanelData.at(-1)!.currentDate) && text <= dayOf(page.hourlyPanelData[0].currentDate),
  });
}
