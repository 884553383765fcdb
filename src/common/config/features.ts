import { listSetting } from './environment';

// Who sees what. People are listed by the e-mail address they sign in with, letter case included.

export const NEWS_ITEMS = {
  NewsItemsUsers: listSetting('NewsItemsUsers', 'kvr.admin@example.org, KVR.Support@example.org'),
  /** The end of an item that has none: 1 January 3000, 18:00 UTC. */
  NO_END_DATE_EPOCH: 32_503_744_800_000,
} as const;

export const ACCOUNTING_REPORTS = {
  AccountingReportsUsers: listSetting('AccountingReportsUsers', 'kvr.admin@example.org'),
} as const;

export const KEYPAD_BANNER_SEND = { DEALERS: [381, 741, 241] as readonly number[] } as const;

export const SPECIAL_DEALERS = { Harbrook: 381 } as const;
