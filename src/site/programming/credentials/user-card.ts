import type { Credential } from '@/common/api/credentials';
import { sameId } from '@/common/lib/model';
import type { Item } from '@/common/programming/types';
import type { Entry } from '@/common/widgets/entries';
import { reactive } from 'vue';
import type { Cards } from './cards';

const MOST = 10;

/** The card that a user has or gets instead of a typed code. */
export function useUserCard(cards: Cards) {
  const card = reactive({
    /** Whether the user has a card, or is to get one. */
    isUsed: false,
    /** Whether another card can be chosen. */
    isOpen: true,
    id: null as number | null,
    /** The card that the user has now. */
    original: undefined as Credential | undefined,

    async begin(user: Item): Promise<void> {
      const assigned = await cards.of(user);
      if (assigned) Object.assign(card, { isUsed: true, isOpen: false, id: assigned.id, original: assigned });
    },
    /** False if the card was given to somebody else meanwhile. */
    choose(id: unknown): boolean {
      const found = cards.unassigned.find((one) => sameId(one.id, id));
      if (found) Object.assign(card, { isUsed: true, id: found.id });
      return found !== undefined;
    },
    numberOf: (id: number | null) => [...cards.unassigned, card.original].find((one) => one?.id === id)?.card_number,
    async find(text: string): Promise<Entry<number>[]> {
      const found = cards.unassigned.filter(({ card_number }) => card_number.startsWith(text)).slice(0, MOST);
      return found
        .map(({ id, card_number }) => ({ value: id, label: card_number }))
        .toSorted((one, other) => one.label.localeCompare(other.label));
    },
  });
  return card;
}
export type UserCard = ReturnType<typeof useUserCard>;
