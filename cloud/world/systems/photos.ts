import { drawing, files } from '../../core/files';
import type { World } from '../../core/world';

const PHOTOS = {
  5001: ['Main panel', 'Lobby door', 'Cellar', 'Antenna', 'North side'],
  5013: ['Hallway'],
};

/** The photos that technicians took of the systems. */
export function systemPhotos(world: World): void {
  for (const [id, names] of Object.entries(PHOTOS)) {
    for (const [place, name] of names.entries())
      world.of(files).put(`/Uploads/ControlSystems/${id}/photo-${place + 1}.jpg`, drawing(name, place * 60));
  }
}
