/*
 * Answers questions about the connection of a panel, mostly by status code: an empty object means
 * yes and 404 means no. The two status routes differ only in the test they hand to answers, which
 * looks for a match among the dealer's own systems.
 */
import { notFound } from '../core/errors';
import { type Call, routeGroup } from '../access/service';
import { systemsOfDealer } from '../world/systems/dealer-systems';
import { isCellular, type System } from '../world/systems/systems';

const service = routeGroup();

const panelOf = (call: Call) => call.var.caller.system(call.req.param('panel'));

service.get('/api/v1/client_events/panels/:panel/initial_connection', (call) =>
  call.json({ hasBeenEstablished: Boolean(panelOf(call).panels[0]?.arming_system) }),
);
service.get('/api/v1/client_events/panels/:panel/change_connection_info', (call) => {
  panelOf(call);
  return call.json({});
});

/** Answers with success if the panel can be reached, and with 404 if not. */
function answers(call: Call, isAsked: (system: System) => boolean) {
  const { id } = call.var.caller.dealer(call.req.param('dealer'));
  call.var.caller.must('canViewSystems');
  const system = systemsOfDealer(call.var.world, id).find(isAsked);
  // No matching system, a panel that is offline and one known to be silent all give the same 404.
  if (!system?.panels[0].online || system.known.isSilent) throw notFound();
  return call.json({});
}

service.get('/api/v1/dealers/:dealer/SnapwireStatus/:serial', (call) => {
  // The comparison below is exact, so a serial typed in small letters is raised first.
  const serial = call.req.param('serial').toUpperCase();
  return answers(call, ({ panels: [panel] }) => panel?.serial_number === serial && panel.comm_type !== 'cell');
});
service.get('/api/v1/dealers/:dealer/ModemConnectStatus/:panel', (call) => {
  const id = Number(call.req.param('panel'));
  return answers(call, (system) => system.id === id && system.panels.some(isCellular));
});

export default service;
