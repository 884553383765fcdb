import type { Instant } from '@/common/lib/dates';
import { plainApostrophes } from '@/common/lib/search-text';
import type { Open } from './resource';

/** One page of a list, with the address of the next one while there is more. */
export interface Page<Row = Open> {
  readonly value: readonly Row[];
  /** Of all that was asked for, when `$count` is true. */
  readonly '@odata.count'?: number;
  readonly '@odata.nextLink'?: string;
}

/** As screens and addresses hold it. */
export type Id = number | string;

/** What a filter or a key holds of an id: digits. Anything else may change what is asked for, and is refused. */
export function idText(id: unknown): string {
  const text = String(id);
  if (!/^\d+$/.test(text)) throw new Error(`An id is a whole number, not "${text}"`);
  return text;
}

/** A text as a filter holds it, whatever is in it. */
export const quoted = (text: string): string => `'${text.replaceAll("'", "''")}'`;

/** That a field holds a text, with whichever apostrophe either was typed. */
export function contains(field: string, text: string): string {
  const plain = plainApostrophes(text);
  const tests = [...new Set([plain, plain.replaceAll("'", '’')])].map((one) => `contains(${field},${quoted(one)})`);
  return tests.length > 1 ? `(${tests.join(' or ')})` : tests[0];
}

/** A moment as a filter holds it: UTC, whole seconds. */
export const utc = (instant: Instant): string => new Date(instant).toISOString().replace(/\.\d+Z$/, 'Z');

/** A row with what `$expand` brought along. */
export type Expanded<Row, Relation extends keyof Row> = Omit<Row, Relation> & Required<Pick<Row, Relation>>;
