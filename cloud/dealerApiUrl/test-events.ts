/*
 * Answers with the test events of a panel, if its customer belongs to the dealer in the address.
 */
import { notFound } from '../core/errors';
import { routeGroup } from '../access/service';
import { testEvents } from '../world/panels/panel-tests';

const service = routeGroup();

service.get('/api/v1/dealers/:dealer/EventActions/:panel', (call) => {
  const { caller, world } = call.var;
  const system = caller.system(call.req.param('panel'));
  // A caller who can reach the panel still gets a 404 under another dealer's address.
  if (caller.customer(system.customer_id).dealer_id !== caller.dealer(call.req.param('dealer')).id) throw notFound();
  return call.json(testEvents(world, system.id, call.req.query('subcategory')));
});

export default service;
