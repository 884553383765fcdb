import { QueryError } from './query-error';

export interface Address {
  /** The records spoken of, "dealers", or a function of the service itself, "AccountingReports.GetPayments". */
  set: string;
  /** The one record meant. */
  key?: number;
  /** What is asked of that record: a list related to it, "customers", or a function, "hv.GetPanels". */
  member?: string;
}

/** Reads what stands behind the service's version: `dealers(741)/hv.GetPanels()`. Empty brackets mean nothing. */
export function readAddress(path: string): Address {
  const found = /^([\w.]+)(?:\((\d*)\))?(?:\/([\w.]+)(?:\(\))?)?\/?$/.exec(path);
  if (!found) throw new QueryError(`There is no address like ${path}`);
  const [, set, key, member] = found;
  return { set, key: key ? Number(key) : undefined, member };
}
