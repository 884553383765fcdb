/*
 * Handles the referrals a dealer has received and the template with the texts for asking customers
 * for more. Referrals can be counted, listed, changed and deleted, but not created here. Each
 * dealer has at most one template, a rule kept by the POST route. Whether the template has a photo
 * is never taken from the client but read from the file store for each answer.
 */
import type { ReferralTemplate } from '@/common/api/field-work';
import { notFound, refuse } from '../core/errors';
import { addressOf, files } from '../core/files';
import { atMost, check, applyFields } from '../core/records';
import { bodyOf, type Call, routeGroup } from '../access/service';
import { referralPhoto, referrals, referralTemplates } from '../world/dealers/referrals';

const service = routeGroup();

/**
 * Checks only that the caller can reach the dealer; a route that needs a right must demand it
 * itself.
 */
const ofDealer = (call: Call) => {
  const { id } = call.var.caller.dealer(call.req.param('dealer'));
  return call.var.world.of(referrals).filter(({ DealerId }) => DealerId === id);
};

/** Needs no right, because everybody's menu shows the number of open referrals. */
service.get('/api/v1/Referrals/Dealers/:dealer/Data', (call) =>
  call.json({ unredeemed: ofDealer(call).filter(({ Redeemed }) => !Redeemed).length }),
);
service.get('/api/v1/Referrals/Dealers/:dealer', (call) => {
  call.var.caller.must('canViewCustomerReferralDashboard');
  return call.json(ofDealer(call));
});

/**
 * A caller without the right is refused by must, while a referral of a dealer out of reach looks
 * like one that doesn't exist.
 */
function referralOf(call: Call) {
  const { world, caller } = call.var;
  const referral = world.of(referrals).get(call.req.param('id'));
  if (!referral || !caller.must('canViewCustomerReferralDashboard').sees(referral.DealerId)) throw notFound();
  return referral;
}
// Arguments are evaluated from left to right, so access is settled before the body is read.
service.put('/api/v1/Referrals/:id', async (call) =>
  call.json(applyFields(referralOf(call), await bodyOf(call), ['Id', 'DealerId', 'CreatedAt'])),
);
service.delete('/api/v1/Referrals/:id', (call) => {
  call.var.world.of(referrals).delete(referralOf(call).Id);
  return call.json({});
});

/**
 * Overrides both photo fields whatever the template holds, so they follow the file store when a
 * photo is added or removed. The path depends on the dealer alone.
 */
function withPhoto({ var: { world } }: Call, template: ReferralTemplate): ReferralTemplate {
  const path = referralPhoto(template.DealerId);
  const HasPhoto = world.of(files).get(path) !== undefined;
  return { ...template, HasPhoto, PhotoLinkSrc: HasPhoto ? addressOf(path) : null };
}
const READ_ONLY = ['Id', 'DealerId', 'CreatedAt', 'HasPhoto', 'PhotoLinkSrc'] as const;
/**
 * Returns a checked copy and leaves the old template alone, so a text of more than 200 characters
 * changes nothing.
 */
function changed(old: ReferralTemplate, sent: unknown): ReferralTemplate {
  const template = applyFields({ ...old }, sent, READ_ONLY);
  const offer = [atMost(200)];
  check(template, { CustomerMessage: offer, ReferredToMessage: offer });
  return template;
}

service.get('/api/v1/ReferralTemplates/Dealers/:dealer', (call) => {
  const { id } = call.var.caller.dealer(call.req.param('dealer'));
  const template = call.var.world.of(referralTemplates).find(({ DealerId }) => DealerId === id);
  if (!template) throw notFound();
  return call.json(withPhoto(call, template));
});
service.post('/api/v1/ReferralTemplates', async (call) => {
  const { world, caller } = call.var;
  const sent = await bodyOf<ReferralTemplate>(call);
  // The path names no dealer, so the one in the body is resolved and checked, and only the
  // resolved id is used from here on.
  const { id: DealerId } = caller.must('canEditDealerSettings').dealer(sent.DealerId);
  const templates = world.of(referralTemplates);
  // Keeps to one template per dealer, which the GET route relies on when it takes the first it
  // finds.
  if (templates.find((one) => one.DealerId === DealerId)) throw refuse(409, 'This dealer has a template already.');
  const CreatedAt = new Date(world.clock.now()).toISOString();
  const blank = { CustomerMessage: '', ReferredToMessage: '', HasPhoto: false, PhotoLinkSrc: null };
  return call.json(withPhoto(call, templates.add(changed({ Id: 0, DealerId, CreatedAt, ...blank }, sent))), 201);
});
service.put('/api/v1/ReferralTemplates/:id', async (call) => {
  const { world, caller } = call.var;
  const template = world.of(referralTemplates).get(call.req.param('id'));
  if (!template || !caller.must('canEditDealerSettings').sees(template.DealerId)) throw notFound();
  // The checked copy is finished before it is written back, so a refused body never reaches the
  // stored template.
  return call.json(withPhoto(call, Object.assign(template, changed(template, await bodyOf(call)))));
});

export default service;
