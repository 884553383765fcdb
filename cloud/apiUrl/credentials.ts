/*
 * Lists and deletes the cards of control systems. Each route needs the right to edit user codes,
 * and access to a card is decided by the system it belongs to. Stored cards are turned into
 * credentials with `toCredentials` before they are answered, which adds the users who hold them
 * and is also how a card is known to be in use.
 */
import type { Credential } from '@/common/api/credentials';
import { type Call, routeGroup } from '../access/service';
import { notFound, refuse } from '../core/errors';
import { cards, toCredentials } from '../world/panels/cards';
import { systems } from '../world/systems/systems';

const service = routeGroup();

const answer = (call: Call, some: readonly Credential[]) => call.json(some.map((credential) => ({ credential })));

service.get('/v2/control_systems/:system/credentials/owned', (call) => {
  const { world, caller } = call.var;
  const { id } = caller.must('canEditUserCodes').system(call.req.param('system'));
  // An empty `status=` falls back to 'all' too, because of the `||`.
  const status = call.req.query('status') || 'all';
  if (!['all', 'assigned', 'unassigned'].includes(status)) throw refuse(400, 'There is no such status.');
  const own = toCredentials(
    world,
    world.of(cards).filter(({ control_system_id }) => control_system_id === id),
  );
  // 'assigned' keeps cards with at least one user and 'unassigned' those with none: for a card
  // without users both sides are false, so only 'unassigned' matches.
  const wanted = own.filter(({ user_codes }) => status === 'all' || (status === 'assigned') === user_codes.length > 0);
  return answer(call, wanted);
});

/** Returns the requested cards that the caller may see. Without ids there are none. */
service.get('/v2/credentials/:ids?', (call) => {
  const { world, caller } = call.var;
  caller.must('canEditUserCodes');
  // The set drops repeated ids. Without the parameter the only entry is 0, as `Number('')` is 0.
  const ids = new Set((call.req.param('ids') ?? '').split(',').map(Number));
  const found = [...ids].flatMap((id) => world.of(cards).get(id) ?? []);
  // Cards of other customers, and cards whose system is gone, drop out here without an error.
  const own = found.filter((card) => caller.ownsCustomer(world.of(systems).get(card.control_system_id)?.customer_id));
  // The result isn't used. The call is made so that the caller's access to each remaining system
  // is checked as well.
  for (const { control_system_id } of own) caller.system(control_system_id);
  return answer(call, toCredentials(world, own));
});

service.delete('/v2/credentials/:id', (call) => {
  const { world, caller } = call.var;
  const card = world.of(cards).get(call.req.param('id'));
  if (!card) throw notFound();
  caller.must('canEditUserCodes').system(card.control_system_id);
  const [{ user_codes }] = toCredentials(world, [card]);
  // A card that a user still holds must be taken from that user first, or the user would point to
  // a missing card.
  if (user_codes.length) throw refuse(422, 'This card is in use.');
  world.of(cards).delete(card.id);
  return call.body(null, 204);
});

export default service;
