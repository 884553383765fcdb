import { files, type StoredFile } from '../../core/files';
import type { World } from '../../core/world';

/** Real photos, so that a downloaded file can be opened. */
const PICTURES = import.meta.glob<string>('./pictures/*.jpg', { query: '?inline', import: 'default', eager: true });
export const picture = (name: string): StoredFile => ({
  type: 'image/jpeg',
  content: Uint8Array.from(atob(PICTURES[`./pictures/${name}.jpg`].split(',')[1]), (sign) => sign.charCodeAt(0)),
});

const PHOTOS = {
  5001: ['main-panel', 'lobby-door', 'cellar', 'antenna', 'north-side'],
  5013: ['hallway'],
};

/** The photos that technicians took of the systems. */
export function systemPhotos(world: World): void {
  for (const [id, names] of Object.entries(PHOTOS)) {
    for (const [place, name] of names.entries())
      world.of(files).put(`/Uploads/ControlSystems/${id}/photo-${place + 1}.jpg`, picture(name));
  }
}
