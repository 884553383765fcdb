import { expect, test } from 'vitest';
import { testCloud } from '../core/testing';

const path = (panel: number) => `jobsApiUrl/api/v1/InitialConnection/${panel}`;

test.each([
  [5014, 'success', ['Failed to connect', 'Success']],
  [5019, 'fail', ['Failed to connect', 'Failed to connect', 'Failed to connect']],
])('panel %i ends its first connection with %s', async (id, end, results) => {
  const { as, turn } = testCloud();
  const tess = await as('tech@example.com');
  const { data: begun } = await tess('POST', `${path(id)}?DesiredAccountNumber=777&DesiredRemoteKey=NEW`);
  const { data: again } = await tess('POST', path(id));
  expect(again).toEqual(begun);
  expect((await tess('GET', `${path(id)}/Incomplete`)).data).toEqual(begun);

  await turn('clock', { now: String(Date.now() + 6000) });
  const read = async () => (await tess('GET', `${path(id)}?groupID=${begun.Id}`)).data.icStatus;
  expect(await read()).toMatchObject({ JobStatus: 'running', CurrentUIStep: 1, CanBeCancelled: true });

  await turn('clock', { now: String(Date.now() + 20_000) });
  const now = await read();
  expect(now).toMatchObject({
    JobStatus: end,
    UIStep1Result: end,
    UIStep2Result: end === 'fail' ? null : 'success',
  });
  const attempts: { AttemptResults: { Result: string }[] }[] = now.InitialConnectionAttemptList;
  expect(attempts.map(({ AttemptResults }) => AttemptResults[0].Result)).toEqual(results);
  expect((await tess('GET', `${path(id)}/Incomplete`)).status).toBe(404);
  const { data } = await tess('GET', `dealerApiUrl/api/v1/client_events/panels/${id}/initial_connection`);
  expect(data.hasBeenEstablished).toBe(end === 'success');
});

test('what was cancelled stays cancelled', async () => {
  const { as, turn } = testCloud();
  const tess = await as('tech@example.com');
  const { data: begun } = await tess('POST', path(5014));
  await tess('POST', `${path(5014)}/Cancel?GroupId=${begun.Id}`);
  await turn('clock', { now: String(Date.now() + 60_000) });
  const { data } = await tess('GET', `${path(5014)}?groupID=${begun.Id}`);
  expect(data.icStatus).toMatchObject({ JobStatus: 'fail', JobMessage: 'Job cancelled' });
});

test('a connected panel gets the account that was asked for, and one job at a time', async () => {
  const { as, turn } = testCloud();
  const tess = await as('tech@example.com');
  const change = (query: string) => tess('POST', `jobsApiUrl/api/v1/ChangeConnectionInfo/5013?${query}`);
  expect((await change('DesiredAccountNumber=65536')).status).toBe(422);
  expect((await change('DesiredRemoteKey=123456789')).status).toBe(422);
  const wanted = 'DesiredAccountNumber=777&DesiredRemoteKey=NEW&DesiredAccountPrefix=5';
  const begun = await change(wanted);
  expect(await change(wanted)).toEqual(begun);
  expect((await change('DesiredAccountNumber=778')).status).toBe(409);
  expect((await tess('POST', path(5013))).status).toBe(409);
  await turn('clock', { now: String(Date.now() + 20_000) });
  const { data } = await tess('GET', 'apiUrl/v2/control_systems/5013');
  const account = { account_prefix: 5, account_number: 777, remote_key: 'NEW' };
  expect(data.control_system.panels[0]).toMatchObject(account);
});
