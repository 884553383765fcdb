/*
 * Checks the receiver's reset and the referral service against a test cloud that answers in place
 * of the network. Before each test an administrator signs in and dealer 741 is entered; the
 * template test then changes to another account.
 */
import { testCloud } from '../../../cloud/core/testing';
import { transport } from '@/common/api/http';
import { DealerService } from '@/common/customers/dealer-service';
import { UserService } from '@/common/session/user-service';
import { beforeEach, expect, test } from 'vitest';
import { CustomerReferralsService } from './customer-referrals-service';
import { Receiver } from './receiver';

const { fetch, as } = testCloud();
transport.send = fetch;
beforeEach(async () => {
  transport.auth_token = (await as('admin@example.com')).user.authentication_token;
  UserService.enterDealer(new DealerService({ dealer_id: 741 }));
});

test('a receiver that is reset stays which one it is, and whose', () => {
  // The address and the alarm differ from their defaults, so a reset that did nothing would be
  // noticed.
  const receiver = new Receiver({ number: 2, id: 17, primary_ip: '203.0.113.5', alarm: true }, 42);
  receiver.reset();
  expect(receiver).toEqual(new Receiver({ number: 2, id: 17 }, 42));
  expect(receiver).toMatchObject({ dealer_id: 42, primary_ip: '0.0.0.0', alarm: false, secondary_ip: null });
});

test('a lead that is marked complete is no longer counted', async () => {
  const [lead] = await CustomerReferralsService.getCustomerReferral(741);
  const { unredeemed } = await CustomerReferralsService.getCustomerReferralsCount(741);
  // Edited in place, on the very object that was noted when it was read.
  lead.Redeemed = true;
  await CustomerReferralsService.changeCustomerReferral(lead);
  // The first count was taken before the change, so the pair shows a drop from 3 to 2.
  expect([unredeemed, await CustomerReferralsService.getCustomerReferralsCount(741)]).toEqual([3, { unredeemed: 2 }]);
});

test('the first referral template is made with its picture', async () => {
  // Replaces the token from beforeEach, as this test works on dealer 381.
  transport.auth_token = (await as('admin@example.net')).user.authentication_token;
  // Makes sure that there is no template yet; otherwise the creation below would prove little.
  await expect(CustomerReferralsService.getExistingTpl(381)).rejects.toMatchObject({ status: 404 });
  // The photo goes first, and the template made afterwards still reports HasPhoto.
  await CustomerReferralsService.uploadTplPhoto(381, new Blob(['png'], { type: 'image/png' }));
  const { Id } = await CustomerReferralsService.createReferralTpl({ DealerId: 381, CustomerMessage: 'Free month' });
  // Only one message is sent; the other has to survive the change.
  await CustomerReferralsService.changeReferralTpl(Id, { ReferredToMessage: '50 off' });
  expect(await CustomerReferralsService.getExistingTpl(381)).toMatchObject({
    CustomerMessage: 'Free month',
    ReferredToMessage: '50 off',
    HasPhoto: true,
  });
  await CustomerReferralsService.deleteTplPhoto(381);
  expect(await CustomerReferralsService.getExistingTpl(381)).toMatchObject({ HasPhoto: false });
});
