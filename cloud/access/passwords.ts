import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto';

// Few rounds: a test signs in often, and nothing outlives the process.
const digest = (password: string, salt: Buffer) => scryptSync(password, salt, 32, { N: 1024 });

/** What is kept of a password. */
export function seal(password: string): string {
  const salt = randomBytes(16);
  return `${salt.toString('hex')}:${digest(password, salt).toString('hex')}`;
}

export function opens(password: unknown, sealed: string): boolean {
  if (typeof password !== 'string') return false;
  const [salt, hash] = sealed.split(':').map((part) => Buffer.from(part, 'hex'));
  return timingSafeEqual(digest(password, salt), hash);
}
