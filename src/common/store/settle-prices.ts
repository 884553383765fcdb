import { type Amount, samePrice, toPrice } from '@/common/lib/money';
import { lastRead } from '@/common/lib/whole-record';

/** A field turns its price into a text. This makes it a number again, so that a price typed as it was is no edit. */
export function settlePrices<Name extends string>(record: Partial<Record<Name, Amount>>, ...names: Name[]): void {
  const before = lastRead(record);
  for (const name of names)
    record[name] = samePrice(record[name], before?.[name]) ? before?.[name] : toPrice(record[name]);
}
