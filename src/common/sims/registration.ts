import type { SimHistory } from '@/common/api/sims';
import { sameId } from '@/common/lib/model';

/** Under which a panel reports to the central station. */
export interface Account {
  readonly receiver: unknown;
  readonly account: unknown;
}

/** The two parts in angle brackets: the account, and the name. */
export const bracketed = (description = ''): string[] =>
  [...description.matchAll(/<([^>]*)>/g)].map(([, text]) => text);

/** The name of the panel, which may stand behind its number and a hyphen. */
export function nameIn(description?: string): string | undefined {
  const name = bracketed(description)[1];
  const parts = name?.split('-') ?? [];
  return (parts.length === 2 && parts[1]) || name;
}

/** For whom a SIM is registered: "account 1-5001, Main Lodge". */
export function holderIn({ receiver_number, account_number, description }: SimHistory): string {
  const account = [receiver_number, account_number].filter(Boolean).join('-');
  return [account && `account ${account}`, nameIn(description)].filter(Boolean).join(', ');
}

/** The SIM is registered under none of these accounts. A number that the service leaves out tells nothing. */
export function isElsewhere({ receiver_number, account_number }: SimHistory, own: readonly Account[]): boolean {
  const isAnother = (named: string | undefined, had: unknown) => Boolean(named) && !sameId(named, had);
  return (
    Boolean(receiver_number || account_number) &&
    own.every(({ receiver, account }) => isAnother(receiver_number, receiver) || isAnother(account_number, account))
  );
}
