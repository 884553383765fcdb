import type { ZWaveDevice } from '@/common/api/panels';
import type { Id } from '@/common/api/odata';
import { lastRun } from '@/common/lib/last-run';
import { FavoritesService } from '@/common/programming/favorites-service';
import { readAlert } from '@/common/ui/alert-text';
import { alerts } from '@/common/ui/alerts';
import { ZWaveService } from '@/common/z-wave/z-wave-service';
import { reactive, shallowReactive } from 'vue';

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

/** "Lock, Standard", as far as it is known. */
export function typeOf({ dvc_type, dvcsubtype }: ZWaveDevice): string {
  const type = TYPES[dvc_type];
  return [type?.name, type?.subtypes?.[dvcsubtype]].filter(Boolean).join(', ');
}

/** What the cloud has of the panel. A list that can't be read again stays as it was. */
function useList<T>(read: () => Promise<readonly T[]>) {
  const begin = lastRun();
  const list = shallowReactive({
    /** Nothing until they are there. */
    rows: undefined as readonly T[] | undefined,
    hasFailed: false,
    async load(): Promise<void> {
      const isLate = begin();
      list.hasFailed = false;
      try {
        const rows = await read();
        if (!isLate()) list.rows = rows;
      } catch (json) {
        if (isLate()) return;
        list.hasFailed = true;
        alerts.push({ type: 'error', json });
      }
    },
  });
  void list.load();
  return list;
}
export type List<T> = ReturnType<typeof useList<T>>;

/** What a panel switches by radio. */
export function useAutomation(panel_id: Id) {
  const begin = lastRun();
  const favorites = useList(async () =>
    (await FavoritesService.getFavorites(panel_id)).map(({ favorite }) => favorite),
  );
  const devices = useList(async () => (await ZWaveService.getDevices(panel_id)).map(({ zwave_setup }) => zwave_setup));

  const page = reactive({
    favorites,
    devices,
    isBusy: false,
    /** Why the panel told nothing. */
    failure: '',

    /** Has the panel tell both lists anew. */
    async retrieve(): Promise<void> {
      if (page.isBusy) return;
      const isLate = begin();
      Object.assign(page, { isBusy: true, failure: '' });
      try {
        await Promise.all([ZWaveService.refreshDevices(panel_id), FavoritesService.refresh(panel_id)]);
        if (isLate()) return;
        for (const list of [favorites, devices]) void list.load();
        alerts.push({ type: 'success', text: 'successfully retrieved automation' });
      } catch (json) {
        page.failure = readAlert({ type: 'error', json })!.text;
      } finally {
        page.isBusy = false;
      }
    },
  });
  return page;
}
