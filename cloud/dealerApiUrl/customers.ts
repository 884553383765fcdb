/*
 * Gathers the facts for a customer's score, and lists the dealer's systems near a position. The
 * score is a set of yes or no answers worked out on each request from the customer's systems,
 * logins and age. The search hands the position to systemsNear and only reshapes what comes back.
 */
import { DAY } from '@/common/lib/time-spans';
import type { NearCustomer, NearestCustomersQuery, ScoreCriteria } from '@/common/api/customers';
import { notFound, refuse } from '../core/errors';
import { bodyOf, routeGroup } from '../access/service';
import { systemsNear } from '../world/systems/dealer-systems';
import { type Login, logins } from '../world/people/people';
import { isCellular, type System, systems } from '../world/systems/systems';

const service = routeGroup();

service.get('/api/v1/dealers/:dealer/customerscore/:customer', (call) => {
  const { world, caller } = call.var;
  const customer = caller.must('canViewCustomers').customer(call.req.param('customer'));
  // A caller may have access to a customer of another dealer than the one in the path, and that
  // counts as not found.
  if (customer.dealer_id !== caller.dealer(call.req.param('dealer')).id) throw notFound();
  const own = world.of(systems).filter(({ customer_id }) => customer_id === customer.id);
  const has = (test: (services: System['services_manager']) => boolean) =>
    own.some(({ services_manager }) => test(services_manager));
  // Uses the world's clock, so moving it changes the result. No time at all counts as not lately:
  // a login that was never used is not active.
  const isLately = (time: string | null, days: number) =>
    time !== null && world.clock.now() - Date.parse(time) < days * DAY;
  const isActive = ({ accessible_type, accessible_id, last_sign_in_at }: Login) =>
    accessible_type === 'Customer' && accessible_id === customer.id && isLately(last_sign_in_at, 30);
  // A customer created 400 days ago gets true for customer_age, one created 100 days ago false.
  // Without any systems, the answers that come from has are all false.
  return call.json({
    customer_age: !isLately(customer.created_at, 365),
    app_enabled: has((services) => services.full_app_enabled || services.arming_app_enabled),
    app_users: world.of(logins).find(isActive) !== undefined,
    video_enabled: has((services) => services.premium_video_enabled),
    zwave_enabled: has((services) => services.zwave_node_edit_enabled),
    door_enabled: has((services) => services.door_edit_enabled),
    cell_enabled: own.some(({ panels }) => panels.some(isCellular)),
    video_verification: has((services) => services.video_verification_enabled),
  } satisfies ScoreCriteria);
});

service.post('/api/v1/Dealer/:dealer/NearestCustomers', async (call) => {
  const { world, caller } = call.var;
  const { id } = caller.must('canViewCustomers').dealer(call.req.param('dealer'));
  const { Latitude, Longitude, Distance } = await bodyOf<NearestCustomersQuery>(call);
  // A missing coordinate becomes NaN, because Number(null) would be 0 and pass as a real position.
  const place = { latitude: Number(Latitude ?? NaN), longitude: Number(Longitude ?? NaN) };
  // One NaN makes the whole sum NaN, so this single test covers both coordinates.
  if (!Number.isFinite(place.latitude + place.longitude)) throw refuse(422, { position: ['is incomplete'] });
  const near = systemsNear(world, id, place, Number(Distance));
  return call.json(
    near.map(({ system, miles }): NearCustomer => ({
      id: system.id,
      customer_id: system.customer_id,
      name: system.name,
      DistanceFromInput: Number(miles.toFixed(2)),
    })),
  );
});

export default service;
