import { routeGroup } from '../access/service';

const service = routeGroup();

/** Tells callers their own IP address. */
service.post('/json', (call) => call.json({ ip: call.var.world.visitor }));

export default service;
