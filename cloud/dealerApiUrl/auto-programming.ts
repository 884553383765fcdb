import { HOUR } from '@/common/lib/time-spans';
import type { AutoProgrammingOrder, AutoProgrammingStatus, ProgrammingTemplate } from '@/common/api/templates';
import { notFound, refuse } from '../core/errors';
import { jobGroups } from '../jobs/job-groups';
import { JobFailure } from '../jobs/jobs';
import { startSingleJob } from '../jobs/single-job';
import { Caller } from '../access/caller';
import { bodyOf, type Call, routeGroup } from '../access/service';
import type { World } from '../core/world';
import { WORKS } from '../jobsApiUrl/connections';
import { type Panel, panelOf } from '../panels/panels';
import { programFrom, templateModelOf } from '../panels/templates';
import { fieldTemplates, imageTemplates } from '../world/panels/templates';
import { logins } from '../world/people/people';
import { freeAccount } from '../world/systems/dealer-systems';
import { setState, stateOf, type System, systems } from '../world/systems/systems';

const service = routeGroup();

service.get('/api/v1/dealers/:dealer/account_number/:start', (call) => {
  const { id } = call.var.caller.dealer(call.req.param('dealer'));
  const start = Number(call.req.param('start'));
  if (!Number.isInteger(start) || start < 1) throw refuse(422, { account_number: ['is no number'] });
  return call.json({ account_number: freeAccount(call.var.world, id, start) });
});

/** How many seconds after the order the programming is scheduled, running and done. */
const [SCHEDULED, RUNNING, DONE] = [5, 10, 20];

interface Order {
  at: number;
  group?: number;
  /** The panel for which it was placed or, if the system had got another one by then, the one that was programmed. */
  panel?: Panel;
  /** How an order ended that is older than the world. */
  readonly end?: 'complete' | 'fail';
}

/** The newest order for each panel. */
function orders(world: World): Map<number, Order> {
  const past = (id: number, at: number, end: Order['end']) => [id, { at, end, panel: panelOf(world, id) }] as const;
  const all = new Map<number, Order>([
    past(5006, world.start - 48 * HOUR, 'complete'),
    past(5017, world.start - HOUR, 'fail'),
    past(5024, world.start, 'complete'),
  ]);
  // Somebody may have deleted one of them.
  const [silent, ada] = [world.of(systems).get(5019), world.of(logins).get(41_001)];
  if (silent && ada)
    all.set(silent.id, Object.assign(place(world, new Caller(world, ada), silent), { at: world.start - HOUR }));
  return all;
}

const answers = (system: System) => ['new', 'online'].includes(stateOf(system)) && WORKS[system.id] !== 0;

/** Orders the programming of a panel. It begins as soon as the panel answers, unless the order is cancelled before. */
function place(world: World, caller: Caller, system: System, name?: string): Order {
  const panel = panelOf(world, system.id);
  if (!panel) throw refuse(422, 'This system has no panel.');
  const { dealer_id } = caller.customer(system.customer_id);
  const template = name === undefined ? undefined : templateFor(world, dealer_id, name, system);
  const order: Order = { at: world.clock.now(), panel };
  const { Id } = startSingleJob({ world, caller }, 'AUTO_PROGRAMMING', system, {
    seconds: DONE,
    effect() {
      order.panel = panelOf(world, system.id);
      program(world, system, template);
    },
    canBegin: () => answers(system),
  });
  return Object.assign(order, { group: Id });
}

/** Programs a panel. If it was never connected, it is connected first. */
function program(world: World, system: System, template?: ProgrammingTemplate): void {
  const panel = panelOf(world, system.id);
  const state = stateOf(system);
  if (!panel || (state !== 'new' && state !== 'online'))
    throw new JobFailure({ message: 'The panel is not connected' });
  if (state === 'new') {
    setState(world, system, 'online');
    panel.connect();
  }
  if (template) programFrom(panel, template);
  panel.takeAccount();
}

/** The dealer's template with that name, if it is for this customer and this kind of panel. */
function templateFor(world: World, dealer: number, name: string, system: System): ProgrammingTemplate {
  const kind = panelOf(world, system.id)?.kind;
  const found = [...world.of(fieldTemplates), ...world.of(imageTemplates)].find(
    (template) =>
      template.dealer_id === dealer &&
      template.name === name &&
      [0, system.customer_id].includes(template.customer_id) &&
      kind &&
      template.hardware_model === templateModelOf(kind),
  );
  if (!found) throw refuse(422, `There is no template "${name}" for this system.`);
  return found;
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
  const before = world.of(orders).get(system.id);
  world.of(orders).set(system.id, place(world, caller, system, order.TemplateName));
  world.of(jobGroups).abort(before?.group);
  return call.json({});
});

function statusOf(world: World, { at, end, group: id }: Order): Pick<AutoProgrammingStatus, 'Status' | 'NextAttempt'> {
  const { clock } = world;
  const age = clock.now() - at;
  const tell = (Status: AutoProgrammingStatus['Status'], attempt: number) => ({
    Status,
    NextAttempt: new Date(attempt).toISOString(),
  });
  if (end) return tell(end, at);
  const { CompletedAt, GroupStatus } = world.of(jobGroups).get(id)!;
  if (CompletedAt) return tell(GroupStatus === 'success' ? 'complete' : 'fail', Date.parse(CompletedAt));
  const begin = at + clock.lasting(RUNNING);
  if (age < clock.lasting(SCHEDULED)) return tell('new', begin);
  if (age < clock.lasting(RUNNING)) return tell('scheduled', begin);
  // A silent panel is tried again every hour, and when it reports by itself.
  return GroupStatus === 'new' ? tell('retry', at + Math.ceil(age / HOUR) * HOUR) : tell('running', begin);
}

service.get('/api/v1/dealers/:dealer/AutoActivateStatus/:panel', (call) => {
  const { world } = call.var;
  const { id } = systemOf(call, call.req.param('panel'));
  const order = world.of(orders).get(id);
  if (!order) throw notFound();
  const status = statusOf(world, order);
  const isOver = status.Status === 'complete' || status.Status === 'fail';
  // Says nothing about a panel that has taken the place of the programmed one.
  if (isOver && order.panel !== panelOf(world, id)) throw notFound();
  return call.json({ ...status, SchedulerJobGroupId: order.group ?? null } satisfies AutoProgrammingStatus);
});

export default service;
