/*
 * Turns the report type and panel id in the address into what a report page shows: a title,
 * columns, an order and rows. The type selects one of three builders, each tying a read of
 * ReportService to the columns that fit its rows. The filters don't travel as arguments: they are
 * kept in ReportService and have to be set there before a read starts. If they don't fit the
 * address, nothing is read and the page for generating reports opens instead.
 */
import type { Id } from '@/common/api/odata';
import type { PanelUserRow, ReportEventRow } from '@/common/api/report-rows';
import { type ProfileAreaRow, ReportService } from '@/common/reports/report-service';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { useReading } from '@/common/ui/reading';
import type { Column, Order } from '@/common/widgets/table/columns';
import { localTimeOf } from '@/common/widgets/local-days';
import { asDateTime, asLiteralDateTime, dashProperty } from '../../tables/table-cells';
import { filterFor, hasProfiles, type ReportType } from './report-types';

interface Report<Row> {
  readonly read: () => Promise<readonly Row[]>;
  readonly columns: readonly Column<Row>[];
  readonly order: readonly Order[];
}
/** Each report has its own type of rows. Only its columns need to know that, and not the table. */
const report = <Row extends object>(typed: Report<Row>) => typed as unknown as Report<object>;
/**
 * The path is also the key, and `order` names columns by their key, as in 'name' or '-time'.
 */
const column = <Row>(label: string, path: string): Column<Row> => ({ key: path, label, ...dashProperty(path) });

/**
 * A function and not a constant, because `hasProfiles` looks at the current system, which may be
 * another one the next time a report opens.
 */
const users = () =>
  report<PanelUserRow>({
    read: () => ReportService.getUsersReport(),
    columns: [
      { key: 'record_number', label: 'User Number', value: ({ record_number }) => record_number },
      column('User Name', 'name'),
      ...(hasProfiles()
        ? [1, 2, 3, 4].map((number) => column<PanelUserRow>(`Profile ${number}`, `profile${number}_name`))
        : [column<PanelUserRow>('User Level', 'user_level')]),
    ],
    order: ['record_number', 'name'],
  });

const profiles = () =>
  report<ProfileAreaRow>({
    read: () => ReportService.getProfilesReport(),
    columns: [
      column('Profile Name', 'name'),
      { key: 'number', label: 'Profile Number', value: ({ number }) => number },
      column('Access Area Number', 'access_area_number'),
      column('Access Area Name', 'access_area_name'),
    ],
    order: ['name'],
  });

const TIME = 'MM/dd/yyyy h:mm a';
/** The time on the panel's clock. If that is unknown: when the cloud got the event, in local time. */
const onPanel = asLiteralDateTime<ReportEventRow>('event_event_at', TIME);
const here = asDateTime('event_created_at', TIME);

const events = (dealerId: Id) =>
  report<ReportEventRow>({
    read: () => ReportService.getEventsReport(dealerId),
    columns: [
      column('Event', 'subcategory_display_name'),
      column('Message', 'event_history_message'),
      {
        key: 'time',
        label: 'Event Time',
        value: ({ event_event_at, event_created_at }) => event_event_at ?? localTimeOf(event_created_at),
        // Chosen for each row, so one report can mix events with and without a time from the
        // panel.
        text: (row) => (row.event_event_at ? onPanel : here).text!(row),
      },
    ],
    order: ['-time'],
  });

/**
 * As a Record over ReportType, this doesn't compile until a new type of report has its builder
 * here. Builders that need no dealer ignore the argument.
 */
const REPORTS: Record<ReportType, (dealerId: Id) => Report<object>> = {
  UsersReport: users,
  ProfilesReport: profiles,
  EventsReport: events,
};

export const FAILED =
  'Unable to Retrieve Report Data. Please try refining your search criteria or report this issue to support.';

/** Undefined if the report was not requested on the page before, for example after a reload. Then that page opens. */
export function useReportDisplay() {
  const { report_type, panel_id } = useParams();
  const filter = filterFor(report_type, panel_id);
  if (!filter) {
    // Replaces the entry in the history, because "Back" would otherwise return to this address and
    // be sent away again.
    void useStates().go('app.report-gen', undefined, { replace: true });
    return undefined;
  }
  // The cast holds because `filterFor` has compared `report_type` with the type of the filters, so
  // an unknown type has already left above.
  const { read, columns, order } = REPORTS[report_type as ReportType](UserService.dealer_id!);
  // 'EventsReport' gives 'Events', which appears in the title and, as 'events', names what is
  // being read.
  const items = report_type.replace('Report', '');
  const rows = useReading(
    items.toLowerCase(),
    () => {
      ReportService.filters = filter; // some reports remove what they have used
      return read();
    },
    { failed: FAILED },
  );
  return { title: `${items} Report for ${UserService.controlSystem?.name}`, items, columns, order, rows };
}
