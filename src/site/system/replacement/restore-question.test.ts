/*
 * Checks the questions asked around restoring a backup: whom it would let in or shut out, what
 * each answer leads to, and what is reported if the user leaves. The setup opens one system, reads
 * its backup with the highest Id and then changes the users in the cloud, so that backup and panel
 * differ by PAT and INES. The dialog tests start restoreBackup without awaiting it, because it
 * waits for the button that `answer` presses.
 */
import { appProperties } from '@/common/config/app-properties';
import { programmingCloud } from '@/common/programming/testing';
import { noteChange, useRouter } from '@/common/router/current';
import { type LoadedBackup, PanelProgArchiveService } from '@/common/systems/panel-prog-archive-service';
import { openSystem } from '@/common/systems/testing';
import { alerts } from '@/common/ui/alerts';
import { mount } from '@vue/test-utils';
import { Dialog, Quasar } from 'quasar';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { handOver } from './handover';
import { effectsOfBackup, restoreBackup } from './restore-question';
// Compiled before a test waits for it.
import './restore-question.vue';

/**
 * Serves as the id of both the system and its panel.
 */
const HOME = 5013;
let cloud: Awaited<ReturnType<typeof programmingCloud>>;
let page: ReturnType<typeof mount>;
let backup: LoadedBackup;
const goTo = (id: number) =>
  noteChange({ next: 'app.control_system', nextParams: { control_system_id: String(id) } } as never);

beforeEach(async () => {
  sessionStorage.clear();
  localStorage.clear();
  // The empty component is mounted only to install Quasar's Dialog plugin, which the questions
  // need.
  page = mount({ render: () => null }, { global: { plugins: [[Quasar, { plugins: { Dialog } }] as never] } });
  useRouter({ go: async () => true });
  cloud = await programmingCloud();
  appProperties.type = 'tradewell';
  await openSystem(HOME, 2002);
  const [newest] = (await PanelProgArchiveService.getBackupsForPanel(HOME)).toSorted((a, b) => b.Id - a.Id);
  backup = await PanelProgArchiveService.read(newest.Id);
  // restoreBackup remembers the current state change when it starts. A later goTo makes it see
  // that the user has left.
  goTo(HOME);

  // Since then PAT has left, and INES has come.
  const users = `apiUrl/v2/panels/${HOME}/user_codes`;
  await cloud.me('DELETE', `${users}/0002`);
  await cloud.me('POST', users, { user_code: { number: '0009', name: 'INES', code: '4242', areas: '1' } });
});
afterEach(() => page.unmount());

/** Waits for the question, and presses one of its buttons after `meanwhile`. Returns what it says. */
async function answer(label: string, meanwhile?: () => Promise<unknown>): Promise<string> {
  // A function, so that the poll searches the document again until the dialog is rendered. The
  // whole text of the button must match.
  const button = () =>
    [...document.querySelectorAll<HTMLButtonElement>('.q-dialog button')].find((one) => one.textContent === label);
  await expect.poll(button).toBeDefined();
  // Read before the click, as the dialog may be gone afterwards.
  const text = document.querySelector('.q-dialog')!.textContent;
  await meanwhile?.();
  button()!.click();
  return text;
}

test('who came after a backup without codes has no access any more on a new panel, but keeps it on the same one', async () => {
  const withoutCodes = { ...backup, CodesStored: false };
  // For the new panel, effectsOn gets false || true and so counts INES as shut out. For the same
  // panel it gets false || false, and nobody is.
  const [onNew, onSame] = await Promise.all([true, false].map((isNew) => effectsOfBackup(withoutCodes, isNew)));
  expect(onNew).toMatchObject({ admitted: [], shutOut: ['0009 INES'] });
  expect(onSame).toMatchObject({ admitted: [], shutOut: [] });
});

test('before a backup is restored, the user reads who gets access and who loses it, and can decline', async () => {
  const asked = restoreBackup(backup);
  const text = await answer('No');
  await asked;
  expect(text).toContain('Access again0002 PAT');
  expect(text).toContain('No access any more0009 INES');
  expect(cloud.writes()).toEqual([]);
});

test('if nobody can know whom a backup concerns, the question says so; the end names them, also after a second try', async () => {
  await cloud.turn('calls', { path: 'user_codes', method: 'GET', status: 503 });
  await cloud.turn('calls', { path: 'FinalizeRestoral', status: 500 }); // after all users were deleted
  const asked = restoreBackup(backup);
  expect(await answer('Yes')).toContain('It is not known whose access this changes');
  // The effects were undefined when first asked and have names after "Yes". As the two differ,
  // askAndSend doesn't send yet but asks a second time.
  await expect.poll(() => document.body.textContent).toContain('Access again0002 PAT'); // by now it is known
  await answer('Yes');
  await asked;
  // restoreBackup has resolved in spite of the failed call, so the failure has to be looked for in
  // the alerts.
  await expect.poll(() => alerts.some(({ type }) => type === 'error')).toBe(true);
  await handOver(HOME);
  const told = alerts.map(({ text }) => text);
  expect(told).toContain('The panel has its programming. Access again: 0002 PAT. No access any more: 0009 INES');
  expect(told).toContainEqual(expect.stringMatching(/^User codes and cards are again those of \d/));
});

const addOscar = () =>
  cloud.me('POST', `apiUrl/v2/panels/${HOME}/user_codes`, {
    user_code: { number: '0010', name: 'OSCAR', code: '4343', areas: '1' },
  });
test.each([
  ['is sent', undefined, 'The panel has its programming'],
  ['is named if others have changed who has access', addOscar, "The backup of O'Neil Home was not sent to its panel"],
])('a backup whose user leaves after "Yes" %s', async (_, meanwhile, message) => {
  const asked = restoreBackup(backup);
  await answer('Yes', meanwhile);
  // Leaving doesn't stop the comparison that follows "Yes". With equal effects the backup is sent.
  // With OSCAR added they differ, and as nobody is there to be asked again, a refusal is reported.
  goTo(5001);
  await asked;
  await expect.poll(() => alerts.map(({ text }) => text)).toContainEqual(expect.stringContaining(message));
});
