/*
 * Tests customers, app users, staff logins, dealers and pictures through the same requests that
 * the apps send. A person can have several logins, each at one customer, and many tests check what
 * happens to the others when one login, its system or its person changes. Every test starts with a
 * fresh cloud, so deletions and new passwords do not reach the next one. Changes are mostly
 * checked by reading the record again rather than by trusting the answer to the write.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { testCloud } from '../core/testing';

let cloud = testCloud();
beforeEach(() => {
  cloud = testCloud();
});

/**
 * The apostrophe, the ampersand and the ß must come back exactly as sent, neither escaped nor
 * replaced.
 */
const NEW_CUSTOMER = {
  name: "O'Neil & Sons",
  country: 'DE',
  address1: 'Hauptstraße 5',
  city: 'Berlin',
  email: 'sons@home.example.com',
};

describe('customers', () => {
  test('a foreign one is stored as typed, and unknown fields are ignored', async () => {
    const tess = await cloud.as('tech@example.com');
    // The dealer in the address decides, not the one in the body: 381 is sent, and 741 is stored.
    const sent = { customer: { ...NEW_CUSTOMER, dealer_id: 381, isNew: true, errors: {} } };
    const { data, status } = await tess('POST', 'apiUrl/v2/dealers/741/customers', sent);
    expect(status).toBe(201);
    const read = await tess('GET', `apiUrl/v2/customers/${data.customer.id}`);
    expect(read.data.customer).toMatchObject({ ...NEW_CUSTOMER, dealer_id: 741 });
    expect(read.data.customer).not.toHaveProperty('isNew');
  });

  // Each row spoils one field of a valid customer, so the errors must name that field alone. A
  // name of one space counts as missing, and 256 characters are one more than allowed.
  test.each([
    [{ name: ' ' }, { name: ['is missing'] }],
    [{ email: 'no address' }, { email: ['is no e-mail address'] }],
    [{ city: 'x'.repeat(256) }, { city: ['has more than 255 characters'] }],
    [{ promotions_enabled: 'perhaps' }, { promotions_enabled: ['is invalid'] }],
  ])('%o is refused by field', async (wrong, errors) => {
    const tess = await cloud.as('tech@example.com');
    const answer = await tess('POST', 'apiUrl/v2/dealers/741/customers', { customer: { ...NEW_CUSTOMER, ...wrong } });
    expect(answer).toEqual({ status: 422, data: { errors } });
  });

  test('deleting one also deletes its systems and app users', async () => {
    const ada = await cloud.as('admin@example.com');
    expect((await ada('DELETE', 'apiUrl/v2/customers/2001')).status).toBe(200);
    expect((await ada('GET', 'apiUrl/v2/customers/2001')).status).toBe(404);
    expect((await ada('GET', 'apiUrl/v2/users/41204')).status).toBe(404);
    // A user of another customer, who must survive the deletion.
    expect((await ada('GET', 'apiUrl/v2/users/41201')).status).toBe(200);
  });
});

describe('app users', () => {
  test('rights are added, changed and removed one by one', async () => {
    const ada = await cloud.as('admin@example.com');
    const rightsOf = async () => (await ada('GET', 'apiUrl/v2/users/41204')).data.user.user_permissions;
    const [first, second, third, ...others] = await rightsOf();
    // Changes are given by id: the first right is altered, the second removed by `_destroy`, and
    // the third is not mentioned, which must leave it as it was.
    const user_permissions_attributes = [
      { ...first, reports_enabled: !first.reports_enabled },
      { id: second.id, _destroy: true },
    ];
    await ada('PUT', 'apiUrl/v2/users/41204', { user: { user_permissions_attributes } });
    expect(await rightsOf()).toEqual([{ ...first, reports_enabled: !first.reports_enabled }, third, ...others]);
    // A right on a panel that this user can not be given is refused, so an app user can not be let
    // into just any system.
    const foreign = { user: { user_permissions_attributes: [{ panel_id: 7501 }] } };
    expect((await ada('PUT', 'apiUrl/v2/users/41204', foreign)).status).toBe(422);
  });

  // Both ways take system 5013 away from customer 2002, whose user 41201 has rights on two
  // systems.
  test.each([
    ['deleted', 'DELETE', 'apiUrl/v2/control_systems/5013'],
    [
      'moved',
      'POST',
      'dealerApiUrl/api/v1/ControlSystem/Move',
      { controlSystemId: 5013, oldCustomerId: 2002, newCustomerId: 2010 },
    ],
  ])('app users lose their rights on a system that is %s, and can still be saved', async (_, method, path, body?) => {
    const ada = await cloud.as('admin@example.com');
    const { user_permissions } = (await ada('GET', 'apiUrl/v2/users/41201')).data.user;
    await ada(method, path, body);
    // Saves something unrelated. A right left over from the lost system could make this fail, so
    // the status is checked together with the one right that remains.
    const { status, data } = await ada('PUT', 'apiUrl/v2/users/41201', { user: { email_clips: true } });
    expect([status, data.user.user_permissions]).toEqual([200, [user_permissions[1]]]);
  });

  test('one more login of a person is hidden and has an address of its own', async () => {
    const ada = await cloud.as('admin@example.com');
    // The names are left out and the address is null: the first name must come from the person,
    // and the address is generated because the query asks for it.
    const user = { email: null, password: null, role: null, person_id: 31201, hidden: true };
    const { data } = await ada('POST', 'apiUrl/v2/customers/2008/users?auto_generate_email=true', { user });
    expect(data.user).toMatchObject({ person_id: 31201, first_name: 'Una', accessible_id: 2008, hidden: true });
    expect(data.user.email).not.toBe('una@home.example.com');
  });

  test('who is deleted at one customer keeps the address and the password at the other', async () => {
    const ada = await cloud.as('admin@example.com');
    const [email, password] = ['ivy@home.example.com', 'ivys-pass-1'];
    const add = async (customer: number, user: object) =>
      (await ada('POST', `apiUrl/v2/customers/${customer}/users`, { user })).data.user;
    const first = await add(2008, { email, password, first_name: 'Ivy', last_name: 'Moor' });
    // Neither address nor password is sent; the login belongs to the same person and shares both.
    const other = await add(2010, { person_id: first.person_id });
    await ada('DELETE', `apiUrl/v2/users/${first.id}`);
    // The deleted login was the one created with the address and the password. Signing in with
    // them must now lead to the remaining login, which is not hidden.
    expect((await cloud.as(email, password)).user).toMatchObject({ id: other.id, hidden: false });
    await ada('POST', `apiUrl/v2/users/${other.id}/reset_access`);
    expect((await cloud.call('GET', 'console/outbox')).data[0]).toMatchObject({ to: email });
  });

  test('a customer’s view that was lent to a colleague ends when the colleague is deleted', async () => {
    await cloud.turn('speed', { factor: 0 });
    const [ada, kay] = [await cloud.as('admin@example.com'), await cloud.as('kvr.admin@example.org')];
    await ada('POST', 'jobsApiUrl/api/v1/TempAppUser/Create', { PanelId: 5013, HoursTillDestruction: 1 });
    const { data } = await ada('POST', 'apiUrl/v2/authenticate', {});
    // Signing in again lists the lent view as a second entry with a token of its own. That token
    // is what must stop working.
    const { authentication_token } = data[1].user;
    const look = async () => (await cloud.call('GET', 'apiUrl/v2/about_me', undefined, authentication_token)).status;
    expect(await look()).toBe(200);
    // Deletes the login of the colleague, 41001. The lent view has its own token, so it would live
    // on if the deletion did not end it as well.
    await kay('DELETE', 'apiUrl/v2/users/41001');
    expect(await look()).toBe(401);
  });

  test('changing a person changes all their logins', async () => {
    const ada = await cloud.as('admin@example.com');
    await ada('PATCH', 'apiUrl/v2/persons/31201', {
      person: { last_name: 'Byrne', email_address: 'byrne@example.com' },
    });
    // Two logins of person 31201. Both must show the new name and address although neither was
    // changed itself.
    for (const id of [41201, 41203])
      expect((await ada('GET', `apiUrl/v2/users/${id}`)).data.user).toMatchObject({
        last_name: 'Byrne',
        email: 'byrne@example.com',
      });
  });
});

describe('nobody can gain more rights than they have', () => {
  // The last column is the expected status. The technician who asks for the role of admin gets
  // 200, because the role is ignored and not refused, so the status alone would not show that
  // nothing was gained. A dealer out of reach gives 404, and an address in other letter case still
  // counts as used.
  test.each([
    [
      'a technician changes the admin',
      'tech@example.com',
      'PUT',
      'users/41001',
      { user: { password: 'taken-over' } },
      403,
    ],
    ['a technician becomes admin', 'tech@example.com', 'PUT', 'users/41003', { user: { role: 'admin' } }, 200],
    [
      'a technician takes the address of an operator',
      'tech@example.com',
      'PATCH',
      'persons/31013',
      { person: { email_address: 'mine@example.com' } },
      403,
    ],
    ['an operator deletes a customer', 'operator@example.com', 'DELETE', 'customers/2010', undefined, 403],
    [
      'an admin adds somebody to the staff of the maker',
      'admin@example.com',
      'POST',
      'dealers/1/users',
      { user: { role: 'admin' } },
      404,
    ],
    [
      'support changes an administrator of the maker',
      'kvr.support@example.org',
      'PUT',
      'users/41031',
      { user: { password: 'taken-over' } },
      403,
    ],
    [
      'an email address is used twice',
      'admin@example.com',
      'PUT',
      'users/41002',
      { user: { email: 'TECH@example.com' } },
      422,
    ],
  ])('%s', async (_, email, method, path, body, status) => {
    const who = await cloud.as(email);
    expect((await who(method, `apiUrl/v2/${path}`, body)).status).toBe(status);
    // Compares the role now with the one at sign-in, which matters most for the row that is
    // answered with 200.
    expect((await who('GET', 'apiUrl/v2/about_me')).data.user.role).toBe(who.user.role);
  });

  test('a dealer’s administrator saves the dealer, but can not set the maker’s fields', async () => {
    const ada = await cloud.as('admin@example.com');
    const dealer = {
      name: 'Northstar',
      allow_loftvane: true,
      allow_pellmora: true,
      velsor_license: '4123',
      parent_id: null,
    };
    // The forbidden fields cause no error that this test looks at; what counts is that they read
    // back with values other than those sent.
    await ada('PUT', 'apiUrl/v2/dealers/741', { dealer });
    const { data } = await ada('GET', 'apiUrl/v2/dealers/741');
    expect(data.dealer).toMatchObject({
      name: 'Northstar',
      allow_loftvane: false,
      velsor_license: '12',
      parent_id: 241,
    });
  });
});

test('a picture is stored in all sizes, and only a picture', async () => {
  const tess = await cloud.as('tech@example.com');
  const upload = (type: string) => {
    const form = new FormData();
    // The content is the same for both uploads, so the declared type alone decides between storing
    // and refusing.
    form.append('user[user_image_upload]', new File(['bytes'], 'me', { type }));
    return tess('POST', 'apiUrl/v2/users/41003/upload_image', form);
  };
  const { data } = await upload('image/png');
  // Builds the address of one size from that of the full picture: `x.jpg` becomes
  // `x/x_100w_100h_max.jpg`. The `/cloud/` prefix is removed because `cloud.call` takes paths
  // without it.
  const thumb = data.user.user_image_url.replace(/([^/]+)\.jpg$/, '$1/$1_100w_100h_max.jpg').replace('/cloud/', '');
  // The thumbnail holds the uploaded bytes unchanged, so the picture is served under the address
  // of this size without being scaled.
  expect(await cloud.call('GET', thumb)).toEqual({ status: 200, data: 'bytes' });
  expect((await upload('text/html')).status).toBe(422);
});
