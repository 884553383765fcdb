import type { Id } from '@/common/api/odata';
import type { ZWaveDevice } from '@/common/api/panels';
import { lastRun } from '@/common/lib/last-run';
import { findItem } from '@/common/programming/compare';
import { newsAmong } from '@/common/programming/identity/tell';
import type { Item } from '@/common/programming/types';
import { refusal, showFailure } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { whenBack } from '@/common/ui/when-back';
import { ZWaveService } from '@/common/z-wave/z-wave-service';
import { computed, reactive, ref } from 'vue';

/** The Z-Wave devices of one panel: first those that the cloud knows, then those that the panel reports. */
export function useDevices(panelId: Id, failed?: string) {
  const read = async () => (await ZWaveService.getDevices(panelId)).map(({ zwave_setup }) => zwave_setup);
  const reading = useReading('devices', read, { failed, isLater: true });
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
  whenBack(reading.read);

  /** The names that the user has given to devices here, each after its number. */
  const given = new Set<string>();
  /**
   * Throws if the number of the device belongs to another one by now than the user saw. It may have the name that they
   * have `typed`, or one from before.
   */
  async function mustStillBe(device: ZWaveDevice, typed?: string): Promise<void> {
    const items = (devices: readonly ZWaveDevice[] = []) => devices.map((one): Item => ({ ...one }));
    const now = items(await read());
    const news = newsAmong('zwave_setups', items([device]), items(reading.value), now);
    const call = (name: unknown) => `${device.number} ${String(name)}`;
    if (typed !== undefined) given.add(call(typed));
    const isRenamed = given.has(call(findItem(now, 'number', device.number)?.name));
    if (!news.length || isRenamed) return;
    void reading.read();
    throw refusal(`${news.join()}. Nothing was changed.`);
  }

  return reactive({ panelId, reading, isRefreshing: computed(() => refreshing.value > 0), refresh, mustStillBe });
}
export type Devices = ReturnType<typeof useDevices>;
