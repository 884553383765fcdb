/** What every screen says while next to nothing can be done: when the hours of the user's role are. The session knows it. */
export const closed = { because: (): string | undefined => undefined };

export const CLOSED = 'Outside Your Working Hours';
