/*
 * Tests the rules for single fields: door control, receivers, the customer's address, duplicate
 * accounts and zones. Apart from the first table, the tests open a real system of the simulated
 * cloud with only `fieldRules` added. Several depend on order, because the rules take the customer
 * once when they are made, while receivers, addresses and account holders arrive later and must
 * not replace what was typed meanwhile.
 */
import { Customer } from '@/common/customers/customer';
import { UserService } from '@/common/session/user-service';
import { expect, test } from 'vitest';
import { fieldRules } from './field-rules';
import { editorWith, openEditor } from './testing';

// Neighbouring versions show the limits: 201 is too old for a ZN20 and 202 is enough, and likewise
// 701 and 702 for a ZN40. Without a version a ZN40 can't.
test.each([
  ['ZQ580', '100', true],
  ['ZN20', '201', false],
  ['ZN20', '202', true],
  ['ZNLP', '599', true],
  ['ZN40', '701', false],
  ['ZN40', '702', true],
  ['ZN40', null, false],
  ['ZNL', '220', false],
])('doors of a %s with firmware %s can be controlled: %s', (programming_type, software_version, can) => {
  // For a new system `fieldRules` does not ask about the keypad bus, so this table needs no cloud.
  const editor = editorWith([fieldRules], { system: { isNew: true }, panel: { programming_type, software_version } });
  expect(editor.showDoorControl()).toBe(can);
});

test('a new system reports to a receiver of its dealer, and has the address that its customer has by then', async () => {
  const { editor, cloud } = await openEditor([fieldRules], 'new', 2002);
  // The dealer has no receiver 9, so loading has to replace it with the first one of the list,
  // which is 1.
  editor.panel.account_prefix = '9';
  await editor.loadReceivers();
  expect(editor.panel.account_prefix).toBe(1);
  expect([editor.showReceiverSelect(), editor.mayChangeAccount]).toEqual([true, true]);
  editor.panel.account_prefix = '2'; // as the SIM's history tells it
  // Receiver 2 is listed with the text '2' that the panel holds, so that the field finds its
  // choice. The others stay numbers.
  expect(editor.receivers.map(({ value }) => value)).toEqual([1, '2', 5]);

  await expect.poll(() => UserService.customerInfo?.address1).toBeTruthy();
  // Changed behind the editor's back, so a copy from the customer read earlier would give the old
  // street.
  await cloud.me('PUT', 'apiUrl/v2/customers/2002', { customer: { address1: '1 New Street' } });
  // Runs up to its request and has by then noted the fields as they were. That is how it can tell
  // afterwards that 'Barn' was typed meanwhile.
  const copying = editor.copyAddress();
  editor.controlSystem.address_2 = 'Barn'; // typed before the answer
  await copying;
  expect(editor.controlSystem).toMatchObject({ address_1: '1 New Street', address_2: 'Barn', state: 'OR' });
});

test('if the customer could not be read, their address is read when it is needed', async () => {
  const { editor, cloud } = await openEditor([fieldRules], 5013, 2002);
  const [customer, { address_1 }] = [new Customer({ id: 2001 }), editor.controlSystem];
  // Must come before the rules are made again, because `fieldRules` takes the customer only once.
  UserService.setCustomerInfo(customer);
  const { copyAddress } = fieldRules(editor);
  await cloud.turn('calls', { path: '/customers/2001', status: 503 });
  await expect(copyAddress()).rejects.toThrow('503');
  // A failed read must not empty the address, though this customer has nothing but an id yet.
  expect(editor.controlSystem.address_1).toBe(address_1);
  await copyAddress();
  expect(editor.controlSystem.address_1).toBe(customer.address1);
});

test('an existing system keeps its account, and a receiver that its dealer has not is typed', async () => {
  const { editor, leave } = await openEditor([fieldRules], 5013, 2002);
  await editor.loadReceivers();
  expect([editor.showReceiverSelect(), editor.mayChangeAccount]).toEqual([true, false]);
  // The dealer has no receiver 7, so a list could not show it.
  editor.panel.account_prefix = 7;
  expect(editor.showReceiverSelect()).toBe(false);
  leave();
});

test('an account number is a duplicate when another panel has it', async () => {
  const { editor, cloud, leave } = await openEditor([fieldRules], 5013, 2002);
  const check = async (prefix: number | string, number: number | string | null) => {
    Object.assign(editor.panel, { account_prefix: prefix, account_number: number });
    await editor.checkDuplicateAccountNumber();
    return editor.duplicateAccountNumberFound;
  };
  // The only holder found is this very panel, which does not count.
  expect(await check(1, 5013)).toBe(false);
  // Receiver and number are compared as numbers, so '01' is receiver 1 and text finds the same
  // panel as a number.
  expect(await check('01', '5014')).toBe(true);
  cloud.calls.length = 0;
  // An empty number, a zero and text with other characters than digits all end before the request,
  // and nothing counts as a duplicate.
  expect([await check(1, null), await check(0, 5014), await check('1 or 1', 5014)]).toEqual([false, false, false]);
  expect(cloud.calls).toEqual([]);
  leave();
});

test('a new system whose save got no answer is no duplicate of itself', async () => {
  const { editor, cloud, leave } = await openEditor([fieldRules], 'new', 2002);
  const { controlSystem, panel } = editor;
  const way = { comm_type: 'network', comm_address: '192.0.2.9', online: false };
  const model = { programming_type: 'SkyvaneV', hardware_model: 'SkyvaneV', software_version: '110' };
  Object.assign(panel, way, model, { account_number: 4711 });
  controlSystem.name = 'Shed';
  // The system is stored, but the editor never learns its id, so the lookup finds a panel that it
  // can't recognize as its own.
  await cloud.turn('calls', { path: '2002/control_systems', method: 'POST', status: 0, done: true });
  await expect(controlSystem.save()).rejects.toMatchObject({ status: -1 });
  await editor.checkDuplicateAccountNumber();
  expect(editor.duplicateAccountNumberFound).toBe(false);
  // With another account and name the finding counts again, and 5014 belongs to a different panel.
  panel.account_number = 5014;
  controlSystem.name = 'Barn';
  await editor.checkDuplicateAccountNumber();
  expect(editor.duplicateAccountNumberFound).toBe(true);
  leave();
});

test('a new system is no duplicate of itself, though its account was looked up before it was saved', async () => {
  const { editor, leave } = await openEditor([fieldRules], 'new', 2002);
  const { panel } = editor;
  Object.assign(panel, { account_prefix: 1, account_number: 5014 });
  await editor.checkDuplicateAccountNumber();
  expect(editor.duplicateAccountNumberFound).toBe(true);
  // No second lookup is needed: the holders found before are compared with the panel's id whenever
  // the flag is read.
  Object.assign(panel, { id: 5014 }); // as the cloud's answer tells
  expect(editor.duplicateAccountNumberFound).toBe(false);
  leave();
});

test('on a foreign keypad bus only the zones of the communicator report their activity', async () => {
  const foreign = await openEditor([fieldRules], 6207, 2105);
  // Polled, because all zones are offered until the answer about the keypad bus arrives. Then only
  // numbers above 200 remain.
  await expect
    .poll(() => foreign.editor.offeredZones.map(({ number }) => Number(number)))
    .toEqual([201, 202, 203, 204]);
  foreign.leave();
  const own = await openEditor([fieldRules], 5013, 2002);
  // On a panel with its own bus the low zone numbers are not filtered out.
  expect(own.editor.offeredZones.length).toBeGreaterThan(3);
  own.leave();
});
