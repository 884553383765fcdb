import type { ProfilesFilter, UsersFilter } from '@/common/api/reporting';
import { type EventsFilter, ReportService } from '@/common/reports/report-service';
import type { Id } from '@/common/api/odata';
import { isLargePanel } from '@/common/config/panel-models';
import { sameId } from '@/common/lib/model';
import { UserService } from '@/common/session/user-service';

export interface Filters {
  UsersReport: UsersFilter;
  ProfilesReport: ProfilesFilter;
  EventsReport: EventsFilter;
}
export type ReportType = keyof Filters;

/** On other panels a user has a level. */
export const hasProfiles = (): boolean => isLargePanel(UserService.controlSystem?.panels?.[0]);

function typeOf(filter: NonNullable<typeof ReportService.filters>): ReportType {
  if ('profiles' in filter) return 'UsersReport';
  return 'subcategory_ids' in filter ? 'EventsReport' : 'ProfilesReport';
}

/** The browser's "Back" may lead to another report, or to one of another panel, than was asked for last. */
export function filterFor(type: string, panelId: Id) {
  const { filters } = ReportService;
  return filters && typeOf(filters) === type && sameId(filters.panel_id, panelId) ? filters : undefined;
}
