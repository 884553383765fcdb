import type { Id } from '@/common/api/odata';
import { lastRun } from '@/common/lib/last-run';
import { tell } from '@/common/ui/failures';
import { reactive } from 'vue';
import { UserCodeService } from './user-code-service';

type Secret = 'code' | 'user_pin';

/**
 * The code and the PIN that the cloud keeps of one user, as long as they are shown. They stay out of the record, where
 * they would be sent; what is typed there stays.
 */
export function useReveal(panelId: Id, userNumber: Id) {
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
        const { detail } = await UserCodeService.getPart(panelId, userNumber);
        if (!isLate()) shown[field] = (field === 'code' ? detail.part_num : detail.model_num) ?? '';
      } catch (failure) {
        if (!isLate()) tell(failure, 'The stored code could not be read.');
      }
    },
  };
}
