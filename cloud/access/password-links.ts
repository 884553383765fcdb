import { DAY } from '@/common/lib/time-spans';
import type { MailedLink } from '../core/outbox';
import type { World } from '../core/world';
import { persons } from '../world/people/people';

/** The keys in mails that allow a person to set a new password without the old one. */
const keys = () => new Map<string, { readonly person: number; readonly until: number }>();

export function passwordLink(world: World, person: number): MailedLink {
  const key = crypto.randomUUID();
  world.of(keys).set(key, { person, until: world.clock.now() + DAY });
  return { name: 'Set a password', href: `/cloud/apiUrl/password?key=${key}` };
}

/** The person for a key. Undefined if the password was changed since, or the key is older than a day. */
export function personOfKey(world: World, key: string): number | undefined {
  const found = world.of(keys).get(key);
  const isOpen = found && found.until > world.clock.now() && world.of(persons).get(found.person);
  return isOpen ? found.person : undefined;
}

/** Makes all older mails to this person useless. */
export function endLinks(world: World, person: number): void {
  for (const [key, link] of world.of(keys)) if (link.person === person) world.of(keys).delete(key);
}
