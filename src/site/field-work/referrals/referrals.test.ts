import { transport } from '@/common/api/http';
import { DealerService } from '@/common/customers/dealer-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { expect, test, vi } from 'vitest';
import { testCloud } from '../../../../cloud/core/testing';
import { useReferrals } from './referrals';

test('a completed referral leaves the list after the cloud has saved it, and stays open if that fails', async () => {
  const { fetch, as, turn } = testCloud();
  transport.send = fetch;
  const { user } = await as('admin@example.com');
  UserService.login('admin@example.com', user.authentication_token);
  await UserService.setDealerInfo(new DealerService({ dealer_id: 741 }));
  const desk = useReferrals();
  const names = () => desk.found.map(({ ReferredToName }) => ReferredToName);
  await vi.waitFor(() => expect(names()).toEqual(['Rita Blom', 'Per & Söner <AB>', 'Theo Marsh']));
  const [rita] = desk.found;

  await turn('calls', { path: 'Referrals', method: 'PUT', status: 500 });
  const refused = desk.updateReferral(rita);
  expect(desk.isComplete(rita)).toBe(true);
  await refused;
  expect(desk.isComplete(rita)).toBe(false);
  expect(alerts).toMatchObject([{ type: 'error', text: 'Error Completing Referral' }]);

  await desk.updateReferral(rita);
  expect(names()).toEqual(['Per & Söner <AB>', 'Theo Marsh']);
  await vi.waitFor(() => expect(desk.openCount).toBe(2));
  desk.showCompleted = true;
  desk.search = 'RITA';
  await desk.updateReferral(desk.found[0]);
  expect(desk.found).toEqual([rita]);
});
