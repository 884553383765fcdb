import type { Attributes, Permission, Person, UserBody, UserRecord } from '@/common/api/people';
import { seeds } from '../world/audit/seeds';
import { formerStaff, type Login, logins, type Owner, persons } from '../world/people/people';
import { NO_GRANTS, permissions, type StoredPermission, toUser } from '../world/people/permissions';
import { temporaryLogins } from '../world/people/temporary-logins';
import { systems } from '../world/systems/systems';
import type { Caller } from './caller';
import { notFound, refuse } from '../core/errors';
import { sendMail } from '../core/outbox';
import { endLinks, passwordLink } from './password-links';
import { hashPassword } from './passwords';
import { atMost, check, isEmail, oneOf, required, applyFields, applyList, unique } from '../core/records';
import { allowsMoreThanCaller, mustStayWithin } from './role-limits';
import { endSessions, loginsOf, unlock } from './sessions';
import type { World } from '../core/world';

type Sent = UserBody['user'];

/** Creates the demo history of the audit log before people are changed, so that it shows them as they were. */
const keepHistory = (world: World) => void world.of(seeds);
type Kind = Login['accessible_type'];

const ROLES = {
  Dealer: ['admin', 'operator', 'sales_person', 'sales_manager', 'video_verifier', 'technician', 'accountant'],
  Supervisor: ['admin', 'technician', 'support'],
  Customer: ['admin', null],
} satisfies Record<Kind, readonly (string | null)[]>;

/** The login, if it is the caller's own, or of somebody whom the caller may see. */
export function findLogin(world: World, caller: Caller, id: unknown): Login {
  const login = world.of(logins).get(id);
  if (!login || !caller.seesLogin(login)) throw notFound();
  return login;
}

const CHANGING = { Customer: 'canEditUsers', Dealer: 'canEditPersonnel' } as const;

/**
 * Whether the caller may set the roles and permissions of such logins. For the maker's staff, only its administrators
 * may.
 */
function mayRank(caller: Caller, { accessible_type }: Pick<Login, 'accessible_type'>): boolean {
  if (accessible_type === 'Supervisor') return caller.isMakerAdmin;
  return caller.may(CHANGING[accessible_type]);
}

/** Whether the caller may change the login. Everybody may change their own names and password. */
export const mayChange = (caller: Caller, login: Login): boolean =>
  login.person_id === caller.login.person_id || (caller.seesLogin(login) && mayRank(caller, login));

/**
 * The person's data is shared by all logins. So the caller may only change it with the right to change each of them.
 */
function mustChangeAll(caller: Caller, own: readonly Login[]): void {
  if (!own.every((login) => mayChange(caller, login))) throw refuse(403, 'You are not allowed to do this.');
}

/**
 * Whoever sets a colleague's password or address could sign in as that colleague. So this must not give more rights.
 */
function mustNotTakeOver(world: World, caller: Caller, own: readonly Login[]): void {
  if (own.some((login) => login.person_id !== caller.login.person_id && allowsMoreThanCaller(world, caller, login)))
    throw refuse(403, 'Your role does not allow to change the address or the password of this administrator.');
}

const passwordRule = (password: unknown) =>
  Boolean(password) && (typeof password !== 'string' || password.length < 8) && 'is too short (at least 8 characters)';

/** Names and e-mail address belong to the person, and are changed for all logins. */
export function changePerson(world: World, caller: Caller, person: Owner, sent: Partial<Person>): void {
  const { id, email_address } = person;
  const changed = applyFields({ ...person }, sent, ['password']);
  check(changed, {
    first_name: [required, atMost(255)],
    last_name: [required, atMost(255)],
    email_address: [required, isEmail, atMost(255), unique((email) => isTaken(world, email, id))],
  });
  const same = (['first_name', 'last_name', 'email_address'] as const).every((name) => changed[name] === person[name]);
  if (same) return;
  const own = loginsOf(world, id);
  mustChangeAll(caller, own);
  if (changed.email_address !== email_address) {
    mustNotTakeOver(world, caller, own);
    endLinks(world, id); // the old address may be a stranger's
  }
  Object.assign(person, changed);
  for (const login of own) {
    Object.assign(login, { first_name: changed.first_name, last_name: changed.last_name });
    if (login.email === email_address) login.email = changed.email_address;
  }
}

function isTaken(world: World, email: unknown, person?: number): boolean {
  const wanted = String(email).toLowerCase();
  return Boolean(world.of(logins).find((one) => one.email.toLowerCase() === wanted && one.person_id !== person));
}

/** Reads an app user's permissions from what was sent. Refuses systems of other customers. */
function readPermissions(world: World, owner: Pick<Login, 'id' | 'accessible_id'>, sent?: Attributes<Permission>) {
  const { id: user_id, accessible_id } = owner;
  const old = world.of(permissions).filter((row) => row.user_id === user_id);
  const list = applyList(old, sent, () => ({ id: 0, user_id, panel_id: 0, ...NO_GRANTS }), ['user_id']);
  if (list.some(({ panel_id }) => world.of(systems).get(panel_id)?.customer_id !== accessible_id))
    throw refuse(422, { user_permissions: ['name a system of somebody else'] });
  return list;
}

function storePermissions(world: World, user_id: number, list: readonly StoredPermission[]): void {
  const table = world.of(permissions);
  for (const { id } of table.filter((row) => row.user_id === user_id)) table.delete(id);
  for (const row of list) {
    if (row.id) table.put(row);
    else table.add({ ...row, user_id });
  }
}

export function changeLogin(world: World, caller: Caller, login: Login, sent: Sent = {}): UserRecord {
  const person = world.of(persons).get(login.person_id)!;
  const { role, email_clips, password, email, first_name, last_name, user_permissions_attributes } = sent;
  if (password) {
    const own = loginsOf(world, person.id);
    mustChangeAll(caller, own);
    mustNotTakeOver(world, caller, own);
  }
  // People who save their own names can't give themselves another role or more systems.
  const isRanked = mayRank(caller, login);
  const changed = applyFields({ ...login }, { email_clips, ...(isRanked && { role }) });
  check({ role: changed.role, password }, { role: [oneOf(...ROLES[login.accessible_type])], password: [passwordRule] });
  if (changed.role !== login.role) mustStayWithin(world, caller, changed);
  const isAppUser = login.accessible_type === 'Customer';
  const allowed = isAppUser ? readPermissions(world, login, isRanked ? user_permissions_attributes : undefined) : [];
  // A login that was added to a person can have its own e-mail address.
  const follows = login.email === person.email_address;
  changePerson(world, caller, person, { first_name, last_name, ...(follows && { email_address: email }) });
  if (isAppUser) storePermissions(world, login.id, allowed);
  Object.assign(login, { role: changed.role, email_clips: changed.email_clips });
  if (password) setPassword(world, person.id, password);
  return toUser(world, login);
}

/**
 * Sets a person's password, which is the same for all logins. Unlocks these, ends all sessions and forgets wrong
 * guesses.
 */
export function setPassword(world: World, person: number, password: unknown): void {
  check({ password }, { password: [required, passwordRule] });
  world.of(persons).get(person)!.password = hashPassword(String(password));
  unlock(world, person);
  endLinks(world, person);
  endSessions(world, person);
}

/** The initial values of a login. */
export const newLogin = (accessible_type: Kind, accessible_id: number): Omit<Login, 'id'> => ({
  email: '',
  accessible_type,
  accessible_id,
  role: accessible_type === 'Dealer' ? 'technician' : null,
  user_auth_id: null,
  person_id: 0,
  first_name: '',
  last_name: '',
  user_image_url: null,
  email_clips: false,
  hidden: false,
  locked_at: null,
  last_sign_in_at: null,
});

/**
 * Creates a login for a new person, or a further one for a known person. A further login gets its own e-mail address.
 */
export function createLogin(
  world: World,
  caller: Caller,
  owner: Pick<Login, 'accessible_type' | 'accessible_id'>,
  sent: Sent = {},
): UserRecord {
  keepHistory(world);
  const { password, user_permissions_attributes, person_id, ...fields } = sent;
  const login = applyFields(newLogin(owner.accessible_type, owner.accessible_id), fields, [
    'accessible_type',
    'accessible_id',
    'user_auth_id',
    'locked_at',
    'last_sign_in_at',
    'user_image_url',
  ]);
  const isAppUser = owner.accessible_type === 'Customer';
  const allowed = isAppUser ? readPermissions(world, { id: 0, ...owner }, user_permissions_attributes) : [];
  const roleRule = { role: [oneOf(...ROLES[owner.accessible_type])] };
  if (person_id) {
    const person = world.of(persons).get(person_id);
    if (!person || !loginsOf(world, person.id).some((one) => caller.seesLogin(one))) throw notFound();
    caller.must('canMergeUsers');
    check(login, roleRule);
    mustStayWithin(world, caller, { ...login, person_id });
    const { first_name, last_name } = person;
    const email = `${person.id}.${world.serial()}@logins.example.com`;
    Object.assign(login, { person_id: person.id, first_name, last_name, email, hidden: true });
  } else {
    check(
      { ...login, password },
      {
        ...roleRule,
        email: [required, isEmail, atMost(255), unique((email) => isTaken(world, email))],
        first_name: [required, atMost(255)],
        last_name: [required, atMost(255)],
        password: [passwordRule],
      },
    );
    mustStayWithin(world, caller, login);
    const { email, first_name, last_name } = login;
    const secret = hashPassword(password ?? crypto.randomUUID());
    login.person_id = world.of(persons).add({ first_name, last_name, email_address: email, password: secret }).id;
    sendMail(world, {
      to: email,
      subject: 'Your new account',
      text: `An account was made for you, ${first_name}. If nobody gave you a password, set one.`,
      link: passwordLink(world, login.person_id),
    });
  }
  const stored = world.of(logins).add(login);
  storePermissions(world, stored.id, allowed);
  return toUser(world, stored);
}

/** Logins that were lent to a colleague for their work. */
const lentTo = (world: World, person: number): Login[] => {
  const lent = new Set([...world.of(temporaryLogins).values()].map(({ TempAppUserId }) => TempAppUserId));
  return loginsOf(world, person).filter(({ id }) => lent.has(id));
};

export function deleteLogin(world: World, login: Login): void {
  const { id, person_id } = login;
  const { email_address } = world.of(persons).get(person_id)!;
  keepHistory(world);
  if (login.accessible_type === 'Dealer') {
    world.of(formerStaff).put(login);
    for (const lent of lentTo(world, person_id)) deleteLogin(world, lent);
  }
  for (const row of world.of(permissions).filter(({ user_id }) => user_id === id)) world.of(permissions).delete(row.id);
  world.of(logins).delete(id);
  const [next] = loginsOf(world, person_id);
  if (!next) world.of(persons).delete(person_id);
  // A person who keeps other logins goes on signing in with the same address.
  else if (next.hidden) Object.assign(next, { email: email_address, hidden: false });
}
