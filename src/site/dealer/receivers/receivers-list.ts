/*
 * Reads the current dealer's receivers, deletes single ones and tells whether another one fits. A
 * deletion ends with a new read, so the list shows what the cloud holds.
 */
import type { Receiver } from '@/common/api/dealers';
import { DealerReceiversService } from '@/common/customers/dealer-receivers-service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { whenBack } from '@/common/ui/when-back';
import { computed } from 'vue';
import { MOST_RECEIVERS } from './receiver-edit';

/** The receivers of the current dealer. */
export function useReceiversList() {
  const dealer_id = UserService.dealer_id!;
  const receivers = useReading('receivers', () => DealerReceiversService.getAll(dealer_id), {
    failed: 'error getting receivers',
  });
  whenBack(receivers.read);

  async function deleteReceiver({ id, name }: Receiver): Promise<void> {
    try {
      await named(`error deleting ${name}`, DealerReceiversService.destroy(id));
    } finally {
      await receivers.read(); // also after a failure, as only the answer may have been lost
    }
    // Not reached if the deletion failed, as its error goes on after `finally`.
    alerts.push({ type: 'success', text: `Deleted ${name}` });
  }
  // True with 98 receivers, false with 99. A list that is not read yet counts as empty, so there
  // is room.
  const hasRoom = computed(() => (receivers.value?.length ?? 0) < MOST_RECEIVERS);
  return { receivers, hasRoom, deleteReceiver };
}
