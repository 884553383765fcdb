/*
 * Tests the way from linking a dealer to reading Sedona's lists, and the handling of saved
 * credentials, through the cloud's own routes. Each test signs in its users with `as` and sends
 * requests through the functions this returns. The cloud is reset before each test, so none
 * depends on what another one stored. The choice of user matters: kay may create integrations,
 * while ada and hal see those of different dealers.
 */
import { testCloud } from '../core/testing';
import { beforeEach, expect, test } from 'vitest';

const { as, call, turn } = testCloud();
beforeEach(() => turn('reset'));

const PATH = 'integrationUrl/api/v1';
const URL = encodeURIComponent('https://sedona.example.com/api');
/**
 * User and password, joined by a colon and written as Base64. The service compares the whole text
 * and does not take it apart.
 */
const RIGHT = btoa('sedona:demo-pass-1');

test('a dealer is linked by the maker, connects, and finds everything again', async () => {
  const [kay, ada] = [await as('kvr.admin@example.org'), await as('admin@example.com')];
  const search = `${PATH}/integrations/search?dealerId=741&serviceType=sedona`;
  const link = { DealerId: 741, ServiceType: 'sedona', Active: true };
  expect(await ada('GET', search)).toEqual({ status: 200, data: {} });
  expect((await ada('POST', `${PATH}/integrations`, link)).status).toBe(403);
  const { Id } = (await kay('POST', `${PATH}/integrations`, link)).data;
  // The same order again is refused, because a dealer can have just one integration of a type.
  expect((await kay('POST', `${PATH}/integrations`, link)).status).toBe(422);

  const { IntegrationPreference: blank } = (await ada('GET', search)).data;
  expect(blank).toMatchObject({ IntegrationId: Id, SedonaApiAuthToken: '' });
  const preference = { ...blank, SedonaApiUrl: 'https://sedona.example.com/api', SedonaApiAuthToken: RIGHT };
  // The preferences are still blank, so the sign-in fails before any list is returned.
  expect((await ada('GET', `${PATH}/Sedona/parts?integrationId=${Id}`)).status).toBe(422);
  await ada('PATCH', `${PATH}/preferences/${Id}`, preference);
  expect((await ada('GET', `${PATH}/Sedona/parts?integrationId=${Id}`)).data).toHaveLength(300);

  const part = { IntegrationId: Id, PartNumber: 'KP-7000', IntegrationPartNumber: 'SED-007' };
  await ada('POST', `${PATH}/parts/updateParts/${Id}`, [part]);
  // An empty list must remove nothing: the part sent before is still expected below.
  await ada('POST', `${PATH}/parts/updateParts/${Id}`, []);
  expect((await ada('GET', `${PATH}/parts/search?id=${Id}&searchType=IntegrationId`)).data).toMatchObject([part]);

  // Ada's search worked until now. Once the integration is switched off, the same request must end
  // in a 403.
  await kay('PATCH', `${PATH}/integrations/${Id}`, { ...link, Id, Active: false });
  expect((await ada('GET', search)).status).toBe(403);
});

test('saved credentials are never sent back, and stay when their placeholder is saved', async () => {
  const hal = await as('admin@example.net');
  const read = async () => (await hal('GET', `${PATH}/integrations/search?dealerId=381&serviceType=sedona`)).data;
  const { IntegrationPreference: preference } = await read();
  expect(preference.SedonaApiAuthToken).not.toBe(RIGHT);
  // The token in `preference` is the placeholder. Saving it with a new branch must not overwrite
  // the real token, which the next sign-in with that placeholder proves.
  await hal('PATCH', `${PATH}/preferences/121001`, { ...preference, BranchCode: 'SLM' });
  const kept = encodeURIComponent(preference.SedonaApiAuthToken);
  expect((await hal('GET', `${PATH}/Sedona/version?url=${URL}&sedonaAuthToken=${kept}`)).status).toBe(200);
  const ada = await as('admin@example.com');
  // Ada may not see hal's integration, so his placeholder must not let her sign in with his
  // credentials.
  expect((await ada('GET', `${PATH}/Sedona/version?url=${URL}&sedonaAuthToken=${kept}`)).status).toBe(404);
  // Even the placeholder, which was part of the query, must not appear in the log.
  expect(JSON.stringify((await call('GET', 'console/log')).data)).not.toContain(kept);
});

test.each([
  ['the right ones', URL, RIGHT, 200],
  ['a wrong password', URL, btoa('sedona:guess'), 422],
  ['another address', 'https%3A%2F%2Fexample.com', RIGHT, 422],
])('the connection is tried with %s', async (_, url, token, status) => {
  const hal = await as('admin@example.net');
  const query = `url=${url}&sedonaAuthToken=${encodeURIComponent(token)}`;
  expect((await hal('GET', `${PATH}/Sedona/version?${query}`)).status).toBe(status);
});
