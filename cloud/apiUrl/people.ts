import { bodyOf, family } from '../core/service';
import { refuse } from '../core/errors';
import { logins } from '../world/people';

const people = family();

people.post('/v2/authenticate', async (call) => {
  const { user } = await bodyOf<{ user: { email: string; password: string } }>(call);
  const found = call.var.world.of(logins).filter((login) => login.email === user?.email);
  if (!found.length || found[0].password !== user?.password) throw refuse(401, 'Invalid email or password.');
  return call.json(found.map(({ password: _, ...login }) => ({ user: login })));
});

people.get('/v2/customers/:id', (call) => call.json({ customer: call.var.caller.customer(call.req.param('id')) }));

export default people;
