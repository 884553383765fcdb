import type { Id } from '@/common/api/odata';
import type { ZWaveDevice } from '@/common/api/panels';
import { lastRun } from '@/common/lib/last-run';
import { alerts } from '@/common/ui/alerts';
import { ZWaveService } from '@/common/z-wave/z-wave-service';
import { computed, getCurrentScope, reactive, ref, shallowRef } from 'vue';

/** The Z-Wave devices of one panel: as the cloud knows them, and soon as the panel has them. */
export function useDevices(panelId: Id, notRead?: string) {
  const devices = shallowRef<readonly ZWaveDevice[]>();
  const hasFailed = ref(false);
  const refreshing = ref(0);
  const screen = getCurrentScope()!;
  const beginPull = lastRun();
  const beginRefresh = lastRun();

  async function pull(): Promise<void> {
    const isLate = beginPull();
    hasFailed.value = false;
    try {
      const read = await ZWaveService.getDevices(panelId);
      if (!isLate()) devices.value = read.map(({ zwave_setup }) => zwave_setup);
    } catch (json) {
      if (isLate()) return;
      hasFailed.value = true;
      alerts.push({ type: 'error', text: notRead, json });
    }
  }

  /** Has the panel look for its devices first. */
  async function refresh(): Promise<void> {
    if (!screen.active) return;
    const isLate = beginRefresh();
    refreshing.value++;
    try {
      await ZWaveService.refreshDevices(panelId);
      if (!isLate()) await pull();
    } catch (json) {
      if (!isLate()) alerts.push({ type: 'error', text: notRead ?? 'Error Refreshing Zwave Devices', json });
    } finally {
      refreshing.value--;
    }
  }

  void pull().then(refresh);

  return reactive({ panelId, devices, hasFailed, isRefreshing: computed(() => refreshing.value > 0), pull, refresh });
}
export type Devices = ReturnType<typeof useDevices>;
