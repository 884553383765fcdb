/*
 * Routes the requests of the reporting API: GET requests go to the query engine, and two POST
 * requests make a report on one panel. Both reports resolve the panel through the caller's
 * canReport right before any data is read.
 */
import { bodyOf, routeGroup } from '../access/service';
import { answerQuery } from './report-query';
import { profilesReport, usersReport } from './rows/panel';

const service = routeGroup();

service.get('/api/v1/*', async (call, next) => {
  // A request that answerQuery does not answer goes on to the next handler.
  const answer = answerQuery({ ...call.var, url: new URL(call.req.url) });
  return answer ? call.json(answer) : next();
});

/**
 * Anything but an array counts as an empty list, which the reports take as no restriction.
 */
const numbers = (list: unknown): number[] => (Array.isArray(list) ? list.map(Number) : []);

service.post('/api/v1/UsersReport', async (call) => {
  const { panel_id, profiles } = await bodyOf(call);
  return call.json(
    usersReport(call.var.world, call.var.caller.must('canReport').system(panel_id).id, numbers(profiles)),
  );
});

service.post('/api/v1/ProfilesReport', async (call) => {
  const { panel_id, areas } = await bodyOf(call);
  return call.json(
    profilesReport(call.var.world, call.var.caller.must('canReport').system(panel_id).id, numbers(areas)),
  );
});

export default service;
