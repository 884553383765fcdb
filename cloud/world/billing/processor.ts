/** What the payment processor knows of a card or a bank account: never its number. */
export interface FundingAccount {
  /** The code of the dealer that it was entered for. */
  readonly customer: string;
  readonly name: string;
  readonly account_sub_type: string;
  readonly account_number_masked: string;
  readonly fails: boolean;
}

/** By the token that the processor handed out; each is good for one use. */
export const fundingAccounts = () => new Map<string, FundingAccount>();
