import { reactive } from 'vue';
import type { VendorVideo } from './vendor-video';

/** The dialog that chooses between a server in the building and the cloud of its maker. */
export function useWatchdogForm(video: VendorVideo, done: () => void) {
  const { value } = video.dwServer;
  const stored = typeof value === 'object' ? value : undefined;
  const typed = reactive({
    type: (stored ? 'server' : 'cloud') as 'server' | 'cloud',
    host: stored?.host ?? '',
    management_port: stored?.management_port ?? null,
  });

  async function save(): Promise<void> {
    const { type, host, management_port } = typed;
    await video.saveDwInfo(type === 'cloud' ? type : { host, management_port: management_port! });
    done();
  }
  async function remove(): Promise<void> {
    await video.deleteDwInfo();
    done();
  }
  return { typed, isStored: stored !== undefined, save, remove };
}
export type WatchdogForm = ReturnType<typeof useWatchdogForm>['typed'];
