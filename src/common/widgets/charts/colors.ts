import { APP_COLORS } from '@/common/config/display';

/** Theme colours by name; white for one that the theme lacks. */
export const colors = {
  byName: (name: string): string =>
    Object.hasOwn(APP_COLORS, name) ? APP_COLORS[name as keyof typeof APP_COLORS] : '#fff',
};
