import { mdiArrowLeft, mdiChevronLeft } from '@quasar/extras/mdi-v7';

/** The icon of the back button, which looks different on iOS. */
export const backIcon = (): string =>
  document.body.classList.contains('platform-ios') ? mdiChevronLeft : mdiArrowLeft;
