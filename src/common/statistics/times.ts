import { date } from '@/common/filters/dates';

const PATTERN = 'MM-dd-yyyy h:mm a';
const IS_ISO = /^\d{4}-\d\d-\d\dT/;

/** Writes a moment for these screens. Other texts from a carrier are shown unchanged. */
export const momentText = (moment: string, zone?: 'UTC'): string =>
  IS_ISO.test(moment) ? date(moment, PATTERN, zone) : moment;
