import type { Credential } from '@/common/api/credentials';
import type { Id } from '@/common/api/odata';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import type { Panel } from '@/common/programming/panel';
import { othersWith } from '@/common/programming/identity/card-holders';
import type { Item } from '@/common/programming/types';
import { UserService } from '@/common/session/user-service';
import { useReading } from '@/common/ui/reading';
import { computed, effectScope, reactive } from 'vue';
import { useProgrammingSession } from '../session/session';
import { CredentialsService } from './credentials-service';

/** Other credentials are phones, or cards without a number. */
const isCard = ({ credential_type, card_number, parent_entity }: Credential) =>
  credential_type === 'badge' && Boolean(card_number) && parent_entity.type === 'control_systems';
const isHeld = ({ user_codes }: Credential) => user_codes.length > 0;

/** Only large panels support cards. */
export const mayHaveCards = ({ panel_model, isZQ580Family }: Panel): boolean =>
  isZQ580Family(panel_model) && UserService.canEditUserCodes();

function cardsOf(panel: Panel, systemId: Id) {
  const reading = useReading(
    'cards',
    async () => (mayHaveCards(panel) ? CredentialsService.getForControlSystem(systemId, 'all') : []),
    { failed: 'error retrieving unassigned cards' },
  );
  const cards = computed(() => (reading.value ?? []).filter(isCard));

  return reactive({
    reading,
    /** The cards that users of this panel have, by the `credential_id` of the user. */
    assigned: computed(() => {
      const isHeldHere = ({ user_codes }: Credential) =>
        user_codes.some(({ panel_id }) => sameId(panel_id, panel.panel_id));
      return new Map(cards.value.filter(isHeldHere).map((card) => [card.id, card]));
    }),
    unassigned: computed(() => cards.value.filter((card) => !isHeld(card))),
    /** The card of a user, which may belong to another system of the customer. */
    async of({ credential_id }: Item): Promise<Credential | undefined> {
      if (!credential_id) return undefined;
      const known = reading.value?.find(({ id }) => sameId(id, credential_id));
      const card = known ?? (await CredentialsService.get([credential_id as Id]))[0];
      return card && isCard(card) ? card : undefined;
    },
    /** Who keeps the card when this user loses it. Empty if nobody does. */
    othersWith: (card: Credential, user: Item) => othersWith(card, panel.panel_id!, user),
    /** Deletes a card that the user no longer has, unless somebody else has it as well. */
    async drop(card: Credential, user: Item): Promise<void> {
      const [holder, ...others] = card.user_codes;
      const isLast = holder && !others.length && sameId(holder.panel_id, panel.panel_id);
      if (!isLast || !sameId(holder.number, user.number)) return;
      await CredentialsService.destroy(card.id).catch((failure) => log.debug('The card stays unassigned', failure));
    },
  });
}
export type Cards = ReturnType<typeof cardsOf>;

const known = new WeakMap<Panel, Cards>();

/**
 * The cards of the session's system. All screens share this object: the cards are read once, and again only by `read`.
 */
export function useCards(): Cards {
  const { panel, controlSystem } = useProgrammingSession();
  const cards = known.get(panel) ?? effectScope(true).run(() => cardsOf(panel, controlSystem.id!))!;
  known.set(panel, cards);
  return cards;
}
