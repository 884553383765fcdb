/*
 * Serves the programming templates of a dealer in two kinds, field templates and image templates,
 * through one set of routes that serveTemplates registers for each kind. A read takes the dealer
 * from readerOf and a write from writerOf, and find then looks only among that dealer's rows. POST
 * and PUT both go through changed, which merges the sent fields into a copy and throws before
 * anything is stored. At run time the presence of template_data tells the two kinds apart.
 */
import type { PanelImageTemplate, TemplateModel } from '@/common/api/templates';
import { bodyOf, type Call, routeGroup } from '../../access/service';
import { notFound, refuse } from '../../core/errors';
import { atMost, check, isRecord, oneOf, required, applyFields, unique } from '../../core/records';
import type { Table, World } from '../../core/world';
import { LISTED, whyNotTemplate } from '../../panels/templates';
import { customers } from '../../world/people/customers';
import {
  blankFieldTemplate,
  blankImageTemplate,
  fieldTemplates,
  imageTemplates,
  type StoredFieldTemplate,
} from '../../world/panels/templates';
import { readerOf } from './reader';

const service = routeGroup();
const PATH = '/api/v1/dealers/:dealer';

type Template = StoredFieldTemplate | PanelImageTemplate;
type Sent = Readonly<Record<string, unknown>>;

/** The dealer in the address. Whoever may view its templates may also edit them. */
function writerOf(call: Call): number {
  const { id } = call.var.caller.dealer(call.req.param('dealer'));
  call.var.caller.must('canViewDefaultProgramming', id);
  return id;
}

/** Takes over the fields of a field list: texts, or null for fields that the template leaves unchanged. */
function takeLists(template: StoredFieldTemplate, sent: Sent): void {
  for (const concept of LISTED) {
    const fields: Record<string, string | null> = template[concept];
    const wanted = isRecord(sent[concept]) ? sent[concept] : {};
    // Walks the template's own fields, so unknown names in the body are ignored. A field that
    // wasn't sent becomes null even if it held a text before, and a list that is missing or no
    // record clears all its fields.
    for (const field of Object.keys(fields)) {
      const { [field]: value = null } = wanted;
      // A number passes, even 0, and is stored as text: 5 becomes '5'. A string of blanks is
      // refused, but a good string is stored untrimmed.
      const isText = typeof value === 'number' || (typeof value === 'string' && value.trim());
      if (value !== null && !isText) throw refuse(422, { [field]: ['is missing'] });
      fields[field] = value === null ? null : String(value);
    }
  }
}

/**
 * Text that isn't JSON makes JSON.parse throw, which counts as no image and not as a failure of
 * the request.
 */
function isImage(text: unknown): boolean {
  try {
    const image: unknown = JSON.parse(String(text));
    return isRecord(image) && isRecord(image.enabled) && isRecord(image.enabled.Panel);
  } catch {
    return false;
  }
}

/** Orders name a template only by its name, so templates of all kinds need different names. */
function isNameTaken(world: World, own: Template, name: unknown): boolean {
  const plain = (text: unknown) => String(text).trim().toLowerCase();
  // Ids count within one kind only: a field template and an image template with the same Id are
  // different templates and can't share a name.
  const isItself = (other: Template) => other.Id === own.Id && 'template_data' in other === 'template_data' in own;
  return [...world.of(fieldTemplates), ...world.of(imageTemplates)].some(
    (other) => other.dealer_id === own.dealer_id && plain(other.name) === plain(name) && !isItself(other),
  );
}

/** Returns the template with the sent fields, if panels of its model would accept it. */
function changed<One extends Template>(world: World, before: One, sent: Sent, models: readonly TemplateModel[]): One {
  // A deep copy, because takeLists writes into the nested lists: if a later check throws, the
  // stored template is still as it was.
  const template: Template = structuredClone(before);
  // customer_name and the lists get their values further down, from the customer and from
  // takeLists.
  applyFields(template, sent, ['Id', 'dealer_id', 'customer_name', ...LISTED] as (keyof Template)[]);
  if ('template_data' in template) {
    check(template, { template_data: [(text) => !isImage(text) && 'is invalid'] });
  } else takeLists(template, sent);
  // An empty or null customer_id becomes 0, which means no customer and passes the check below.
  // Any other id must find a customer of the same dealer.
  template.customer_id ||= 0;
  const customer = world.of(customers).get(template.customer_id);
  template.customer_name = customer?.name ?? '';
  check<Template>(template, {
    name: [required, atMost(255), unique((name) => isNameTaken(world, template, name))],
    hardware_model: [oneOf(...models)],
    customer_id: [(id) => id !== 0 && customer?.dealer_id !== template.dealer_id && 'is invalid'],
    receiver_communication: [oneOf('CELL', 'NET', 'WIFI', 'CID', 'DD')],
  });
  // Judges the merged template as a whole, after its single fields were checked.
  const errors = whyNotTemplate(template);
  if (errors) throw refuse(422, errors);
  return template as One;
}

function serveTemplates<One extends Template>(
  kind: string,
  models: readonly TemplateModel[],
  templates: (world: World) => Table<One, 'Id'>,
  blank: (dealer: number) => Omit<One, 'Id'>,
  answer: (saved: One) => object,
): void {
  const own = (call: Call, dealer: number) =>
    call.var.world.of(templates).filter(({ dealer_id }) => dealer_id === dealer);
  function find(call: Call, dealer: number, id: unknown): One {
    // An id that is missing or no number becomes NaN, which equals nothing, so it ends in a 404
    // just as the Id of another dealer's template does.
    const template = own(call, dealer).find(({ Id }) => Id === Number(id));
    if (!template) throw notFound();
    return template;
  }

  service.get(`${PATH}/${kind}`, (call) => call.json(own(call, readerOf(call))));
  // Must be registered before '/:id', which would otherwise take 'new' for an id.
  service.get(`${PATH}/${kind}/new`, (call) => call.json(blank(readerOf(call))));
  service.get(`${PATH}/${kind}/:id`, (call) => call.json(find(call, readerOf(call), call.req.param('id'))));
  service.post(`${PATH}/${kind}`, async (call) => {
    const { world } = call.var;
    const fresh = { ...blank(writerOf(call)), Id: 0 } as unknown as One;
    return call.json(world.of(templates).add(changed(world, fresh, await bodyOf(call), models)), 201);
  });
  service.put(`${PATH}/${kind}`, async (call) => {
    const { world } = call.var;
    const dealer = writerOf(call);
    const sent = await bodyOf(call);
    // The Id comes from the body here, and find refuses a foreign one before changed runs.
    return call.json(answer(world.of(templates).put(changed(world, find(call, dealer, sent.Id), sent, models))));
  });
  service.delete(`${PATH}/${kind}`, () => {
    throw refuse(422, { Id: ['is missing'] });
  });
  service.delete(`${PATH}/${kind}/:id`, (call) => {
    const { Id } = find(call, writerOf(call), call.req.param('id'));
    call.var.world.of(templates).delete(Id);
    return call.json({});
  });
}
serveTemplates('zn_defaults', ['ZNLP', 'ZN20', 'ZN40'], fieldTemplates, blankFieldTemplate, (saved) => saved);
// This kind answers a PUT with a list of one template, the other kind with the template itself.
serveTemplates('programmingTemplates', ['ZQ580', 'SKYVANE'], imageTemplates, blankImageTemplate, (saved) => [saved]);

export default service;
