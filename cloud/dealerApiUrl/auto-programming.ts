import type { AutoProgrammingOrder, AutoProgrammingStatus } from '@/common/api/templates';
import { notFound, refuse } from '../core/errors';
import { jobGroups } from '../jobs/job-groups';
import { JobFailure } from '../jobs/jobs';
import { startOwn } from '../jobs/own-jobs';
import { bodyOf, type Call, family } from '../access/service';
import type { World } from '../core/world';
import { panelOf } from '../panels/panels';
import { systemsOfDealer } from '../world/systems/dealer-systems';
import { setState, stateOf, type System } from '../world/systems/systems';

const service = family();

const MOST = 65_535;

service.get('/api/v1/dealers/:dealer/account_number/:start', (call) => {
  const { id } = call.var.caller.dealer(call.req.param('dealer'));
  const used = new Set(systemsOfDealer(call.var.world, id).map(({ panels: [panel] }) => Number(panel?.account_number)));
  let account_number = Number(call.req.param('start'));
  if (!Number.isInteger(account_number) || account_number < 1) throw refuse(422, { account_number: ['is no number'] });
  while (used.has(account_number)) account_number++;
  if (account_number > MOST) throw refuse(404, 'No account number is free.');
  return call.json({ account_number });
});

/** The newest order for each panel. One without a group was done before the start. */
const orders = (world: World) => new Map<number, { at: number; group?: number }>([[5024, { at: world.start }]]);

/** Seconds until the order is on the agenda, until it begins, and until it is done. */
const [SCHEDULED, RUNNING, DONE] = [5, 10, 20];

/** A panel that was never connected is connected first. */
function program(world: World, system: System): void {
  const panel = panelOf(world, system.id);
  const state = stateOf(system);
  if (!panel || (state !== 'new' && state !== 'online'))
    throw new JobFailure({ message: 'The panel is not connected' });
  if (state === 'online') return panel.takeAccount();
  setState(world, system, 'online');
  panel.connect();
}

/** A system of the dealer in the address. */
function systemOf(call: Call, id: unknown): System {
  const { caller } = call.var;
  const system = caller.system(id);
  if (caller.customer(system.customer_id).dealer_id !== caller.dealer(call.req.param('dealer')).id) throw notFound();
  return system;
}

service.post('/api/v1/dealers/:dealer/AutoActivate', async (call) => {
  const { world, caller } = call.var;
  const order = await bodyOf<AutoProgrammingOrder>(call);
  caller.must('canEditSystems');
  const system = systemOf(call, order.PanelId);
  const effect = () => program(world, system);
  const { Id } = startOwn(call, 'AUTO_PROGRAMMING', system, { seconds: DONE, effect });
  world.of(orders).set(system.id, { at: world.clock.now(), group: Id });
  return call.json({});
});

function statusOf(world: World, { at, group: id }: { at: number; group?: number }): AutoProgrammingStatus['Status'] {
  const group = id && world.of(jobGroups).get(id);
  if (!group) return 'complete';
  if (group.CompletedAt) return group.GroupStatus === 'success' ? 'complete' : 'fail';
  const age = world.clock.now() - at;
  if (age < world.clock.lasting(SCHEDULED)) return 'new';
  return age < world.clock.lasting(RUNNING) ? 'scheduled' : 'running';
}

service.get('/api/v1/dealers/:dealer/AutoActivateStatus/:panel', (call) => {
  const { world } = call.var;
  const order = world.of(orders).get(systemOf(call, call.req.param('panel')).id);
  if (!order) throw notFound();
  return call.json({
    Status: statusOf(world, order),
    NextAttempt: new Date(order.at + world.clock.lasting(RUNNING)).toISOString(),
    SchedulerJobGroupId: order.group ?? null,
  } satisfies AutoProgrammingStatus);
});

export default service;
