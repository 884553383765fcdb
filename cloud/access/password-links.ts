import type { MailedLink } from '../core/outbox';
import type { World } from '../core/world';
import { persons } from '../world/people/people';

const DAY = 86_400_000;

/** Who may set a new password without the old one, by the key in their mail. */
const keys = () => new Map<string, { readonly person: number; readonly until: number }>();

export function passwordLink(world: World, person: number): MailedLink {
  const key = crypto.randomUUID();
  world.of(keys).set(key, { person, until: world.clock.now() + DAY });
  return { name: 'Set a password', href: `/cloud/apiUrl/password?key=${key}` };
}

/** Nobody, if the person has had a new password since, or the key is a day old. */
export function personWith(world: World, key: string): number | undefined {
  const found = world.of(keys).get(key);
  const isOpen = found && found.until > world.clock.now() && world.of(persons).get(found.person);
  return isOpen ? found.person : undefined;
}

/** Whoever finds an old mail opens nothing by it. */
export function endLinks(world: World, person: number): void {
  for (const [key, link] of world.of(keys)) if (link.person === person) world.of(keys).delete(key);
}
