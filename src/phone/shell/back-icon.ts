import { mdiArrowLeft, mdiChevronLeft } from '@quasar/extras/mdi-v7';

/** The way back, as the phone's own screens draw it. */
export const backIcon = (): string =>
  document.body.classList.contains('platform-ios') ? mdiChevronLeft : mdiArrowLeft;
