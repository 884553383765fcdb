import { testCloud } from '../../../../cloud/core/testing';
import { PanelOD } from '@/common/api/store';
import { wire } from '@/common/api/http';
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
  wire.auth_token = user.authentication_token;
  await LoginService.signInDealerUser(user);
}

afterEach(() => void vi.useRealTimers());
beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 4, 13, 10, 30) }); // custom roles hold on workdays
  resetServices();
  alerts.length = 0;
  cloud = testCloud();
  sent = [];
  wire.send = (request) => {
    const { pathname } = new URL(request.url);
    if (request.method !== 'GET')
      sent.push(`${request.method} ${pathname.replace('/cloud/jobsApiUrl/api/v1/pod/', '')}`);
    return cloud.fetch(request);
  };
  await signIn('admin@example.com');
  UserService.setCustomerInfo(new Customer({ email: 'office@example.com' }));
});

test('a panel without a record gets one with the first price, and what is typed meanwhile is saved', async () => {
  const editor = editorWith([onDemandMonitoring], {});
  await editor.getPanelOnDemand(5001);
  expect(editor.dealerCharges.map(({ Tier }) => Tier)).toEqual([1, 2]);
  const record = editor.panelOnDemand!;
  expect(record).toMatchObject({ CanPOD: false, CustomerEmail: 'office@example.com' });
  record.CanPOD = true;
  await editor.savePanelOnDemand();
  expect(sent).toEqual(['POST PanelOD', `PUT PanelOD/${record.Id}`]);
  expect(await PanelOD.get({ id: 5001 })).toMatchObject({ CanPOD: true, DealerCharges: { Tier: 1 } });

  await editor.savePanelOnDemand();
  expect(sent).toHaveLength(2);
});

test('another price is chosen, and what else the record holds stays', async () => {
  const editor = editorWith([onDemandMonitoring], {});
  await editor.getPanelOnDemand(5013);
  const record = editor.panelOnDemand!;
  const { Settings, CustomerEmail } = record;
  expect(CustomerEmail).not.toBe('office@example.com');
  record.DealerChargesId = editor.dealerCharges[1].Id;
  // Somebody else changes it, too.
  const now = await PanelOD.get({ id: 5013 });
  await PanelOD.update({ ...now, CustomerEmail: 'new@example.com' }, { id: now.Id });
  await editor.savePanelOnDemand();
  expect(await PanelOD.get({ id: 5013 })).toMatchObject({
    DealerCharges: { Tier: 2 },
    CustomerEmail: 'new@example.com',
    Settings,
  });

  record.CustomerEmail = 'nobody';
  await editor.savePanelOnDemand();
  expect(alerts.at(-1)).toMatchObject({ text: 'Error saving Panel On Demand data', json: { status: 422 } });
});

test.each([
  ['whose dealer offers none', 'admin@example.net', 7501, 200],
  ['that was asked for in vain', 'admin@example.com', 5001, 503],
  ['that somebody only looks at', 'print@example.com', 5001, 200],
])('a panel %s gets no record', async (_, email, panel, status) => {
  await signIn(email);
  if (status !== 200) await cloud.turn('calls', { path: 'PanelOD', status });
  const editor = editorWith([onDemandMonitoring], {});
  await editor.getPanelOnDemand(panel);
  await editor.savePanelOnDemand();
  expect([editor.panelOnDemand, sent, alerts]).toEqual([undefined, [], []]);
});
