import { family } from '../access/service';

const service = family();

/** Tells callers where they come from. */
service.post('/json', (call) => call.json({ ip: call.var.world.visitor }));

export default service;
