/*
 * Lists, adds, changes and deletes the places a dealer's installers come from. A handler first
 * asks viewedSeller or editedSeller for the dealer and then looks through rows with that
 * dealer_id, so an id belonging to another dealer ends in a 404. New and edited rows both pass
 * through changed(), which merges and checks a copy before the world's table is touched.
 */
import type { InstallCenterRecord } from '@/common/api/store';
import { STATE_CODES } from '@/common/config/regions';
import { editedSeller, viewedSeller } from '../access/selling';
import { bodyOf, type Call, routeGroup, sentOf } from '../access/service';
import { notFound, refuse } from '../core/errors';
import { check, lines, matches, oneOf, required, applyFields } from '../core/records';
import { installCenters, type Own, withoutDealer } from '../world/store/catalogue';

const service = routeGroup();
const PATH = '/api/v1/dealers/:dealer/installation_centers';

const answer = (row: Own<InstallCenterRecord>) => ({ installation_center: withoutDealer(row) });

const own = (call: Call, dealer: number) => call.var.world.of(installCenters).filter((one) => one.dealer_id === dealer);

function changed(before: Own<InstallCenterRecord>, sent: object): Own<InstallCenterRecord> {
  // Works on a copy, so a failed check leaves the stored row as it was.
  const center = applyFields({ ...before }, sent, ['dealer_id']);
  check(center, {
    ...lines('address2'),
    business_name: [required],
    address1: [required],
    city: [required],
    state: [oneOf(...Object.keys(STATE_CODES))],
    postal_code: [required, matches(/^\d{5}$/, 'must have 5 digits')],
    phone: [required],
  });
  return center;
}

service.get(PATH, (call) => {
  const { id } = viewedSeller(call);
  return call.json({ installation_centers: own(call, id).map(withoutDealer) });
});

service.post(PATH, async (call) => {
  const { id: dealer_id } = editedSeller(call, 'costore', 'pellora');
  const words = { business_name: '', address1: '', address2: null, city: '', state: '', postal_code: '', phone: '' };
  const center = changed({ id: 0, dealer_id, ...words }, await sentOf(call, 'installation_center'));
  return call.json(answer(call.var.world.of(installCenters).add(center)), 201);
});

function centerOf(call: Call, dealer: number): Own<InstallCenterRecord> {
  // An id such as 'abc' becomes NaN, which equals no id, and so ends in the same 404 as an unknown
  // one.
  const center = own(call, dealer).find(({ id }) => id === Number(call.req.param('id')));
  if (!center) throw notFound();
  return center;
}
service.get(`${PATH}/:id`, (call) => call.json(answer(centerOf(call, viewedSeller(call).id))));
service.put(`${PATH}/:id`, async (call) => {
  const center = centerOf(call, editedSeller(call, 'costore', 'pellora').id);
  // changed() has finished before Object.assign writes, and the row is updated in place. The
  // fields are read from the top of the body, while POST takes them from 'installation_center'.
  return call.json(answer(Object.assign(center, changed(center, await bodyOf(call)))));
});
/** The last location can't be deleted, because installers have to come from somewhere. */
service.delete(`${PATH}/:id`, (call) => {
  const dealer = editedSeller(call, 'costore', 'pellora').id;
  const { id } = centerOf(call, dealer);
  // Counted after centerOf, so an unknown id gives 404 even when one location is left.
  if (own(call, dealer).length === 1) throw refuse(422, 'The last location can not be deleted.');
  call.var.world.of(installCenters).delete(id);
  return call.json({});
});

export default service;
