import { date } from '@/common/filters/dates';

const PATTERN = 'MM-dd-yyyy h:mm a';
const IS_ISO = /^\d{4}-\d\d-\d\dT/;

/** As these screens write a moment: here, or on the clock of `UTC`. Whatever else a carrier sends is shown unchanged. */
export const momentText = (moment: string, zone?: 'UTC'): string =>
  IS_ISO.test(moment) ? date(moment, PATTERN, zone) : moment;
