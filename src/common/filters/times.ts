/** How long a customer has been one, from the time the record was made: "3mo", "2yr 5mo". */
export function customer_age(input: string | null | undefined): string | undefined {
  if (!input) return undefined;
  // A record made this minute may come from a clock that runs ahead of ours.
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

/** This time of day, so many days ago. */
export function techTrackTechList(day: number | string): Date {
  const then = new Date();
  then.setDate(then.getDate() - parseInt(String(day), 10));
  return then;
}
