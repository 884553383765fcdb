import { family } from '../core/service';
import { testEvents } from '../world/panel-tests';

const service = family();

service.get('/api/v1/dealers/:dealer/EventActions/:panel', (call) => {
  const system = call.var.caller.system(call.req.param('panel'));
  return call.json(call.req.query('subcategory') ? testEvents(call.var.world, system.id) : []);
});

export default service;
