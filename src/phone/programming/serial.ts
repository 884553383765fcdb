/** What stands on every sensor, output and device that reports by radio or on a loop. */
export const SERIAL = /[0-9A-Z]\d{7}/i;
