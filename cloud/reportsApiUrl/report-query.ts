import type { Caller } from '../access/caller';
import { notFound } from '../core/errors';
import { type Address, readAddress } from '../core/odata/address';
import { answerPage, answerRecord } from '../core/odata/answer';
import { find, namesAsked, type Query, readQuery, show } from '../core/odata/query';
import type { World } from '../core/world';
import { cacheList, cachedList } from './list-cache';
import { rightsFor } from './rights';
import { auditList, isAudit } from './rows/audit';
import { sourceOf } from './rows/copy';
import { peripheralCounts } from './rows/counts';
import { dealerList } from './rows/dealer';
import { entitySet } from './rows/entity-sets';
import { panelList, wholeBackup } from './rows/panel';
import { Related } from './rows/related';

/** A query to the reporting service. The caller is a user, or the owner of a mailed report. */
export interface ReportQuery {
  readonly world: World;
  readonly caller: Caller;
  readonly url: URL;
}

/** A query whose address and options were read. They are needed twice: to check the rights, and to answer. */
interface ParsedQuery extends ReportQuery {
  readonly address: Address;
  readonly query: Query;
}

/**
 * Everything that a query names needs its right, even if it is only used to search. The maker's staff may query
 * everything, even if they can't open systems.
 */
function parse(request: ReportQuery): ParsedQuery {
  const { world, caller, url } = request;
  const address = readAddress(decodeURIComponent(url.pathname.split('/api/v1/')[1]));
  const query = readQuery(url.searchParams, world.clock.now());
  for (const name of new Set([address.member ?? address.set, ...namesAsked(query)])) {
    const rights = rightsFor(name);
    if (rights && !caller.isStaff) caller.mustAny(...rights);
  }
  return { ...request, address, query };
}

/** The list or record that an address names. Undefined if the service doesn't have it. */
function findAddressed({ world, caller, url, address }: ParsedQuery): object[] | object | undefined {
  const { set, key, member } = address;
  if (isAudit(address)) return auditList(world, caller, member, key && caller.dealer(key).id);
  const related = new Related(sourceOf(world), world.clock.now());
  if (key === undefined) return member ? undefined : entitySet(related, caller, set);

  if (set === 'dealers') {
    const dealer = caller.dealer(key);
    if (!member) return related.dealer(dealer);
    if (member !== 'hv.GetSystemPeripheralsCounts') return dealerList(related, dealer, caller, member);
    const system = caller.system(url.searchParams.get('control_system_id'));
    if (caller.customer(system.customer_id).dealer_id !== dealer.id) throw notFound();
    return peripheralCounts(world, system.id);
  }
  if (set === 'customers') {
    const customer = related.customer(caller.customer(key));
    if (!member) return customer;
    return member === 'control_systems' ? customer.control_systems() : undefined;
  }
  if (set === 'PanelProgBackups' && !member) return wholeBackup(world, caller, key);
  if (set === 'panels') {
    const system = caller.system(key);
    return member ? panelList(world, system.id, member) : related.panels(system)[0];
  }
  return undefined;
}

/** The size of a page of the audit log, as a dealer has thousands of changes. */
const AUDIT_PAGE = 1000;

/** Answers with a page of a list, or with a record. */
export function answerQuery(request: ReportQuery): object | undefined {
  const parsed = parse(request);
  const { query, address } = parsed;
  const form = { url: request.url.href, pageSize: isAudit(address) ? AUDIT_PAGE : undefined };
  const cached = cachedList(request);
  if (cached) return answerPage(cached, query, form);
  const whole = findAddressed(parsed);
  if (!Array.isArray(whole)) return whole && answerRecord(whole, query, form);
  const found = find(whole, query);
  const page = answerPage(found, query, form);
  if (page['@odata.nextLink']) cacheList(request, found);
  return page;
}

/** Refuses a query that can't be read, or that the caller may not make. */
export const checkReportQuery = (request: ReportQuery): void => void parse(request);

/** All rows of a list at once. */
export function rowsOf(request: ReportQuery): object[] {
  const parsed = parse(request);
  const { query } = parsed;
  const whole = findAddressed(parsed);
  if (!Array.isArray(whole)) throw notFound();
  return find(whole, query)
    .slice(query.skip, query.skip + query.top)
    .map((row) => show(row, query));
}
