/*
 * Tells a dealer how many recipients a type of campaign email would have, and when each type was
 * last ordered. Both routes go through dealerOf first, which resolves the dealer and checks the
 * right for that dealer before any data is read. Each is registered under two paths, so both
 * spellings of the slash reach the same handler.
 */
import type { CampaignCount, LastCampaign } from '@/common/api/field-work';
import { refuse } from '../core/errors';
import { bodyOf, type Call, routeGroup } from '../access/service';
import { campaigns, recipientsOf, TYPES } from '../world/field-work/campaigns';

const service = routeGroup();
const PATH = '/api/v1/dealers/:dealer';

const dealerOf = (call: Call): number => {
  const { id } = call.var.caller.dealer(call.req.param('dealer'));
  call.var.caller.must('canViewCustomerCampaignEmailTab', id);
  return id;
};

// The client writes the slash in this name as "%2F".
for (const count of ['CustomerEngagementEmails/count', ':type{CustomerEngagementEmails%2Fcount}'])
  service.post(`${PATH}/${count}`, async (call) => {
    const dealer = dealerOf(call);
    const { EmailCampaignType } = await bodyOf<CampaignCount>(call);
    const type = TYPES.find((one) => one === EmailCampaignType);
    if (type === undefined) throw refuse(422, { EmailCampaignType: ['is invalid'] });
    const Count = recipientsOf(call.var.world, dealer, type).length;
    return call.json({ EmailCampaignType: type, Count } satisfies CampaignCount);
  });

for (const dates of ['CustomerEngagementEmails/dates', ':type{CustomerEngagementEmails%2Fdates}'])
  service.get(`${PATH}/${dates}`, (call) => {
    const dealer = dealerOf(call);
    // A later campaign replaces an earlier one of the same type, so the one that comes last in the
    // collection gives the date. Types without a campaign are missing from the answer.
    const last = new Map(
      call.var.world
        .of(campaigns)
        .filter((one) => one.dealer === dealer)
        .map(({ type, orderedAt }) => [type, new Date(orderedAt).toISOString()]),
    );
    return call.json(
      [...last].map(([EmailCampaignType, LastCampaignDateTime]): LastCampaign => ({
        EmailCampaignType,
        LastCampaignDateTime,
      })),
    );
  });

export default service;
