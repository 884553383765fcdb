import { send } from '@/common/api/http';
import { ImagesService } from '@/common/api/images';
import type { Id } from '@/common/api/odata';
import { IMAGE_SIZES, type ImageSize } from '@/common/config/media';
import { named } from '@/common/ui/failures';
import { type Reading, useReading } from '@/common/ui/reading';
import { whenBack } from '@/common/ui/when-back';
import { exportFile } from 'quasar';

/** The photos of a system in the given size. All sizes have the same order. */
export function usePhotos(systemId: Id, size: ImageSize, failed?: string): Reading<string[]> {
  const read = () => ImagesService.ControlSystems.GetImageUrls(systemId, IMAGE_SIZES[size].URLParameter);
  const photos = useReading('photos', read, { failed });
  whenBack(photos.read); // technicians take them on the phone
  return photos;
}

/** The original photo is stored beside its resized copies, and has the name of their folder. */
function fullSizeOf(url: string): { address: string; name: string } {
  const parts = url.split('/');
  const extension = parts.pop()!.split('.').pop();
  const name = `${parts.at(-1)}.${extension}`;
  return { address: [...parts, name].join('/'), name };
}

export async function downloadPhoto(url: string): Promise<void> {
  const { address, name } = fullSizeOf(url);
  const photo = await named('The photo could not be downloaded.', send<Blob>({ url: address, as: 'blob' }));
  exportFile(name, photo);
}
