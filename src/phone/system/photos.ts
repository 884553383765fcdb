import { HttpFailure } from '@/common/api/http';
import { IMAGE_SIZES } from '@/common/config/media';
import { device } from '@/common/device/device';
import { log } from '@/common/lib/log';
import type { controlSystemModel } from '@/common/systems/control-system-model';
import { ImagesService } from '@/common/systems/images';
import { alerts } from '@/common/ui/alerts';
import { type Choice, Popups } from '@/common/ui/popups';
import { mdiCameraOutline, mdiDeleteOutline, mdiImageOutline } from '@quasar/extras/mdi-v7';
import { reactive, ref, shallowRef } from 'vue';

const Photos = ImagesService.ControlSystems;

/** The photos of an installation: shown one at a time, taken with the phone or chosen from its library. */
export function useSystemPhotos({ id, isNew }: controlSystemModel) {
  const urls = shallowRef<readonly string[]>(); // unknown until they are read
  const currentSlideIdx = ref<string | number>(0); // a carousel may name its slides

  async function refreshControlSystemImages(): Promise<void> {
    if (isNew) return;
    try {
      const found = await Photos.GetImageUrls(id!, IMAGE_SIZES.mobile_lg.URLParameter);
      currentSlideIdx.value = Math.max(0, Math.min(+currentSlideIdx.value, found.length - 1));
      urls.value = found;
    } catch (json) {
      alerts.push({ type: 'error', text: 'Error getting system images', json });
    }
  }
  void refreshControlSystemImages();

  async function addSystemImage(from: 'camera' | 'library'): Promise<void> {
    const photo = await device.takePicture(from).catch(log.error);
    if (!photo) return;
    try {
      await Popups.busy(Photos.Create(id!, photo), 'Uploading System Image');
    } catch (failure) {
      const said = failure instanceof HttpFailure && (failure.data as { Message?: string } | null)?.Message;
      alerts.push({ type: 'error', text: said || 'error creating system image' });
      return;
    }
    alerts.push({ type: 'success', text: 'image added successfully' });
    const known = urls.value ?? [];
    await refreshControlSystemImages();
    const added = urls.value?.findIndex((url) => !known.includes(url)) ?? -1;
    if (added >= 0) currentSlideIdx.value = added;
  }

  async function destroyCurrentSystemImage(): Promise<void> {
    const url = urls.value?.[+currentSlideIdx.value];
    if (!url) return;
    try {
      await Popups.busy(Photos.DestroyImage(id!, url));
    } catch (failure) {
      log.error(failure);
      alerts.push({ type: 'error', text: 'Error deleting system image' });
      return;
    }
    alerts.push({ type: 'success', text: 'System image deleted successfully' });
    await refreshControlSystemImages();
  }

  async function showCameraActionSheet(): Promise<void> {
    const choices: Choice<() => Promise<void>>[] = [
      { label: 'Take a System Photo', icon: mdiCameraOutline, value: () => addSystemImage('camera') },
      { label: 'Upload Existing', icon: mdiImageOutline, value: () => addSystemImage('library') },
    ];
    if (urls.value?.length)
      choices.push({ label: 'Delete Current', icon: mdiDeleteOutline, danger: true, value: destroyCurrentSystemImage });
    await (
      await Popups.choose('System Photos', choices)
    )?.();
  }

  return reactive({ urls, currentSlideIdx, collapsed: false, showCameraActionSheet });
}
