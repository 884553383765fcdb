/*
 * Checks how lists and records are filtered, sorted, expanded, counted and paged, and how
 * addresses are read. Most tests send their options through `ask`, which puts them into a full
 * address and queries the three `systems` below, so the expected ids depend on the details of
 * those records. The paging test builds its own longer list and follows the links from page to
 * page.
 */
import { expect, test } from 'vitest';
import { readAddress } from './address';
import { answerList, answerRecord, type Asked, type ListAnswer } from './answer';
import { readQuery } from './query';
import { QueryError } from './query-error';

/**
 * A fixed time makes `now(-14)` mean 6 March 2025 at noon, between the creation of systems 1 and
 * 2.
 */
const now = Date.parse('2025-03-20T12:00:00Z');
/**
 * The quote must be doubled in a filter, and the null email tests comparisons with null through a
 * relation.
 */
const anna = { id: 7, name: "O'Neil & Sons", email: null };
/**
 * Account numbers come as text and as numbers, so the filters also compare across types: '0123'
 * equals 123, and 4567 contains '456'.
 */
const panel = (id: number, account: number | string, signals: number[]) => ({
  id,
  account_number: account,
  panel_statistics: () => signals.map((weakest_cell_signal) => ({ panel_id: id, weakest_cell_signal })),
});
/**
 * The third system has no name, customer or panels, so it shows how filters, sorting and `$expand`
 * treat null and empty lists.
 */
const systems = [
  {
    id: 1,
    name: 'Hood River Cabin',
    created_at: '2025-03-01T00:00:00.000Z',
    installation_type: 'NEW',
    trouble: 1,
    customer: () => anna,
    panels: () => [panel(11, '0123', [40, 95, 91])],
  },
  {
    id: 2,
    name: "O'Neil cabin",
    created_at: '2025-03-19T08:30:00Z',
    installation_type: null,
    trouble: 0,
    customer: () => anna,
    panels: () => [panel(12, 4567, [10]), panel(13, 9, [])],
  },
  {
    id: 3,
    name: null,
    created_at: '2024-12-31T23:59:59Z',
    installation_type: 'TAKEOVER',
    trouble: 0,
    customer: () => null,
    panels: () => [],
  },
];

/**
 * `URLSearchParams` encodes the options as a client would, and `more` can replace the address, the
 * time or the page size.
 */
function ask(options: Record<string, string>, more: Partial<Asked> = {}): ListAnswer {
  const url = `http://x/cloud/reportsApiUrl/api/v1/dealers(741)/hv.GetControlSystems?${new URLSearchParams(options)}`;
  return answerList(systems, { url, now, ...more });
}
const idsOf = ({ value }: ListAnswer) => value.map((row) => (row as { id: number }).id);

// Some rows depend on fine points. `id eq 1 or id eq 2 and id eq 3` finds 1, but read strictly
// from left to right it would find nothing. The row with `not panels/any` drops system 1 for its
// signals 95 and 91, and keeps system 3, which has no panels at all. `constructor` equals null
// because inherited properties are no fields.
test.each([
  ['', [1, 2, 3]],
  ["contains(name,'CABIN')", [1, 2]],
  ["contains(name,'cäbin')", [1, 2]],
  ["contains(name,'')", [1, 2]],
  ["(contains(name,'o''neil') or contains(name,'river')) and (contains(name,'cabin'))", [1, 2]],
  ["contains(cast(id, 'Edm.String'), '3')", [3]],
  ["contains(customer/name,'& sons') and id ne 2", [1]],
  ['id eq 1 or id eq 2 and id eq 3', [1]],
  ['( id eq 1 or  id eq 3 ) and (trouble eq 0)', [3]],
  ['name eq null', [3]],
  ["name ne 'x' and customer/email eq null", [1, 2, 3]],
  ['id ge 2 and id lt 3', [2]],
  ['created_at gt 2025-03-01T00:00:00Z', [2]],
  ['created_at ge 2025-03-01T00:00:00.000Z and created_at le 2025-03-19T08:30:00Z', [1, 2]],
  ['created_at gt now(-14) and  installation_type eq null', [2]],
  ['month(created_at) eq 12 and year(created_at) eq 2024', [3]],
  ["installation_type eq Maker.Enums.installation_type'NEW'", [1]],
  ["panels/any(b:contains(b/account_number,'456' ))", [2]],
  ['panels/any(p:p/account_number eq 123)', [1]],
  ['not panels/any(p:p/panel_statistics/any(s:s/weakest_cell_signal ge 90 and p/id eq 11))', [2, 3]],
  ["constructor eq null and toString/name ne 'toString'", [1, 2, 3]],
])('a filter finds the records it describes: %s', ($filter, ids) => {
  expect(idsOf(ask({ $filter }))).toEqual(ids);
});

// The mistakes lie at different stages: `;` is no token, `2025-13-01` looks like a time but is
// none, and `id is 1` leaves words over after a complete expression. An unknown option like
// `$order` is refused as well.
test.each([
  { $filter: 'id eq' },
  { $filter: '(id eq 1' },
  { $filter: 'id eq 1)' },
  { $filter: 'id is 1' },
  { $filter: "name eq 'O'Neil'" },
  { $filter: "name eq 'open" },
  { $filter: "sounds(name,'x')" },
  { $filter: 'contains(name)' },
  { $filter: 'created_at gt 2025-13-01T00:00:00Z' },
  { $filter: 'id eq 1; drop' },
  { $expand: 'customer($select=id' },
  { $expand: 'customer(id)' },
  { $expand: 'dealer' },
  { $orderby: 'id down' },
  { $top: 'ten' },
  { $order: 'id' },
])('a question that can’t be read is refused, not answered with nothing: %o', (options) => {
  expect(() => ask(options as unknown as Record<string, string>)).toThrow(QueryError);
});

test('a record shows the fields selected, and what is related to it only when expanded', () => {
  const first = (options: Record<string, string>) => ask({ $filter: 'id eq 1', ...options }).value[0];
  // Without `$expand` a record shows its plain fields, so the relations are taken out of the
  // expected result.
  const { customer: _, panels: __, ...fields } = systems[0];
  expect(first({})).toEqual(fields);
  expect(first({ $select: '*', $expand: '' })).toEqual(fields);
  // Selecting `panels` does not expand it, and an empty `$select` within `customer` shows the
  // customer's full record.
  expect(first({ $select: 'name, id,panels', $expand: 'customer($select=)' })).toEqual({
    id: 1,
    name: 'Hood River Cabin',
    customer: anna,
  });
  // Options within brackets are separated by semicolons. Of the signals 40, 95 and 91 the filter
  // keeps the last two, the order puts 91 first, and `$top` leaves that one.
  const statistics =
    '$select=weakest_cell_signal;$filter=weakest_cell_signal ge 90;$orderby=weakest_cell_signal;$top=1';
  expect(
    first({ $select: 'id', $expand: `panels($select=id;$expand=panel_statistics(${statistics})),customer` }),
  ).toEqual({
    id: 1,
    panels: [{ id: 11, panel_statistics: [{ weakest_cell_signal: 91 }] }],
    customer: anna,
  });
  expect(ask({ $select: 'id', $expand: 'customer' }).value[2]).toEqual({ id: 3, customer: null });
  const url = 'http://x/api/v1/control_systems(1)';
  expect(answerRecord(systems[0], readQuery([['$select', 'id']], now), { url })).toEqual({
    '@odata.context': 'http://x/api/v1/$metadata',
    id: 1,
  });
});

// Null sorts before any name, and so comes last with `desc`. In the last row systems 1 and 2 share
// a customer, so the second criterion decides between them.
test.each([
  ['name', [3, 1, 2]],
  ['id desc', [3, 2, 1]],
  ['trouble asc, created_at desc', [2, 3, 1]],
  ['customer/name desc,id desc', [2, 1, 3]],
])('a list comes in the order asked for: %s', ($orderby, ids) => {
  expect(idsOf(ask({ $orderby }))).toEqual(ids);
});

test('a count comes without records', () => {
  // The count covers what the filter finds, here systems 2 and 3, however few records `$top` lets
  // through.
  expect(ask({ $count: 'true', $top: '0', $filter: 'trouble eq 0' })).toMatchObject({ '@odata.count': 2, value: [] });
});

test('next links lead through all that was asked for, and carry the token themselves', () => {
  const many = Array.from({ length: 12 }, (_, id) => ({ id, name: `R&D + ${id}` }));
  function pagesOf(options: string): ListAnswer[] {
    const pages: ListAnswer[] = [];
    let url: string | undefined = `http://x/api/v1/customers?auth_token=a%2Bb&${options}`;
    // Follows the links exactly as given, so the token and the other options must survive in them
    // until a page has no link.
    while (url) {
      const page = answerList(many, { url, pageSize: 4 });
      pages.push(page);
      url = page['@odata.nextLink'];
    }
    return pages;
  }
  const all = pagesOf('$select=id');
  expect(all.map(idsOf)).toEqual([
    [0, 1, 2, 3],
    [4, 5, 6, 7],
    [8, 9, 10, 11],
  ]);
  // `$skip` must appear unencoded, though `$select` may become `%24select`.
  expect(all[0]['@odata.nextLink']).toBe('http://x/api/v1/customers?$skip=4&auth_token=a%2Bb&%24select=id');

  // The `&` and `+` in the text would break the query if a link did not encode them again.
  const filter = encodeURIComponent("contains(name,'r&d + ') and id lt 11");
  // The filter leaves ids 0 to 10. The first page takes four of the six wanted, so its link has to
  // ask for just two more.
  expect(pagesOf(`$top=6&$orderby=id+desc&$filter=${filter}`).map(idsOf)).toEqual([
    [10, 9, 8, 7],
    [6, 5],
  ]);
});

// Empty brackets and a slash at the end change nothing. `toEqual` ignores undefined properties, so
// a missing key or member need not be listed.
test.each([
  ['customers', { set: 'customers' }],
  ['users()/', { set: 'users' }],
  ['dealers(12)', { set: 'dealers', key: 12 }],
  ['panels(5)/zones', { set: 'panels', key: 5, member: 'zones' }],
  ['dealers(741)/hv.GetControlSystems', { set: 'dealers', key: 741, member: 'hv.GetControlSystems' }],
  ['dealers(741)/hv.GetPanels()', { set: 'dealers', key: 741, member: 'hv.GetPanels' }],
  ['AccountingReports.GetPayments()', { set: 'AccountingReports.GetPayments' }],
])('an address names a set, a record and what is asked of it: %s', (path, address) => {
  expect(readAddress(path)).toEqual(address);
});
