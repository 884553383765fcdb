import type { Caller } from '../access/caller';
import { notFound } from '../core/errors';
import { readAddress } from '../core/odata/address';
import { answerPage, answerRecord } from '../core/odata/answer';
import { find, type Query, readQuery, show } from '../core/odata/query';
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

const pathOf = ({ url }: Question) => decodeURIComponent(url.pathname.split('/api/v1/')[1]);

/** Whatever an address names or brings along, also only to search by it, needs its right. */
function mustSee(question: Question): void {
  const { set, member } = readAddress(pathOf(question));
  const options = [...question.url.searchParams].filter(([name]) => name !== '$select');
  const asked = options.map(([name, value]) => (name.startsWith('$') ? value : '')).join(' ');
  const related = asked.replace(/'[^']*'/g, '').match(/\w+/g) ?? [];
  for (const name of new Set([member ?? set, ...related])) {
    const rights = rightsFor(name);
    if (rights) question.caller.mustAny(...rights);
  }
}

/** The list or the record that an address means; nothing where the service has none. */
function meant(question: Question): object[] | object | undefined {
  const { world, caller, url } = question;
  const path = pathOf(question);
  const { set, key, member } = readAddress(path);
  if (isAudit(path)) return auditList(world, caller, member, key && caller.dealer(key).id);
  const related = new Related(sourceOf(world), world.clock.now());
  if (key === undefined) return member ? undefined : wholeSet(related, caller, set);

  if (set === 'dealers') {
    const dealer = caller.dealer(key);
    if (!member) return related.dealer(dealer);
    if (member !== 'hv.GetSystemPeripheralsCounts') return dealerList(related, dealer, member);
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

const queryOf = ({ world, url }: Question): Query => readQuery(url.searchParams, world.clock.now());

/** A page of a list, or a record. */
export function answerTo(question: Question): object | undefined {
  mustSee(question);
  const { world, url } = question;
  const asked = { url: url.href, now: world.clock.now(), pageSize: isAudit(pathOf(question)) ? 1000 : undefined };
  const query = queryOf(question);
  const kept = keptList(question);
  if (kept) return answerPage(kept, query, asked);
  const whole = meant(question);
  if (!Array.isArray(whole)) return whole && answerRecord(whole, asked);
  const found = find(whole, query);
  const page = answerPage(found, query, asked);
  if (page['@odata.nextLink']) keepList(question, found);
  return page;
}

/** Refuses a question that can't be read, or that its asker may not ask. */
export function checkQuestion(question: Question): void {
  mustSee(question);
  queryOf(question);
}

/** All rows of a list at once. */
export function rowsFor(question: Question): object[] {
  mustSee(question);
  const whole = meant(question);
  if (!Array.isArray(whole)) throw notFound();
  const query = queryOf(question);
  return find(whole, query)
    .slice(query.skip, query.skip + query.top)
    .map((row) => show(row, query));
}
