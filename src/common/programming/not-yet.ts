/**
 * Builds the error without throwing it, which is left to the caller.
 */
export const notYet = (name: string): Error => new Error(`${name} is not there yet`);
