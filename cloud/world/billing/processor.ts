/** What the payment processor stores of a card or bank account, which doesn't include its number. */
export interface FundingAccount {
  /** The code of the dealer for whom it was entered. */
  readonly customer: string;
  readonly name: string;
  readonly account_sub_type: string;
  readonly account_number_masked: string;
  readonly fails: boolean;
}

/** By the token that the processor has issued. Each token works only once. */
export const fundingAccounts = () => new Map<string, FundingAccount>();
