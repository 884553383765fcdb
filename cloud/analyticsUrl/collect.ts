import { usage } from '../core/outbox';
import { type Call, routeGroup } from '../access/service';

const service = routeGroup();

/** Stores usage events from the query, or from the body with one on each line. */
async function collect(call: Call) {
  const lines = [new URL(call.req.url).search, ...(await call.req.text()).split('\n')];
  for (const line of lines) {
    const hit = Object.fromEntries(new URLSearchParams(line));
    if (Object.keys(hit).length) call.var.world.of(usage).push(hit);
  }
  return call.body(null, 204);
}
service.get('/collect', collect);
service.post('/collect', collect);

export default service;
