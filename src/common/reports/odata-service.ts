/*
 * Reads customers, systems, staff and payments for screens that share them. Lists of a dealer go
 * through `allPages`, which adds the dealer's id and joins the pages. Payments go straight to
 * `getAllPages` without a dealer's id, and the peripheral counts are a single answer instead of a
 * list.
 */
import { contains, type Expanded, type Id, idText } from '@/common/api/odata';
import { AccountingReportsODataAPI, DealerODataAPI } from '@/common/api/reporting';
import type { CustomerRow, PanelRow, PeripheralCounts, SystemRow } from '@/common/api/report-rows';
import { allPages } from './dealer-lists';
import { OdataPageService } from './odata-page-service';

const { getControlSystems, getCustomers, getPersonnel, getSystemPeripheralsCount } = DealerODataAPI;

/**
 * Keep this in step with `$select` and `$expand` in `getControlSystems`: the cast there hides a
 * missing column from the compiler.
 */
type SystemWithPanel = Pick<SystemRow, 'id' | 'name' | 'address_1' | 'city' | 'state' | 'postal_code'> & {
  panels: Pick<
    PanelRow,
    'id' | 'account_prefix' | 'account_number' | 'hardware_model' | 'serial_number' | 'software_version'
  >[];
};

/**
 * The result is typed as full rows whatever `$select` says, so a caller that asks for fewer
 * columns must read only those.
 */
const customersWith = (dealerId: Id, $select = '*', $expand = ''): Promise<CustomerRow[]> =>
  allPages(getCustomers, dealerId, { $select, $expand });

/** Lists that are needed on screens of several subjects. */
export const ODataService = {
  /** Finds at most 100 customers by a part of their name or of the dealer's own number for them. */
  async getCustomersForDealer(dealerID: Id, searchFilter: string): Promise<CustomerRow[]> {
    return allPages(getCustomers, dealerID, {
      $filter: `${contains('name', searchFilter)} or ${contains('dealer_account', searchFilter)}`,
      $top: 100,
    });
  },

  /** The names of some customers, by their ids. */
  async getCustomerNames(dealerId: Id, ids: readonly number[]): Promise<Map<number, string>> {
    // Without ids there would be no condition to limit the customers.
    if (!ids.length) return new Map();
    // Repeated ids are asked for once: 7, 9 and 7 give two conditions.
    const $filter = [...new Set(ids)].map((id) => `id eq ${idText(id)}`).join(' or ');
    const rows = await allPages(getCustomers, dealerId, { $select: 'id,name', $filter });
    // Ids that weren't found are missing from the map, so `get` returns undefined for them.
    return new Map(rows.map(({ id, name }) => [id, name]));
  },

  async getControlSystems(dealerId: Id, customerId: Id): Promise<SystemWithPanel[]> {
    return allPages(getControlSystems, dealerId, {
      $filter: `customer_id eq ${idText(customerId)}`,
      $expand: 'panels($select=id,account_prefix,account_number,hardware_model,serial_number,software_version)',
      $select: 'id,name,address_1,city,state,postal_code',
    }) as Promise<Expanded<SystemRow, 'panels'>[]>;
  },

  getPersonnelIds: (dealerId: Id): Promise<{ id: number }[]> => allPages(getPersonnel, dealerId, { $select: 'id' }),

  // Narrows the row type to the ids that are really requested.
  getCustomerIdsAndControlSystemIds: (dealerId: Id): Promise<{ id: number; control_systems?: { id: number }[] }[]> =>
    customersWith(dealerId, 'id', 'control_systems($select=id)'),

  getCustomersForTemplateCreation: customersWith,
  getCustomersForModemUpgrade: customersWith,

  async getSystemPeripheralsCounts(DealerId: Id, ControlSystemId: Id): Promise<PeripheralCounts> {
    // Called directly, so the dealer's id must be passed here.
    const answer = await getSystemPeripheralsCount({
      dealer_id: idText(DealerId),
      control_system_id: idText(ControlSystemId),
    });
    // Takes out the OData annotation, which would otherwise turn up as a count when the entries
    // are gone through.
    const { '@odata.context': _, ...counts } = answer as PeripheralCounts & { '@odata.context'?: string };
    return counts;
  },

  accountingReports: {
    // The promise of the first page is passed on unawaited; `getAllPages` waits for it and follows
    // the links.
    getPayments: ($select?: string, $expand?: string) =>
      OdataPageService.getAllPages(AccountingReportsODataAPI.getPayments({ $select, $expand })),
    getScheduledPayments: ($select?: string, $expand?: string) =>
      OdataPageService.getAllPages(AccountingReportsODataAPI.getScheduledPayments({ $select, $expand })),
  },
};
