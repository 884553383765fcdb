import type { Credential } from '@/common/api/credentials';
import { refuse } from '../../core/errors';
import { Table, type World } from '../../core/world';
import { codeOf, TENANTS } from '../../panels/demo-plans';
import { type Item, textOf } from '../../panels/memory';
import { panelOf } from '../../panels/panels';
import { type System, systems } from '../systems/systems';

/** A card that opens doors, or a phone that is used as one. */
export interface Card {
  readonly id: number;
  readonly control_system_id: number;
  readonly credential_type: string;
  /** The number that is printed on the card. */
  readonly card_number: string;
  /** The number that a card reader sends. In the panel it is the code of the card's user, so it is never answered. */
  readonly code: string;
}

/** On some systems the first cards belong to the users from number 1 on, and send their codes. */
function* seeds(): Generator<Card> {
  const cards = (control_system_id: number, first: number, last: number, assigned = 0) =>
    Array.from({ length: last - first + 1 }, (_, place): Card => {
      const id = first + place;
      const code = place < assigned ? codeOf(place + 1, assigned) : String(id - 80_000);
      return { id, control_system_id, credential_type: 'badge', card_number: String(id + 595_000), code };
    });
  yield* cards(5001, 105_001, 105_006, 4);
  yield* cards(5023, 105_011, 105_022);
  const [changed, phone, blank] = cards(5023, 105_023, 105_025);
  yield { ...changed, code: '1002' };
  yield { ...phone, credential_type: 'mobile' };
  yield { ...blank, card_number: '' };
  yield* cards(6146, TENANTS.firstCard, TENANTS.firstCard + TENANTS.cards + 39, TENANTS.cards);
}

export const cards = () => new Table<Card>(105_001, seeds());

/** Who has which card, from the cloud's copies of all panels of a customer. */
function holdersAt(world: World, customerId: number): Map<number, Credential['user_codes']> {
  const holders = new Map<number, Credential['user_codes']>();
  for (const { id: panel_id, customer_id } of world.of(systems)) {
    const panel = customer_id === customerId ? panelOf(world, panel_id) : undefined;
    if (panel?.kind.family !== 'ZQ') continue;
    for (const { credential_id, number } of panel.copy.list('user_codes')) {
      if (!credential_id) continue;
      const known = holders.get(Number(credential_id)) ?? [];
      holders.set(Number(credential_id), [...known, { number: Number(number), panel_id }]);
    }
  }
  return holders;
}

/** Cards as they are answered. */
export function toCredentials(world: World, some: readonly Card[]): Credential[] {
  const customerOf = (card: Card) => world.of(systems).get(card.control_system_id)?.customer_id ?? 0;
  const customers = new Map([...new Set(some.map(customerOf))].map((id) => [id, holdersAt(world, id)]));
  return some.map((card) => ({
    id: card.id,
    credential_type: card.credential_type,
    card_number: card.card_number,
    parent_entity: { type: 'control_systems', id: card.control_system_id },
    user_codes: customers.get(customerOf(card))?.get(card.id) ?? [],
  }));
}

/** Gives a user the inner number of their card as the code. `number` is that of an existing user. */
export function withCard(world: World, system: System, sent: Item, number?: unknown): Item {
  if (!sent.credential_id) return sent;
  const users = panelOf(world, system.id)!.copy;
  const before = number === undefined ? undefined : users.find('user_codes', number);
  const card = world.of(cards).get(sent.credential_id);
  const hasIt = Number(before?.credential_id) === card?.id;
  if (card?.credential_type !== 'badge' || (card.control_system_id !== system.id && !hasIt))
    throw refuse(422, { credential_id: ['is no card of this system'] });
  const others = users.list('user_codes').filter((user) => user !== before);
  if (others.some(({ credential_id }) => Number(credential_id) === card.id))
    throw refuse(422, { credential_id: ['is in use'] });
  return { ...sent, credential_id: textOf(card.id), code: card.code };
}
