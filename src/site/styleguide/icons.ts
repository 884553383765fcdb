/*
 * Turns names from the lists of the style guide into pictures, either an icon from the table here
 * or the address of an SVG file. A name that is not found gives a picture with neither.
 */
import {
  mdiCalendar,
  mdiChevronDown,
  mdiClockOutline,
  mdiClose,
  mdiDragVertical,
  mdiInformationOutline,
  mdiMagnify,
  mdiMenu,
  mdiMinus,
  mdiPlus,
  mdiRefresh,
} from '@quasar/extras/mdi-v7';

const ICONS: Readonly<Record<string, string>> = {
  mdiCalendar,
  mdiChevronDown,
  mdiClockOutline,
  mdiClose,
  mdiDragVertical,
  mdiInformationOutline,
  mdiMagnify,
  mdiMenu,
  mdiMinus,
  mdiPlus,
  mdiRefresh,
};
/**
 * Loaded eagerly, so that `pictureOf` can look up an address without waiting.
 */
const pictures = import.meta.glob<string>('../*.svg', { eager: true, query: '?url', import: 'default' });

export interface Picture {
  name: string;
  icon?: string;
  url?: string;
}
export const iconOf = ({ name }: { name: string }): Picture => ({ name, icon: ICONS[name] });
export const pictureOf = ({ name, link }: { name: string; link: string }): Picture => ({
  name,
  url: pictures[`../${link}`],
});
