import type { CompetitorUpgrade } from '@/common/api/systems';
import { notFound, refuse } from '../core/errors';
import { check, required } from '../core/records';
import { bodyOf, type Call, family } from '../access/service';
import { customers } from '../world/people/customers';
import { dealers } from '../world/dealers/dealers';
import { revokeAll } from '../world/people/permissions';
import { systems } from '../world/systems/systems';
import { videoDevices } from '../world/video/video';

const service = family();

// ---- Systems that took the place of another maker's -----------------------------------------------------------------

const upgrades = () =>
  new Map<number, CompetitorUpgrade>([
    [5019, { ControlSystemId: 5019, CompetitorName: 'Bellwether', CompetitorCellId: '5035550199' }],
  ]);

const PATH = '/api/v1/CompetitorUpgrades/Dealer/:dealer/ControlSystem/:system';
const systemOf = (call: Call, right: 'canViewSystems' | 'canEditSystems') =>
  call.var.caller.must(right).system(call.req.param('system')).id;

service.get(PATH, (call) => {
  const upgrade = call.var.world.of(upgrades).get(systemOf(call, 'canViewSystems'));
  if (!upgrade) throw notFound();
  return call.json(upgrade);
});

async function save(call: Call, isNew: boolean) {
  const ControlSystemId = systemOf(call, 'canEditSystems');
  const all = call.var.world.of(upgrades);
  if (all.has(ControlSystemId) === isNew) throw isNew ? refuse(422, 'This system has a record.') : notFound();
  const { CompetitorName = '', CompetitorCellId = '' } = await bodyOf<CompetitorUpgrade>(call);
  const upgrade = { ControlSystemId, CompetitorName, CompetitorCellId };
  check(upgrade, { CompetitorName: [required], CompetitorCellId: [required] });
  const isTaken = [...all.values()].some(
    (other) => other.CompetitorCellId === CompetitorCellId && other.ControlSystemId !== ControlSystemId,
  );
  if (isTaken) throw refuse(422, { CompetitorCellId: ['has already been taken'] });
  all.set(ControlSystemId, upgrade);
  return call.json(upgrade);
}
service.post(PATH, (call) => save(call, true));
service.put(PATH, (call) => save(call, false));
service.get('/api/v1/CompetitorUpgrades', (call) => {
  const { world, caller } = call.var;
  const rows = [...world.of(upgrades).values()].flatMap((upgrade) => {
    const system = world.of(systems).get(upgrade.ControlSystemId);
    const customer = world.of(customers).get(system?.customer_id);
    if (!system || !customer || !caller.sees(customer.dealer_id)) return [];
    const DealerName = world.of(dealers).get(customer.dealer_id)?.name ?? '';
    return [{ ...upgrade, DealerName, SystemName: system.name, CustomerId: customer.id }];
  });
  return call.json(rows);
});

// ---- Moving and seeing -----------------------------------------------------------------------------------------------

service.post('/api/v1/ControlSystem/Move', async (call) => {
  const { controlSystemId, oldCustomerId, newCustomerId } = await bodyOf(call);
  const caller = call.var.caller.must('canMoveSystems');
  const system = caller.system(controlSystemId);
  const [from, to] = [caller.customer(oldCustomerId), caller.customer(newCustomerId)];
  if (system.customer_id !== from.id) throw refuse(422, 'This system belongs to another customer.');
  if (from.dealer_id !== to.dealer_id) throw refuse(422, 'A system can not leave its dealer.');
  system.customer_id = to.id;
  revokeAll(call.var.world, system.id);
  return call.json({});
});

service.get('/api/v1/vv/:dealer/id/:system', (call) => {
  const system = call.var.caller.watchedSystem(call.req.param('system'));
  const own = call.var.world.of(videoDevices).filter(({ control_system_id }) => control_system_id === system.id);
  return call.json({ cameras: system.known.isInAlarm ? own.filter(({ id }) => [21001, 21007].includes(id)) : [] });
});

export default service;
