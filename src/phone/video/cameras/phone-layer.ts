/*
 * Puts a question and a busy message around the deletion of a camera, and offers that same
 * deletion in an action sheet.
 */
import { extendScreen } from '@/common/lib/extend-screen';
import { Popups } from '@/common/ui/popups';
import type { CameraScreen } from '@/common/video/cameras/use-camera';

/** Adds to a camera's editor what the phone does differently. */
export function usePhoneLayer(screen: CameraScreen) {
  async function removeVideoDevice(): Promise<void> {
    const name = screen.videoDevice.name ?? '';
    const question = `Are you sure you want to delete ${name} device?`;
    if (!(await Popups.confirm(`Deleting ${name}`, question, 'Delete', { danger: true }))) return;
    await Popups.busy(screen.removeVideoDevice(), 'Deleting Camera...');
  }

  return extendScreen(screen, {
    async showActionSheet(): Promise<void> {
      const label = screen.isDeleting ? 'Force Delete Camera' : 'Delete Camera';
      // The chosen value is the function itself, so nothing is deleted before the call below,
      // which does nothing if the sheet gave no choice.
      const remove = await Popups.choose(screen.videoDevice.name ?? '', [
        { label, value: removeVideoDevice, danger: true },
      ]);
      await remove?.();
    },
    removeVideoDevice,
  });
}
