// No caller yet: the names here were agreed on for work to come.

import { APP_COLORS } from '@/common/config/display';

/** Colors of the theme by name. White for unknown names. */
export const colors = {
  byName: (name: string): string =>
    Object.hasOwn(APP_COLORS, name) ? APP_COLORS[name as keyof typeof APP_COLORS] : '#fff',
};
