import { type Amount, samePrice, toPrice } from '@/common/lib/money';
import { lastRead } from '@/common/lib/record-edits';

/**
 * Fields turn prices into text. This converts them back to numbers, so that an unchanged price does not count as an
 * edit.
 */
export function settlePrices<Name extends string>(record: Partial<Record<Name, Amount>>, ...names: Name[]): void {
  const before = lastRead(record);
  for (const name of names)
    record[name] = samePrice(record[name], before?.[name]) ? before?.[name] : toPrice(record[name]);
}
