/**
 * `reason` returns a text while the hours of the user's custom role are over, saying when they are. Every frame shows
 * it in an `<outside-hours-banner>`. The function is set in `start`, because only the session knows the role.
 */
export const outsideHours = { reason: (): string | undefined => undefined };

export const OUTSIDE_HOURS = 'Outside Your Working Hours';
