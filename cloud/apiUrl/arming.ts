import { notFound } from '../core/errors';
import { JobFailure, jobs } from '../jobs/jobs';
import { bodyOf, family } from '../access/service';
import { textOf } from '../panels/memory';
import { panelOf } from '../panels/panels';
import { areasOf, armedStatus, report, standingOf } from '../world/panels/arming';
import { numbersIn } from '../world/panels/panel-tests';
import { reach } from './reach';

const service = family();
const PATH = '/v2/panels/:panel';

/** For so many seconds the cloud goes on telling that a system is armed that was disarmed as a whole. */
const LAG = 3;

service.post(`${PATH}/arm`, async (call) => {
  const { world, caller } = call.var;
  const system = caller.must('canArmSystem').system(call.req.param('panel'));
  const { areas, bad_zones } = await bodyOf(call);
  return reach(call, system, 2, () => {
    const panel = panelOf(world, system.id);
    const all = areasOf(world, system).map(({ number }) => number);
    const wanted = areas ? numbersIn(areas) : all;
    if (!wanted.every((area) => all.includes(area)))
      throw new JobFailure({ code: '-1', message: 'The panel has no such area' });
    const standing = standingOf(world, system);
    const isNew = (area: number) => wanted.includes(area) && !standing.armed.has(area);
    const open = (panel?.own.list('zone_informations') ?? []).filter(
      (zone) => panel?.statusOf(zone.number) === 'O' && numbersIn(zone.area_list).some(isNew),
    );
    if (open.length && bad_zones !== 'force' && bad_zones !== 'bypass') {
      const list = open.map(({ number, name }) => ({ number: textOf(number), name: textOf(name) }));
      throw new JobFailure({ code: '104', message: 'Zones are not ready', bad_zones: list });
    }
    for (const area of wanted) standing.armed.add(area);
    report(standing);
  });
});

service.post(`${PATH}/disarm`, async (call) => {
  const { world, caller } = call.var;
  const system = caller.must('canArmSystem').system(call.req.param('panel'));
  const { areas } = await bodyOf(call);
  return reach(call, system, 2, () => {
    const standing = standingOf(world, system);
    for (const area of numbersIn(areas)) standing.armed.delete(area);
    if (areas) return void report(standing);
    standing.armed.clear();
    world.clock.after(LAG, () => report(standing));
  });
});

/** Where the cloud may tell what it knows, the panel is not asked. */
service.post(`${PATH}/armed_status`, async (call) => {
  const { world, caller } = call.var;
  const system = caller.system(call.req.param('panel'));
  const standing = standingOf(world, system);
  if (!(await bodyOf(call)).cached)
    return reach(call, system, 2, () => ({ ...armedStatus(world, system, report(standing)) }));
  if (!standing.known) throw notFound();
  return call.json(world.of(jobs).answer(system.id, { ...armedStatus(world, system, standing.known) }));
});

export default service;
