/*
 * Imports files with users and cards into simulated panels, and checks the report at chosen
 * moments. `send` orders the import and returns a function, which sets the clock to so many
 * seconds after the order and reads the job's report. The cloud runs at a thousandth of its speed,
 * so the time that the test itself needs hardly counts and an import can be observed halfway.
 * Afterwards the tests read users and cards back through the other API, to compare them with the
 * report.
 */
import { beforeEach, expect, test } from 'vitest';
import type { JobGroupType, JobType } from '@/common/api/jobs';
import { testCloud } from '../core/testing';

/**
 * Used twice, and both must match: the cloud's speed is divided by it, and the jumps of the clock
 * are multiplied by it.
 */
const SLOW = 1000;

let cloud: ReturnType<typeof testCloud>;
let ada: Awaited<ReturnType<typeof cloud.as>>;
/**
 * Milliseconds that the clock is in front of the real one. A second `send` in the same test starts
 * from there, not from the present.
 */
let ahead: number;
beforeEach(async () => {
  ahead = 0;
  cloud = testCloud();
  // Slows the cloud down so much that only the changes of its clock below count.
  await cloud.turn('speed', { factor: 1 / SLOW });
  ada = await cloud.as('admin@example.com');
});

/** Sends a file. The returned function reads the progress after so many seconds. */
async function send(jobType: string, PanelId: number, text: string, ReferenceDesc?: number) {
  const groups: JobGroupType[] = (await ada('GET', 'jobsApiUrl/api/v1/SchedulerJobGroupTypes')).data;
  const types: JobType[] = (await ada('GET', 'jobsApiUrl/api/v1/SchedulerJobTypes')).data;
  const SchedulerJobTypeId = types.find(({ JobType: name }) => name === jobType)!.Id;
  const SchedulerJobGroupTypeId = groups.find(({ GroupType }) => GroupType === 'BATCH_IMPORT')!.Id;
  const JobData = Buffer.from(text).toString('base64');
  // `ReferenceDesc` is the number of the file's layout. Imports of cards have only one layout and
  // leave it out.
  const SchedulerJobs = [{ SchedulerJobTypeId, PanelId, JobData, SelectedItem: 'file.csv', ReferenceDesc }];
  const begin = Date.now() + ahead;
  const { status, data } = await ada('POST', 'jobsApiUrl/api/v1/SchedulerJobGroups', {
    SchedulerJobGroupTypeId,
    PanelId,
    SchedulerJobs,
  });
  return async (seconds: number) => {
    // A refused order has no job to read, so the number of seconds doesn't matter.
    if (status !== 200) return { status, errors: data.errors };
    // The extra tenth of a second keeps the reading off the very moment at which a row is due. For
    // 2 seconds the clock moves by 2.1 × 1000 × 1000 milliseconds.
    const now = begin + (seconds + 0.1) * 1000 * SLOW;
    ahead = now - Date.now();
    await cloud.turn('clock', { now: String(now) });
    const [job] = (await ada('GET', `jobsApiUrl/api/v1/SchedulerJobGroups/${data.Id}`)).data.SchedulerJobs;
    // The uploaded file holds codes, so it must not come back with the job.
    expect(job.JobData).toBeUndefined();
    // The report is JSON text; its fields are put beside the job's status.
    return { status: job.JobStatus, ...JSON.parse(job.JobOutput) };
  };
}
const users = async (panel: number) =>
  (await ada('GET', `apiUrl/v2/panels/${panel}/user_codes?page_size=1000`)).data.map(
    ({ user_code }: { user_code: object }) => user_code,
  );

test('an import of users adds row by row, and gives the reason for each row that failed', async () => {
  const rows = [
    'User Name,User Code,Profile 1,Profile 2,Profile 3,Profile 4,External Number',
    ...Array.from({ length: 16 }, (_, row) => `GUEST ${row},${50_000 + row},1,2,,,`),
    '"MOSS, KIT ""K""",60001,1,,,,800001',
    ',60002,1,,,,',
    'TWICE,50003,1,,,,',
    'NOBODY,60004,9,,,,',
    'CARD TWICE,60005,1,,,,700011',
  ];
  const after = await send('BATCH_USER_CODE_IMPORT', 5023, rows.join('\r\n'), 0);
  // The 21 rows take 4.2 seconds at five a second, so ten of them are done after 2 seconds.
  expect(await after(2)).toMatchObject({ status: 'running', user_codes_added: 10, user_codes_failed: 0 });
  // The panel had 12 users before, and the ten new ones can be seen while the job is still
  // running.
  expect((await users(5023)).length).toBe(22);

  const end = await after(10);
  // The 16 guests and MOSS make 17. Four failed rows don't turn the whole import into a failure.
  expect(end).toMatchObject({ status: 'success', user_code_percent: 100, user_codes_added: 17, user_codes_failed: 4 });
  // Row numbers are lines of the file, counting the heading as 1: the guests are in 2 to 17, MOSS
  // is in 18, and the first bad row is 19.
  expect(end.results.filter(({ status }: { status: boolean }) => !status)).toEqual([
    { row_number: 19, user_name: '', status: false, result: 'name is missing' },
    { row_number: 20, user_name: 'TWICE', status: false, result: 'code is in use' },
    { row_number: 21, user_name: 'NOBODY', status: false, result: 'The panel has no profile 9' },
    { row_number: 22, user_name: 'CARD TWICE', status: false, result: 'The external number is in use' },
  ]);
  // MOSS follows the 12 old users and 16 guests, hence number 29. The comma inside the quotes
  // doesn't split the name, and doubled quotes become single ones.
  const moss = (await users(5023)).at(-1);
  expect(moss).toMatchObject({ number: '0029', name: 'MOSS, KIT "K"', profile1: '001' });
  const { data } = await ada('GET', `apiUrl/v2/credentials/${moss.credential_id}`);
  expect(data[0].credential).toMatchObject({ card_number: '800001', user_codes: [{ number: 29, panel_id: 5023 }] });
});

test.each([
  ['the text of another program', 5023, 1, 'PAINTER\t60001\t1\t2', { name: 'PAINTER', profile2: '002' }],
  ['a small panel, number given', 5006, 2, '15,SITTER,6001,,"1,3"', { number: '0015', areas: '1,3' }],
  ['a small panel, next number', 5006, 2, ',SITTER,6001,800001,', { number: '0009', areas: '1-6' }],
])('users from %s', async (_, panel, type, text, expected) => {
  const after = await send('BATCH_USER_CODE_IMPORT', panel, text, type);
  const { results } = await after(5);
  expect(results).toMatchObject([{ status: true, result: expect.stringMatching(/^Added as user/) }]);
  // Only the small panel gets a row with an external number. The user is added all the same, and
  // the result says that the number was left out.
  expect(results[0].result.includes('no cards')).toBe(text.includes('800001'));
  // The new user is the last one, either with the given number 15 or with 9, the first free
  // number.
  expect((await users(panel)).at(-1)).toMatchObject(expected);
});

test('an import fails only if no row was added, and still gives the reasons', async () => {
  const offline = await send('BATCH_USER_CODE_IMPORT', 5005, 'PAINTER,60001,1,,,,', 0);
  expect(await offline(5)).toMatchObject({
    status: 'fail',
    message: 'No users were added.',
    results: [{ row_number: 1, result: 'The panel did not answer' }],
  });
  // The only line is the heading, which is not a row, so nothing is left to import.
  const empty = await send('BATCH_USER_CODE_IMPORT', 5023, 'Name,Code\n', 0);
  expect(await empty(5)).toMatchObject({ status: 'fail', message: 'The file has no rows.', results: [] });
  // Layout 0 is for large panels and 5006 is a small one, so the order itself is refused.
  const wrong = await send('BATCH_USER_CODE_IMPORT', 5006, 'PAINTER,60001', 0);
  expect(await wrong(5)).toMatchObject({ status: 422 });
});

test('cards are added for the system, each number once', async () => {
  // The third row fails because of the first one: 31001 was free until that row was added in the
  // same import. The last row has no internal number at all.
  const file = 'External Number,Internal Number\n900001,31001\n700011,31002\n900003,31001\n900004,\n';
  const after = await send('BATCH_CREDENTIAL_IMPORT', 5023, file);
  const { results, ...end } = await after(5);
  expect(end).toMatchObject({
    status: 'success',
    credentials_percent: 100,
    credentials_added: 1,
    credentials_failed: 3,
  });
  expect(results.map(({ result }: { result: string }) => result)).toEqual([
    expect.stringContaining('Added'),
    'The external number is in use',
    'The internal number is in use',
    'The internal number is not valid',
  ]);
  const { data } = await ada('GET', 'apiUrl/v2/control_systems/5023/credentials/owned?status=unassigned');
  expect(data.at(-1).credential).toMatchObject({ card_number: '900001' });
});

test('rows that were added before an interruption stay', async () => {
  const rows = Array.from({ length: 20 }, (_, row) => `GUEST ${row},${50_000 + row},1`);
  await cloud.turn('jobs', { id: 5023, result: 'error', message: 'Line cut', wait: 2 });
  const after = await send('BATCH_USER_CODE_IMPORT', 5023, rows.join('\n'), 0);
  const end = await after(30);
  expect(end).toMatchObject({ status: 'fail', message: 'Line cut' });
  // Nine rows were done when the line was cut, and with the 12 users from before that makes 21.
  // Nothing is rolled back.
  expect([end.user_codes_added, (await users(5023)).length]).toEqual([9, 21]);
});

test('ten thousand rows can be imported', async () => {
  const rows = Array.from(
    { length: 10_000 },
    (_, row) => `A RATHER LONG NAME OF A GUEST ${row},${100_000 + row},1,,,,`,
  );
  const after = await send('BATCH_USER_CODE_IMPORT', 5023, rows.join('\n'), 0);
  // At five rows a second the file takes 2000 seconds, so 100 seconds are 500 rows or 5 percent.
  expect(await after(100)).toMatchObject({ status: 'running', user_code_percent: 5 });
});

test('a panel with nine free numbers gets nine users', async () => {
  // Three rows are left over once the nine numbers are taken. The next free number is then 10000,
  // above the panel's limit of 9999.
  const rows = Array.from({ length: 12 }, (_, row) => `GUEST ${row},${50_000 + row},1`);
  const after = await send('BATCH_USER_CODE_IMPORT', 6146, rows.join('\n'), 0);
  const end = await after(5);
  expect(end).toMatchObject({ status: 'success', user_codes_added: 9, user_codes_failed: 3 });
  expect(end.results.at(-1).result).toBe('The panel has 9999 users at most');
});
