import type { Receiver } from '@/common/api/dealers';
import { DealerReceiversService } from '@/common/customers/dealer-receivers-service';
import { alerts } from '@/common/ui/alerts';
import { told } from '@/common/ui/told';
import { worked } from '@/common/ui/worked';
import { computed, reactive, ref, shallowRef } from 'vue';
import { MOST } from './receiver-edit';

/** The receivers of the dealer in context. */
export function useReceiversList() {
  const count = ref(0);
  async function read(): Promise<Receiver[]> {
    const all = await told('error getting receivers', DealerReceiversService.getAll());
    count.value = all.length;
    return all;
  }
  const rows = shallowRef(read);
  const refresh = () => {
    rows.value = () => read();
  };

  return reactive({
    rows,
    hasRoom: computed(() => count.value < MOST),
    refresh,
    async deleteReceiver({ id, name }: Receiver): Promise<void> {
      if (await worked(`error deleting ${name}`, DealerReceiversService.destroy(id)))
        alerts.push({ type: 'success', text: `Deleted ${name}` });
      refresh();
    },
  });
}
