import { lastRun } from '@/common/lib/last-run';
import { refusal, showFailure } from '@/common/ui/failures';
import { reactive } from 'vue';
import { freshNewsOf } from '../items';
import type { Panel } from '../panel';
import type { Item } from '../types';
import { UserCodeService } from './user-code-service';

type Secret = 'code' | 'user_pin';

/**
 * Shows the code and the PIN that the cloud has stored for a user. They are never put into the record, as they would
 * then be sent. Text typed there stays.
 */
export function useReveal(panel: Panel, user: Item) {
  const shown = reactive<Partial<Record<Secret, string>>>({});
  const begin = { code: lastRun(), user_pin: lastRun() };

  return {
    shown: shown as Readonly<typeof shown>,
    async toggle(field: Secret): Promise<void> {
      const isLate = begin[field]();
      if (shown[field] !== undefined) {
        delete shown[field];
        return;
      }
      try {
        const { detail } = await UserCodeService.getPart(panel.panel_id!, user.number!);
        // The cloud knows the code by its number alone, which may have been given to somebody else.
        const news = await freshNewsOf(panel, 'user_codes', user);
        if (news) throw refusal(`${news.text}. The code is not shown.`);
        if (!isLate()) shown[field] = (field === 'code' ? detail.part_num : detail.model_num) ?? '';
      } catch (failure) {
        if (!isLate()) showFailure(failure, 'The stored code could not be read.');
      }
    },
  };
}
