import type { OnProgress } from '@/common/api/job-service';
import { withProgress } from '@/common/api/notices';
import { type Id, idText, utc } from '@/common/api/odata';
import {
  DealerODataAPI,
  PanelODataAPI,
  type ProfilesFilter,
  ProfilesReportAPI,
  type UsersFilter,
  UsersReportAPI,
} from '@/common/api/reporting';
import type { PanelItem, PanelUserRow, ProfileRow, ReportEventRow } from '@/common/api/report-rows';
import { sameId } from '@/common/lib/model';
import { service } from '@/common/lib/service';
import { allPages, type List } from './dealer-lists';
import { OdataPageService } from './odata-page-service';

/** The events of a panel to report. An empty list means all. */
export interface EventsFilter {
  panel_id: number;
  areas?: number[];
  devices?: number[];
  outputs?: number[];
  users?: number[];
  zones?: number[];
  subcategory_ids?: number[];
  /** In the panel's local time, written as if it were UTC. */
  event_date_low?: string | null;
  event_date_high?: string | null;
}

/** An area to which a profile gives access. Profiles without any have one row without an area. */
export interface ProfileAreaRow {
  name: string;
  number: number;
  access_area_number: number | null;
  access_area_name: string | null;
}

const LISTS = [
  ['areas', 'event_detail_area_number'],
  ['devices', 'event_detail_device_number'],
  ['outputs', 'event_detail_output_number'],
  ['users', 'event_detail_user_number'],
  ['zones', 'event_detail_zone_number'],
  ['subcategory_ids', 'subcategory_id'],
] as const satisfies (readonly [keyof EventsFilter, string])[];

export function eventsFilterText(filter: EventsFilter): string {
  const { event_date_low: low, event_date_high: high } = filter;
  const lists = LISTS.filter(([list]) => filter[list]?.length).map(
    ([list, field]) => `( ${filter[list]!.map((number) => `${field} eq ${idText(number)}`).join(' or ')} )`,
  );
  return [
    `panel_id eq ${idText(filter.panel_id)}`,
    ...lists,
    ...(low ? [`event_event_at gt ${utc(new Date(low))}`] : []),
    ...(high ? [`event_event_at lt ${utc(new Date(high))}`] : []),
  ].join(' and ');
}

const mergeProfilesAndAreas = (profiles: readonly ProfileRow[], areas: readonly PanelItem[]): ProfileAreaRow[] =>
  profiles.flatMap(({ name, number, access_areas }) =>
    (access_areas.length ? access_areas : [null]).map((area) => ({
      name,
      number,
      access_area_number: area,
      access_area_name: areas.find(({ record_number }) => record_number === area)?.name ?? null,
    })),
  );

/** Reads a whole list, as a panel may have more zones or users than fit on a page. */
async function listOf<Row>(list: List<Row>, panelID: Id): Promise<Row[]> {
  return OdataPageService.getAllPages(list({ panel_id: idText(panelID) }));
}

/** The reports on a panel, and the filters that one screen passes to the next. */
class Reports {
  /** The filters of the report. Without them there is nothing to show. */
  filters?: UsersFilter | ProfilesFilter | EventsFilter;
  /** The areas last read, for the names in the profiles report. */
  areas?: { readonly panelID: Id; readonly list: PanelItem[] };

  signedOut(): void {
    this.filters = undefined;
    this.areas = undefined;
  }

  getPanel(panelID: Id) {
    return PanelODataAPI.getPanel({ panel_id: idText(panelID) });
  }
  getProfiles(panelID: Id) {
    return listOf(PanelODataAPI.getProfiles, panelID);
  }
  getUserCodes(panelID: Id) {
    return listOf(PanelODataAPI.getUserCodes, panelID);
  }
  getFilteredEventSubcategories(panelID: Id) {
    return listOf(PanelODataAPI.getFilteredEventSubcategories, panelID);
  }
  getZones(panelID: Id) {
    return listOf(PanelODataAPI.getZones, panelID);
  }
  async getAreas(panelID: Id): Promise<PanelItem[]> {
    const list = await listOf(PanelODataAPI.getAreas, panelID);
    this.areas = { panelID, list };
    return list;
  }

  /** Can only be called once, as it removes the filters. */
  async getUsersReport(onProgress?: OnProgress): Promise<PanelUserRow[]> {
    const filter = this.filters as UsersFilter;
    this.filters = undefined;
    return withProgress(UsersReportAPI.getReport(filter), onProgress);
  }

  async getProfilesReport(onProgress?: OnProgress): Promise<ProfileAreaRow[]> {
    const filter = this.filters as ProfilesFilter;
    const isKnown = sameId(this.areas?.panelID, filter.panel_id);
    // If the names can't be read, the numbers are shown.
    const areas = isKnown ? this.areas!.list : this.getAreas(filter.panel_id).catch(() => []);
    try {
      const profiles = await withProgress(ProfilesReportAPI.getReport(filter), onProgress);
      return mergeProfilesAndAreas(profiles, await areas);
    } catch (failure) {
      if (this.filters === filter) this.filters = undefined;
      throw failure;
    }
  }

  async getEventsReport(dealerId: Id): Promise<ReportEventRow[]> {
    return allPages(DealerODataAPI.getReportEvents, dealerId, {
      $filter: eventsFilterText(this.filters as EventsFilter),
      $select: 'subcategory_display_name, event_history_message, event_event_at, event_created_at',
    });
  }
}

export const ReportService = service(Reports);
