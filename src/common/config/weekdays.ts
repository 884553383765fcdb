/**
 * Gives each weekday a short form and a number from 1 for Sunday to 7 for Saturday, one more than
 * `Date.getDay()`.
 */
export const DAYS_OF_WEEK = {
  Sunday: { abbr: 'Sun', number: 1 },
  Monday: { abbr: 'Mon', number: 2 },
  Tuesday: { abbr: 'Tue', number: 3 },
  Wednesday: { abbr: 'Wed', number: 4 },
  Thursday: { abbr: 'Thu', number: 5 },
  Friday: { abbr: 'Fri', number: 6 },
  Saturday: { abbr: 'Sat', number: 7 },
} as const;
export type Weekday = keyof typeof DAYS_OF_WEEK;
