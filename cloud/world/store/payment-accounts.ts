/** The dealers that can be paid for what they sell. */
export const paymentAccounts = () => new Set<number>();

/** Who is just connecting an account, by the key of the page, and where the browser goes after it. */
export const connecting = () => new Map<string, { readonly dealer: number; readonly back: string }>();
