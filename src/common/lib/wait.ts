/**
 * Resolves once a timer of `ms` milliseconds fires. Nothing can cancel it.
 */
export const wait = (ms: number): Promise<void> => new Promise((passed) => setTimeout(passed, ms));
