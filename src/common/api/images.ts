/*
 * Reads, stores and deletes the photos of a system, and works out the addresses of a picture's
 * resized copies. The image server answers with paths, so `PROPS.imageApiUrl` is put in front
 * before a caller sees them. Deleting one photo goes the other way and cuts its address down to a
 * file name. The resized addresses are computed without a request.
 */
import { send } from './http';
import { type Id, idText } from './odata';
import { ControlSystemImagesAPI } from './systems';
import { IMAGE_SIZES, type ImageSize } from '@/common/config/media';
import { PROPS } from '@/common/config/props';

export type SizedImageURLs = Record<ImageSize, string>;

export const ImagesService = {
  /** The photos of a system. */
  ControlSystems: {
    async GetImageUrls(ControlSystemId: Id, size: string): Promise<string[]> {
      const paths = await ControlSystemImagesAPI.getUrls({ ControlSystemId, ImageSize: size });
      return paths.map((path) => `${PROPS.imageApiUrl}${path}`);
    },
    /** Stores a photo and returns its address. */
    async Create(ControlSystemId: Id, photo: Blob): Promise<string> {
      const body = new FormData();
      body.append('file', photo);
      const url = `${PROPS.imageApiUrl}/api/v1/ControlSystems/${ControlSystemId}`;
      return `${PROPS.imageApiUrl}${await send<string>({ method: 'POST', url, body })}`;
    },
    async DestroyImage(ControlSystemId: Id, systemImageUrl: string): Promise<void> {
      // Without a slash `lastIndexOf` gives -1, so the whole text is taken as the name.
      const FileName = systemImageUrl.slice(systemImageUrl.lastIndexOf('/') + 1);
      await ControlSystemImagesAPI.destroy({ ControlSystemId: idText(ControlSystemId), FileName });
    },
    async DestroyAll(ControlSystemId: Id): Promise<void> {
      await ControlSystemImagesAPI.destroy({ ControlSystemId: idText(ControlSystemId), route: 'All' });
    },
  },

  /** The addresses of a picture's resized copies. The time in them makes the browser load the newest version. */
  GetAllSizeURLs(imageURL: string | null | undefined): SizedImageURLs | null {
    if (!imageURL) return null;
    // `Users/ab12.jpg` gives the stem `Users/ab12` and the base `ab12`, so a copy lies in a folder
    // named after the picture: `Users/ab12/ab12_100w_100h_max.jpg`.
    const [stem] = imageURL.split('.jpg');
    const base = imageURL.slice(imageURL.lastIndexOf('/') + 1, imageURL.lastIndexOf('.'));
    const now = Date.now();
    const sizes = Object.entries(IMAGE_SIZES).map(([name, { suffix }]) => [
      name,
      `${stem}/${base}${suffix}.jpg?${now}`,
    ]);
    return Object.fromEntries(sizes) as SizedImageURLs;
  },
};
