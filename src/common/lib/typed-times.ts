// Apart from `schedule-times.ts`, as the first screen has to load that.

const HOUR = String.raw`(\d|[0-2]\d)`;
const HOUR_OF_TWELVE = String.raw`(\d|[01]\d)`;
const HALF = String.raw`\s?([ap])m?`;
const half = (letter: string) => (letter.toLowerCase() === 'p' ? 'PM' : 'AM');

const LOOSE_TIMES: readonly [RegExp, (...parts: string[]) => string][] = [
  [new RegExp(`^${HOUR}$`), (hour) => `${hour}:00`],
  [new RegExp(`^${HOUR}[;.,]?(\\d\\d)$`), (hour, minute) => `${hour}:${minute}`],
  [new RegExp(`^${HOUR_OF_TWELVE}${HALF}$`, 'i'), (hour, letter) => `${hour}:00${half(letter)}`],
  [
    new RegExp(`^${HOUR_OF_TWELVE}[:;.,]?(\\d\\d)${HALF}$`, 'i'),
    (hour, minute, letter) => `${hour}:${minute} ${half(letter)}`,
  ],
];

/**
 * Completes what people type into a time field ("8", "1730", "8.00", "8p"). Does not check whether the time exists.
 */
export function cleanUpDateString(strDate: string): string {
  for (const [form, write] of LOOSE_TIMES) {
    const parts = form.exec(strDate);
    if (parts) return write(...parts.slice(1));
  }
  return strDate.trim();
}
