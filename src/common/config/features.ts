import { listSetting } from './environment';

// Features for certain people only. They are listed by the e-mail address with which they sign in; upper and lower case
// matter.

export const NEWS_ITEMS = {
  NewsItemsUsers: listSetting('NewsItemsUsers', 'kvr.admin@example.org, KVR.Support@example.org'),
  /** Stored as the end of an item without an end: 1 January 3000, 18:00 UTC. */
  NO_END_DATE_EPOCH: 32_503_744_800_000,
} as const;

export const ACCOUNTING_REPORTS = {
  AccountingReportsUsers: listSetting('AccountingReportsUsers', 'kvr.admin@example.org'),
} as const;

export const KEYPAD_BANNER_SEND = { DEALERS: [381, 741, 241] as readonly number[] } as const;

export const SPECIAL_DEALERS = { Harbrook: 381 } as const;
