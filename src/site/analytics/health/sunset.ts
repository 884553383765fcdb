/** The end of the 3G network, where the user is. */
const SUNSET = new Date(2022, 11, 31);

/** From today on, at this time of the day. */
function weekdaysLeft(now: Date): number {
  let count = 0;
  for (const day = new Date(now); day <= SUNSET; day.setDate(day.getDate() + 1))
    if (day.getDay() !== 0 && day.getDay() !== 6) count++;
  return count;
}

/** How many modems a weekday must be replaced so that none is left when their network ends. Afterwards none. */
export const modemsToUpgradeADay = (modems: number | undefined, now = new Date()): number =>
  now < SUNSET && modems ? Math.ceil(modems / weekdaysLeft(now)) : 0;
