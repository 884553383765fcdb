import { type Id, utc } from '@/common/api/odata';
import { DealerODataAPI } from '@/common/api/reporting';
import { countOf } from './dealer-lists';

const { getConceptTotalCount, getControlSystems, getCustomers, getCustomerUsers, getDetailedCustomers } =
  DealerODataAPI;

export interface MonthCount {
  /** 1 to 12. */
  readonly month: number;
  readonly year: number;
  readonly count: number | undefined;
}

type CountMonth = (dealerId: Id, month: number, year: number) => Promise<MonthCount>;

/** Further logins of a person are hidden, so that each person is listed and counted only once. */
export const LISTED_USERS = 'hidden eq false';

/** Counts the rows whose date is within a month, in local time, like the dates in lists. */
const monthly =
  (list: Parameters<typeof countOf>[0], field: string, also = ''): CountMonth =>
  async (dealerId, month, year) => {
    const [from, to] = [month - 1, month].map((start) => utc(new Date(year, start, 1)));
    const $filter = `${field} ge ${from} and ${field} lt ${to}${also}`;
    return { month, year, count: await countOf(list, dealerId, { $filter }) };
  };

const REAL_TROUBLES = [
  "event_group/group eq 'Troubles'",
  "subcategory ne 'Event::Subcategory::SystemMessage::DailyReport'",
  "subcategory ne 'Event::Subcategory::SystemMessage::ModemReport'",
];

export const dealerCounts = {
  getNumberOfCustomersForDealer: (dealerId: Id) => countOf(getCustomers, dealerId),
  getNumberOfPanelsForDealer: (dealerId: Id) => countOf(DealerODataAPI.getPanels, dealerId),
  /** Includes systems without a panel. */
  getNumberOfSystemsForDealer: (dealerId: Id) => countOf(getControlSystems, dealerId),
  getNumberOfAppUsersForDealer: (dealerId: Id) => countOf(getCustomerUsers, dealerId, { $filter: LISTED_USERS }),
  /** The number of rows of any list of the dealer, by its name in the service's addresses. */
  getConceptTotalCount: (dealerId: Id, concept: string) => countOf(getConceptTotalCount, dealerId, { concept }),

  getCustomersAddedForMonth: monthly(getCustomers, 'created_at'),
  getSystemsAddedForMonth: monthly(getControlSystems, 'created_at'),
  getUsersSignedInForMonth: monthly(getCustomerUsers, 'last_sign_in_at', ` and ${LISTED_USERS}`),
  getAutomationSystemsAddedForMonth: monthly(
    getDetailedCustomers,
    'control_system_created_at',
    ' and services_manager_zwave_node_edit_enabled eq true',
  ),
  getTroublesForMonth: monthly(
    DealerODataAPI.getEvents,
    'created_at',
    REAL_TROUBLES.map((test) => ` and ${test}`).join(''),
  ),

  /** The counts of the current month and a number of months before it, newest first. */
  getCountForMonthPastRange(dealerId: Id, noOfMonths: number, apiCall: CountMonth): Promise<MonthCount[]> {
    const now = new Date();
    const months = Array.from({ length: noOfMonths + 1 }, (_, back) => {
      // Uses the first day of the month, as going back from a 31st would skip short months.
      const first = new Date(now.getFullYear(), now.getMonth() - back, 1);
      return apiCall(dealerId, first.getMonth() + 1, first.getFullYear());
    });
    return Promise.all(months);
  },
};
