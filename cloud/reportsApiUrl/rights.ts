/*
 * Holds the rights that open each part of the reporting API, keyed by the name that stands in the
 * address. Names with the same needs share a list, and rightsFor looks a name up without judging
 * the caller.
 */
import type { Right } from '../access/rights';

const CUSTOMERS: readonly Right[] = ['canViewCustomers', 'canViewCustomersList'];
/**
 * canViewCustomersList is in this list and in the one above, so that right alone opens both
 * customers and systems, but not events.
 */
const SYSTEMS: readonly Right[] = ['canViewSystems', 'canViewCustomersList'];
const EVENTS: readonly Right[] = ['canViewSystems'];
const VIDEO: readonly Right[] = ['canViewVideoDevice'];
const APP_USERS: readonly Right[] = ['canViewUsers'];

/** The rights for each set, list or relation, by its name. One of them is enough. */
const NEEDED: Readonly<Record<string, readonly Right[]>> = {
  customer: CUSTOMERS,
  customers: CUSTOMERS,
  'hv.GetCustomerList': CUSTOMERS,
  'hv.GetDetailedCustomerList': CUSTOMERS,
  'hv.GetDetailedPanelMapData': CUSTOMERS,
  control_system: SYSTEMS,
  control_systems: SYSTEMS,
  panel: SYSTEMS,
  panels: SYSTEMS,
  'hv.GetControlSystems': SYSTEMS,
  'hv.GetPanels': SYSTEMS,
  'hv.GetPanelCountByModel': SYSTEMS,
  'hv.GetPanelCountByConnectionType': SYSTEMS,
  'hv.GetEvents': EVENTS,
  'hv.GetEventHistories': EVENTS,
  'hv.GetReportEvents': EVENTS,
  users: APP_USERS,
  panel_users: APP_USERS,
  'hv.GetCustomerUsers': APP_USERS,
  'hv.GetPersonUsers': ['canViewUsers', 'canViewPersonnel'],
  dealer_users: ['canViewPersonnel'],
  video_devices: VIDEO,
  third_party_video_devices: VIDEO,
  'hv.GetVideoDevices': VIDEO,
  'hv.GetThirdPartyVideoDevices': VIDEO,
  user_codes: ['canViewUserCodes', 'canReport'],
  profiles: ['canViewProfiles', 'canReport'],
  'hv.GetPanelStatistics': ['canViewSystemAnalytics'],
  'hv.GetPanelProgBackups': ['canViewProgramming'],
  audit_logs: ['canViewSystems', 'canViewPersonnel'],
  'hv.GetAuditLogs': ['canViewReportingAnalytics'],
  'hv.GetAuditLogsOfAppUsers': ['canViewReportingAnalytics'],
  'hv.GetAuditLogsOfPersonnel': ['canViewReportingAnalytics'],
  'hv.GetAuditLogsOfSystems': ['canViewReportingAnalytics'],
};

/**
 * The name can come from an address, so only the table's own keys count: 'constructor' gives
 * undefined and not an inherited function. Undefined means that the table has no entry, as for
 * `dealers`, which differs from an empty list.
 */
export const rightsFor = (name: string): readonly Right[] | undefined =>
  Object.hasOwn(NEEDED, name) ? NEEDED[name] : undefined;
