import { QueryError } from './query-error';

export interface Address {
  /** The set of records, like "dealers", or a function of the service itself, like "AccountingReports.GetPayments". */
  set: string;
  /** The id, if the address is about one record. */
  key?: number;
  /** A list related to that record, like "customers", or a function of it, like "hv.GetPanels". */
  member?: string;
}

/**
 * Reads the part of an address after the service's version: `dealers(741)/hv.GetPanels()`. Empty brackets have no
 * meaning.
 */
export function readAddress(path: string): Address {
  const found = /^([\w.]+)(?:\((\d*)\))?(?:\/([\w.]+)(?:\(\))?)?\/?$/.exec(path);
  if (!found) throw new QueryError(`There is no address like ${path}`);
  const [, set, key, member] = found;
  return { set, key: key ? Number(key) : undefined, member };
}
