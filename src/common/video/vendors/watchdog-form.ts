import { noteRead } from '@/common/lib/whole-record';
import { reactive } from 'vue';
import { type VendorVideo, watchdogForm } from './vendor-video';

/** The dialog that chooses between a server in the building and the cloud of its maker. */
export function useWatchdogForm(video: VendorVideo, done: () => void) {
  const typed = reactive(watchdogForm(video.dwServer.value));
  noteRead(typed);
  const isStored = typed.type === 'server';

  async function save(): Promise<void> {
    await video.saveDwInfo(typed);
    done();
  }
  async function remove(): Promise<void> {
    await video.deleteDwInfo();
    done();
  }
  return { typed, isStored, save, remove };
}
