import { PANEL_CONCEPTS, type ConceptKey } from '@/common/config/panel-concepts';
import type { Caller } from '../access/caller';
import type { Right } from '../access/rights';
import { notFound, refuse } from '../core/errors';
import { isRecord } from '../core/records';
import { jobs } from '../jobs/jobs';
import { bodyOf, type Call, routeGroup, pageOf } from '../access/service';
import type { ProgrammedConcept } from '../panels/definitions';
import { orderWrite } from '../panels/orders';
import { type Panel, panelOf } from '../panels/panels';
import { itemKey } from '../panels/wire';
import { withCard } from '../world/panels/cards';
import { stateOf } from '../world/systems/systems';
import { reach } from './reach';

const service = routeGroup();
const PATH = '/v2/panels/:panel';

type Change = 'edit' | 'add' | 'delete';
const CHANGING: Record<Change, Right> = {
  edit: 'canEditProgramming',
  add: 'canAddProgramming',
  delete: 'canDeleteProgramming',
};
const SCHEDULES = ['time_schedules', 'schedules', 'favorite_schedules', 'output_schedules', 'holiday_dates'];
/**
 * Concepts that user codes, profiles, schedules or tests refer to. Who may print the programming can read everything.
 */
const SHARED_CONCEPTS: readonly ConceptKey[] = [
  'system_options',
  'capabilities',
  'area_informations',
  'system_area_information',
  'device_informations',
  'output_informations',
  'favorites',
];
const TESTED: readonly ConceptKey[] = ['zone_informations', 'communication_paths'];
/** Changed on the pages for schedules, too. */
const OF_SCHEDULES: readonly ConceptKey[] = ['area_informations', 'system_area_information', 'system_options'];

/** The rights to read a concept, of which one is enough. Users refer to profiles, and profiles to schedules. */
function rightsToView(name: ConceptKey): Right[] {
  if (name === 'user_codes') return ['canViewUserCodes'];
  const all: Right[] = ['canViewProgramming', 'canViewPrintProgramming'];
  if (name === 'profiles') return [...all, 'canViewProfiles', 'canViewUserCodes'];
  if (SCHEDULES.includes(name)) return [...all, 'canViewZQSchedules', 'canViewProfiles'];
  if (SHARED_CONCEPTS.includes(name)) return [...all, 'canViewUserCodes', 'canViewProfiles', 'canViewZQSchedules'];
  return TESTED.includes(name) ? [...all, 'canRunPanelTests'] : all;
}

/**
 * Throws if the caller may not change the concept. User codes, profiles and schedules have rights of their own, without
 * which the right to change the programming is not enough.
 */
function mustChange(caller: Caller, change: Change, name: ConceptKey): void {
  if (name === 'user_codes') caller.must('canEditUserCodes');
  else if (SCHEDULES.includes(name)) caller.must('canEditZQSchedules');
  else if (name === 'profiles') caller.must('canEditProfiles').must(CHANGING[change]);
  else if (OF_SCHEDULES.includes(name))
    caller.mustAny('canViewProgramming', 'canEditZQSchedules').must(CHANGING[change]);
  else caller.must('canViewProgramming').must(CHANGING[change]);
}

function conceptOf(call: Call): ConceptKey {
  const name = call.req.param('concept') ?? '';
  if (!Object.hasOwn(PANEL_CONCEPTS, name)) throw notFound();
  return name as ConceptKey;
}

/** The panel in the address, if the caller may do this with the concept. */
function addressedConcept(call: Call, deed: 'view' | Change) {
  const { world, caller } = call.var;
  const name = conceptOf(call);
  if (deed === 'view') caller.mustAny(...rightsToView(name));
  else mustChange(caller, deed, name);
  const system = caller.system(call.req.param('panel'));
  const panel = panelOf(world, system.id);
  if (!panel) throw notFound();
  return { name, system, panel };
}

/** How long reading a concept takes: 2 seconds, and one more for each 100 items. */
const secondsFor = (panel: Panel, name: ConceptKey) => 2 + Math.floor(panel.items(name).length / 100);

/** A panel reports these even before its first connection. */
const TOLD_EARLY: ConceptKey[] = ['system_options', 'remote_options'];

service.post(`${PATH}/disconnect`, (call) => {
  const { world, caller } = call.var;
  const system = caller.must('canViewSystems').system(call.req.param('panel'));
  const disconnect = () => {
    system.panels[0].last_disconnected_at = new Date(world.clock.now()).toISOString();
  };
  return reach(call, system, 1, disconnect, true);
});
service.post(`${PATH}/app_features/push`, (call) => {
  const system = call.var.caller.must('canViewSystems').system(call.req.param('panel'));
  return reach(call, system, 2, () => {});
});

service.get(`${PATH}/:concept`, async (call, next) => {
  if (!Object.hasOwn(PANEL_CONCEPTS, call.req.param('concept'))) return next();
  const { name, panel } = addressedConcept(call, 'view');
  const answer = panel.read(name, {
    include_storage_details: call.req.query('include_storage_details') === 'true',
    page: (rows) => pageOf(call, rows),
  });
  if (!answer) throw notFound();
  return call.json(answer);
});
service.get(`${PATH}/:concept/new`, async (call, next) => {
  if (!Object.hasOwn(PANEL_CONCEPTS, call.req.param('concept'))) return next();
  const { name, panel } = addressedConcept(call, 'view');
  const template = panel.template(name);
  if (!template) throw notFound();
  return call.json(template);
});

service.post(`${PATH}/:concept/refresh`, (call) => {
  const { name, system, panel } = addressedConcept(call, 'view');
  return reach(call, system, secondsFor(panel, name), () => panel.refresh(name), TOLD_EARLY.includes(name));
});
service.post(`${PATH}/:concept/restore`, (call) => {
  const { name, system, panel } = addressedConcept(call, 'edit');
  return reach(call, system, secondsFor(panel, name), () => panel.restore(name as ProgrammedConcept));
});

/**
 * Writes to the panel, or to the cloud's copy while the panel is offline. Wrong values are refused before a job starts.
 */
async function write(call: Call, id?: string) {
  const { name, system, panel } = addressedConcept(call, id === undefined ? 'add' : 'edit');
  const body = await bodyOf(call);
  if (name === 'feature_keys') {
    const feature = panel.featureOf(body.key_code);
    if (!feature) throw refuse(422, 'Key code is not valid for this panel');
    return reach(call, system, 2, () => panel.addFeature(feature));
  }
  const sent = body[itemKey(name)] ?? body[name];
  if (!isRecord(sent)) throw refuse(422, { [name]: ['is missing'] });
  const use_credential = name === 'user_codes' && call.req.query('use_credential') === 'true';
  const fields = use_credential ? withCard(call.var.world, system, sent, id) : sent;
  const done = orderWrite(panel, name, fields, id, { use_credential });
  if (!system.panels[0].online) return call.json(call.var.world.of(jobs).start(system.id, 0, () => done('save')));
  return reach(call, system, 2, () => done('write'));
}
service.post(`${PATH}/:concept`, async (call, next) =>
  Object.hasOwn(PANEL_CONCEPTS, call.req.param('concept')) ? write(call) : next(),
);
service.put(`${PATH}/:concept/:id?`, (call) => write(call, call.req.param('id') ?? ''));

service.delete(`${PATH}/:concept/:id`, (call) => {
  const { name, system, panel } = addressedConcept(call, 'delete');
  const id = call.req.param('id');
  const errors = panel.whyNotDelete(name as ProgrammedConcept, id);
  if (errors) throw refuse(422, errors);
  // A pre-programmed system has no panel yet that could answer.
  if (stateOf(system) === 'pre-programmed')
    return call.json(call.var.world.of(jobs).start(system.id, 0, () => panel.forget(name as ProgrammedConcept, id)));
  return reach(call, system, 2, () => panel.delete(name as ProgrammedConcept, id));
});

export default service;
