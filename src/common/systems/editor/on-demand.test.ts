/*
 * Runs the editor's on-demand monitoring against a test cloud and checks what ends up stored
 * there. The requests of the editor and of the checks pass through `transport.send`, which notes
 * the writes in `sent`. Sign-in and customer info have to come before `openPanel`, because
 * `onDemandMonitoring` reads the dealer and the office address once, when it is created.
 */
import { testCloud } from '../../../../cloud/core/testing';
import { PanelOD } from '@/common/api/store';
import { transport } from '@/common/api/http';
import { Customer } from '@/common/customers/customer';
import { resetServices } from '@/common/lib/service';
import { LoginService } from '@/common/sign-in/login-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { onDemandMonitoring } from './on-demand';
import { editorWith } from './testing';

let cloud: ReturnType<typeof testCloud>;
let sent: string[];

async function signIn(email: string): Promise<void> {
  const { user } = await cloud.as(email);
  transport.auth_token = user.authentication_token;
  await LoginService.signInDealerUser(user);
}

afterEach(() => void vi.useRealTimers());
beforeEach(async () => {
  // Only `Date` is faked, so timers and promises still run by themselves.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 4, 13, 10, 30) }); // custom roles hold on workdays
  resetServices();
  alerts.length = 0;
  cloud = testCloud();
  sent = [];
  transport.send = (request) => {
    const { pathname } = new URL(request.url);
    if (request.method !== 'GET')
      sent.push(`${request.method} ${pathname.replace('/cloud/jobsApiUrl/api/v1/pod/', '')}`);
    return cloud.fetch(request);
  };
  await signIn('admin@example.com');
  UserService.setCustomerInfo(new Customer({ email: 'office@example.com' }));
});

async function openPanel(id: number) {
  const editor = editorWith([onDemandMonitoring], {});
  await editor.getPanelOnDemand(id);
  return editor;
}

test('a panel gets a record when somebody changes the service, not by opening it or by another save', async () => {
  const editor = await openPanel(5001);
  // The blank record takes the first of these charges, which is why Tier 1 is stored below.
  expect(editor.dealerCharges.map(({ Tier }) => Tier)).toEqual([1, 2]);
  await editor.savePanelOnDemand();
  expect(sent).toEqual([]);

  const record = editor.panelOnDemand!;
  expect(record).toMatchObject({ CanPOD: false, CustomerEmail: 'office@example.com' });
  record.CanPOD = true;
  await editor.savePanelOnDemand();
  expect(await PanelOD.get({ id: 5001 })).toMatchObject({ CanPOD: true, DealerCharges: { Tier: 1 } });

  await editor.savePanelOnDemand();
  // The second save adds no request: `create` has noted the cloud's answer as read, so nothing
  // counts as changed.
  expect(sent).toEqual(['POST PanelOD']);
});

test('two people who make the record at the same moment both get what they chose into it', async () => {
  // Both editors open before either saves, so each holds a blank record without an Id.
  const editors = [await openPanel(5001), await openPanel(5001)];
  editors[0].panelOnDemand!.CanPOD = true;
  editors[1].panelOnDemand!.CustomerEmail = 'new@example.com';
  await Promise.all(editors.map((editor) => editor.savePanelOnDemand()));
  expect(await PanelOD.get({ id: 5001 })).toMatchObject({ CanPOD: true, CustomerEmail: 'new@example.com' });

  // This editor's blank record began with `CanPOD` false. The colleague's true must survive, so
  // only edited fields may overwrite what is stored.
  editors[1].panelOnDemand!.DealerChargesId = editors[1].dealerCharges[1].Id;
  await editors[1].savePanelOnDemand();
  expect(await PanelOD.get({ id: 5001 })).toMatchObject({ CanPOD: true, DealerCharges: { Tier: 2 } });
  expect(alerts).toEqual([]);
});

test('another price is chosen, and what else the record holds stays', async () => {
  const editor = await openPanel(5013);
  const record = editor.panelOnDemand!;
  const { Settings, CustomerEmail } = record;
  // The stored address has to differ from the office's, or the check below could not tell whether
  // it was replaced.
  expect(CustomerEmail).not.toBe('office@example.com');
  record.DealerChargesId = editor.dealerCharges[1].Id;
  await editor.savePanelOnDemand();
  expect(await PanelOD.get({ id: 5013 })).toMatchObject({ DealerCharges: { Tier: 2 }, CustomerEmail, Settings });

  // The cloud refuses this address with 422. `savePanelOnDemand` catches that and shows it, so the
  // await does not reject.
  record.CustomerEmail = 'nobody';
  await editor.savePanelOnDemand();
  expect(alerts.at(-1)).toMatchObject({ text: 'Error saving Panel On Demand data', json: { status: 422 } });
});

test.each([
  [null, 'office@example.com'],
  ['new@example.com', 'new@example.com'],
])('where nobody heard of it, and a colleague has named %s meanwhile, %s does', async (CustomerEmail, told) => {
  const now = await PanelOD.get({ id: 5013 });
  const write = (email: string | null) =>
    PanelOD.update({ ...now, CanPOD: false, CustomerEmail: email }, { id: now.Id });
  // With no address stored, `getPanelOnDemand` fills in the office's before it calls `noteRead`,
  // so this is not an edit. The save still goes ahead because the record has an Id, and `finish`
  // prefers an address stored meanwhile.
  await write(null);
  const editor = await openPanel(5013);
  await write(CustomerEmail);
  await editor.savePanelOnDemand();
  expect((await PanelOD.get({ id: 5013 })).CustomerEmail).toBe(told);
});

// Without an enabled charge `blankRecord` returns nothing. A 503, unlike a 404, does not mean that
// there is no record, so `findRecord` throws and the failure is only logged.
test.each([
  ['whose dealer offers none', 'admin@example.net', 7501, 200],
  ['that was asked for in vain', 'admin@example.com', 5001, 503],
])('a panel %s gets no record', async (_, email, panel, status) => {
  await signIn(email);
  if (status !== 200) await cloud.turn('calls', { path: 'PanelOD', status });
  const editor = await openPanel(panel);
  await editor.savePanelOnDemand();
  expect([editor.panelOnDemand, sent, alerts]).toEqual([undefined, [], []]);
});
