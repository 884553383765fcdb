/*
 * Runs the composable of the referrals page with the test cloud in place of the HTTP transport.
 * The user is signed in and dealer 741 is set before `useReferrals` is called, because that reads
 * the dealer at once. One referral then goes through a refused change, an accepted one and a
 * restore.
 */
import { transport } from '@/common/api/http';
import { DealerService } from '@/common/customers/dealer-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { expect, test, vi } from 'vitest';
import { testCloud } from '../../../../cloud/core/testing';
import { useReferrals } from './referrals';

// The mark is checked before `refused` is awaited, because `updateReferral` turns it
// synchronously. The restore uses `page.found[0]`, which holds the changed record, while `rita` is
// still the old one.
test('a completed referral leaves the list after the cloud has saved it, and stays open if that fails', async () => {
  const { fetch, as, turn } = testCloud();
  transport.send = fetch;
  const { user } = await as('admin@example.com');
  UserService.login('admin@example.com', user.authentication_token);
  await UserService.setDealerInfo(new DealerService({ dealer_id: 741 }));
  const page = useReferrals();
  const names = () => page.found.map(({ ReferredToName }) => ReferredToName);
  await vi.waitFor(() => expect(names()).toEqual(['Rita Blom', 'Per & Söner <AB>', 'Theo Marsh']));
  const [rita] = page.found;

  await turn('calls', { path: 'Referrals', method: 'PUT', status: 500 });
  const refused = page.updateReferral(rita);
  expect(page.isComplete(rita)).toBe(true);
  await refused;
  expect(page.isComplete(rita)).toBe(false);
  expect(alerts).toMatchObject([{ type: 'error', text: 'Error Completing Referral' }]);

  await page.updateReferral(rita);
  expect(names()).toEqual(['Per & Söner <AB>', 'Theo Marsh']);
  await vi.waitFor(() => expect(page.openCount).toBe(2));
  page.showCompleted = true;
  page.search = 'RITA';
  await page.updateReferral(page.found[0]);
  expect(page.found).toEqual([rita]);
});
