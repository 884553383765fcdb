/**
 * While the hours of the user's role are over, this tells when they are; else nothing. Every frame shows it in a
 * `<closed-banner>`. The session knows the role, and `start` puts its answer here.
 */
export const closed = { because: (): string | undefined => undefined };

export const CLOSED = 'Outside Your Working Hours';
