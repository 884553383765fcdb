import type { ControlSystemEditor } from '@/common/systems/editor/editor';
import { Popups } from '@/common/ui/popups';
import { PHOTO_SOURCES, takePhoto } from '../take-photo';

/** The photo of the other maker's product that is replaced. It is sent after the system was saved. */
export function competitorPhoto(editor: ControlSystemEditor) {
  return {
    get competitorUpgradeProgram() {
      return editor.competitorUpgradeInfo;
    },
    /** A stored record always has a photo. */
    get photoHasBeenAdded(): boolean {
      return editor.competitorInfo.img !== null || editor.competitorUpgradeInfo.isNew === false;
    },
    async showCompetitorUpgradeOptions(): Promise<void> {
      const source = await Popups.choose('Competitor Product Photo', PHOTO_SOURCES);
      const photo = source && (await takePhoto(source));
      if (!photo) return;
      editor.competitorInfo.img = new File([photo], 'competitor.jpg', { type: photo.type });
      await Popups.tell('Competitor Product Photo', 'Photo Added Successfully', 'Ok');
    },
  };
}
