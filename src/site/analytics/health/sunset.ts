/** The last day of the 3G network, in the user's time zone. */
const SUNSET = new Date(2022, 11, 31);

/** Counts the weekdays from today to the end of the network. */
function weekdaysLeft(now: Date): number {
  let count = 0;
  for (const day = new Date(now); day <= SUNSET; day.setDate(day.getDate() + 1))
    if (day.getDay() !== 0 && day.getDay() !== 6) count++;
  return count;
}

/** How many 3G modems must be replaced each weekday to be done before the network ends. 0 afterwards. */
export const modemsToUpgradeADay = (modems: number | undefined, now = new Date()): number =>
  now < SUNSET && modems ? Math.ceil(modems / weekdaysLeft(now)) : 0;
