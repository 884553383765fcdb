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

/** Whether the panel's users have profiles. On other panels they have a level. */
export const hasProfiles = (): boolean => isLargePanel(UserService.controlSystem?.panels?.[0]);

function typeOf(filter: NonNullable<typeof ReportService.filters>): ReportType {
  if ('profiles' in filter) return 'UsersReport';
  return 'subcategory_ids' in filter ? 'EventsReport' : 'ProfilesReport';
}

/** The filters that were chosen last, if they belong to this report and this panel. "Back" may lead to another one. */
export function filterFor(type: string, panelId: Id) {
  const { filters } = ReportService;
  return filters && typeOf(filters) === type && sameId(filters.panel_id, panelId) ? filters : undefined;
}
