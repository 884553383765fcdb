/** The dealers who have connected an account, so that they can be paid. */
export const paymentAccounts = () => new Set<number>();

/**
 * The dealers who are just connecting an account, by the key of the page, and the address to which the browser returns.
 */
export const connecting = () => new Map<string, { readonly dealer: number; readonly back: string }>();
