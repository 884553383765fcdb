/*
 * Serves the daily statistics of a panel and lets a client order a fresh report. An order starts a
 * job whose details carry the id of the new report, and that id is then used to fetch it.
 */
import type { ReportOrder } from '@/common/api/statistics';
import { notFound, refuse } from '../core/errors';
import { bodyOf, type Call, routeGroup } from '../access/service';
import { dailyReports, messages, reportNow, reportsStatistics } from '../world/panels/statistics';
import { reach } from './reach';

const service = routeGroup();

const systemOf = (call: Call, id: unknown = call.req.param('panel')) =>
  call.var.caller.must('canViewSystemAnalytics').system(id);

service.get('/v2/panels/:panel/panel_statistics', (call) =>
  call.json(dailyReports(call.var.world, systemOf(call)).map((panel_statistic) => ({ panel_statistic }))),
);

service.post('/v2/panels/:panel/send_telvor_message', async (call) => {
  const system = systemOf(call);
  const { daily_report } = await bodyOf<ReportOrder>(call);
  if (daily_report?.to !== 'R') throw refuse(422, { daily_report: ['is missing'] });
  // Checked before the job starts, so the client gets a 422 at once and not a failed job.
  if (!reportsStatistics(system)) throw refuse(422, 'The firmware of this panel has no statistics.');
  // The report is made inside the job, after reach has found that the panel can answer.
  return reach(call, system, 2, () => ({ object_id: reportNow(call.var.world, system).id }));
});

service.get('/v2/refreshed_panel_statistics/:message', (call) => {
  const message = call.var.world.of(messages).get(call.req.param('message'));
  if (!message) throw notFound();
  // Called for its checks alone: the report is shown only if the caller may see its panel.
  systemOf(call, message.panelId);
  const { created_at, cell_roaming, values } = message;
  return call.json({ refreshed_panel_statistic: { created_at, cell_roaming, ...values } });
});

export default service;
