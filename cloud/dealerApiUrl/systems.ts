/*
 * Serves the records of systems that replaced a competitor's, the move of a system to another
 * customer, and the cameras of a system during an alarm. The routes for a single record share
 * systemOf, which tests the right and ties the system to the dealer in the address, and recordOf,
 * which finds the record by the system's id. Creating and changing both run through save.
 */
import type { CompetitorUpgrade } from '@/common/api/systems';
import { COMPETITORS } from '@/common/config/competitors';
import { notFound, refuse } from '../core/errors';
import { atMost, check, oneOf, required, unique } from '../core/records';
import { bodyOf, type Call, routeGroup } from '../access/service';
import { customers } from '../world/people/customers';
import { dealers } from '../world/dealers/dealers';
import { revokeAll } from '../world/people/permissions';
import { competitorUpgrades } from '../world/systems/competitor-upgrades';
import { systems } from '../world/systems/systems';
import { camerasInAlarm } from '../world/video/channels';

const service = routeGroup();

// ---- Systems that took the place of another maker's -----------------------------------------------------------------

const PATH = '/api/v1/CompetitorUpgrades/Dealer/:dealer/ControlSystem/:system';
function systemOf(call: Call, right: 'canViewSystems' | 'canEditSystems'): number {
  const { dealer, system } = call.req.param() as Record<string, string>;
  // Returns the id of the system that was found and not the text of the address, because recordOf
  // compares with ===.
  return call.var.caller.must(right).systemOfDealer(system, dealer).id;
}

const recordOf = (call: Call, id: number) =>
  call.var.world.of(competitorUpgrades).find(({ ControlSystemId }) => ControlSystemId === id);

service.get(PATH, (call) => {
  const upgrade = recordOf(call, systemOf(call, 'canViewSystems'));
  if (!upgrade) throw notFound();
  return call.json(upgrade);
});

async function save(call: Call, isNew: boolean) {
  const ControlSystemId = systemOf(call, 'canEditSystems');
  const all = call.var.world.of(competitorUpgrades);
  const old = recordOf(call, ControlSystemId);
  // The two sides are equal in just the two wrong cases: a POST for a system that has a record
  // gives 422, and a PUT for one that has none gives 404.
  if (isNew === Boolean(old)) throw isNew ? refuse(422, 'This system has a record.') : notFound();
  const { CompetitorName = '', CompetitorCellId = '' } = await bodyOf<CompetitorUpgrade>(call);
  const upgrade = { ControlSystemId, CompetitorName, CompetitorCellId };
  // Looks through the records of all dealers, but skips that of this system. Otherwise a PUT that
  // keeps its cell id would be refused as a duplicate.
  const isTaken = (cellId: unknown) =>
    all.some((one) => one.CompetitorCellId === cellId && one.ControlSystemId !== ControlSystemId);
  check(upgrade, {
    CompetitorName: [oneOf(...Object.keys(COMPETITORS))],
    CompetitorCellId: [required, atMost(64), unique(isTaken)],
  });
  // Changing the record in place keeps fields that upgrade does not carry, such as isUnnamed,
  // which the list below reads.
  if (old) Object.assign(old, upgrade);
  else all.push(upgrade);
  return call.json(upgrade);
}
service.post(PATH, (call) => save(call, true));
service.put(PATH, (call) => save(call, false));
service.get('/api/v1/CompetitorUpgrades', (call) => {
  const { world, caller } = call.var;
  if (!caller.isStaff) caller.must('canViewSystems');
  // An empty array drops the row: when its system or customer is gone, or when the caller does not
  // see the dealer or may not open the system. isUnnamed is split off, so it decides about the
  // name but is not sent.
  const rows = world.of(competitorUpgrades).flatMap(({ isUnnamed, ...upgrade }) => {
    const system = world.of(systems).get(upgrade.ControlSystemId);
    const customer = world.of(customers).get(system?.customer_id);
    if (!system || !customer || !caller.sees(customer.dealer_id) || !caller.opens(system.id)) return [];
    const DealerName = world.of(dealers).get(customer.dealer_id)?.name ?? '';
    return [{ ...upgrade, DealerName, SystemName: isUnnamed ? '' : system.name, CustomerId: customer.id }];
  });
  return call.json(rows);
});

// ---- Moving a system, and its cameras during an alarm ---------------------------------------------------------------

service.post('/api/v1/ControlSystem/Move', async (call) => {
  const { controlSystemId, oldCustomerId, newCustomerId } = await bodyOf(call);
  const caller = call.var.caller.must('canMoveSystems');
  const system = caller.system(controlSystemId);
  const [from, to] = [caller.customer(oldCustomerId), caller.customer(newCustomerId)];
  // If somebody has moved the system since the sender last read it, oldCustomerId no longer fits
  // and the move is refused.
  if (system.customer_id !== from.id) throw refuse(422, 'This system belongs to another customer.');
  if (from.dealer_id !== to.dealer_id) throw refuse(422, 'A system can not leave its dealer.');
  // The first write comes after all the checks, so a refused move leaves both the customer and the
  // permissions alone.
  system.customer_id = to.id;
  revokeAll(call.var.world, system.id);
  return call.json({});
});

service.get('/api/v1/vv/:dealer/id/:system', (call) => {
  const system = call.var.caller.watchedSystem(call.req.param('system'));
  return call.json({ cameras: camerasInAlarm(call.var.world, system).map(({ id }) => ({ channel_id: id })) });
});

export default service;
