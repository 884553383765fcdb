import type { Channel } from '@/common/api/store';
import { twCurrencyFormat } from '@/common/forms/formats';

const from = (min: number, words: string) => ({
  required: true,
  format: twCurrencyFormat({ min, max: 999_999.99 }),
  messages: { currencyerrors: `Price must be between ${words} and 999,999.99` },
});

/** What is sold to the public must have a price. The sales staff may give things away. */
export const PRICED = from(1, '1.00');
export const MAYBE_FREE = from(0, '0.00');

export const PRICE_RULES = { costore: PRICED, pellora: MAYBE_FREE } as const satisfies Record<Channel, object>;
