/*
 * Answers the requests that read, create, change, merge and delete logins and the persons behind
 * them. One person can own several logins, so the routes for users work on a single login, while
 * those for persons gather what loginsOf finds for that person. Handlers look up their target with
 * the help of the caller, check rights, and leave most changes to the access and session helpers.
 * Failed checks throw, which is why the code after them can rely on a target that exists and may
 * be used.
 */
import type { Person, UserBody } from '@/common/api/people';
import {
  changeLogin,
  changePerson,
  createLogin,
  deleteLogin,
  findLogin,
  mayChange,
  newLogin,
} from '../access/accounts';
import { notFound, refuse } from '../core/errors';
import { addressOf, files, pictureOf } from '../core/files';
import { allowsMoreThanCaller, mustStayWithin } from '../access/role-limits';
import { bodyOf, type Call, routeGroup, pageOf, sentOf } from '../access/service';
import { endSessions, loginsOf, sendResetMail, unlock } from '../access/sessions';
import { type Login, logins, persons } from '../world/people/people';
import { toUser } from '../world/people/permissions';

const people = routeGroup();

const sentUser = (call: Call) => sentOf<UserBody['user']>(call, 'user');
const find = (call: Call) => findLogin(call.var.world, call.var.caller, call.req.param('id'));
/**
 * Gives the login back, so that the check can be wrapped around find in one expression.
 */
const mustChange = (call: Call, login: Login) => {
  if (!mayChange(call.var.caller, login)) throw refuse(403, 'You are not allowed to do this.');
  return login;
};

/** People may see themselves. Seeing others needs the right to view app users or personnel. */
function mustSee({ var: { caller } }: Call, person: number, ...own: readonly Login[]): void {
  // Compares persons, not logins, so callers also see the other logins that belong to themselves.
  if (person === caller.login.person_id) return;
  // Names one right per login: a person with a customer login and a dealer login leads to
  // "canViewUsers" and "canViewPersonnel".
  caller.mustAny(...own.map((login) => (login.accessible_type === 'Customer' ? 'canViewUsers' : 'canViewPersonnel')));
}

people.get('/v2/users/:id', (call) => {
  const login = find(call);
  mustSee(call, login.person_id, login);
  return call.json({ user: toUser(call.var.world, login) });
});
people.put('/v2/users/:id', async (call) => {
  // The check comes before the body is read, so a caller without the right gets a 403 whatever was
  // sent.
  const login = mustChange(call, find(call));
  return call.json({ user: changeLogin(call.var.world, call.var.caller, login, await sentUser(call)) });
});
people.delete('/v2/users/:id', (call) => {
  const login = find(call);
  // Holds for any caller, because it is tested before the rights are looked at.
  if (login.accessible_type === 'Supervisor') throw refuse(403, 'You are not allowed to do this.');
  call.var.caller.must(login.accessible_type === 'Customer' ? 'canDeleteUsers' : 'canDeletePersonnel');
  if (login.id === call.var.caller.login.id) throw refuse(403, 'You can not delete your own login.');
  // Having the right to delete is not enough: the role of the caller is also compared with what
  // this login allows.
  if (allowsMoreThanCaller(call.var.world, call.var.caller, login))
    throw refuse(403, 'Your role does not allow to delete this administrator.');
  deleteLogin(call.var.world, login);
  return call.json({});
});
people.post('/v2/users/:id/upload_image', async (call) => {
  const login = mustChange(call, find(call));
  const picture = await pictureOf(call, 'user[user_image_upload]');
  // The random name gives a new picture its own path, so it doesn't replace a file that an older
  // address still points to.
  const path = `/Uploads/Users/${crypto.randomUUID()}.jpg`;
  // The login is changed in place, so toUser below already reports the new address.
  login.user_image_url = addressOf(call.var.world.of(files).put(path, picture));
  return call.json({ user: toUser(call.var.world, login) });
});
people.post('/v2/users/:id/reset_access', (call) => {
  const login = find(call);
  // One login is named here, but resetAccess unlocks by person and so reaches the other logins as
  // well.
  return resetAccess(call, login.person_id, [login]);
});

/** Who may edit personnel can unlock a colleague. */
const rightToReset = ({ accessible_type }: Login) =>
  accessible_type === 'Customer' ? 'canResetAccess' : 'canEditPersonnel';

/** Unlocks all logins of a person and sends them a mail. `asked` are the logins that the caller has named. */
function resetAccess(call: Call, person: number, asked: readonly Login[]) {
  const { world, caller } = call.var;
  const own = loginsOf(world, person);
  caller.mustAny(...asked.map(rightToReset));
  // Unlocking works on the whole person, so locked logins that nobody named need their right, too.
  // If a customer login is asked for while a dealer login of the same person is locked, the caller
  // must have "canEditPersonnel" besides "canResetAccess". All this is checked before unlock, so a
  // refusal changes nothing.
  for (const login of own) if (login.locked_at) caller.must(rightToReset(login));
  unlock(world, person);
  // There is one mail per person, not one per login; the first login stands for the rest.
  sendResetMail(world, own[0]);
  return call.json({});
}

/** A person can be found by callers who see at least one of their logins. */
function findPerson(call: Call, id: unknown = call.req.param('id')) {
  const { world, caller } = call.var;
  const person = world.of(persons).get(id);
  const seen = person ? loginsOf(world, person.id).filter((login) => caller.seesLogin(login)) : [];
  // An unknown id and a person whose logins are out of sight give the same answer, so it doesn't
  // tell which ids exist.
  if (!person || !seen.length) throw notFound();
  mustSee(call, person.id, ...seen);
  return person;
}

/**
 * Copies these four fields by name, so that anything else in a stored record stays out of the
 * answer.
 */
const toPerson = ({ id, first_name, last_name, email_address }: Person): Person => ({
  id,
  first_name,
  last_name,
  email_address,
});

people.get('/v2/persons', (call) => {
  const ids = (call.req.query('idList') ?? '').split(',');
  // A single id that findPerson refuses fails the whole request; there is no partial list.
  return call.json(ids.map((id) => ({ person: toPerson(findPerson(call, id)) })));
});
people.patch('/v2/persons/:id', async (call) => {
  const person = findPerson(call);
  changePerson(call.var.world, call.var.caller, person, await sentOf<Person>(call, 'person'));
  return call.json({ person: toPerson(person) });
});
/** Gives this person the logins of others. They keep their own password. */
people.post('/v2/persons/:id/merge', async (call) => {
  const { world, caller } = call.var;
  caller.must('canMergeUsers');
  const { id, first_name, last_name } = findPerson(call);
  const { merge_ids = [] } = await bodyOf<{ merge_ids: number[] }>(call);
  // The default above replaces a list that was left out, but not a null, which is refused here.
  if (!Array.isArray(merge_ids)) throw refuse(422, { merge_ids: ['is no list'] });
  const others = merge_ids.filter((other) => other !== id).map((other) => findPerson(call, other).id);
  // Collected before anything is written, since the same list serves for the checks and for the
  // move at the end.
  const moved = others.flatMap((other) => loginsOf(world, other));
  if (!moved.every((login) => mayChange(caller, login))) throw refuse(403, 'You are not allowed to do this.');
  // Tests a copy that already has the new person_id, so the stored login is untouched if this
  // throws.
  for (const login of moved) mustStayWithin(world, caller, { ...login, person_id: id });
  // Writing starts here, after the last check. Sessions are ended while the logins still carry the
  // old person_id.
  for (const other of others) {
    endSessions(world, other);
    world.of(persons).delete(other);
  }
  // Logins hold their own copy of the name, which has to follow the new person.
  for (const login of moved) Object.assign(login, { person_id: id, first_name, last_name, hidden: true });
  return call.json({});
});
people.post('/v2/persons/:id/reset_access', (call) => {
  const { id } = findPerson(call);
  return resetAccess(call, id, loginsOf(call.var.world, id));
});

/** The people of a dealer, or the app users of a customer. */
function ownedBy(call: Call, type: Login['accessible_type'], id: number) {
  const { world } = call.var;
  // What accessible_id refers to depends on accessible_type, so both must match.
  const own = world.of(logins).filter((one) => one.accessible_type === type && one.accessible_id === id);
  // The page is cut out first, so toUser runs just for the logins that are sent.
  return call.json(pageOf(call, own).map((login) => ({ user: toUser(world, login) })));
}

/** Who may view systems needs this list as well: forms of systems offer these people as installers. */
people.get('/v2/dealers/:id/users', (call) => {
  const { id } = call.var.caller.dealer(call.req.param('id'));
  call.var.caller.mustAny('canViewPersonnel', 'canViewSystems');
  return ownedBy(call, 'Dealer', id);
});
people.get('/v2/dealers/:id/users/new', (call) =>
  call.json({ user: newLogin('Dealer', call.var.caller.dealer(call.req.param('id')).id) }),
);
people.post('/v2/dealers/:id/users', async (call) => {
  const { world, caller } = call.var;
  // The owner comes from the address and not from the body, so the sent fields can't choose
  // another dealer here.
  const owner = { accessible_type: 'Dealer', accessible_id: caller.dealer(call.req.param('id')).id } as const;
  caller.must('canCreatePersonnel');
  return call.json({ user: createLogin(world, caller, owner, await sentUser(call)) }, 201);
});

people.get('/v2/customers/:id/users', (call) => {
  const { id } = call.var.caller.must('canViewUsers').customer(call.req.param('id'));
  return ownedBy(call, 'Customer', id);
});
people.get('/v2/customers/:id/users/new', (call) => {
  const { id } = call.var.caller.customer(call.req.param('id'));
  return call.json({ user: { ...newLogin('Customer', id), user_permissions: [] } });
});
people.post('/v2/customers/:id/users', async (call) => {
  const { world, caller } = call.var;
  const owner = { accessible_type: 'Customer', accessible_id: caller.customer(call.req.param('id')).id } as const;
  caller.must('canCreateUsers');
  return call.json({ user: createLogin(world, caller, owner, await sentUser(call)) }, 201);
});

export default people;
