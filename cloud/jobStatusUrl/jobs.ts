/*
 * Reports the status and details of a job on two paths, whose answers differ in shape.
 */
import { notFound } from '../core/errors';
import { jobs } from '../jobs/jobs';
import { type Call, routeGroup } from '../access/service';

const service = routeGroup();

function find(call: Call) {
  const job = call.var.world.of(jobs).get(call.req.param('uuid') ?? '');
  if (!job) throw notFound();
  // The result is not used: the call is there to stop callers who may not see this system.
  call.var.caller.system(job.panelId);
  return job;
}

service.get('/v2/jobs/:uuid', (call) => {
  const { uuid, status, details } = find(call);
  return call.json({ job: { uuid, status, details } });
});
service.get('/1/jobs/:uuid/status', (call) => {
  const { status, details } = find(call);
  return call.json({ status, response: details });
});

export default service;
