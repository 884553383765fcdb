/*
 * Checks who may change a recorder, and follows a doorbell through a firmware upgrade. The tests
 * sign in with as and move the cloud's clock with turn instead of waiting. The steps of the
 * upgrade depend on the clock only going forward, from second 0 to 33.
 */
import { expect, test } from 'vitest';
import { testCloud } from '../core/testing';

const { as, turn } = testCloud();
// A Wednesday at noon, because custom roles have working hours.
await turn('clock', { now: '2027-01-06T12:00:00' });
const DEVICES = 'thirdPartyVideo/api/v1/video_devices';

test('only users who may edit a system can change its recorder', async () => {
  const address = { host: '203.0.113.51', management_port: 80, streaming_port: 554 };
  const changes = [
    [`${DEVICES}/connect?provider=hikvision&control_system=5023`, address],
    [`${DEVICES}/23001`, address],
    [`${DEVICES}/23001/credentials`, { username: 'gallery', password: 'mine' }],
    [`${DEVICES}/23001/refresh_channels`, {}],
    [`${DEVICES}/connection_info?control_system_id=5023`, { ...address, provider: 'DIGITAL_WATCHDOG' }],
  ] as const;
  // The first user lacks the right to edit and gets 403. The second passes the rights but does not
  // see the system, which then looks as if it did not exist.
  for (const [email, status] of [
    ['print@example.com', 403],
    ['admin@example.net', 404],
  ] as const) {
    const who = await as(email);
    // The requests can run at the same time because every one is refused, and Promise.all keeps
    // the answers in the order of changes.
    const answers = await Promise.all(changes.map(([path, body]) => who('POST', path, body)));
    expect(answers.map((answer) => answer.status)).toEqual(changes.map(() => status));
  }
  const printer = await as('print@example.com');
  // This user may view the recorder but not edit systems, so the password comes back as null.
  expect((await printer('GET', `${DEVICES}/23001`)).data).toMatchObject({ host: address.host, password: null });
});

test('a doorbell can not be reached while it installs new firmware, and has it afterwards', async () => {
  const ada = await as('admin@example.com');
  const start = Date.parse('2027-01-06T12:00:00');
  const ask = async (second: number, what: string) => {
    // The time is set from the start, not added to the last one: second 21 means 12:00:21,
    // whatever was asked before.
    await turn('clock', { now: String(start + second * 1000) });
    return ada('GET', `thirdPartyVideo/api/v1/hikvision_doorbells/23012/firmware/${what}?control_system_id=5023`);
  };
  expect((await ask(0, 'info')).data).toEqual({ UpgradeAvailable: true, CurrentVersion: '5.1.9' });
  await ada('POST', 'thirdPartyVideo/api/v1/hikvision_doorbells/23012/firmware/upgrade', { id: 23012 });
  expect((await ask(10, 'upgrade/status')).data.Status).toMatchObject({ Code: 0 });
  // The encoded slash reaches the second spelling of the status route, which must answer like the
  // first.
  expect((await ask(21, 'upgrade%2Fstatus')).data.Status).toMatchObject({ Code: 1 });
  // At second 25 the doorbell counts as offline, so even the question for its status fails.
  expect(await ask(25, 'upgrade/status')).toMatchObject({
    status: 500,
    data: { errors: [{ sub_topic: expect.stringContaining('offline') }] },
  });
  expect((await ask(33, 'upgrade/status')).data.Status).toMatchObject({ Code: 2 });
  expect((await ask(33, 'info')).data).toEqual({ UpgradeAvailable: false, CurrentVersion: '5.2.4' });
});
