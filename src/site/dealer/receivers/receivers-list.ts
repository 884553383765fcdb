import type { Receiver } from '@/common/api/dealers';
import { DealerReceiversService } from '@/common/customers/dealer-receivers-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { computed } from 'vue';
import { MOST } from './receiver-edit';

/** The receivers of the dealer in context. */
export function useReceiversList() {
  const dealer_id = UserService.dealer_id!;
  const receivers = useReading('receivers', () => DealerReceiversService.getAll(dealer_id), {
    failed: 'error getting receivers',
  });

  async function deleteReceiver({ id, name }: Receiver): Promise<void> {
    try {
      await named(`error deleting ${name}`, DealerReceiversService.destroy(id));
    } finally {
      await receivers.read(); // the answer may have been lost
    }
    alerts.push({ type: 'success', text: `Deleted ${name}` });
  }
  const hasRoom = computed(() => (receivers.value?.length ?? 0) < MOST);
  return { receivers, hasRoom, deleteReceiver };
}
