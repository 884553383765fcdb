import type { VendorDevice } from '@/common/api/video';
import { reactive, ref } from 'vue';
import { reasonsOf, recorderForm, type VendorVideo } from './vendor-video';

/**
 * The dialog that connects a recorder of another maker, or changes the connection of `device`. `isOpen` tells whether the
 * user still sees it.
 */
export function useRecorderForm(
  video: VendorVideo,
  device: VendorDevice | undefined,
  done: () => void,
  isOpen: () => boolean,
) {
  const typed = reactive(recorderForm(device));
  /** An earlier save can still be changing the device itself. */
  const shown = device && { ...device };
  /** The reasons why the recorder could not be connected. */
  const reasons = ref<string[]>([]);

  async function connect(): Promise<void> {
    reasons.value = [];
    try {
      await video.thirdPartyConnect(typed);
    } catch (failure) {
      reasons.value = reasonsOf(failure);
      if (!isOpen() || !reasons.value.length) throw failure;
      return;
    }
    done();
  }
  async function change(changed: VendorDevice): Promise<void> {
    await video.editHikVisionDevice(changed, { ...typed });
    done();
  }
  return { typed, reasons, send: () => (shown ? change(shown) : connect()) };
}
