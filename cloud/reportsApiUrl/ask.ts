import type { Caller } from '../access/caller';
import { notFound } from '../core/errors';
import { type Address, readAddress } from '../core/odata/address';
import { answerPage, answerRecord } from '../core/odata/answer';
import { find, namesAsked, type Query, readQuery, show } from '../core/odata/query';
import type { World } from '../core/world';
import { keepList, keptList } from './kept-lists';
import { rightsFor } from './rights';
import { auditList, isAudit } from './rows/audit';
import { sourceOf } from './rows/copy';
import { peripheralCounts } from './rows/counts';
import { dealerList } from './rows/dealer';
import { wholeSet } from './rows/everybody';
import { panelList, wholeBackup } from './rows/panel';
import { Related } from './rows/related';

/** A question to the reporting service, by whoever has it: somebody who calls, or the owner of a mailed report. */
export interface Question {
  readonly world: World;
  readonly caller: Caller;
  readonly url: URL;
}

/** A question after its address and its options were read, each once: by the rights and by the answer alike. */
interface Read extends Question {
  readonly address: Address;
  readonly query: Query;
}

/**
 * Whatever a question names or brings along, also only to search by it, needs its right. The maker's people make reports
 * of everything, also those who open no system.
 */
function read(question: Question): Read {
  const { world, caller, url } = question;
  const address = readAddress(decodeURIComponent(url.pathname.split('/api/v1/')[1]));
  const query = readQuery(url.searchParams, world.clock.now());
  for (const name of new Set([address.member ?? address.set, ...namesAsked(query)])) {
    const rights = rightsFor(name);
    if (rights && !caller.isStaff) caller.mustAny(...rights);
  }
  return { ...question, address, query };
}

/** The list or the record that an address means; nothing where the service has none. */
function meant({ world, caller, url, address }: Read): object[] | object | undefined {
  const { set, key, member } = address;
  if (isAudit(address)) return auditList(world, caller, member, key && caller.dealer(key).id);
  const related = new Related(sourceOf(world), world.clock.now());
  if (key === undefined) return member ? undefined : wholeSet(related, caller, set);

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

/** A dealer has thousands of changes. */
const AUDIT_PAGE = 1000;

/** A page of a list, or a record. */
export function answerTo(question: Question): object | undefined {
  const asked = read(question);
  const { query, address } = asked;
  const form = { url: question.url.href, pageSize: isAudit(address) ? AUDIT_PAGE : undefined };
  const kept = keptList(question);
  if (kept) return answerPage(kept, query, form);
  const whole = meant(asked);
  if (!Array.isArray(whole)) return whole && answerRecord(whole, query, form);
  const found = find(whole, query);
  const page = answerPage(found, query, form);
  if (page['@odata.nextLink']) keepList(question, found);
  return page;
}

/** Refuses a question that can't be read, or that its asker may not ask. */
export const checkQuestion = (question: Question): void => void read(question);

/** All rows of a list at once. */
export function rowsFor(question: Question): object[] {
  const asked = read(question);
  const { query } = asked;
  const whole = meant(asked);
  if (!Array.isArray(whole)) throw notFound();
  return find(whole, query)
    .slice(query.skip, query.skip + query.top)
    .map((row) => show(row, query));
}
