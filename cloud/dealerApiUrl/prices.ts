/*
 * Answers a dealer's prices, provided the caller can reach that dealer and holds the pricing right
 * for it.
 */
import { routeGroup } from '../access/service';
import { pricesOf } from '../world/dealers/prices';

const service = routeGroup();

service.get('/api/v1/DealerCharges/list/:dealer', (call) => {
  const { caller } = call.var;
  const { id } = caller.dealer(call.req.param('dealer'));
  caller.must('canViewVelsorPricing', id);
  return call.json(pricesOf(id));
});

export default service;
