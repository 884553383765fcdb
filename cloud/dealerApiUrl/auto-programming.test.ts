/*
 * Places programming orders in a test cloud and checks their status and what the panel holds
 * afterwards. A typical test calls order, lets finish move the clock past the end of the job, and
 * then looks at statusOf, memoryOf or copyOf. The helpers share cloud and ada, which are replaced
 * before each test, so a changed clock, speed or panel does not carry over to the next one.
 */
import { beforeEach, expect, test } from 'vitest';
import { testCloud } from '../core/testing';

let cloud = testCloud();
let ada: Awaited<ReturnType<typeof cloud.as>>;
beforeEach(async () => {
  cloud = testCloud();
  ada = await cloud.as('admin@example.com');
});

const DEALER = 'dealerApiUrl/api/v1/dealers/741';
const order = async (PanelId: number, TemplateName: string) =>
  (await ada('POST', `${DEALER}/AutoActivate`, { PanelId, TemplateName })).status;
const statusOf = async (id: number) => (await ada('GET', `${DEALER}/AutoActivateStatus/${id}`)).data;
/**
 * Sets the clock to an absolute time, 60 seconds after the real one. The job takes 20 seconds, so
 * an order placed just before is over by then. A second call in the same test would hardly move
 * the clock, which is why later steps use 120 seconds.
 */
const finish = () => cloud.turn('clock', { now: Date.now() + 60_000 });

interface Entry {
  readonly concept: string;
  readonly number?: string;
  readonly fields: object;
}
/** The programming that the panel itself has stored. */
const memoryOf = async (id: number): Promise<Entry[]> => (await cloud.call('GET', `console/memory?panel=${id}`)).data;
/**
 * Without a number this finds only an entry that has none. It returns the stored fields object
 * itself, not a copy.
 */
const fieldsOf = (memory: Entry[], concept: string, number?: string) =>
  memory.find((entry) => entry.concept === concept && entry.number === number)?.fields;
/**
 * Reads the same concept through the panels API, whereas memoryOf asks the panel's own memory.
 */
const copyOf = async (id: number, concept: string) =>
  (await ada('GET', `apiUrl/v2/panels/${id}/${concept}`)).data[concept];

test('a new panel is connected, and then holds what the template sets', async () => {
  const panel = { name: 'ZN40', hardware_model: 'ZN40', comm_type: 'network', comm_address: '198.51.100.9:2001' };
  const account = { account_prefix: 1, account_number: 77, remote_key: 'OLD', online: true };
  const created = await ada('POST', 'apiUrl/v2/customers/2002/control_systems', {
    control_system: { name: 'Attic', panels_attributes: [{ ...panel, ...account }] },
  });
  const { id } = created.data.control_system;
  expect(await order(id, 'Home Standard')).toBe(200);
  await finish();
  expect(await statusOf(id)).toMatchObject({ Status: 'complete' });

  const delays = { ent_dly_1: '045', exit_dly: '090' };
  const memory = await memoryOf(id);
  expect(fieldsOf(memory, 'system_options')).toMatchObject(delays);
  expect(fieldsOf(memory, 'remote_options')).toMatchObject({ crypt_key: 'HOME77' });
  expect(await copyOf(id, 'system_options')).toMatchObject({ ...delays, ent_dly_2: '060' });
  const { control_system } = (await ada('GET', `apiUrl/v2/control_systems/${id}`)).data;
  expect(control_system.panels[0]).toMatchObject({ remote_key: 'HOME77', arming_system: 'AREA' });
});

test('a template sets how the panel reports', async () => {
  const { data: template } = await ada('GET', `${DEALER}/zn_defaults/107001`);
  await ada('POST', `${DEALER}/zn_defaults`, { ...template, name: 'By Network', receiver_communication: 'NET' });
  // With a factor of 0 the job takes no time, so the copy can be read right after the order,
  // without finish.
  await cloud.turn('speed', { factor: 0 });
  const wayAfter = async (name: string) => {
    await order(5013, name);
    return (await copyOf(5013, 'communication')).com_type;
  };
  // The awaits run from left to right, so the first template is applied and read before the second
  // is ordered.
  expect([await wayAfter('Home Standard'), await wayAfter('By Network')]).toEqual(['6', '7']);
});

test('what a template does not include stays as it was', async () => {
  const before = await memoryOf(5004);
  await order(5004, 'Commercial');
  await order(5009, 'Communicator');
  await finish();
  const after = await memoryOf(5004);
  expect(fieldsOf(after, 'remote_options')).toMatchObject({ crypt_key: 'COMMERCIAL01' });
  const path = fieldsOf(after, 'communication_paths', '02');
  expect(path).toEqual({ path_type: 'B', comm_type: 'L', acct_num: '5004' });
  // Takes out the entry for path 02 by object identity, which works because fieldsOf returned that
  // same object. The earlier memory is filtered by remote_options alone, so the comparison also
  // shows that path 02 was not there before the order.
  const untouched = after.filter(({ concept, fields }) => concept !== 'remote_options' && fields !== path);
  expect(untouched).toEqual(before.filter(({ concept }) => concept !== 'remote_options'));
  expect(fieldsOf(await memoryOf(5009), 'communication')).toMatchObject({ com_type: '6', chkin_min: '060' });
});

test('an order that was cancelled changes nothing', async () => {
  const before = await memoryOf(5013);
  await order(5013, 'Home Standard');
  // The group to abort is known only from the status of the order, so it has to be read before the
  // clock moves on.
  const { SchedulerJobGroupId } = await statusOf(5013);
  await ada('POST', `jobsApiUrl/api/v1/SchedulerJobGroups/${SchedulerJobGroupId}/Abort`, {});
  await finish();
  expect(await statusOf(5013)).toMatchObject({ Status: 'fail' });
  expect(await memoryOf(5013)).toEqual(before);
});

test('the end of an order is told only of the panel that it was for', async () => {
  // Uses the panel that is read further down, so it must not be called before that line has run.
  const fit = (serial_number: string) => {
    const panels_attributes = [{ ...panel, serial_number }];
    return ada('PUT', 'apiUrl/v2/customers/2002/control_systems/5013', { control_system: { panels_attributes } });
  };
  const { control_system } = (await ada('GET', 'apiUrl/v2/control_systems/5013')).data;
  const [panel] = control_system.panels;
  const told = async () => (await statusOf(5013)).Status;

  await order(5013, 'Home Standard');
  await finish();
  expect(await told()).toBe('complete');
  expect((await fit('00B00001')).status).toBe(200);
  // The finished order belongs to the panel taken out, so the status route answers 404 and the
  // data has no Status.
  expect(await told()).toBeUndefined();
  await fit(panel.serial_number);
  expect(await told()).toBe('complete');

  // Here the panel is replaced while the order is still pending. Such an order is reported
  // whichever panel is fitted, and the job looks up the panel only when it takes effect.
  await order(5013, 'Home Standard');
  await fit('00B00001');
  expect(await told()).toBe('new');
  // The clock already stands at 60 seconds from finish, so 120 leaves the new order about 60, more
  // than the 20 it needs.
  await cloud.turn('clock', { now: Date.now() + 120_000 });
  expect(await told()).toBe('complete'); // the order was still to come, so the new panel got it
});

test('an order for a panel that does not answer is tried again until it does', async () => {
  await cloud.turn('panel', { id: 5013, state: 'silent' });
  await order(5013, 'Home Standard');
  await finish();
  const { Status, NextAttempt } = await statusOf(5013);
  // The order is about 60 seconds old and its job has not begun. The next attempt is rounded up to
  // a full hour after the order, which lies well beyond the clock.
  expect([Status, Date.parse(NextAttempt) > Date.now() + 60_000]).toEqual(['retry', true]);
  await cloud.turn('panel', { id: 5013, state: 'online' });
  await cloud.turn('clock', { now: Date.now() + 120_000 });
  expect(await statusOf(5013)).toMatchObject({ Status: 'complete' });
  expect(fieldsOf(await memoryOf(5013), 'system_options')).toMatchObject({ exit_dly: '090' });
});

test.each([
  [5013, 'House', 'that nobody has made'],
  [5014, 'Cabin', 'of another customer'],
  [5008, 'Home Standard', 'for another model'],
  [5011, 'Communicator', 'for a panel that takes none'],
])('panel %i is not programmed from "%s", a template %s', async (id, name) => {
  // The template is looked up before a job is started or the order is stored, so each of these
  // cases is refused with nothing left behind.
  expect(await order(id, name)).toBe(422);
});
