/*
 * Checks the order of a campaign and mails it to the customers who qualify. The checks, the list
 * of recipients and the page are all settled while the order is taken; only the sending waits for
 * the job's `effect`.
 */
import { CAMPAIGN_MAILS, campaignMail } from '@/common/field-work/campaign-mails';
import { addressOf } from '../../core/files';
import { refuse } from '../../core/errors';
import { sendMail } from '../../core/outbox';
import type { Kind } from '../../jobs/job-kinds';
import { campaigns, isTooSoon, recipientsOf, TYPES } from '../../world/field-work/campaigns';

/** Mails a campaign to the customers for whom it is meant now. It counts as sent from the order on. */
const mailCustomers: Kind = ({ var: { world, caller } }, { SelectedItem }, _, group) => {
  const dealer = caller.dealer(group.DealerId);
  const type = TYPES.find((one) => one === SelectedItem);
  if (type === undefined) throw refuse(422, { SelectedItem: ['is no campaign'] });
  if (group.SchedulerJobs?.length !== 1) throw refuse(422, { SchedulerJobs: ['are more than one campaign'] });
  if (isTooSoon(world, dealer.id)) throw refuse(422, 'Customers get one campaign a week.');
  const recipients = recipientsOf(world, dealer.id, type);
  if (!recipients.length) throw refuse(422, 'No users qualify for this campaign.');

  // Comes after all checks, so a refused order doesn't use up the week, and before the job runs,
  // so a second order in those few seconds is already too soon.
  world.of(campaigns).push({ dealer: dealer.id, type, orderedAt: world.clock.now() });
  const { title, preview } = CAMPAIGN_MAILS[type];
  const page = campaignMail(type, dealer, addressOf(''));
  const file = {
    name: `${title}.html`,
    write: () => Promise.resolve(new Blob([page], { type: 'text/html; charset=utf-8' })),
  };
  // The mails leave when the job ends, and all recipients share one subject, preview and page.
  return {
    seconds: 5,
    effect() {
      for (const { email_address: to } of recipients) sendMail(world, { to, subject: title, text: preview, file });
    },
  };
};

export const kinds: Record<string, Kind> = { GENERATE_CUSTOMER_ENGAGEMENT_EMAILS: mailCustomers };
