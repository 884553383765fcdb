/*
 * Keeps an on-demand record for a panel, which ties it to one of its dealer's charges. Both POST
 * and PUT build a whole record from the fields that may be sent and pass it through checked before
 * it is stored, so the rules for dealer, price and email stand in one place. Answers include the
 * charge itself, looked up at that moment, so a new rate shows at once.
 */
import type { PanelOnDemand } from '@/common/api/store';
import { bodyOf, type Call, routeGroup } from '../access/service';
import { notFound, refuse } from '../core/errors';
import { check, isEmail, oneOf, required, applyFields } from '../core/records';
import { onDemandCharges, panelsOnDemand } from '../world/dealers/on-demand';

const service = routeGroup();
const PATH = '/api/v1/pod';
/**
 * The row type is derived from what panelsOnDemand returns, so it follows changes made there.
 */
type Kept = ReturnType<typeof panelsOnDemand> extends Iterable<infer Row> ? Row : never;

const answer = ({ var: { world }, json }: Call, record: Kept) =>
  json({ ...record, DealerCharges: world.of(onDemandCharges).get(record.DealerChargesId) });

const recordOf = (call: Call, panelId: number) =>
  call.var.world.of(panelsOnDemand).find(({ PanelId }) => PanelId === panelId);

service.get(`${PATH}/PanelOD/panel/:panel`, (call) => {
  const { id } = call.var.caller.must('canViewSystems').system(call.req.param('panel'));
  const record = recordOf(call, id);
  if (!record) throw notFound();
  return answer(call, record);
});

/** Checks a record. The cloud itself finds the dealer of the panel, and the prices that this dealer offers. */
function checked(call: Call, record: Kept, before?: Kept): Kept {
  const { world, caller } = call.var;
  const dealer = caller.customer(caller.system(record.PanelId).customer_id).dealer_id;
  const isOffered = (id: unknown) => {
    const charge = world.of(onDemandCharges).get(id);
    // A charge that was switched off stays valid for the record that already has it. A new record
    // has no before, so it needs an enabled one.
    return charge?.DealerId === dealer && (charge.Enabled || id === before?.DealerChargesId);
  };
  check(record, {
    DealerId: [oneOf(dealer)],
    DealerChargesId: [(id) => !isOffered(id) && 'is not offered'],
    CanPOD: [oneOf(true, false)],
    CustomerEmail: [isEmail, ...(record.CanPOD ? [required] : [])],
  });
  const priceOf = (one?: Kept) => (one?.CanPOD ? one.DealerChargesId : undefined);
  // A price counts only while CanPOD is true. Switching it on or off, or changing the charge while
  // it is on, needs this further right; a new email alone does not.
  if (priceOf(record) !== priceOf(before)) caller.must('canEditAddOnFeatures');
  return record;
}

service.post(`${PATH}/PanelOD`, async (call) => {
  const { PanelId, DealerId, ...sent } = await bodyOf<PanelOnDemand>(call);
  const { id } = call.var.caller.must('canEditSystems').system(PanelId);
  if (recordOf(call, id)) throw refuse(422, { PanelId: ['has a record'] });
  const blank: Kept = {
    Id: 0,
    PanelId: id,
    DealerId: Number(DealerId),
    DealerChargesId: 0,
    CanPOD: false,
    CustomerEmail: null,
    Settings: null,
  };
  const { Id: _, ...record } = checked(call, applyFields(blank, sent, ['Id']));
  return answer(call, call.var.world.of(panelsOnDemand).add(record));
});

service.put(`${PATH}/PanelOD/:id`, async (call) => {
  const { world, caller } = call.var;
  const before = world.of(panelsOnDemand).get(call.req.param('id'));
  if (!before) throw notFound();
  // The stored panel decides about access, since the body can not change PanelId.
  caller.must('canEditSystems').system(before.PanelId);
  const record = applyFields({ ...before }, await bodyOf<PanelOnDemand>(call), ['Id', 'PanelId']);
  return answer(call, world.of(panelsOnDemand).put(checked(call, record, before)));
});

export default service;
