/*
 * Checks that an account number or remote key given to a panel also reaches the system's record,
 * and what the user is told about it. Each test opens a panel in a new programming cloud, edits
 * its concepts and sends or saves them. The outcome is then read from the cloud itself, because
 * the copy in ControlSystemsService can hold edits that were never saved.
 */
import { openPanel, programmingCloud } from '@/common/programming/testing';
import { alerts } from '@/common/ui/alerts';
import { mount } from '@vue/test-utils';
import { Dialog, Quasar } from 'quasar';
import { beforeEach, expect, test } from 'vitest';
import { ControlSystemsService } from './control-systems-service';
import { saveAndFollow, sendAndFollow } from './shared-fields';

const HOME = 5013;
let cloud: Awaited<ReturnType<typeof programmingCloud>>;
beforeEach(async () => (cloud = await programmingCloud()));

const record = async () => (await cloud.me('GET', `apiUrl/v2/control_systems/${HOME}`)).data.control_system;
const told = () => alerts.map(({ type, text }) => `${type}: ${text}`).join();
const open = () => openPanel(HOME, 2002, ['communication', 'zone_informations']);

test.each([
  ['is saved in the record', '5113', async () => {}, 'info: The account number is now 1-5113.'],
  ['is told, if another panel has it', '5014', async () => {}, 'warning: The account number is now 1-5014, which'],
  [
    'is saved in the record, even if the panel refuses something else',
    '5113',
    () => cloud.turn('calls', { method: 'PUT', path: 'zone_informations', status: 500 }),
    'info: The account number is now 1-5113.',
  ],
])('an account number that the panel has accepted %s', async (_, number, happens, text) => {
  const panel = await open();
  // Stands for an unsaved edit in an open form. Following the account number must neither store
  // this name nor wipe it out, so the record keeps "O'Neil Home" while the copy on the page still
  // says "typed".
  ControlSystemsService.systemOf(HOME)!.name = 'typed';
  panel.communication!.acct_num = number;
  panel.zone_informations![0].name = 'PORCH';
  // Runs after the panel was opened and edited, so that a prepared refusal hits the sending.
  await happens();
  // In the refused case the sending rejects, but only after the record has followed. The error is
  // dropped here because the test is about the record.
  await sendAndFollow(panel, () => panel.sendProgramming()).catch(() => {});
  const { name, panels } = await record();
  expect([name, panels[0].account_number]).toEqual(["O'Neil Home", Number(number)]);
  const shown = ControlSystemsService.systemOf(HOME)!;
  expect([shown.name, shown.panel!.account_number]).toEqual(['typed', Number(number)]);
  expect(told()).toContain(text);
});

test.each([
  ['follows in the record at once', 'Use It', [5014, 'K-NEW', '5014']],
  ['changes nothing if the user then declines', 'Cancel', [5013, 'K5013', '5013']],
])("another panel's account number that is saved for an offline panel %s", async (_, answer, expected) => {
  // The question is a Quasar dialog, which needs an app with that plugin. The empty component
  // provides one, and the buttons are then looked up in the whole document.
  const page = mount({ render: () => null }, { global: { plugins: [[Quasar, { plugins: { Dialog } }] as never] } });
  await cloud.turn('panel', { id: HOME, state: 'offline' });
  const panel = await openPanel(HOME, 2002, ['communication', 'remote_options']);
  panel.communication!.acct_num = '5014';
  panel.remote_options!.crypt_key = 'K-NEW';
  // Not awaited yet, as it can't end before the dialog is answered. The catch turns a rejection
  // into a plain value, so 'USER_CANCELLED' can be compared below.
  const saving = saveAndFollow(panel).catch((failure) => failure);
  const find = () => [...document.querySelectorAll('button')].find(({ textContent }) => textContent === answer);
  await expect.poll(find).toBeDefined();
  expect(document.body.textContent).toContain("O'Neil Garage already has the account number 1-5014");
  find()!.click();
  expect(await saving).toBe(answer === 'Cancel' ? 'USER_CANCELLED' : undefined);
  const [{ account_number, remote_key }] = (await record()).panels;
  const { communication } = (await cloud.me('GET', `apiUrl/v2/panels/${HOME}/communication`)).data;
  // The record and the saved programming must agree: both have the new values after "Use It", and
  // both the old ones after "Cancel".
  expect([account_number, remote_key, communication.acct_num]).toEqual(expected);
  page.unmount();
});

test('if the record can not be changed, the user hears what is left to do', async () => {
  const panel = await open();
  panel.communication!.acct_num = '5113';
  // Only the change of the record is refused. The panel takes its programming, so `sendAndFollow`
  // resolves and the failure shows up as an alert.
  await cloud.turn('calls', { method: 'PUT', path: 'control_systems', status: 403 });
  await sendAndFollow(panel, () => panel.sendProgramming());
  expect(told()).toContain("error: The panel has its new account number, but the system's record could not be changed");
});

test('an account number that was changed in the record alone stays there when something else is sent', async () => {
  const panels_attributes = [{ id: HOME, account_number: 777 }];
  await cloud.me('PUT', `apiUrl/v2/customers/2002/control_systems/${HOME}`, { control_system: { panels_attributes } });
  const panel = await open();
  panel.zone_informations![0].name = 'PORCH';
  // The panel's own account number is the same before and after the sending, so it is no news for
  // the record, and 777 is not overwritten.
  await sendAndFollow(panel, () => panel.sendProgramming());
  expect((await record()).panels[0].account_number).toBe(777);
});
