/*
 * Manages the integrations of dealers, their preferences, and the tables that map part numbers to
 * those of the other program. Routes that take an integration's id resolve it through `linkOf`,
 * which refuses callers who may not see it; the id of the found record is then the key of its
 * preferences and parts. Changes are applied to copies and checked first, so a refused change
 * leaves the stored values as they were.
 */
import type { Integration, IntegrationPart, IntegrationPreference } from '@/common/api/vendors';
import { bodyOf, type Call, routeGroup } from '../access/service';
import { refuse } from '../core/errors';
import { atMost, check, lines, listOf, oneOf, required, applyFields, unique } from '../core/records';
import { blankPreference, integrations, mappedParts, preferences } from '../world/dealers/integrations';
import { isPlaceholder, linkOf, withoutToken } from './links';

const service = routeGroup();

/** All users of the dealer may read these, because the menu depends on them. */
service.get('/api/v1/integrations/dealerIntegrations', (call) => {
  const { id } = call.var.caller.dealer(call.req.query('dealerId'));
  return call.json(call.var.world.of(integrations).filter(({ DealerId }) => DealerId === id));
});

/**
 * Case is ignored, so a search for `Sedona` finds an integration stored as `sedona`.
 */
const isNamed = (type: unknown) => (one: Integration) => one.ServiceType.toLowerCase() === String(type).toLowerCase();

service.get('/api/v1/integrations/search', (call) => {
  const { world, caller } = call.var;
  const { dealerId, serviceType } = call.req.query();
  const { id } = caller.dealer(dealerId);
  caller.must('canViewIntegrations', id);
  const found = world
    .of(integrations)
    .filter(({ DealerId }) => DealerId === id)
    .find(isNamed(serviceType));
  // Going through `linkOf` adds the check for switched-off integrations, so a dealer's user gets a
  // 403 here. If the dealer has no such integration, the answer is an empty object.
  const preference = found && world.of(preferences).get(linkOf(call, found.Id).Id);
  return call.json(preference ? { IntegrationPreference: withoutToken(preference) } : {});
});

/** Returns the integration with the sent fields. Only the maker's administrators may change one. */
function read(call: Call, old: Integration, sent: Partial<Integration>): Integration {
  const { world, caller } = call.var;
  if (!caller.isMakerAdmin) throw refuse(403, 'You are not allowed to do this.');
  const next = applyFields({ ...old }, sent, ['Id', 'DealerId']);
  // The record itself is left out, or it would count as its own duplicate whenever it is saved
  // again.
  const others = world.of(integrations).filter(({ Id, DealerId }) => DealerId === old.DealerId && Id !== old.Id);
  // Only the checked copy is in lower case; `next` keeps the spelling that was sent.
  check(
    { ...next, ServiceType: next.ServiceType.toLowerCase() },
    {
      ServiceType: [oneOf('sedona'), unique((type) => others.some(isNamed(type)))],
    },
  );
  return next;
}

service.post('/api/v1/integrations', async (call) => {
  const { world, caller } = call.var;
  const sent = await bodyOf<Integration>(call);
  const { id: DealerId } = caller.dealer(sent.DealerId);
  // The Id 0 only completes the record for `read` and is dropped here. The table gives the new
  // record its own Id, under which the blank preferences are stored next.
  const { Id: _, ...link } = read(call, { Id: 0, DealerId, ServiceType: '', Active: false }, sent);
  const stored = world.of(integrations).add(link);
  world.of(preferences).set(stored.Id, blankPreference(stored.Id));
  return call.json(stored, 201);
});
service.patch('/api/v1/integrations/:id', async (call) => {
  const link = linkOf(call, call.req.param('id'));
  // The stored object is changed in place, but only after `read` has returned, so a refusal there
  // changes nothing.
  return call.json(Object.assign(link, read(call, link, await bodyOf<Integration>(call))));
});

service.patch('/api/v1/preferences/:id', async (call) => {
  const { Id } = linkOf(call, call.req.param('id'));
  const all = call.var.world.of(preferences);
  const old = all.get(Id) ?? blankPreference(Id);
  const sent = await bodyOf<IntegrationPreference>(call);
  // If the placeholder comes back as the token, that field is left out and the stored token stays.
  // Otherwise saving an unchanged form would replace the credentials with a text such as
  // `stored:121001`.
  const next = applyFields(
    { ...old },
    sent,
    isPlaceholder(sent.SedonaApiAuthToken) ? ['IntegrationId', 'SedonaApiAuthToken'] : ['IntegrationId'],
  );
  check(next, {
    ...lines('SedonaApiUrl', 'TypeCode', 'TermCode', 'BranchCode', 'SystemCode'),
    NotificationEmailAddress: [atMost(1000)],
    SedonaApiAuthToken: [atMost(1000)],
  });
  all.set(Id, next);
  return call.json(withoutToken(next));
});

/**
 * The first access stores an empty map, so that parts added to the returned map are kept for later
 * calls.
 */
const partsOf = (call: Call, id: unknown) => {
  const { Id } = linkOf(call, id);
  const all = call.var.world.of(mappedParts);
  if (!all.has(Id)) all.set(Id, new Map());
  return { Id, parts: all.get(Id)! };
};

service.get('/api/v1/parts/search', (call) => {
  const { id, searchType } = call.req.query();
  if (searchType !== 'IntegrationId') throw refuse(422, { searchType: ['is invalid'] });
  return call.json([...partsOf(call, id).parts.values()]);
});
/** Items that are not sent stay. An item may be sent even if it has no number in the other program. */
service.post('/api/v1/parts/updateParts/:id', async (call) => {
  const { Id, parts } = partsOf(call, call.req.param('id'));
  const sent = listOf((await bodyOf(call)) as unknown as IntegrationPart[]);
  const next = sent.map((part) => {
    const blank = { IntegrationId: Id, PartNumber: '', IntegrationPartNumber: '', Description: '', Active: true };
    // Later values win: blanks first, then what is stored under this part number, then what was
    // sent. A part mapped to `SED-007` keeps that number if only a new description is sent.
    const mapped = applyFields({ ...blank, ...parts.get(part.PartNumber) }, part, ['IntegrationId']);
    check(mapped, { PartNumber: [required, atMost(255)], IntegrationPartNumber: [atMost(255)] });
    return mapped;
  });
  // Nothing is stored until all items have passed, so one bad item leaves the whole map unchanged.
  // If a part number is sent twice, the last item wins.
  for (const part of next) parts.set(part.PartNumber, part);
  return call.json({});
});

export default service;
