/*
 * Checks the on-demand records of panels, the charges of dealers and the store's defaults in one
 * cloud that all tests share. Changes stay for the tests that follow, so the order matters: the
 * first test needs charge 126003 to be switched off, and a later one switches it on.
 */
import { expect, test } from 'vitest';
import { testCloud } from '../core/testing';

const { as } = testCloud();
const PATH = 'jobsApiUrl/api/v1/pod/PanelOD';
/**
 * Panel 5001 has no record, and dealer 741 offers charge 126001, so each case below is refused
 * because of what it overrides.
 */
const RECORD = { PanelId: 5001, DealerId: 741, DealerChargesId: 126_001, CanPOD: false };

test.each([
  ['for a panel that has one', 'PanelId', { PanelId: 5013 }],
  ['in the name of another dealer', 'DealerId', { DealerId: 381 }],
  ['at a price that is no longer offered', 'DealerChargesId', { DealerChargesId: 126_003 }],
  ['that tells nobody', 'CustomerEmail', { CanPOD: true }],
])('a record %s is refused', async (_, field, sent) => {
  const ada = await as('admin@example.com');
  const answer = await ada('POST', PATH, { ...RECORD, ...sent });
  expect(answer).toEqual({ status: 422, data: { errors: { [field]: [expect.any(String)] } } });
});

test('a record can not change its panel, and may keep its price', async () => {
  const ada = await as('admin@example.com');
  const { data } = await ada('PUT', `${PATH}/127001`, { PanelId: 5001, CustomerEmail: 'new@example.com' });
  // The sent PanelId is ignored without an error. Charge 126003 is switched off, but the record
  // had it before and so may keep it.
  expect(data).toMatchObject({ PanelId: 5013, DealerChargesId: 126_003, CustomerEmail: 'new@example.com' });
  expect((await ada('GET', `${PATH}/panel/5001`)).status).toBe(404);
});

test('a new option begins at the highest price, and can be chosen for a panel once it is switched on', async () => {
  const ada = await as('admin@example.com');
  const CHARGES = 'jobsApiUrl/api/v1/pod/DealerCharges';
  expect((await ada('GET', `${CHARGES}/dealer/741/new`)).status).toBe(422); // there are three already
  await ada('PUT', `${CHARGES}/126003`, { Enabled: true, Rate: '21.00' });
  // The record refers to its charge by Id, so the new rate shows here without a change to the
  // record's price.
  expect((await ada('PUT', `${PATH}/127001`, { CanPOD: false })).data.DealerCharges).toMatchObject({ Rate: 21 });

  const hal = await as('admin@example.net');
  const { data: first } = await hal('GET', `${CHARGES}/dealer/381/new`);
  await hal('POST', CHARGES, { ...first, Enabled: true, Rate: 30 });
  // The charge just posted took tier 1 at 30, so the next suggestion is tier 2 at the same rate.
  expect((await hal('GET', `${CHARGES}/dealer/381/new`)).data).toMatchObject({ Tier: 2, Rate: 30 });
  expect((await hal('PUT', `${CHARGES}/126001`, { Rate: 0 })).status).toBe(404);
});

test('the store offers a price of its own dealer, or none', async () => {
  const ada = await as('admin@example.com');
  const OPTIONS = 'jobsApiUrl/api/v1/pod/DealerODDefault';
  const { data: options } = await ada('GET', `${OPTIONS}/dealer/741`);
  expect(options).toMatchObject({ DealerEmail: 'office@example.com', alarms1: 'Y', CSDealerChargeId: 126_001 });
  const offer = (CSDealerChargeId: unknown) => ada('PUT', `${OPTIONS}/${options.Id}`, { ...options, CSDealerChargeId });
  // No charge of this dealer has this Id, whereas the empty choice below means that nothing is
  // offered.
  expect((await offer(126_099)).status).toBe(422);
  expect((await offer('')).data.CSDealerChargeId).toBeNull();
});
