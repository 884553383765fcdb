import type { Id } from '@/common/api/odata';
import { lastRun } from '@/common/lib/last-run';
import { showFailure } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { ZWaveService } from '@/common/z-wave/z-wave-service';
import { computed, reactive, ref } from 'vue';

/** The Z-Wave devices of one panel: first those that the cloud knows, then those that the panel reports. */
export function useDevices(panelId: Id, failed?: string) {
  const reading = useReading(
    'devices',
    async () => (await ZWaveService.getDevices(panelId)).map(({ zwave_setup }) => zwave_setup),
    { failed, isLater: true },
  );
  const refreshing = ref(0);
  const isLeft = lastRun()();
  const begin = lastRun();

  /** Lets the panel look for its devices, then reads them. */
  async function refresh(): Promise<void> {
    if (isLeft()) return;
    const isLate = begin();
    refreshing.value++;
    try {
      await ZWaveService.refreshDevices(panelId);
      if (!isLate()) await reading.read();
    } catch (failure) {
      if (!isLate()) showFailure(failure, failed ?? 'Error Refreshing Zwave Devices');
    } finally {
      refreshing.value--;
    }
  }

  void reading.read().then(refresh);

  return reactive({ panelId, reading, isRefreshing: computed(() => refreshing.value > 0), refresh });
}
export type Devices = ReturnType<typeof useDevices>;
