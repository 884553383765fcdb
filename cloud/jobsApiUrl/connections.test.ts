/*
 * Drives the connection routes of a test cloud through whole runs: success, failure, cancelling
 * and clashing requests. Each test logs in through `as`, starts a run, and then sets the cloud's
 * clock forward with `turn` instead of waiting. A run takes 15 seconds, or 9 if no strategy
 * reaches the panel, so a jump of 20 seconds ends either kind. The results are read back through
 * the routes for connections, systems, panels and reports.
 */
import { expect, test } from 'vitest';
import { testCloud } from '../core/testing';

const path = (panel: number) => `jobsApiUrl/api/v1/InitialConnection/${panel}`;

// In `WORKS`, panel 5014 has 2, so its list stops at the second attempt. Panel 5019 has 0, so all
// three strategies are tried and fail.
test.each([
  [5014, 'success', ['Failed to connect', 'Success']],
  [5019, 'fail', ['Failed to connect', 'Failed to connect', 'Failed to connect']],
])('panel %i ends its first connection with %s', async (id, end, results) => {
  const { as, turn } = testCloud();
  const tess = await as('tech@example.com');
  const { data: begun } = await tess('POST', `${path(id)}?DesiredAccountNumber=777&DesiredRemoteKey=NEW`);
  // This request asks for no values, so nothing differs from the run in progress, and that run's
  // Id is returned.
  const { data: again } = await tess('POST', path(id));
  expect(again).toEqual(begun);
  expect((await tess('GET', `${path(id)}/Incomplete`)).data).toEqual(begun);

  // 6 of 15 seconds is a progress of 0.4. That lies between 0.15 and 0.6, the bounds of the
  // connecting step, where a run can still be cancelled.
  await turn('clock', { now: String(Date.now() + 6000) });
  const read = async () => (await tess('GET', `${path(id)}?groupID=${begun.Id}`)).data.icStatus;
  expect(await read()).toMatchObject({ JobStatus: 'running', CurrentUIStep: 1, CanBeCancelled: true });

  await turn('clock', { now: String(Date.now() + 20_000) });
  const now = await read();
  // A failed run reports its failure in step 1, and the steps after it have no result.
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
  const backups = await tess('GET', `reportsApiUrl/api/v1/panels(${id})/hv.GetPanelProgBackups()`);
  expect(backups.data.value).toEqual([]); // there was no panel before
});

const network = { comm_type: 'network', comm_address: '198.51.100.9:2001' };
const backedUp = { comm_type: 'persistent_w_cell_backup', serial_number: '00C00001', comm_address: '5035550177' };
test.each([
  // Clients that don't know the firmware send the oldest build of a model.
  [{ hardware_model: 'ZN40', software_version: '113', ...network }, '214', { com_type: '7', back_cell: 'N' }],
  [{ hardware_model: 'ZN20', software_version: '212', ...network }, '212', { com_type: '7' }],
  [{ hardware_model: 'Twinvane', software_version: '183', ...backedUp }, '214', { com_type: '7', back_cell: 'Y' }],
  [{ hardware_model: 'ZQ380', ...backedUp }, '214', ['N', 'L']],
])('a new panel with %o has firmware %s, and reports by %o', async (fields, software_version, ways) => {
  const { as, turn } = testCloud();
  const ada = await as('admin@example.com');
  // The connection below is requested without values, so it takes the account from here. Prefix
  // and number must therefore be within their ranges, while an empty key is allowed. `fields`
  // comes last so that a row can replace any of these.
  const panel = { account_prefix: 1, account_number: 77, remote_key: '', online: true, ...fields };
  const control_system = { name: 'Attic', panels_attributes: [panel] };
  const { data } = await ada('POST', 'apiUrl/v2/customers/2002/control_systems', { control_system });
  const { id } = data.control_system;
  await ada('POST', path(id));
  await turn('clock', { now: String(Date.now() + 20_000) });
  const [connected] = (await ada('GET', `apiUrl/v2/control_systems/${id}`)).data.control_system.panels;
  expect(connected).toMatchObject({ software_version, software_date: expect.any(String) });
  // A list in the table stands for panels that report by several paths. These are read under
  // another concept, and the answer is then a list instead of one object.
  const concept = Array.isArray(ways) ? 'communication_paths' : 'communication';
  const { data: told } = await ada('GET', `apiUrl/v2/panels/${id}/${concept}`);
  type Path = { communication_path: { comm_type: string } };
  const reports = Array.isArray(told) ? told.map((one: Path) => one.communication_path.comm_type) : told[concept];
  expect(reports).toMatchObject(ways);
});

test('a cancelled connection stays cancelled', async () => {
  const { as, turn } = testCloud();
  const tess = await as('tech@example.com');
  const { data: begun } = await tess('POST', path(5014));
  // No time has passed, so the run is far from the 9 seconds after which it would be connected and
  // could no longer be cancelled. The name `GroupId` works as well as `groupID`, because the route
  // ignores capitals.
  await tess('POST', `${path(5014)}/Cancel?GroupId=${begun.Id}`);
  // Well past the time at which the second strategy would have succeeded. The clock's callback
  // still runs, but leaves a run alone that has already ended.
  await turn('clock', { now: String(Date.now() + 60_000) });
  const { data } = await tess('GET', `${path(5014)}?groupID=${begun.Id}`);
  expect(data.icStatus).toMatchObject({ JobStatus: 'fail', JobMessage: 'Job cancelled' });
});

test('a connected panel gets the account that was asked for, and one job at a time', async () => {
  const { as, turn } = testCloud();
  const tess = await as('tech@example.com');
  const change = (query: string) => tess('POST', `jobsApiUrl/api/v1/ChangeConnectionInfo/5013?${query}`);
  // One above the highest account number, 65535. The key below has nine characters, where models
  // that don't start with ZQ allow eight. Both are refused before a run is stored, so they don't
  // get in the way of the next request.
  expect((await change('DesiredAccountNumber=65536')).status).toBe(422);
  expect((await change('DesiredRemoteKey=123456789')).status).toBe(422);
  const wanted = 'DesiredAccountNumber=777&DesiredRemoteKey=NEW&DesiredAccountPrefix=5';
  const begun = await change(wanted);
  expect(await change(wanted)).toEqual(begun);
  // Another number than the 777 of the run in progress is a conflict. The other kind of connection
  // is one too, even when it asks for no values.
  expect((await change('DesiredAccountNumber=778')).status).toBe(409);
  expect((await tess('POST', path(5013))).status).toBe(409);
  await turn('clock', { now: String(Date.now() + 20_000) });
  const { data } = await tess('GET', 'apiUrl/v2/control_systems/5013');
  // The query holds text, but the prefix and the number are stored as numbers.
  const account = { account_prefix: 5, account_number: 777, remote_key: 'NEW' };
  expect(data.control_system.panels[0]).toMatchObject(account);
});
