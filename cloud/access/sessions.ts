import type { User } from '@/common/api/people';
import { dealers } from '../world/dealers/dealers';
import { type Login, logins, persons } from '../world/people/people';
import { toUser } from '../world/people/permissions';
import { SECURE_ID } from './caller';
import { refuse } from '../core/errors';
import { sendMail } from '../core/outbox';
import { forgetGuesses, hasGuessedTooOften, limitGuesses, noteGuess } from './guesses';
import { passwordLink } from './password-links';
import { isPasswordCorrect } from './passwords';
import { makeSwitch, switches } from '../core/switches';
import type { World } from '../core/world';

/** The login for each session token. A login can have several sessions at once. */
const sessions = () => new Map<string, number>();

/** Begins a session. Returns the login with its session token. */
export function startSession(world: World, login: Login): User {
  const authentication_token = crypto.randomUUID();
  world.of(sessions).set(authentication_token, login.id);
  return { ...toUser(world, login), authentication_token };
}

/** Ends all sessions of a person. */
export function endSessions(world: World, person: number): void {
  for (const [token, id] of world.of(sessions))
    if (world.of(logins).get(id)?.person_id === person) world.of(sessions).delete(token);
}

/** The login for a dealer's secure id, which central stations use instead of a session. */
function verifierOf(world: World, token: string): Login | undefined {
  for (const { id, master_identifiers } of world.of(dealers)) {
    const identifier = master_identifiers.find((one) => one.active && one.authentication_token === token);
    if (!identifier) continue;
    return {
      id: SECURE_ID,
      email: '',
      accessible_type: 'Dealer',
      accessible_id: id,
      role: 'video_verifier',
      user_auth_id: null,
      person_id: 0,
      first_name: identifier.name,
      last_name: '',
      user_image_url: null,
      email_clips: false,
      hidden: false,
      locked_at: null,
      last_sign_in_at: null,
    };
  }
  return undefined;
}

export function loginOf(world: World, token: string | undefined): Login | undefined {
  if (!token) return undefined;
  const id = world.of(sessions).get(token);
  return id ? world.of(logins).get(id) : verifierOf(world, token);
}

/** All logins of a person. Hidden ones come last. */
export const loginsOf = (world: World, person: number): Login[] =>
  world
    .of(logins)
    .filter(({ person_id }) => person_id === person)
    .sort((a, b) => Number(a.hidden) - Number(b.hidden));

export function findByEmail(world: World, email: unknown): Login | undefined {
  if (typeof email !== 'string' || email.length > 255) return undefined;
  const wanted = email.trim().toLowerCase();
  return world.of(logins).find((login) => login.email.toLowerCase() === wanted);
}

const isLocked = () => refuse(401, 'Your account is locked. Set a new password to open it again.');

/**
 * The logins for an e-mail address and a password. Only callers with the right password learn that a login is locked.
 * After too many wrong guesses everybody gets that answer, so that nobody can find out the password.
 */
export function checkPassword(world: World, email: unknown, password: unknown): Login[] {
  limitGuesses(world);
  const login = findByEmail(world, email);
  const whose = login?.person_id ?? String(email).trim().toLowerCase();
  if (hasGuessedTooOften(world, whose)) throw isLocked();
  const person = login && world.of(persons).get(login.person_id);
  if (!person || !isPasswordCorrect(password, person.password)) {
    noteGuess(world, whose);
    if (login && hasGuessedTooOften(world, whose)) lock(world, login.person_id);
    throw refuse(401, 'Invalid email or password.');
  }
  if (login.locked_at) throw isLocked();
  forgetGuesses(world, person.id);
  const last_sign_in_at = new Date(world.clock.now()).toISOString();
  return loginsOf(world, person.id).map((one) => Object.assign(one, { last_sign_in_at }));
}

/** Prevents signing in with the password. Sessions go on, so that guessing passwords can't throw people out. */
function lock(world: World, person: number): void {
  const locked_at = new Date(world.clock.now()).toISOString();
  for (const login of loginsOf(world, person)) login.locked_at = locked_at;
}

export function unlock(world: World, person: number): void {
  forgetGuesses(world, person);
  for (const login of loginsOf(world, person)) login.locked_at = null;
}

export const sendResetMail = (world: World, { email, person_id }: Login): void =>
  sendMail(world, {
    to: email,
    subject: 'Reset password instructions',
    text: 'Somebody asked for a new password for this address. If it was not you, there is nothing to do.',
    link: passwordLink(world, person_id),
  });

switches.session = makeSwitch(
  'Ends the sessions of a person, or locks the logins.',
  { email: 'text', action: ['revoke', 'lock', 'unlock'] },
  (world, { email, action }) => {
    const person = findByEmail(world, email)?.person_id;
    if (!person) throw refuse(404, 'Nobody has this e-mail address.');
    if (action !== 'unlock') endSessions(world, person);
    if (action === 'lock') lock(world, person);
    if (action === 'unlock') unlock(world, person);
  },
);
