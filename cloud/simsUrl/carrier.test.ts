/*
 * Drives the carrier's device questions through the test cloud's fetch and checks both the answers
 * and who may ask. The tests go through ask, which posts a question about one ICCID over the last
 * 35 days and returns the status with the parsed body, so refusals can be compared like answers.
 */
import { expect, test } from 'vitest';
import { PROPS } from '@/common/config/props';
import { testCloud } from '../core/testing';

const { fetch, as } = testCloud();
/**
 * Days are counted in UTC: toISOString writes UTC, and its first ten characters are the date.
 */
const day = (daysAgo: number) => new Date(Date.now() - daysAgo * 86_400_000).toISOString().slice(0, 10);

/**
 * Only the user name part can be replaced. The password is sent every time, so a session token is
 * tested beside a password that does not count without its user name.
 */
async function ask(what: string, device_identifier: string, account = `username=${PROPS.simsLogin}`) {
  const question = { device_identifier, device_identifier_kind: 'ICCID', start_date: day(35), end_date: day(0) };
  const answer = await fetch(
    new Request(
      `http://cloud.test/cloud/simsUrl/v1/vadivu/device_service/${what}?${account}&password=${PROPS.simsPassword}`,
      { method: 'POST', headers: { Accept: 'application/json' }, body: JSON.stringify(question) },
    ),
  );
  return { status: answer.status, data: await answer.json() };
}

test('the carrier says what state a SIM is in, and where it was connected', async () => {
  const { data } = await ask('get_device_information', '89148000000000005001');
  expect(data.device_information).toMatchObject({
    carrier_information: { carrier_information: { state: 'active' } },
    connected: true,
  });
  const history = await ask('get_device_connection_history', '89148000000000005001');
  const stations = history.data.device_connection_history.device_connection_event.map(
    (event: { connection_event_attributes: { connection_event_attribute: { key: string; value: string }[] } }) =>
      event.connection_event_attributes.connection_event_attribute.find(({ key }) => key === 'Account3GppBSID')?.value,
  );
  // The last event carries no Account3GppBSID attribute, so find yields undefined there.
  expect(stations.slice(-2)).toEqual(['00A100021A2B', undefined]);
});

// A SIM without information still gets status 200 with null; only a lost one becomes a 404 in the
// carrier's error format.
test.each([
  ['is not told', '89148000000000005009', 200, { device_information: null }],
  ['is lost', '89148000000000005010', 404, { errors: { Code: 'X', Message: 'Not found' } }],
  ['is another carrier’s', '89010000000000005016', 200, { device_information: null }],
])('a SIM that %s', async (_, number, status, data) => {
  expect(await ask('get_device_information', number)).toEqual({ status, data });
});

test('the carrier answers only with the account, or in a session that may view systems', async () => {
  const asWho = async (email: string) => `auth_token=${(await as(email)).user.authentication_token}`;
  const answers = ['username=x', await asWho('books@example.com'), await asWho('tech@example.com')].map((account) =>
    ask('get_device_information', '89148000000000005001', account),
  );
  // A wrong user name without a session gives 401, a session without the right to view systems
  // 403, and one with it 200.
  expect((await Promise.all(answers)).map(({ status }) => status)).toEqual([401, 403, 200]);
});
