import { log } from '@/common/lib/log';
import { MultiPanelService } from '@/common/programming/multi-panel/multi-panel-service';
import { isLinked } from '@/common/programming/sequence';
import type { Item } from '@/common/programming/types';
import { alerts } from '@/common/ui/alerts';
import { computed, reactive } from 'vue';
import { mayHaveCards, useCards } from '../credentials/cards';
import { usePendingJobs } from '../multi-panel/pending-jobs';
import { useProgrammingSession } from '../session/session';
import { useRevealedCodes } from './revealed-codes';
import { deleteUser } from './user-codes';

export function useUserCodeList() {
  const { panel, entry } = useProgrammingSession();
  const isLarge = entry.hardware_family === 'ZQ580';
  const cards = useCards();
  const revealed = useRevealedCodes(panel);
  const jobs = usePendingJobs(
    isLarge ? MultiPanelService.ZQ_USER_JOBS : MultiPanelService.ZN_USER_JOBS,
    () => void panel.fetch('user_codes').catch(log.debug),
  );

  return reactive({
    panel,
    entry,
    cards,
    revealed,
    jobs,
    /** As the cloud has them: of 10,000 none needs watching, as nobody edits them here. */
    rows: computed(() => panel.pristine.user_codes ?? []),
    hasLinked: computed(() => panel.profiles?.some(isLinked) === true),
    /** A linked profile gives its users cards by other ways. */
    hasCards: computed(() => mayHaveCards(panel) && !panel.profiles?.some(isLinked)),
    /** What is edited on the other screens of the session stays. */
    async retrieve(): Promise<void> {
      alerts.push({ type: 'info', text: 'User Codes are being retrieved' });
      const shown = [
        'user_codes',
        'area_informations',
        'system_options',
        ...(isLarge ? ['profiles' as const] : []),
      ] as const;
      await panel.refresh(shown, true, 'open').catch(log.debug); // told by the panel
      await cards.read();
    },
    async destroy(user: Item): Promise<void> {
      revealed.isOn = false;
      await deleteUser(panel, cards, user);
      await cards.read();
    },
  });
}
export type UserCodeList = ReturnType<typeof useUserCodeList>;
