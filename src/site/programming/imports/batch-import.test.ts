/*
 * Runs the imports of users and cards against a simulated cloud, from the upload to the final
 * report, and the question about key fobs that comes with new users. Most tests start an import,
 * wait until it no longer runs, and then compare its status, its report and the alerts. Lost
 * connections are played by replacing transport.send, and slow jobs by changing the speed and the
 * clock of the cloud.
 */
import { PROPS } from '@/common/config/props';
import { transport } from '@/common/api/http';
import { clearServices } from '@/common/lib/service';
import { programmingCloud } from '@/common/programming/testing';
import { alerts } from '@/common/ui/alerts';
import { Popups } from '@/common/ui/popups';
import { beforeEach, expect, test, vi } from 'vitest';
import type { BatchImport } from './batch-import';
import { BatchImportCredentialsService } from './batch-import-credentials-service';
import { BatchImportUsersService } from './batch-import-users-service';
import { askForFobs } from './new-numbers';

const GALLERY = 5023;
const GOOD = Array.from({ length: 5 }, (_, row) => `GUEST ${row},5000${row},1`);
/**
 * The heading is row 1 and the good guests are rows 2 to 6. Row 7 repeats the code 50001 of GUEST
 * 1 and row 8 has no name, which makes 5 added and 2 failed.
 */
const GUESTS = new File([['Name,Code', ...GOOD, 'TWICE,50001,1', ',60001,1'].join('\n')], 'guests.csv');
const told = () => alerts.map(({ type, title, text }) => [type, title, text]);

let cloud: Awaited<ReturnType<typeof programmingCloud>>;
beforeEach(async () => {
  cloud = await programmingCloud();
  Object.assign(PROPS, { importWatcherInterval: 5 });
});
/**
 * Waits for any end, good or bad, so the tests check the status themselves.
 */
const ended = (imports: BatchImport, panel = GALLERY) => vi.waitFor(() => expect(imports.isRunning(panel)).toBe(false));

test('if the dialog is closed, a message says which rows were not imported, and why', async () => {
  await BatchImportUsersService.import(GALLERY, GUESTS, 0);
  await ended(BatchImportUsersService);
  const { status, report } = BatchImportUsersService.of(GALLERY)!;
  expect([status, report.percent, report.added, report.failed]).toEqual(['importComplete', 100, 5, 2]);
  expect(told()).toEqual([
    ['error', 'guests.csv', 'Some users could not be added. Row 7, TWICE: code is in use; Row 8: name is missing'],
  ]);
});

test('if the dialog is open, no message repeats the result', async () => {
  // Not awaited yet, because the dialog has to count as open before the import ends.
  const sent = BatchImportCredentialsService.import(GALLERY, new File(['900001,31001\n700011,31002'], 'cards.csv'));
  BatchImportCredentialsService.of(GALLERY)!.isShown = true;
  await sent;
  await ended(BatchImportCredentialsService);
  expect(BatchImportCredentialsService.of(GALLERY)!.report.rows.map(({ row, isAdded }) => [row, isAdded])).toEqual([
    ['900001', true],
    ['700011', false],
  ]);
  // One row failed here too, but the open dialog already shows it.
  expect(told()).toEqual([]);
});

test('an import ends as failed if the cloud refuses the file', async () => {
  await BatchImportUsersService.import(GALLERY, GUESTS, 2);
  // Needs no waiting for the end: the status is set by the time import() resolves.
  expect(BatchImportUsersService.of(GALLERY)!.status).toBe('importFailed');
  expect(told()).toEqual([['error', 'guests.csv', 'The file could not be sent']]);
});

test('an import does not count as failed if only the answer to the upload was lost', async () => {
  await cloud.turn('speed', { factor: 1 });
  const toCloud = transport.send;
  transport.send = async (request) => {
    // The request reaches the cloud before its answer is dropped, so the job exists there although
    // the upload seems to have failed.
    const answer = await toCloud(request);
    if (request.method === 'POST') throw new TypeError('no signal');
    return answer;
  };
  await BatchImportUsersService.import(GALLERY, GUESTS, 0);
  expect(BatchImportUsersService.isRunning(GALLERY)).toBe(true);
  expect(told()).toEqual([]);
});

test('an import that fails as a whole says why', async () => {
  await BatchImportUsersService.import(GALLERY, new File(['Name,Code'], 'empty.csv'), 0);
  await ended(BatchImportUsersService);
  expect(BatchImportUsersService.of(GALLERY)!.status).toBe('importFailed');
  expect(told()).toEqual([['error', 'empty.csv', 'The file has no rows.']]);
});

test('an import is found again after a reload, and imports of cards and users are told apart', async () => {
  // At this speed the import is still running when the test looks at it.
  await cloud.turn('speed', { factor: 1 });
  // The cards are there so that resume() has two jobs to choose from. The file name below shows
  // that it took the one for users.
  await BatchImportCredentialsService.import(GALLERY, new File(['900001,31001'], 'cards.csv'));
  await BatchImportUsersService.import(GALLERY, GUESTS, 0);
  // Makes the services forget their imports, as a reload would. The next line makes sure of it
  // before resume() asks the cloud.
  clearServices();
  expect(BatchImportUsersService.isRunning(GALLERY)).toBe(false);
  await BatchImportUsersService.resume(GALLERY);
  expect(BatchImportUsersService.of(GALLERY)).toMatchObject({ fileName: 'guests.csv', status: 'importInProgress' });
  // Puts the cloud's clock a minute ahead, so that the job can finish without the test waiting
  // that long.
  await cloud.turn('clock', { now: String(Date.now() + 60_000) });
  await ended(BatchImportUsersService);
  expect(BatchImportUsersService.of(GALLERY)!.report.added).toBe(5);
});

test('an import is still followed after a few lost answers, but not if all answers stay away', async () => {
  await cloud.turn('speed', { factor: 1 });
  await BatchImportUsersService.import(GALLERY, GUESTS, 0);
  const toCloud = transport.send;
  let lost = 0;
  transport.send = () => {
    lost++;
    return Promise.reject(new TypeError('no signal'));
  };
  // At least four requests in a row get lost before the connection returns.
  await vi.waitFor(() => expect(lost).toBeGreaterThan(3));
  transport.send = toCloud;
  await vi.waitFor(() => expect(BatchImportUsersService.of(GALLERY)!.report.rows.length).toBeGreaterThan(0));
  expect(BatchImportUsersService.isRunning(GALLERY)).toBe(true);

  transport.send = () => Promise.reject(new TypeError('no signal'));
  await ended(BatchImportUsersService);
  // The status is neither complete nor failed, because nobody could learn the result.
  expect(BatchImportUsersService.of(GALLERY)!.status).toBe('');
  expect(told()[0][2]).toMatch(/^It is not known how the import ended/);
});

// Number 2 is the one in question. A list without numbers lets the first user get it, while a list
// with numbers matters only if it names 2 itself.
test.each([
  ['one user, who gets the number', ['User Name,User Code', 'INES,4242,1'], false, true],
  ['nobody but the heading', ['User Name,User Code'], false, false],
  ['a user who names the number', ['2,INES,4242'], true, true],
  ['a user who names another one', ['77,INES,4242'], true, false],
])('who imports users is told of a key fob that still has a number: %s', async (_, rows, beginWithNumbers, isAsked) => {
  const panel = await cloud.loadPanel(5001, ['user_codes']);
  // Deletes the user directly in the cloud, after which key fob 2 still refers to number 2.
  await cloud.me('DELETE', 'apiUrl/v2/panels/5001/user_codes/2');
  // The reset drops calls counted in earlier cases. The answer false stands for a user who
  // declines.
  const confirm = vi.spyOn(Popups, 'confirm').mockReset().mockResolvedValue(false);
  const file = new File([rows.join('\n')], 'users.csv');
  // Turns a rejection into a value, so that one comparison covers both outcomes: USER_CANCELLED
  // after the declined question, undefined if nothing was asked.
  const outcome = await askForFobs(panel, file, beginWithNumbers).catch((failure: unknown) => failure);
  expect(outcome).toBe(isAsked ? 'USER_CANCELLED' : undefined);
  const text = 'Key Fob 2 had the user code 2 that was deleted, and will get a new user.';
  expect(confirm.mock.calls.map(([, words]) => words)).toEqual(isAsked ? [text] : []);
});
