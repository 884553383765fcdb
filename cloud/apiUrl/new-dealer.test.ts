/*
 * Follows a newly created dealer through the other services, to show that the rest of the cloud
 * works for one that isn't in the demo data. The first test looks at the store and the reports,
 * the second at the logo, the invitation mail and the first sign-in. Both act as a member of the
 * maker's staff, since nobody else can create a dealer.
 */
import { expect, test } from 'vitest';
import { testCloud } from '../core/testing';

test('a new dealer can sell the usual items, and has figures from its first day on', async () => {
  const kay = await testCloud().as('kvr.admin@example.org');
  const dealer = { name: 'Coast Alarm', dealer_code: '70900', velsor_license: '77', company_store: true };
  const { id } = (await kay('POST', 'apiUrl/v2/dealers', { dealer })).data.dealer;
  const items = async (of: number, list: string) =>
    (await kay('GET', `companyStoreApiUrl/api/v1/dealers/${of}/${list}`)).data.items;
  // Dealer 741 from the demo data is the yardstick, so the test doesn't depend on which items
  // there are.
  expect(await items(id, 'items')).toEqual(await items(741, 'items'));
  expect(await items(id, 'sales_app_items')).toEqual([]);

  const customer = { name: 'Attic Ltd', email: 'attic@home.example.com', country: 'US' };
  await kay('POST', `apiUrl/v2/dealers/${id}/customers`, { customer });
  const { data } = await kay('GET', `reportsApiUrl/api/v1/dealers(${id})/hv.GetBaAccountOverviews()`);
  // `getUTCMonth` counts from 0, but the report counts months from 1.
  const month = new Date().getUTCMonth() + 1;
  // The two rows with month 0 are not tied to a month. There is just one monthly row, as the
  // dealer has existed only since this month.
  expect(data.value.map((row: { month: number; customers: number }) => [row.month, row.customers])).toEqual([
    [0, 1],
    [0, 1],
    [month, 1],
  ]);
});

test('a new dealer gets a logo in the menu, and its first administrator can sign in', async () => {
  const { as, call, fetch } = testCloud();
  const kay = await as('kvr.admin@example.org');
  const { data: template } = await kay('GET', 'apiUrl/v2/dealers/new');
  // The three lists are taken out of the template, since they can't be sent as plain fields. The
  // rest goes back unchanged, as a form would send it.
  const { receiver_configurations: _, master_identifiers: __, customer_app_details: ___, ...blank } = template.dealer;
  const create = (dealer_code: string) =>
    kay('POST', 'apiUrl/v2/dealers', { dealer: { ...blank, name: 'Coast Alarm', dealer_code, velsor_license: '77' } });
  // Only the code is complained about, and the same dealer with another code is accepted next.
  expect((await create('70741')).data.errors).toEqual({ dealer_code: [expect.any(String)] });
  const { id } = (await create('70900')).data.dealer;

  const logo = async (type: string) => {
    const form = new FormData();
    form.append('file', new File([Uint8Array.of(0x89, 0x50, 0x4e, 0x47)], 'logo.png', { type: 'image/png' }));
    await kay('POST', `imageApiUrl/api/v1/DealerLogo/CreateDealerLogos?dealer_id=${id}&logo_type=${type}`, form);
    return (await kay('GET', `apiUrl/v2/dealers/${id}`)).data.dealer.website_logo;
  };
  // The light logo wins once it exists: uploading the dark one again doesn't bring it back to the
  // front.
  expect(await logo('dark_type')).toContain('/dark_type/');
  expect(await logo('light_type')).toContain('/light_type/');
  expect(await logo('dark_type')).toContain('/light_type/');

  const user = { first_name: 'Nia', last_name: 'Coe', email: 'nia@example.com', role: 'admin' };
  expect((await kay('POST', `apiUrl/v2/dealers/${id}/users`, { user })).status).toBe(201);
  const [{ to, link }] = (await call('GET', 'console/outbox')).data;
  // `call` wants a path without the `/cloud/` prefix, while the direct `fetch` below needs the
  // whole one.
  const page = link.href.replace('/cloud/', '');
  const set = async (password: string) => {
    const body = new URLSearchParams({ password });
    return (await fetch(new Request(`http://cloud.test${link.href}`, { method: 'POST', body }))).status;
  };
  expect([to, (await call('GET', page)).status]).toEqual([user.email, 200]);
  // The order matters. A password that is too short is refused but leaves the link usable, the
  // second one uses it up, and the third try finds it gone.
  expect([await set('short'), await set('long enough'), await set('once more')]).toEqual([422, 200, 410]);
  // Signing in with the second password shows that it was stored and that the late third try
  // didn't replace it.
  expect((await as(user.email, 'long enough')).user).toMatchObject({ accessible_id: id, role: 'admin' });
});
