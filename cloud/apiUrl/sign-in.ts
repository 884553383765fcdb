import type { Credentials } from '@/common/api/sign-in';
import { refuse } from '../core/errors';
import { bodyOf, type Call, routeGroup, sentOf } from '../access/service';
import { checkPassword, findByEmail, loginsOf, sendResetMail, startSession } from '../access/sessions';
import { toUser } from '../world/people/permissions';

const signIn = routeGroup();

signIn.post('/users/sign_in', async (call) => {
  const user = await sentOf<Credentials['user']>(call, 'user');
  const [login] = checkPassword(call.var.world, user.email, user.password);
  const { email, authentication_token } = startSession(call.var.world, login);
  return call.json({ user: { email, authentication_token } });
});

/**
 * Signs in with a password, or returns all logins for a token. If both are sent, only the password counts. The token of
 * an app user appears in addresses of the customers' app, so it can't open a login for work.
 */
signIn.post('/v2/authenticate', async (call) => {
  const { world, caller } = call.var;
  const user = await sentOf<Credentials['user']>(call, 'user');
  if (Object.keys(user).length) {
    const found = checkPassword(world, user.email, user.password);
    return call.json(found.map((login) => ({ user: startSession(world, login) })));
  }
  const authentication_token = call.req.query('auth_token');
  const { id, person_id, accessible_type } = caller.login;
  const own = loginsOf(world, person_id).filter(
    (login) => accessible_type !== 'Customer' || login.accessible_type === 'Customer',
  );
  const found = own.map((login) =>
    login.id === id ? { ...toUser(world, login), authentication_token } : startSession(world, login),
  );
  return call.json(found.map((one) => ({ user: one })));
});

signIn.get('/v2/about_me', (call) => {
  const authentication_token = call.req.query('auth_token');
  return call.json({ user: { ...toUser(call.var.world, call.var.caller.login), authentication_token } });
});

/** Mails a link for a new password. The answer doesn't reveal whether somebody has this address. */
async function resetAccess(call: Call) {
  const email = call.req.query('email') ?? (await bodyOf<{ email: string }>(call)).email;
  if (!email) throw refuse(422, { email: ['is missing'] });
  const login = findByEmail(call.var.world, email);
  if (login) sendResetMail(call.var.world, login);
  return call.json({});
}
signIn.post('/v2/users/reset_access', resetAccess);
signIn.get('/1/users/reset_password', resetAccess);

export default signIn;
