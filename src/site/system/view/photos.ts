import { send } from '@/common/api/http';
import type { Id } from '@/common/api/odata';
import { IMAGE_SIZES, type ImageSize } from '@/common/config/media';
import { log } from '@/common/lib/log';
import { ImagesService } from '@/common/api/images';
import { alerts } from '@/common/ui/alerts';
import { useAsyncState } from '@vueuse/core';
import { exportFile } from 'quasar';

/** The photos of a system in that size. All sizes come in the same order. */
export const usePhotos = (systemId: Id, size: ImageSize) =>
  useAsyncState(
    () => ImagesService.ControlSystems.GetImageUrls(systemId, IMAGE_SIZES[size].URLParameter),
    [] as string[],
    { onError: log.error },
  );

/** The photo as it was taken lies beside its sized copies, and has the name of their folder. */
function fullSizeOf(url: string): { address: string; name: string } {
  const parts = url.split('/');
  const extension = parts.pop()!.split('.').pop();
  const name = `${parts.at(-1)}.${extension}`;
  return { address: [...parts, name].join('/'), name };
}

export async function downloadPhoto(url: string): Promise<void> {
  const { address, name } = fullSizeOf(url);
  try {
    exportFile(name, await send<Blob>({ url: address, as: 'blob' }));
  } catch (json) {
    alerts.push({ type: 'error', text: 'The photo could not be downloaded.', json });
  }
}
