import type { Credential } from '@/common/api/credentials';
import { sameId } from '@/common/lib/model';
import { CREDENTIAL_MARK } from '@/common/programming/compare';
import type { Item } from '@/common/programming/types';
import { Popups } from '@/common/ui/popups';
import type { Entry } from '@/common/widgets/entries';
import { reactive } from 'vue';
import type { Cards } from './cards';

const MOST = 10;

/**
 * The card that a user has or gets instead of a typed code. It stands in the user's record, so it is kept and sent with
 * it. `user` returns that record.
 */
export function useUserCard(cards: Cards, user: () => Item | undefined) {
  const card = reactive({
    /** The card that the user has now. */
    original: undefined as Credential | undefined,

    /** Whether the user has a card, or is to get one. */
    get isUsed(): boolean {
      return user()?.[CREDENTIAL_MARK] === true;
    },
    get id(): number | null {
      return Number(user()?.credential_id) || null;
    },
    set id(id) {
      user()!.credential_id = id === null ? '' : String(id);
    },
    /** Whether a card can be chosen. */
    get isOpen(): boolean {
      return !sameId(card.id, card.original?.id);
    },

    /** Lets the user choose another card, after a question. The old one is found by its whole number. */
    async change(): Promise<void> {
      const others = await cards.othersWith(card.original!, user()!);
      const fate = others
        ? `The old card will be taken from this user when saved, but stays valid for ${others}.`
        : 'The old card will be deleted when saved.';
      if (await Popups.confirm('Change Card', `${fate} Are you sure?`, 'Yes', { cancel: 'No' })) card.id = null;
    },

    /** Reads the card of a user who is being opened. */
    async begin(opened: Item): Promise<void> {
      card.original = await cards.of(opened);
      if (card.original) card.give(opened, card.original.id);
    },
    give: (to: Item, id?: number): object =>
      Object.assign(to, { [CREDENTIAL_MARK]: true, credential_id: id === undefined ? '' : String(id) }),
    /** Gives a new user the card with this id, unless it was given to somebody else meanwhile. */
    choose(to: Item, id: unknown): void {
      const found = cards.unassigned.find((one) => sameId(one.id, id));
      if (found) card.give(to, found.id);
    },
    numberOf: (id: number | null) => [...cards.unassigned, card.original].find((one) => one?.id === id)?.card_number,
    async find(text: string): Promise<Entry<number>[]> {
      const old = card.original?.card_number === text ? [card.original] : [];
      const fitting = cards.unassigned.filter(({ card_number }) => card_number.startsWith(text));
      const found = [...old, ...fitting].slice(0, MOST);
      return found
        .map(({ id, card_number }) => ({ value: id, label: card_number }))
        .toSorted((one, other) => one.label.localeCompare(other.label));
    },
  });
  return card;
}
export type UserCard = ReturnType<typeof useUserCard>;
