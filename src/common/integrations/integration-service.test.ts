/*
 * Runs the integration service against the test cloud, with a dealer entered as the current one.
 * The dealer's links must be loaded before one can be switched, and they are loaded again after
 * each switch to see the result.
 */
import { testCloud } from '../../../cloud/core/testing';
import { transport } from '@/common/api/http';
import { DealerService } from '@/common/customers/dealer-service';
import { UserService } from '@/common/session/user-service';
import { expect, test } from 'vitest';
import { IntegrationService } from './integration-service';

test('a link is made once, switched after that, and never guessed at', async () => {
  const cloud = testCloud();
  transport.send = cloud.fetch;
  const { user } = await cloud.as('kvr.admin@example.org');
  UserService.login(user.email, user.authentication_token);
  const dealer = new DealerService({ dealer_id: 741 });
  UserService.enterDealer(dealer);
  const turn = (active: boolean) => IntegrationService.createOrUpdateDealerIntegration(741, 'SEDONA', active);
  await expect(turn(true)).rejects.toThrow('not loaded');

  await dealer.getDealerIntegrations(741);
  // The cloud creates the link but its answer is lost. The loaded list is still empty then, so the
  // next call must ask the cloud again, or there would be two links.
  await cloud.turn('calls', { path: 'api/v1/integrations', method: 'POST', status: 0, done: true });
  await expect(turn(true)).rejects.toMatchObject({ status: -1 });
  for (const isOn of [true, false]) {
    await turn(isOn);
    await dealer.getDealerIntegrations(741);
    expect([dealer.integrations!.length, dealer.sedonaIntegrationEnabled]).toEqual([1, isOn]);
  }
  // The second dealer has no link, which gives undefined and no failure.
  expect(await IntegrationService.getDealerIntegrationPreferences(381, 'sedona')).toMatchObject({ BranchCode: 'PDX' });
  expect(await IntegrationService.getDealerIntegrationPreferences(801, 'sedona')).toBeUndefined();
});
