import type { Id } from '@/common/api/odata';
import type { EventKind, PanelItem } from '@/common/api/report-rows';
import { copy } from '@/common/lib/model';
import { ReportService } from '@/common/reports/report-service';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { named } from '@/common/ui/failures';
import { type Entry, laterSearch } from '@/common/widgets/entries';
import { localTimeOf, type Range } from '@/common/widgets/local-days';
import { useSessionStorage } from '@vueuse/core';
import { computed, reactive, toRefs } from 'vue';
import { type Filters, hasProfiles, type ReportType } from './report-types';

type Choices = readonly Entry<number>[];

/** Items may have the same name, none, or just their number as a name. So the number is always shown. */
function entryOf(kind: string, { record_number, name }: PanelItem): Entry<number> {
  const caption = `${kind} ${record_number}`;
  const saysMore = name && name.toLowerCase() !== caption.toLowerCase();
  return saysMore ? { value: record_number, label: name, caption } : { value: record_number, label: caption };
}
const numbers = (chosen: Choices) => chosen.map(({ value }) => value);

/** The beginning or the end of a report by the panel's clock. It is written like UTC, but never converted. */
const bound = (day: string, time: string, otherwise: string) =>
  day && `${localTimeOf(day).slice(0, 10)}T${time.slice(11, 19) || otherwise}Z`;

const NOTHING_CHOSEN = {
  userRpt: false,
  eventRpt: false,
  profilesRpt: false,
  profiles: [] as Choices,
  areas: [] as Choices,
  ofEvents: {
    kind: null as number | null,
    areas: [] as Choices,
    users: [] as Choices,
    zones: [] as Choices,
    dates: { from: '', to: '' } as Range,
    time_low: '',
    time_high: '',
  },
  /** Kept as well, because they contain the name of the chosen kind. */
  kinds: [] as EventKind[],
};
/**
 * The choices for the reports on a panel. They are kept until the browser's tab is closed, for users who come back from
 * a report.
 */
const keptFor = (panelId: number) => useSessionStorage(`reports:${panelId}`, copy(NOTHING_CHOSEN)).value;

/** The choice of events for a report. */
function useEvents(panel_id: number, kept: typeof NOTHING_CHOSEN) {
  const chosen = kept.ofEvents;
  /** By what else these events can be filtered: areas, users or zones. */
  const narrows = computed(
    () => kept.kinds.find((kind) => kind.subcategory_id === chosen.kind)?.event_report_client_filter,
  );
  const low = computed(() => bound(chosen.dates.from, chosen.time_low, '00:00:00'));
  const high = computed(() => bound(chosen.dates.to, chosen.time_high, '23:59:59'));

  return reactive({
    chosen,
    narrows,
    findKinds: laterSearch(async () => {
      const reading = ReportService.getFilteredEventSubcategories(panel_id);
      kept.kinds = await named('Unable to get the event types.', reading);
      return kept.kinds.map(({ subcategory_id, event_report_client_filter: { display_name } }) => ({
        value: subcategory_id,
        label: display_name,
      }));
    }),
    isInOrder: () => !low.value || !high.value || low.value < high.value,
    /** Leaves out choices that were made for another kind of events, and are hidden now. */
    filter: (): Filters['EventsReport'] => ({
      panel_id,
      subcategory_ids: chosen.kind === null ? [] : [chosen.kind],
      areas: narrows.value?.area ? numbers(chosen.areas) : [],
      users: narrows.value?.user ? numbers(chosen.users) : [],
      zones: narrows.value?.zone ? numbers(chosen.zones) : [],
      ...(low.value && { event_date_low: low.value }),
      ...(high.value && { event_date_high: high.value }),
    }),
  });
}

export function useReportConfig() {
  const states = useStates();
  const panel_id = Number(useParams().panel_id);
  const list = (kind: string, failed: string, read: (panelId: Id) => Promise<PanelItem[]>) =>
    laterSearch(async () => (await named(failed, read(panel_id))).map((item) => entryOf(kind, item)));

  const kept = keptFor(panel_id);
  const { userRpt, eventRpt, profilesRpt, profiles, areas } = toRefs(kept);
  const page = reactive({
    userRpt,
    eventRpt,
    profilesRpt,
    hasProfiles: hasProfiles(),
    profiles,
    areas,
    events: useEvents(panel_id, kept),

    findProfiles: list('Profile', 'Unable to get the profiles.', (id) => ReportService.getProfiles(id)),
    findAreas: list('Area', 'Unable to get the areas.', (id) => ReportService.getAreas(id)),
    findZones: list('Zone', 'Unable to get the zones.', (id) => ReportService.getZones(id)),
    findUsers: list('User', 'Unable to get the user codes.', (id) => ReportService.getUserCodes(id)),

    goToReportPage(report_type: ReportType) {
      const filters: { [T in ReportType]: () => Filters[T] } = {
        UsersReport: () => ({ panel_id, profiles: numbers(page.profiles) }),
        ProfilesReport: () => ({ panel_id, areas: numbers(page.areas) }),
        EventsReport: () => page.events.filter(),
      };
      ReportService.filters = filters[report_type]();
      return states.go('app.report-display', { report_type });
    },
  });
  return page;
}
