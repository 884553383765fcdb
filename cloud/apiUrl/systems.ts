/*
 * Lists, creates, edits and deletes the control systems of customers. Handlers check a right and
 * look up the customer or system through the caller before they touch data. Creating and saving
 * share one path: fillIn turns the sent fields into a complete record, mustChangeServices compares
 * its services with an earlier state, and only then is it stored. Deleting also frees video
 * devices and takes back permissions that refer to the system.
 */
import type { ControlSystem, ControlSystemBody } from '@/common/api/systems';
import { notFound, refuse } from '../core/errors';
import { mustChangeServices } from '../access/paid-services';
import { type Call, routeGroup, pageOf, sentOf } from '../access/service';
import { servicesDefaults } from '../world/dealers/app-defaults';
import { claim } from '../world/dealers/roles';
import { saveRecord } from '../panels/panels';
import { revokeAll } from '../world/people/permissions';
import { stateChanged } from '../world/panels/programming';
import { fillIn } from '../world/systems/save-system';
import { forEditing, recorder } from '../world/systems/system-record';
import { terminate } from '../world/systems/terminations';
import { blankPanel, blankSystem, stateOf, type System, systems } from '../world/systems/systems';
import { devicesOf } from '../world/video/channels';
import { freeDevice } from '../world/video/save-device';

const service = routeGroup();

const answer = ({ var: { world }, json }: Call, system: System) => json({ control_system: forEditing(world, system) });

/** The system of the address, which must belong to the customer of the address. */
function systemOf(call: Call): System {
  const { caller } = call.var;
  const system = caller.system(call.req.param('system'));
  // A system that exists under another customer gives a 404, so an address with a mismatched pair
  // doesn't work.
  if (system.customer_id !== caller.customer(call.req.param('customer')).id) throw notFound();
  return system;
}

async function sent(call: Call) {
  const control_system = await sentOf<ControlSystemBody['control_system']>(call, 'control_system');
  if (!Object.keys(control_system).length) throw refuse(422, { control_system: ['is missing'] });
  return control_system;
}

/** Users who have not claimed a system can see which one it is, but not the key for connecting to it. */
const withoutKey = (system: ControlSystem): ControlSystem => ({
  ...system,
  panels: system.panels.map((panel) => ({ ...panel, remote_key: null })),
});

service.get('/v2/customers/:customer/control_systems', (call) => {
  const { world, caller } = call.var;
  const { id } = caller.must('canViewSystems').customer(call.req.param('customer'));
  const own = world.of(systems).filter(({ customer_id }) => customer_id === id);
  // Made once and used for all systems of the page.
  const record = recorder(world);
  return call.json(
    pageOf(call, own).map((system) => ({
      control_system: caller.opens(system.id) ? record(system) : withoutKey(record(system)),
    })),
  );
});

service.get('/v2/customers/:customer/control_systems/new', (call) => {
  const { world, caller } = call.var;
  const { id } = caller.must('canAddSystems').customer(call.req.param('customer'));
  // The recorder takes a complete system, so the fields that have no value yet get placeholders,
  // which the next line turns into null for the client.
  const blank = recorder(world)({ ...blankSystem(id), id: 0, name: '', created_at: '', panels: [blankPanel()] });
  return call.json({ control_system: { ...blank, id: null, name: null, created_at: null } });
});

service.post('/v2/customers/:customer/control_systems', async (call) => {
  const { world, caller } = call.var;
  const customer = caller.must('canAddSystems').customer(call.req.param('customer'));
  const created_at = new Date(world.clock.now()).toISOString();
  const body = await sent(call);
  if (!body.panels_attributes?.length) throw refuse(422, { panels: ['is missing'] });
  const blank = { ...blankSystem(customer.id), id: 0, name: '', created_at };
  const filled = fillIn(world, blank, body);
  // A new system has no earlier services to compare with, so the defaults of the dealer, laid over
  // the general ones, take that place. A dealer without defaults adds nothing to the spread.
  const services_manager = { ...blank.services_manager, ...world.of(servicesDefaults).get(customer.dealer_id) };
  mustChangeServices(caller, { ...blank, services_manager }, filled);
  const system = world.of(systems).add(filled);
  // The panel shares the id of its system, which is known only after the system has been added.
  system.panels[0].id = system.id;
  system.services_manager.id = world.serial();
  revokeAll(world, system.id);
  // Callers who depend on claims get one for the system they just made, without asking for it
  // separately.
  if (caller.needsClaims) claim(world, system.id, caller.login.id);
  return answer(call, system);
});

service.get('/v2/customers/:customer/control_systems/:system/edit', (call) => {
  call.var.caller.must('canViewSystems');
  return answer(call, systemOf(call));
});

service.put('/v2/customers/:customer/control_systems/:system', async (call) => {
  call.var.caller.must('canEditSystems');
  const system = systemOf(call);
  const body = await sent(call);
  // Must be read before saveRecord, which updates this same object; afterwards the old state could
  // no longer be told to stateChanged.
  const before = stateOf(system);
  const filled = fillIn(call.var.world, system, body);
  // Compares with the stored system while it is still unchanged, so a refusal here leaves nothing
  // half saved.
  mustChangeServices(call.var.caller, system, filled);
  saveRecord(call.var.world, system, filled);
  stateChanged(call.var.world, system, before);
  return answer(call, system);
});

service.get('/v2/control_systems/:system', (call) => {
  const system = call.var.caller.must('canViewSystems').system(call.req.param('system'));
  return answer(call, system);
});

// Both addresses get the same handler, so deleting works alike from either.
for (const path of ['/v2/control_systems/:system', '/v2/customers/:customer/control_systems/:system'])
  service.delete(path, (call) => {
    const system = call.var.caller.must('canDeleteSystems').system(call.req.param('system'));
    const { id } = system;
    // The devices are looked up by system and released before the system itself is terminated.
    for (const device of devicesOf(call.var.world, id)) freeDevice(call.var.world, device);
    terminate(call.var.world, system);
    revokeAll(call.var.world, id);
    return call.body(null, 204);
  });

export default service;
