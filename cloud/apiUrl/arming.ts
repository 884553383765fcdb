/*
 * Arms and disarms the areas of a system and tells which are armed. The routes share one arming
 * state per system: `armed` is what the panel itself holds, and `known` is what it last reported
 * to the cloud. Work that needs the panel is handed to `reach` and changes `armed` first, then
 * reports it. A failure inside that work is thrown as a `JobFailure`, so it ends up in the job and
 * not in the HTTP answer.
 */
import { notFound } from '../core/errors';
import { JobFailure, jobs } from '../jobs/jobs';
import { bodyOf, routeGroup } from '../access/service';
import { textOf } from '../panels/memory';
import { panelOf } from '../panels/panels';
import { areasOf, armedStatus, report, armingStateOf } from '../world/panels/arming';
import { numbersIn } from '../world/panels/panel-tests';
import { reach } from './reach';

const service = routeGroup();
const PATH = '/v2/panels/:panel';

/** After a whole system was disarmed, the cloud still calls it armed for so many seconds. */
const STATUS_DELAY = 3;

service.post(`${PATH}/arm`, async (call) => {
  const { world, caller } = call.var;
  const system = caller.must('canArmSystem').system(call.req.param('panel'));
  const { areas, bad_zones } = await bodyOf(call);
  return reach(call, system, 2, () => {
    const panel = panelOf(world, system.id);
    const all = areasOf(world, system).map(({ number }) => number);
    // Without a list of areas the whole system is meant.
    const wanted = areas ? numbersIn(areas) : all;
    // This comes before any change, so a list with one unknown area arms nothing at all.
    if (!wanted.every((area) => all.includes(area)))
      throw new JobFailure({ code: '-1', message: 'The panel has no such area' });
    const state = armingStateOf(world, system);
    // Areas that are already armed don't count. If 3 is armed and '1,3' is sent, only open zones
    // of area 1 can stop the order.
    const isNew = (area: number) => wanted.includes(area) && !state.armed.has(area);
    const open = (panel?.own.list('zone_informations') ?? []).filter(
      (zone) => panel?.statusOf(zone.number) === 'O' && numbersIn(zone.area_list).some(isNew),
    );
    // Any other value, or none, means refusal. The failure lists the open zones so that the user
    // can see what to close.
    if (open.length && bad_zones !== 'force' && bad_zones !== 'bypass') {
      const list = open.map(({ number, name }) => ({ number: textOf(number), name: textOf(name) }));
      throw new JobFailure({ code: '104', message: 'Zones are not ready', bad_zones: list });
    }
    for (const area of wanted) state.armed.add(area);
    report(state);
  });
});

service.post(`${PATH}/disarm`, async (call) => {
  const { world, caller } = call.var;
  const system = caller.must('canArmSystem').system(call.req.param('panel'));
  const { areas } = await bodyOf(call);
  return reach(call, system, 2, () => {
    const state = armingStateOf(world, system);
    for (const area of numbersIn(areas)) state.armed.delete(area);
    // Only named areas are reported at once. Without a list the code goes on, clears everything
    // and reports late, and until then `known` keeps the old armed areas.
    if (areas) return void report(state);
    state.armed.clear();
    world.clock.after(STATUS_DELAY, () => report(state));
  });
});

/** With `cached`, the cloud answers by itself and doesn't ask the panel. */
service.post(`${PATH}/armed_status`, async (call) => {
  const { world, caller } = call.var;
  const system = caller.system(call.req.param('panel'));
  const state = armingStateOf(world, system);
  if (!(await bodyOf(call)).cached)
    return reach(call, system, 2, () => ({ ...armedStatus(world, system, report(state)) }));
  // The panel has not reported yet, so the cloud has nothing to answer with.
  if (!state.known) throw notFound();
  return call.json(world.of(jobs).answer(system.id, { ...armedStatus(world, system, state.known) }));
});

export default service;
