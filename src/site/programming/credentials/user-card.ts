import type { Credential } from '@/common/api/credentials';
import { sameId } from '@/common/lib/model';
import type { Item } from '@/common/programming/types';
import type { Entry } from '@/common/widgets/entries';
import { reactive } from 'vue';
import type { Cards } from './cards';

const MOST = 10;

/** The card that a user has or gets, in place of a typed code. */
export function useUserCard(cards: Cards) {
  const card = reactive({
    /** The user has one, or is to have one. */
    isUsed: false,
    /** Another one can be chosen. */
    isOpen: true,
    id: null as number | null,
    /** What the user has by now. */
    original: undefined as Credential | undefined,

    async begin(user: Item): Promise<void> {
      const held = await cards.of(user);
      if (held) Object.assign(card, { isUsed: true, isOpen: false, id: held.id, original: held });
    },
    /** False when it was given away meanwhile. */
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
