import { noteRead } from '@/common/lib/record-edits';
import { reactive } from 'vue';
import { type VendorVideo, watchdogForm } from './vendor-video';

/** The dialog to choose between a local server and its maker's cloud. */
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
