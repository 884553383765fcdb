import { expect, test } from 'vitest';
import { testCloud } from '../core/testing';

const { as } = testCloud();
const PATH = 'jobsApiUrl/api/v1/pod/PanelOD';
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

test('a record keeps its panel, and the price that it has', async () => {
  const ada = await as('admin@example.com');
  const { data } = await ada('PUT', `${PATH}/127001`, { PanelId: 5001, CustomerEmail: 'new@example.com' });
  expect(data).toMatchObject({ PanelId: 5013, DealerChargesId: 126_003, CustomerEmail: 'new@example.com' });
  expect((await ada('GET', `${PATH}/panel/5001`)).status).toBe(404);
});
