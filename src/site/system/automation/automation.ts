import type { ZWaveDevice } from '@/common/api/panels';
import type { Id } from '@/common/api/odata';
import { lastRun } from '@/common/lib/last-run';
import { FavoritesService } from '@/common/programming/favorites-service';
import { readAlert } from '@/common/ui/alert-text';
import { alerts } from '@/common/ui/alerts';
import { useReading } from '@/common/ui/reading';
import { ZWaveService } from '@/common/z-wave/z-wave-service';
import { reactive } from 'vue';

interface Type {
  readonly name: string;
  readonly subtypes?: Readonly<Record<string, string>>;
}
const TYPES: Readonly<Record<string, Type>> = {
  S: {
    name: 'Switch (light)',
    subtypes: { B: 'Binary', M: 'Multilevel', N: 'Binary metered (smart)', L: 'Multilevel metered (smart)' },
  },
  L: { name: 'Lock', subtypes: { S: 'Standard' } },
  T: { name: 'Thermostat', subtypes: { S: 'Standard (no auto mode)', A: 'Supports auto mode' } },
  A: { name: 'Appliance' },
  U: { name: 'Undefined' },
  B: { name: 'Barrier Operator' },
  C: { name: 'Controller' },
};

/** Like "Lock, Standard". Leaves out what is unknown. */
export function typeOf({ dvc_type, dvcsubtype }: ZWaveDevice): string {
  const type = TYPES[dvc_type];
  return [type?.name, type?.subtypes?.[dvcsubtype]].filter(Boolean).join(', ');
}

/** The favorites and the Z-Wave devices of a panel. */
export function useAutomation(panel_id: Id) {
  const begin = lastRun();
  const favorites = useReading('favorites', async () =>
    (await FavoritesService.getFavorites(panel_id)).map(({ favorite }) => favorite),
  );
  const devices = useReading('devices', async () =>
    (await ZWaveService.getDevices(panel_id)).map(({ zwave_setup }) => zwave_setup),
  );

  const page = reactive({
    favorites,
    devices,
    isBusy: false,
    /** Why the panel has sent nothing. */
    failure: '',

    /** Makes the panel send both lists again. */
    async retrieve(): Promise<void> {
      if (page.isBusy) return;
      const isLate = begin();
      Object.assign(page, { isBusy: true, failure: '' });
      try {
        await Promise.all([ZWaveService.refreshDevices(panel_id), FavoritesService.refresh(panel_id)]);
        if (isLate()) return;
        for (const list of [favorites, devices]) void list.read();
        alerts.push({ type: 'success', text: 'successfully retrieved automation' });
      } catch (failure) {
        page.failure = readAlert({ type: 'error', json: failure })!.text;
      } finally {
        page.isBusy = false;
      }
    },
  });
  return page;
}
