/*
 * Looks up login rows, each carrying its person's data, by building OData filters and collecting
 * all pages of the answer for the current dealer. The searches by id share one guarded filter
 * builder, while the text search and the personnel list write their own conditions.
 * `UserService.dealer_id` is read at each call, so a dealer must have been entered by then.
 */
import { contains, type Id, idText } from '@/common/api/odata';
import type { Person } from '@/common/api/people';
import { DealerODataAPI } from '@/common/api/reporting';
import type { PersonUserRow } from '@/common/api/report-rows';
import { allPages } from '@/common/reports/dealer-lists';
import { UserService } from '@/common/session/user-service';

const rowsWhere = ($filter: string): Promise<PersonUserRow[]> =>
  allPages(DealerODataAPI.getPersonUsers, UserService.dealer_id as Id, { $filter });

const rowsOf =
  (field: 'user_id' | 'customer_id' | 'person_id') =>
  async (id: Id): Promise<PersonUserRow[]> => {
    // The negated comparison also catches NaN, which `<= 0` would let through: '1 or 1 eq 1'
    // becomes NaN and is refused before it can reach the filter.
    if (!(Number(id) > 0)) throw new Error(`Nobody has the id "${id}"`);
    return rowsWhere(`${field} eq ${idText(id)}`);
  };

const SEARCH_FIELDS = ['person_email_address', 'person_first_name', 'person_last_name'];

/** All logins of the current dealer's people and customers, each with its person. */
export const PersonUsersService = {
  // The brackets keep the alternatives together, as `and` binds tighter than `or` in OData.
  searchAll: (searchText: string) =>
    rowsWhere(`(${SEARCH_FIELDS.map((field) => contains(field, searchText)).join(' or ')})`),

  /** Undefined if the dealer has no such login. */
  async getByUserId(userId: Id): Promise<PersonUserRow | undefined> {
    // Row ids are numbers, so an id given as '41201' has to be converted before the strict
    // comparison.
    return (await rowsOf('user_id')(userId)).find((row) => row.user_id === Number(userId));
  },
  getByCustomerId: rowsOf('customer_id'),
  getByPersonId: rowsOf('person_id'),
  getPersonnel: () => rowsWhere("user_accessible_type eq 'Dealer'"),

  // The id is the person's, not the login's, so an update made with it reaches the person behind
  // several logins.
  convertToVLAPIPerson: (row: PersonUserRow): Person => ({
    id: row.person_id,
    first_name: row.person_first_name,
    last_name: row.person_last_name,
    email_address: row.person_email_address,
  }),
};
