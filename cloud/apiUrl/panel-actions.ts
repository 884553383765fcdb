import { notFound } from '../core/errors';
import { JobFailure, jobs } from '../jobs/jobs';
import { bodyOf, type Call, family } from '../access/service';
import type { World } from '../core/world';
import { orderWrite } from '../panels/orders';
import { panelOf } from '../panels/panels';
import { beginTest, endTest, numbersIn } from '../world/panels/panel-tests';
import { stateOf, type System } from '../world/systems/systems';
import { BUILDS } from '../world/systems/firmware';

const service = family();
const PATH = '/v2/panels/:panel';

const reach = (world: World, system: System, work: Parameters<ReturnType<typeof jobs>['start']>[2]) =>
  world.of(jobs).start(system.id, 2, () => {
    const state = stateOf(system);
    if (state !== 'online') throw new JobFailure({ code: '7', message: 'The panel can not be reached' });
    return work();
  });

// ---- Arming ---------------------------------------------------------------------------------------------------------

/** The armed areas of each panel, by number. */
const armed = () => new Map<number, Set<number>>();
const armedAreas = (world: World, id: number) => {
  const all = world.of(armed);
  if (!all.has(id)) all.set(id, new Set());
  return all.get(id)!;
};
const areasOf = (world: World, id: number) =>
  (panelOf(world, id)?.items('area_informations') ?? []).map(({ number, name }) => ({ number: Number(number), name }));

service.post(`${PATH}/arm`, async (call) => {
  const { world, caller } = call.var;
  const system = caller.must('canArmSystem').system(call.req.param('panel'));
  const { areas, bad_zones } = await bodyOf(call);
  return call.json(
    reach(world, system, () => {
      const panel = panelOf(world, system.id);
      const wanted = numbersIn(areas).length ? numbersIn(areas) : areasOf(world, system.id).map(({ number }) => number);
      const open = (panel?.own.list('zone_informations') ?? []).filter(
        (zone) => panel?.statusOf(zone.number) === 'O' && numbersIn(zone.area_list).some((a) => wanted.includes(a)),
      );
      if (open.length && bad_zones !== 'force' && bad_zones !== 'bypass') {
        const list = open.map(({ number, name }) => ({ number, name }));
        throw new JobFailure({ code: '104', message: 'Zones are not ready', bad_zones: list });
      }
      for (const area of wanted) armedAreas(world, system.id).add(area);
    }),
  );
});
service.post(`${PATH}/disarm`, async (call) => {
  const { world, caller } = call.var;
  const system = caller.must('canArmSystem').system(call.req.param('panel'));
  const { areas } = await bodyOf(call);
  return call.json(
    reach(world, system, () => {
      const now = armedAreas(world, system.id);
      if (!areas) now.clear();
      for (const area of numbersIn(areas)) now.delete(area);
    }),
  );
});
service.post(`${PATH}/armed_status`, async (call) => {
  const { world, caller } = call.var;
  const system = caller.system(call.req.param('panel'));
  const { job } = reach(world, system, () => {
    const now = armedAreas(world, system.id);
    const all = areasOf(world, system.id);
    const arming = system.known.arming;
    const isAll = all.length > 0 && now.size === all.length;
    const mode = now.size ? (arming === 'AREA' ? 'ARMED' : isAll ? 'ALL' : 'HOME') : 'OFF';
    world.of(jobs).get(job.uuid)!.response = {
      armed_areas: now.size ? [...now].join(',') : null,
      armed_mode: mode,
      arming_system: arming,
      area_statuses: all.map(({ number }) => ({ number, armed_status: now.has(number) ? 'armed' : 'disarmed' })),
    };
  });
  return call.json({ job });
});

// ---- Tests and small commands ---------------------------------------------------------------------------------------

const TESTS = ['communication_test', 'walk_test', 'zwave_test', 'zwave_optimize'];
service.post(`${PATH}/:test/:method{begin|end}`, async (call, next) => {
  const { test, method } = call.req.param();
  if (!TESTS.includes(test)) return next();
  const { world, caller } = call.var;
  const system = caller.must('canRunPanelTests').system(call.req.param('panel'));
  const body = await bodyOf(call);
  return call.json(
    reach(world, system, () =>
      method === 'begin' ? beginTest(world, system.id, test, body) : endTest(world, system.id),
    ),
  );
});

const command = (call: Call) => call.var.caller.system(call.req.param('panel'));
service.post(`${PATH}/reset_sensors`, (call) => {
  call.var.caller.must('canViewSensorReset');
  const system = command(call);
  return call.json(
    reach(call.var.world, system, () => {
      const panel = panelOf(call.var.world, system.id);
      for (const { number } of panel?.own.list('zone_informations') ?? [])
        if (panel?.statusOf(number) !== 'O') panel?.setStatus(number, 'N');
    }),
  );
});
service.post(`${PATH}/modem_firmware/update`, (call) => {
  call.var.caller.must('canUpdateModemFirmware');
  return call.json(reach(call.var.world, command(call), () => {}));
});
for (const path of ['keypads/:keypad/:type{banner|message}', 'keypads/:type{banner|message}'])
  for (const end of ['', '/clear'])
    service.post(`${PATH}/${path}${end}`, (call) => {
      call.var.caller.must('canSendClearHarbrookBanner');
      return call.json(reach(call.var.world, command(call), () => {}));
    });

service.get(`${PATH}/available_firmwares`, (call) => {
  const [panel] = command(call).panels;
  const version = Number(panel?.software_version ?? 0);
  const isInternational = version >= 600;
  const newer = BUILDS.filter(
    (build) => Number(build.version) > version && Number(build.version) >= 600 === isInternational,
  );
  const other = BUILDS.filter((build) => Number(build.version) >= 600 !== isInternational).at(-1);
  const offered = other ? [...newer, other] : newer;
  return call.json(
    offered.map(({ version: number, date }) => ({ panel_firmware: { version: number, code_date: date } })),
  );
});

// ---- Codes ----------------------------------------------------------------------------------------------------------

service.get('/v2/parts_catalog/:key/details', (call) => {
  const { world, caller } = call.var;
  const [, panelId, user] = /^[A-Za-z]{2}-(\d+)-(\d+)$/.exec(call.req.param('key')) ?? [];
  if (!panelId) throw notFound();
  const system = caller.system(panelId);
  caller.must('canRevealUserCodes', caller.customer(system.customer_id).dealer_id);
  const codes = panelOf(world, system.id)?.codesOf(user);
  if (!codes) throw notFound();
  call.header('Cache-Control', 'no-store');
  return call.json({ detail: { part_num: codes.code, model_num: codes.user_pin } });
});

// ---- Z-Wave set-ups are renamed on a path of their own --------------------------------------------------------------

service.patch(`${PATH}/zwave_setups/:device`, async (call) => {
  const { world, caller } = call.var;
  const system = caller.must('canEditProgramming').system(call.req.param('panel'));
  const panel = panelOf(world, system.id);
  const device = panel?.items('zwave_setups').find(({ number }) => Number(number) === Number(call.req.param('device')));
  if (!panel || !device) throw notFound();
  const { zwave_setup } = await bodyOf<{ zwave_setup: { name: string } }>(call);
  const done = orderWrite(panel, 'zwave_setups', { ...device, name: zwave_setup?.name }, device.number);
  return call.json(reach(world, system, () => done('write')));
});

export default service;
