/*
 * Serves the on-demand charges of a dealer and the defaults that the store uses. Each route first
 * settles which dealer is meant and what the caller may do there. Writes build a changed copy,
 * check it and only then touch what is stored. A new charge goes through newCharge twice, once as
 * a suggestion for the client and again on saving, so the tier is decided by the cloud and not by
 * the sender.
 */
import type { DealerCharge } from '@/common/api/billing';
import type { CommunicationOptions } from '@/common/api/store';
import { toCents, toDollars } from '@/common/lib/money';
import { bodyOf, type Call, routeGroup } from '../access/service';
import { notFound, refuse } from '../core/errors';
import { between, check, isEmail, oneOf, required, applyFields } from '../core/records';
import { onDemandCharges, optionsById, optionsOf } from '../world/dealers/on-demand';

const service = routeGroup();
const CHARGES = '/api/v1/pod/DealerCharges';
const OPTIONS = '/api/v1/pod/DealerODDefault';

/**
 * This number only words the refusal. The tiers themselves are listed in newCharge, so both must
 * be changed together.
 */
const MOST = 3;
/** The price that the maker suggests to dealers without one. */
const SUGGESTED = 9.95;

const chargesOf = (call: Call, dealer: number) =>
  call.var.world.of(onDemandCharges).filter(({ DealerId }) => DealerId === dealer);

service.get(`${CHARGES}/dealer/:dealer`, (call) => {
  const { caller } = call.var;
  const { id } = caller.dealer(call.req.param('dealer'));
  if (!caller.may('canViewOrderDetails', id)) caller.mustAny('canViewSystems', 'canViewOnDemandPricing');
  return call.json(chargesOf(call, id));
});

/** A new option is offered as soon as it is stored. So it begins with the highest price of the others. */
function newCharge(call: Call, DealerId: number): DealerCharge {
  const own = chargesOf(call, DealerId);
  // The lowest free tier is taken, so gaps are filled first: with tiers 1 and 3 in use, the new
  // charge gets 2.
  const Tier = [1, 2, 3].find((tier) => !own.some((charge) => charge.Tier === tier));
  if (!Tier) throw refuse(422, `There are ${MOST} options at most.`);
  const Rate = own.length ? Math.max(...own.map((charge) => charge.Rate)) : SUGGESTED;
  return { Id: 0, DealerId, Tier, Rate, Enabled: false };
}

function changed(charge: DealerCharge, sent: Partial<DealerCharge>): DealerCharge {
  const next = applyFields({ ...charge }, sent, ['Id', 'DealerId', 'Tier']);
  check(next, { Rate: [required, between(0, 999_999.99)], Enabled: [oneOf(true, false)] });
  // The way through cents leaves no fractions of a cent, and a Rate sent as the text "21.00" is
  // kept as the number 21.
  return { ...next, Rate: toDollars(toCents(next.Rate)) };
}

service.get(`${CHARGES}/dealer/:dealer/new`, (call) => {
  const { id } = call.var.caller.must('canEditOnDemandPricing').dealer(call.req.param('dealer'));
  return call.json(newCharge(call, id));
});

service.post(CHARGES, async (call) => {
  const sent = await bodyOf<DealerCharge>(call);
  const { id } = call.var.caller.must('canEditOnDemandPricing').dealer(sent.DealerId);
  // Id is 0 for a charge that is not stored yet, so it is left out of the row to be added.
  const { Id: _, ...charge } = changed(newCharge(call, id), sent);
  return call.json(call.var.world.of(onDemandCharges).add(charge), 201);
});

service.put(`${CHARGES}/:id`, async (call) => {
  const charge = call.var.world.of(onDemandCharges).get(call.req.param('id'));
  // A charge of a dealer whom the caller does not see gives the same answer as an unknown Id.
  if (!charge || !call.var.caller.sees(charge.DealerId)) throw notFound();
  call.var.caller.must('canEditOnDemandPricing');
  // changed throws before the assignment, so a refused value leaves the stored charge as it was.
  return call.json(Object.assign(charge, changed(charge, await bodyOf(call))));
});

service.get(`${OPTIONS}/dealer/:dealer`, (call) => {
  const { world, caller } = call.var;
  const { id } = caller.dealer(call.req.param('dealer'));
  // The store shows this price, so the right to view orders is enough.
  if (!caller.may('canViewOrderDetails', id)) caller.must('canViewOnDemandPricing');
  return call.json(optionsOf(world, id));
});

service.put(`${OPTIONS}/:id`, async (call) => {
  const { world, caller } = call.var;
  const options = optionsById(world, call.req.param('id'));
  const { id } = caller.must('canEditOnDemandPricing').dealer(options.DealerId);
  const next = applyFields({ ...options }, await bodyOf<CommunicationOptions>(call), ['Id', 'DealerId']);
  // An empty choice becomes null, as do 0 and text that is no number. The check below accepts null
  // as "no price".
  next.CSDealerChargeId = Number(next.CSDealerChargeId) || null;
  const yesOrNo = [oneOf('Y', 'N')];
  // The email may stay empty while none is stored, but a stored one can not be removed. The price
  // must be a charge of this same dealer.
  check(next, {
    DealerEmail: [...(options.DealerEmail ? [required] : []), isEmail],
    alarms1: yesOrNo,
    supv_trbl1: yesOrNo,
    net_trbl: yesOrNo,
    o_c_user1: yesOrNo,
    test_timr1: yesOrNo,
    CSDealerChargeId: [oneOf(null, ...chargesOf(call, id).map(({ Id }) => Id))],
  });
  return call.json(Object.assign(options, next));
});

export default service;
