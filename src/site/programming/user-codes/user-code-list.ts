/*
 * Gathers what the user code list works with: the session's panel, the cards, the revealed codes
 * and the pending jobs. All of it goes into one reactive object, from which `columnsOf` builds the
 * columns.
 */
import { isLargePanel } from '@/common/config/panel-models';
import { MultiPanelService } from '@/common/programming/multi-panel/multi-panel-service';
import { isLinked } from '@/common/programming/sending/sequence';
import { shownItems } from '@/common/programming/sending/underway';
import type { Item } from '@/common/programming/types';
import { alerts } from '@/common/ui/alerts';
import { computed, reactive } from 'vue';
import { mayHaveCards, useCards } from '../credentials/cards';
import { usePendingJobs } from '../multi-panel/pending-jobs';
import { useProgrammingSession } from '../session/session';
import { useRevealedCodes } from './revealed-codes';
import { deleteUser, readUsers } from './user-codes';

export function useUserCodeList() {
  const { panel, entry, retrieve } = useProgrammingSession();
  const isLarge = isLargePanel(entry);
  const cards = useCards();
  const revealed = useRevealedCodes(panel);
  // Large panels have another kind of user job than the rest. The callback reads the users of this
  // panel again.
  const jobs = usePendingJobs(isLarge ? MultiPanelService.ZQ_USER_JOBS : MultiPanelService.ZN_USER_JOBS, () =>
    readUsers(panel),
  );

  return reactive({
    panel,
    entry,
    cards,
    revealed,
    jobs,
    /** Not the list that can be edited: its reactivity would be slow for 10,000 users. */
    rows: computed(() => shownItems(panel, 'user_codes')),
    hasLinked: computed(() => panel.profiles?.some(isLinked) === true),
    /** Users of a linked profile get their cards in other ways. */
    hasCards: computed(() => mayHaveCards(panel) && !panel.profiles?.some(isLinked)),
    // The cards are read after the panel's data has arrived. If retrieving fails, they are not
    // read at all.
    async retrieve(): Promise<void> {
      alerts.push({ type: 'info', text: 'User Codes are being retrieved' });
      await retrieve();
      await cards.reading.read();
    },
    // Hides the codes first. Otherwise the changed list would make `useRevealedCodes` read the
    // codes of the shown rows again.
    destroy(user: Item): Promise<void> {
      revealed.isOn = false;
      return deleteUser(panel, cards, user);
    },
  });
}
export type UserCodeList = ReturnType<typeof useUserCodeList>;
