import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto';

// Few rounds are enough, as nothing is stored beyond the process. Tests sign in often.
const digest = (password: string, salt: Buffer) => scryptSync(password, salt, 32, { N: 1024 });

/** The salted hash of a password, which is stored in its place. */
export function hashPassword(password: string): string {
  const salt = randomBytes(16);
  return `${salt.toString('hex')}:${digest(password, salt).toString('hex')}`;
}

export function isPasswordCorrect(password: unknown, sealed: string): boolean {
  if (typeof password !== 'string') return false;
  const [salt, hash] = sealed.split(':').map((part) => Buffer.from(part, 'hex'));
  return timingSafeEqual(digest(password, salt), hash);
}
