/*
 * Serves the values with which services and app users start, at most one record of each kind for a
 * dealer. serveRecord registers the same routes for each kind, which differ in address, store,
 * blank record and the right that opens them to readers. Reading goes through readerOf and writing
 * through editorOf, and both return the dealer's id, the key in the store.
 */
import type { Right } from '../../access/rights';
import { bodyOf, type Call, routeGroup } from '../../access/service';
import { notFound, refuse } from '../../core/errors';
import { applyFields } from '../../core/records';
import { appUserDefaults, blankAppUser, blankServices, servicesDefaults } from '../../world/dealers/app-defaults';
import { readerOf } from './reader';

const service = routeGroup();
const PATH = '/api/v1/dealers/:dealer';

function editorOf(call: Call, right: Right = 'canEditDealerSettings'): number {
  const { id } = call.var.caller.dealer(call.req.param('dealer'));
  // Writing takes two rights at this dealer: to view the defaults, and the one that was passed in.
  call.var.caller.must('canViewDefaultProgramming', id).must(right, id);
  return id;
}

interface Defaults {
  readonly dealer_id: number;
}

/** Serves a record of which each dealer has one or none. `user` is the right for forms that begin with its values. */
function serveRecord(
  kind: string,
  user: Right,
  records: () => Map<number, Defaults>,
  blank: (dealer: number) => Defaults,
): void {
  service.get(`${PATH}/${kind}`, (call) => {
    const record = call.var.world.of(records).get(readerOf(call, user));
    if (!record) throw notFound();
    return call.json(record);
  });
  service.get(`${PATH}/${kind}/new`, (call) => call.json(blank(readerOf(call, user))));
  service.post(`${PATH}/${kind}`, async (call) => {
    const { world } = call.var;
    const dealer = editorOf(call);
    if (world.of(records).has(dealer)) throw refuse(422, 'This dealer has such a record already.');
    // The new id is set after the spread, so one in the sent body can not replace it.
    const record = { ...applyFields(blank(dealer), await bodyOf(call), ['dealer_id']), id: world.serial() };
    world.of(records).set(dealer, record);
    return call.json(record, 201);
  });
  service.put(`${PATH}/${kind}`, async (call) => {
    const record = call.var.world.of(records).get(editorOf(call));
    if (!record) throw notFound();
    // The change is worked out on a copy and then written into the stored record, so a failure on
    // the way leaves that as it was.
    const changed = applyFields({ ...record }, await bodyOf(call), ['dealer_id']);
    return call.json(Object.assign(record, changed));
  });
  service.delete(`${PATH}/${kind}`, (call) => {
    const id = editorOf(call, 'canDeleteDealerSettings');
    // Map.delete returns false if there was no entry, which becomes the 404.
    if (!call.var.world.of(records).delete(id)) throw notFound();
    return call.json({});
  });
}
serveRecord('services_defaults', 'canEditSystems', servicesDefaults, blankServices);
serveRecord('app_user_defaults', 'canCreateUsers', appUserDefaults, blankAppUser);

export default service;
