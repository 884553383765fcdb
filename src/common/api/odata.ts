import type { Instant } from '@/common/lib/dates';
import { plainApostrophes } from '@/common/lib/search-text';
import type { UntypedRecord } from './resource';

/** One page of a list, with the address of the next one while there is more. */
export interface Page<Row = UntypedRecord> {
  readonly value: readonly Row[];
  /** The number of all rows, if `$count` was asked for. */
  readonly '@odata.count'?: number;
  readonly '@odata.nextLink'?: string;
}

/** What a call to the reporting service can ask for. */
export type ODataOption = '$select' | '$filter' | '$expand' | '$orderby' | '$top' | '$skip' | '$count';

/** Addresses hold ids as text, records mostly as numbers. */
export type Id = number | string;

/** An id for a filter or an address. Throws if it is not all digits, as other text could change the query. */
export function idText(id: unknown): string {
  const text = String(id);
  if (!/^\d+$/.test(text)) throw new Error(`An id is a whole number, not "${text}"`);
  return text;
}

/** A text as a filter needs it: in quotes, with its own quotes escaped. */
export const quoted = (text: string): string => `'${text.replaceAll("'", "''")}'`;

/** A filter for fields that contain a text. Straight and curly apostrophes count as the same. "oneil" finds O'Neil. */
export function contains(field: string, text: string): string {
  const plain = plainApostrophes(text);
  const name = plain.replace(/^([od])(?=\p{L}{3})/iu, "$1'");
  const wanted = new Set([plain, name].flatMap((one) => [one, one.replaceAll("'", '’')]));
  const tests = [...wanted].map((one) => `contains(${field},${quoted(one)})`);
  return tests.length > 1 ? `(${tests.join(' or ')})` : tests[0];
}

/** A moment as a filter needs it: UTC, whole seconds. */
export const utc = (instant: Instant): string => new Date(instant).toISOString().replace(/\.\d+Z$/, 'Z');

type NameIn<List extends string> = List extends `${infer First},${infer Rest}` ? NameIn<First> | NameIn<Rest> : List;
/** A row that has only the fields of its `$select`: `Selected<SystemRow, 'id,name'>`. */
export type Selected<Row, Names extends string> = Pick<Row, NameIn<Names> & keyof Row>;

/** A row with relations of which `$expand` has added only some fields. */
export type With<Row, Relations> = Omit<Row, keyof Relations> & Relations;

/** A row with a relation that `$expand` has added. */
export type Expanded<Row, Relation extends keyof Row> = Omit<Row, Relation> & Required<Pick<Row, Relation>>;
