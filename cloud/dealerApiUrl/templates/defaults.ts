import { type Call, family } from '../../access/service';
import { notFound } from '../../core/errors';
import type { Table, World } from '../../core/world';
import { appUserDefaults, blankAppUser, blankServices, servicesDefaults } from '../../world/dealers/app-defaults';
import { blankFieldTemplate, blankImageTemplate, fieldTemplates, imageTemplates } from '../../world/panels/templates';

const service = family();
const PATH = '/api/v1/dealers/:dealer';

/** Templates hold the keys of panels, so not everybody reads them. */
function dealerOf(call: Call): number {
  const { caller } = call.var;
  const { id } = caller.dealer(call.req.param('dealer'));
  caller.mustAny('canEditSystems', 'canViewDefaultProgramming');
  return id;
}

function serveTemplates<Template extends { Id: number; dealer_id: number }>(
  kind: string,
  templates: (world: World) => Table<Template, 'Id'>,
  blank: (dealer: number) => object,
): void {
  const own = (call: Call) => {
    const dealer = dealerOf(call);
    return call.var.world.of(templates).filter(({ dealer_id }) => dealer_id === dealer);
  };
  service.get(`${PATH}/${kind}`, (call) => call.json(own(call)));
  service.get(`${PATH}/${kind}/new`, (call) => call.json(blank(dealerOf(call))));
  service.get(`${PATH}/${kind}/:id`, (call) => {
    const template = own(call).find(({ Id }) => Id === Number(call.req.param('id')));
    if (!template) throw notFound();
    return call.json(template);
  });
}
serveTemplates('zn_defaults', fieldTemplates, blankFieldTemplate);
serveTemplates('programmingTemplates', imageTemplates, blankImageTemplate);

/** A dealer has one record of such a kind, or none. */
function serveRecord(kind: string, records: () => Map<number, object>, blank: (dealer: number) => object): void {
  service.get(`${PATH}/${kind}`, (call) => {
    const record = call.var.world.of(records).get(dealerOf(call));
    if (!record) throw notFound();
    return call.json(record);
  });
  service.get(`${PATH}/${kind}/new`, (call) => call.json(blank(dealerOf(call))));
}
serveRecord('services_defaults', servicesDefaults, blankServices);
serveRecord('app_user_defaults', appUserDefaults, blankAppUser);

export default service;
