/*
 * Builds the queries behind the dealer's screens and returns typed rows. Column texts and relation
 * texts are shared constants, from which both the query and the row type are made. Most calls hand
 * a list of `DealerODataAPI` and these options to `allPages`, which adds the dealer's id and
 * follows the pages to the end; a few need just `firstPage`. Queries used by several calls, such
 * as `cameras` and `latestEvents`, stand above the exported object. Counts and map calls are
 * spread into that object, and no state is kept here.
 */
import { type Expanded, type Id, idText, type Selected, utc, type With } from '@/common/api/odata';
import type {
  CustomerListRow,
  CustomerRow,
  CustomerUserRow,
  EventHistoryRow,
  PanelRow,
  SystemRow,
  UserRow,
  VideoDeviceRow,
} from '@/common/api/report-rows';
import { DealerODataAPI } from '@/common/api/reporting';
import { dealerCounts, LISTED_USERS } from './dealer-counts';
import { allPages, firstPage } from './dealer-lists';
import { dealerMap } from './dealer-map';

export type { MonthCount } from './dealer-counts';
export type { CustomerMapRow } from './dealer-map';

const {
  getControlSystems,
  getCustomers,
  getCustomerUsers,
  getDetailedCustomerList,
  getEventHistories,
  getPanels,
  getVideoDevices,
} = DealerODataAPI;

// The types of the rows follow from these texts, so a column can only show what was asked for.
const NAMES = 'id,name';
/**
 * These texts also go into nested `$expand` options, so a column added to one of them widens each
 * query and each row type that uses it.
 */
const CONTACT = 'name,email';
const ADDRESS = 'name,postal_code,address_1,city,state,country';
const SIGNAL = 'panel_id,weakest_cell_signal,created_at';
const USER = 'app_used_at,last_sign_in_at,email,sign_in_count,hidden';
const USERS_CUSTOMER = 'name,email,address1,address2,city,state_province,postal_code,country,phone1,phone2';
const CAMERA = 'name,mac_address,model,checked_in_at,network_ready';
const LIST_WITH_ADDRESS =
  'customer_name,control_system_name,customer_email,customer_address1,customer_city,customer_state_province,customer_country,customer_postal_code';
const MASS_PROGRAMMING = 'customer_name,customer_id,control_system_name,control_system_id,panel_hardware_model';

interface NamedPlace {
  control_system: Selected<SystemRow, typeof NAMES> & { customer: Selected<CustomerRow, typeof NAMES> };
}
/**
 * Inside the parentheses of an `$expand`, options are separated by semicolons, while commas
 * separate columns and relations. The columns follow `NAMES` in both text and type, but the
 * nesting is written twice, so a relation added here must also be added to `NamedPlace`.
 */
const NAMED_PLACE = `control_system($select=${NAMES};$expand=customer($select=${NAMES}))`;
interface Place {
  control_system: Selected<SystemRow, typeof ADDRESS> & { customer: Selected<CustomerRow, typeof CONTACT> };
}
const PLACE = `control_system($select=${ADDRESS};$expand=customer($select=${CONTACT}))`;

/** A panel with its latest signal. */
interface PanelSignal extends Place {
  /**
   * A list, as a panel has many measurements. The queries below ask for `$top=1` within the
   * relation, so it holds one entry at most, and none for a panel that was never measured.
   */
  panel_statistics: Selected<NonNullable<PanelRow['panel_statistics']>[number], typeof SIGNAL>[];
}

/** The number of ids that fit into one address. */
const MOST_IDS = 50;

/** The same time of day a number of days ago, in local time. */
function daysBack(days: number): string {
  const then = new Date();
  // A day below 1 rolls back into earlier months: on 10 March, 30 days back sets day -20, which is
  // 8 February in a year without a leap day. Changing the date instead of subtracting hours keeps
  // the local time of day when the clocks change in between.
  then.setDate(then.getDate() - days);
  return utc(then);
}

const cameras = (dealerId: Id, $filter?: string): Promise<(Selected<VideoDeviceRow, typeof CAMERA> & Place)[]> =>
  allPages(getVideoDevices, dealerId, {
    $select: CAMERA,
    $expand: PLACE,
    $filter,
  });

const EVENT = 'message,created_at,updated_at';
type PastEvent = Selected<EventHistoryRow, typeof EVENT> & {
  /**
   * Events without a time can't appear, since the filter of `latestEvents` compares `event_at` and
   * a comparison with null fails. So this relation is typed as present.
   */
  _event: Pick<NonNullable<EventHistoryRow['_event']>, 'id' | 'event_at'>;
  panel: Selected<PanelRow, typeof NAMES> & NamedPlace;
};

/**
 * `$top` limits the whole list and not a page, so at most 100 events come back even if they arrive
 * in several pages. `group` is put between the quotes unchanged, which is why its type allows just
 * these two words.
 */
const latestEvents = (dealerId: Id, group: 'Troubles' | 'Alarms', days: number): Promise<PastEvent[]> =>
  allPages(getEventHistories, dealerId, {
    $filter: `_event/event_group/group eq '${group}' and _event/event_at gt ${daysBack(days)}`,
    $top: 100,
    $select: EVENT,
    $expand: `_event($select=id,event_at),panel($select=${NAMES};$expand=${NAMED_PLACE})`,
  });

/**
 * Systems with the full app are left out for both values of `hasArmingApp`, so no system is in
 * both lists, and the two together aren't all systems of the dealer.
 */
const systemsByApp = (
  dealerId: Id,
  hasArmingApp: boolean,
): Promise<Selected<CustomerListRow, typeof LIST_WITH_ADDRESS>[]> =>
  allPages(getDetailedCustomerList, dealerId, {
    $select: LIST_WITH_ADDRESS,
    $filter: `services_manager_full_app_enabled eq false and services_manager_arming_app_enabled eq ${hasArmingApp}`,
  });

/** The calls of the dealer's screens to the reporting service. They read lists completely. */
export const DashboardDataService = {
  ...dealerCounts,
  ...dealerMap,

  getCustomersForDealer: (dealerId: Id): Promise<CustomerRow[]> => allPages(getCustomers, dealerId),

  // Uses the same filter as `getNumberOfAppUsersForDealer`, so that the list and the count agree.
  // Change it in `LISTED_USERS`, not here.
  getDealersCustomerUsers: (
    dealerId: Id,
  ): Promise<(Selected<CustomerUserRow, typeof USER> & { customer: Selected<CustomerRow, typeof USERS_CUSTOMER> })[]> =>
    allPages(getCustomerUsers, dealerId, {
      $select: USER,
      $expand: `customer($select=${USERS_CUSTOMER})`,
      $filter: LISTED_USERS,
    }),

  // This and the next call resolve to the page itself and not to its rows, so callers take them
  // from `value`. Further pages aren't followed.
  getPanelCountByModel: (dealerId: Id) => firstPage(DealerODataAPI.getPanelCountByModel, dealerId),
  getPanelCountByConnectionType: (dealerId: Id) => firstPage(DealerODataAPI.getPanelCountByConnectionType, dealerId),

  /** The panels that already have this receiver and account number. */
  async getPanelsByAccountNumberForDealer(
    dealerId: Id,
    accountPrefix: Id,
    accountNumber: Id,
  ): Promise<readonly Pick<PanelRow, 'id' | 'control_system'>[]> {
    const $filter = `account_prefix eq ${idText(accountPrefix)} and account_number eq ${idText(accountNumber)}`;
    const $expand = 'control_system($select=name)';
    // An empty list means that no panel on the first page has this combination. Later pages aren't
    // read.
    return (await firstPage(getPanels, dealerId, { $select: 'id', $expand, $filter })).value;
  },

  getPanelsForDealer: (dealerId: Id): Promise<Expanded<PanelRow, 'control_system'>[]> =>
    allPages(getPanels, dealerId, { $expand: 'control_system($select=id,name,postal_code)' }),

  // Without a `$select`, all columns of the panel arrive along with the names of its system and
  // customer.
  getPanelsNeverConnectedForDealer: (dealerId: Id): Promise<With<PanelRow, NamedPlace>[]> =>
    allPages(getPanels, dealerId, { $filter: 'arming_system eq null', $expand: NAMED_PLACE }),

  // A panel whose `last_hold_at` is null isn't found here, as null is never less than a date in
  // OData.
  getPanelsNotConnectedInDaysForDealer: (dealerId: Id, ageInDays = 30): Promise<With<PanelRow, NamedPlace>[]> =>
    allPages(getPanels, dealerId, { $filter: `last_hold_at lt ${daysBack(ageInDays)}`, $expand: NAMED_PLACE }),

  /** Each with the app user who was active last. */
  getSystemsWithoutAppUse: (
    dealerId: Id,
    ageInDays = 30,
  ): Promise<(Place & { panel_users: Pick<UserRow, 'last_sign_in_at'>[] })[]> =>
    allPages(getPanels, dealerId, {
      $select: 'panel_users',
      $filter: `not panel_users/any(p:p/last_sign_in_at gt ${daysBack(ageInDays)})`,
      $expand: `${PLACE},panel_users($select=last_sign_in_at;$top=1;$orderby=last_sign_in_at desc)`,
    }),

  /** Each with its latest weak measurement. */
  getPanelsWithLowCellSignal: (dealerId: Id): Promise<PanelSignal[]> =>
    allPages(getPanels, dealerId, {
      $select: 'panel_statistics',
      $filter: 'panel_statistics/any(p:p/weakest_cell_signal ge 90)',
      $expand: `${PLACE},panel_statistics($select=${SIGNAL};$filter=weakest_cell_signal ge 90;$orderby=created_at desc;$top=1)`,
    }),

  /** Each with its latest measurement. */
  async getPanelsWithSignal(dealerId: Id, panelIds: readonly Id[]): Promise<PanelSignal[]> {
    // 120 ids give three parts of 50, 50 and 20. Without ids there are no parts, so no call is
    // made and the result is empty.
    const parts = Array.from({ length: Math.ceil(panelIds.length / MOST_IDS) }, (_, part) =>
      panelIds.slice(part * MOST_IDS, (part + 1) * MOST_IDS),
    );
    // The calls for all parts start at once, and each follows its own pages.
    const lists = parts.map((ids) =>
      allPages(getPanels, dealerId, {
        $select: 'panel_statistics',
        $filter: ids.map((id) => `id eq ${idText(id)}`).join(' or '),
        $expand: `${PLACE},panel_statistics($select=${SIGNAL};$orderby=created_at desc;$top=1)`,
      }),
    );
    // The parts stay in order, but within a part the service decides the order, and unknown ids
    // have no row. So match rows by the `panel_id` of their measurement, not by position. If one
    // part fails, the whole call fails.
    return (await Promise.all(lists)).flat() as PanelSignal[];
  },

  // As the method is async, an exception while the filter is built also reaches the caller as a
  // rejected promise.
  async getSystemsForCustomer(dealerId: Id, customerId: Id): Promise<Expanded<SystemRow, 'panels'>[]> {
    return allPages(getControlSystems, dealerId, {
      $filter: `customer_id eq ${idText(customerId)}`,
      $expand: 'panels',
    });
  },

  /** Returns at most one row. */
  async getDealerSystemsCreatedAtDate(
    dealerId: Id,
    controlSystemId: Id,
  ): Promise<Pick<SystemRow, 'id' | 'customer_id' | 'created_at'>[]> {
    // An id that isn't among the dealer's systems gives an empty list, so check for a row before
    // using it.
    return allPages(getControlSystems, dealerId, {
      $select: 'id,customer_id,created_at',
      $filter: `id eq ${idText(controlSystemId)}`,
    });
  },

  /** Since midnight, local time. */
  getSystemsAddedForDay: (
    dealerId: Id,
  ): Promise<
    (Selected<SystemRow, typeof ADDRESS | 'created_at'> & { customer: Selected<CustomerRow, typeof CONTACT> })[]
  > =>
    allPages(getControlSystems, dealerId, {
      $select: `${ADDRESS},created_at`,
      $expand: `customer($select=${CONTACT})`,
      $filter: `created_at ge ${utc(new Date().setHours(0, 0, 0, 0))}`,
    }),

  /** The systems installed recently for which this field is known. */
  getInstalls: (
    dealerId: Id,
    field: 'primary_installer_full_name' | 'sales_person_full_name' | 'installation_type',
  ): Promise<With<Expanded<SystemRow, 'panels'>, { customer: Selected<CustomerRow, typeof NAMES> }>[]> =>
    allPages(getControlSystems, dealerId, {
      $expand: `panels,customer($select=${NAMES})`,
      $filter: `installed_at gt now(-28) and ${field} ne null`,
    }),

  getDealerSystemsForMassProg: (dealerId: Id): Promise<Selected<CustomerListRow, typeof MASS_PROGRAMMING>[]> =>
    allPages(getDetailedCustomerList, dealerId, { $select: MASS_PROGRAMMING }),
  getSystemsWithoutApps: (dealerId: Id) => systemsByApp(dealerId, false),
  getSystemsWithArmingApp: (dealerId: Id) => systemsByApp(dealerId, true),

  getEventsForDealer: (dealerId: Id) => allPages(DealerODataAPI.getEvents, dealerId),
  // One day means since this time yesterday, unlike `getSystemsAddedForDay`, which starts at
  // midnight.
  getTroubleEventsForDealer: (dealerId: Id, lastDays = 1) => latestEvents(dealerId, 'Troubles', lastDays),
  getAlarmEventsForDealer: (dealerId: Id) => latestEvents(dealerId, 'Alarms', 1),

  getVideoDevicesForDealer: (dealerId: Id) => cameras(dealerId),
  // A camera whose `network_ready` is null fits neither this filter nor the next, so the two lists
  // can be shorter together than `getVideoDevicesForDealer`.
  camerasOnlineNow: (dealerId: Id) => cameras(dealerId, 'network_ready eq true'),
  camerasNotOnlineNow: (dealerId: Id) => cameras(dealerId, 'network_ready eq false'),
};
