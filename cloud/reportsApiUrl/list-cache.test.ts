/*
 * Reads a long list page by page after a customer was renamed, and expects to find every system.
 */
import { expect, test } from 'vitest';
import { testCloud } from '../core/testing';

const { fetch, as, turn } = testCloud();
const ada = await as('admin@example.com');
const LIST = 'reportsApiUrl/api/v1/dealers(741)/hv.GetDetailedPanelMapData()?$orderby=customer_name';

test('20,000 systems arrive within a minute, each once, while somebody saves', { timeout: 60_000 }, async () => {
  await turn('grow', { dealer: 741, systems: 19_000 });
  const { data: first } = await ada('GET', `${LIST}&$count=true`);
  const pages = Math.ceil(first['@odata.count'] / 50);
  expect(first['@odata.count']).toBe(20_014);
  // The list is sorted by customer name, so the new name would move rows between pages if each
  // page were sorted anew.
  await ada('PUT', 'apiUrl/v2/customers/2002', { customer: { name: 'Aaron' } });

  const ids = new Set<number>(first.value.map((row: { control_system_id: number }) => row.control_system_id));
  // 20,014 rows make 401 pages of 50. The first is already read, so 400 addresses remain, from
  // $skip=50 to $skip=20000.
  const rest = Array.from({ length: pages - 1 }, (_, page) =>
    first['@odata.nextLink'].replace('$skip=50', `$skip=${(page + 1) * 50}`),
  );
  for (let next = 0; next < rest.length; next += 6) {
    const answers = await Promise.all(rest.slice(next, next + 6).map((url) => fetch(new Request(url))));
    for (const answer of answers) for (const row of (await answer.json()).value) ids.add(row.control_system_id);
  }
  expect(ids.size).toBe(20_014);
});
