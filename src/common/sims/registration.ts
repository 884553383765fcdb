import type { SimHistory } from '@/common/api/sims';
import { sameId } from '@/common/lib/model';

/** The account with which a panel reports to the central station. */
export interface Account {
  readonly receiver: unknown;
  readonly account: unknown;
}

/** The two parts in angle brackets: the account and the name. */
export const bracketed = (description = ''): string[] =>
  [...description.matchAll(/<([^>]*)>/g)].map(([, text]) => text);

/** The name of the panel. Its number and a hyphen may come before it. */
export function nameIn(description?: string): string | undefined {
  const name = bracketed(description)[1];
  const parts = name?.split('-') ?? [];
  return (parts.length === 2 && parts[1]) || name;
}

/** Whether the SIM is registered for a system of that name. */
export const isNamed = (history: SimHistory | undefined, name: string): boolean =>
  bracketed(history?.description)[1]?.endsWith(name) === true;

/** The account and the system for which a SIM is registered: "account 1-5001, Main Lodge". */
export function holderIn({ receiver_number, account_number, description }: SimHistory): string {
  const account = [receiver_number, account_number].filter(Boolean).join('-');
  return [account && `account ${account}`, nameIn(description)].filter(Boolean).join(', ');
}

/** Whether the SIM is registered under another account than these. Numbers that the service leaves out are ignored. */
export function isUnderOtherAccount({ receiver_number, account_number }: SimHistory, own: readonly Account[]): boolean {
  const isAnother = (told: string | undefined, had: unknown) => Boolean(told) && !sameId(told, had);
  return (
    Boolean(receiver_number || account_number) &&
    own.every(({ receiver, account }) => isAnother(receiver_number, receiver) || isAnother(account_number, account))
  );
}
