/** The time since a customer's record was created: "3mo", "2yr 5mo". */
export function customer_age(input: string | null | undefined): string | undefined {
  if (!input) return undefined;
  // The cloud's clock may be ahead of the browser's.
  const age = new Date(Math.max(0, Date.now() - Date.parse(input)));
  const [years, months] = [age.getUTCFullYear() - 1970, age.getUTCMonth()];
  return years === 0 ? `${months}mo` : `${years}yr ${months}mo`;
}

/** Minutes from sunrise or sunset. */
export function twilightOffsetPhrase(offset: number | string | null | undefined): string {
  const minutes = Number(offset ?? 0);
  if (minutes === 0) return 'at';
  return `${Math.abs(minutes)} min. ${minutes < 0 ? 'before' : 'after'}`;
}

/** The same time of day a number of days ago. */
export function techTrackTechList(day: number | string): Date {
  const then = new Date();
  then.setDate(then.getDate() - parseInt(String(day), 10));
  return then;
}
