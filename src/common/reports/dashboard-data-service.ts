import { type Expanded, type Id, idText, utc } from '@/common/api/odata';
import type {
  CustomerListRow,
  CustomerRow,
  CustomerUserRow,
  EventHistoryRow,
  PanelRow,
  SystemRow,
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

type SystemOfCustomer = Expanded<SystemRow, 'customer'>;
type PanelOfCustomer = PanelRow & { control_system: SystemOfCustomer };

const SYSTEM_AND_CUSTOMER = 'control_system($select=id,name;$expand=customer($select=id,name))';
const ADDRESS_AND_CUSTOMER =
  'control_system($select=name,postal_code,address_1,city,state,country;$expand=customer($select=name,email))';
const LIST_WITH_ADDRESS =
  'customer_name, control_system_name, customer_email, customer_postal_code, customer_address1, customer_city, ' +
  'customer_state_province, customer_country, customer_postal_code';

/** The number of ids that fit into one address. */
const MOST_IDS = 50;

/** The same time of day a number of days ago, in local time. */
function daysBack(days: number): string {
  const then = new Date();
  then.setDate(then.getDate() - days);
  return utc(then);
}

const cameras = (dealerId: Id, $filter?: string): Promise<(VideoDeviceRow & { control_system: SystemOfCustomer })[]> =>
  allPages(getVideoDevices, dealerId, {
    $select: 'name,mac_address,model,checked_in_at,network_ready',
    $expand: ADDRESS_AND_CUSTOMER,
    $filter,
  });

type PastEvent = Expanded<EventHistoryRow, '_event'> & { panel: PanelOfCustomer };

const latestEvents = (dealerId: Id, group: 'Troubles' | 'Alarms', days: number): Promise<PastEvent[]> =>
  allPages(getEventHistories, dealerId, {
    $filter: `_event/event_group/group eq '${group}' and _event/event_at gt ${daysBack(days)}`,
    $top: 100,
    $select: 'message,created_at,updated_at',
    $expand: `_event($select=id,event_at),panel($select=name,id;$expand=${SYSTEM_AND_CUSTOMER})`,
  });

const systemsByApp = (dealerId: Id, hasArmingApp: boolean): Promise<CustomerListRow[]> =>
  allPages(getDetailedCustomerList, dealerId, {
    $select: LIST_WITH_ADDRESS,
    $filter: `services_manager_full_app_enabled eq false and services_manager_arming_app_enabled eq ${hasArmingApp}`,
  });

/** The calls of the dealer's screens to the reporting service. They read lists completely. */
export const DashboardDataService = {
  ...dealerCounts,
  ...dealerMap,

  getCustomersForDealer: (dealerId: Id): Promise<CustomerRow[]> => allPages(getCustomers, dealerId),

  getDealersCustomerUsers: (dealerId: Id): Promise<Expanded<CustomerUserRow, 'customer'>[]> =>
    allPages(getCustomerUsers, dealerId, {
      $select: 'app_used_at,last_sign_in_at,email,sign_in_count,hidden',
      $expand: 'customer($select=name,email,address1,address2,city,state_province,postal_code,country,phone1,phone2)',
      $filter: LISTED_USERS,
    }),

  getPanelCountByModel: (dealerId: Id) => firstPage(DealerODataAPI.getPanelCountByModel, dealerId),
  getPanelCountByConnectionType: (dealerId: Id) => firstPage(DealerODataAPI.getPanelCountByConnectionType, dealerId),

  /** The panels that already have this receiver and account number. */
  async getPanelsByAccountNumberForDealer(
    dealerId: Id,
    accountPrefix: Id,
    accountNumber: Id,
  ): Promise<readonly Pick<PanelRow, 'id'>[]> {
    const $filter = `account_prefix eq ${idText(accountPrefix)} and account_number eq ${idText(accountNumber)}`;
    return (await firstPage(getPanels, dealerId, { $select: 'id', $filter })).value;
  },

  getPanelsForDealer: (dealerId: Id): Promise<Expanded<PanelRow, 'control_system'>[]> =>
    allPages(getPanels, dealerId, { $expand: 'control_system($select=id,name,postal_code)' }),

  getPanelsNeverConnectedForDealer: (dealerId: Id): Promise<PanelOfCustomer[]> =>
    allPages(getPanels, dealerId, { $filter: 'arming_system eq null', $expand: SYSTEM_AND_CUSTOMER }),

  getPanelsNotConnectedInDaysForDealer: (dealerId: Id, ageInDays = 30): Promise<PanelOfCustomer[]> =>
    allPages(getPanels, dealerId, { $filter: `last_hold_at lt ${daysBack(ageInDays)}`, $expand: SYSTEM_AND_CUSTOMER }),

  /** Each with the app user who was active last. */
  getSystemsWithoutAppUse: (dealerId: Id, ageInDays = 30): Promise<Expanded<PanelOfCustomer, 'panel_users'>[]> =>
    allPages(getPanels, dealerId, {
      $select: 'panel_users',
      $filter: `not panel_users/any(p:p/last_sign_in_at gt ${daysBack(ageInDays)})`,
      $expand: `${ADDRESS_AND_CUSTOMER},panel_users($select=last_sign_in_at;$top=1;$orderby=last_sign_in_at desc)`,
    }),

  /** Each with its latest weak measurement. */
  getPanelsWithLowCellSignal: (dealerId: Id): Promise<Expanded<PanelOfCustomer, 'panel_statistics'>[]> =>
    allPages(getPanels, dealerId, {
      $select: 'panel_statistics',
      $filter: 'panel_statistics/any(p:p/weakest_cell_signal ge 90)',
      $expand:
        `${ADDRESS_AND_CUSTOMER},panel_statistics($select=panel_id,weakest_cell_signal, created_at;` +
        '$filter=weakest_cell_signal ge 90;$orderby=created_at desc;$top=1)',
    }),

  /** Each with its latest measurement. */
  async getPanelsWithSignal(
    dealerId: Id,
    panelIds: readonly Id[],
  ): Promise<Expanded<PanelOfCustomer, 'panel_statistics'>[]> {
    const parts = Array.from({ length: Math.ceil(panelIds.length / MOST_IDS) }, (_, part) =>
      panelIds.slice(part * MOST_IDS, (part + 1) * MOST_IDS),
    );
    const lists = parts.map((ids) =>
      allPages(getPanels, dealerId, {
        $select: 'panel_statistics',
        $filter: ids.map((id) => `id eq ${idText(id)}`).join(' or '),
        $expand:
          `${ADDRESS_AND_CUSTOMER},panel_statistics($select=panel_id,weakest_cell_signal, created_at;` +
          '$orderby=created_at desc;$top=1)',
      }),
    );
    return (await Promise.all(lists)).flat() as Expanded<PanelOfCustomer, 'panel_statistics'>[];
  },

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
    return allPages(getControlSystems, dealerId, {
      $select: 'id,customer_id,created_at',
      $filter: `id eq ${idText(controlSystemId)}`,
    });
  },

  /** Since midnight, local time. */
  getSystemsAddedForDay: (dealerId: Id): Promise<SystemOfCustomer[]> =>
    allPages(getControlSystems, dealerId, {
      $select: 'postal_code,address_1,city,state,country,name,created_at',
      $expand: 'customer($select=name,email)',
      $filter: `created_at ge ${utc(new Date().setHours(0, 0, 0, 0))}`,
    }),

  /** The systems installed recently for which this field is known. */
  getInstalls: (
    dealerId: Id,
    field: 'primary_installer_full_name' | 'sales_person_full_name' | 'installation_type',
  ): Promise<Expanded<SystemRow, 'panels' | 'customer'>[]> =>
    allPages(getControlSystems, dealerId, {
      $expand: 'panels,customer($select=name,id)',
      $filter: `installed_at gt now(-28) and ${field} ne null`,
    }),

  getDealerSystemsForMassProg: (
    dealerId: Id,
  ): Promise<
    Pick<
      CustomerListRow,
      'customer_name' | 'customer_id' | 'control_system_name' | 'control_system_id' | 'panel_hardware_model'
    >[]
  > =>
    allPages(getDetailedCustomerList, dealerId, {
      $select: 'customer_name,customer_id,control_system_name,control_system_id,panel_hardware_model',
    }),
  getSystemsWithoutApps: (dealerId: Id) => systemsByApp(dealerId, false),
  getSystemsWithArmingApp: (dealerId: Id) => systemsByApp(dealerId, true),

  getEventsForDealer: (dealerId: Id) => allPages(DealerODataAPI.getEvents, dealerId),
  getTroubleEventsForDealer: (dealerId: Id, lastDays = 1) => latestEvents(dealerId, 'Troubles', lastDays),
  getAlarmEventsForDealer: (dealerId: Id) => latestEvents(dealerId, 'Alarms', 1),

  getVideoDevicesForDealer: (dealerId: Id) => cameras(dealerId),
  camerasOnlineNow: (dealerId: Id) => cameras(dealerId, 'network_ready eq true'),
  camerasNotOnlineNow: (dealerId: Id) => cameras(dealerId, 'network_ready eq false'),
};
