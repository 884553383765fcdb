import { family } from '../access/service';
import { integrations } from '../world/dealers/integrations';

const service = family();

/** Open to all of the dealer's people: menus depend on it. */
service.get('/api/v1/integrations/dealerIntegrations', (call) => {
  const { id } = call.var.caller.dealer(call.req.query('dealerId'));
  return call.json(call.var.world.of(integrations).filter(({ DealerId }) => DealerId === id));
});

export default service;
