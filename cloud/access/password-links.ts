import type { MailedLink } from '../core/outbox';
import type { World } from '../core/world';

const DAY = 86_400_000;

/** Who may set a new password without the old one, by the key in their mail. */
const keys = () => new Map<string, { readonly person: number; readonly until: number }>();

export function passwordLink(world: World, person: number): MailedLink {
  const key = crypto.randomUUID();
  world.of(keys).set(key, { person, until: world.clock.now() + DAY });
  return { name: 'Set a password', href: `/cloud/apiUrl/password?key=${key}` };
}

/** Nobody, if the key was used, or is a day old. */
export function personWith(world: World, key: string): number | undefined {
  const found = world.of(keys).get(key);
  return found && found.until > world.clock.now() ? found.person : undefined;
}

export const useUp = (world: World, key: string): boolean => world.of(keys).delete(key);
