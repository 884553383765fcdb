import { notFound } from '../core/errors';
import { readAddress } from '../core/odata/address';
import { answerList, answerRecord, type Asked } from '../core/odata/answer';
import { bodyOf, type Call, family } from '../access/service';
import { sourceOf } from './rows/copy';
import { auditList, isAudit } from './rows/audit';
import { peripheralCounts } from './rows/counts';
import { dealerList } from './rows/dealer';
import { wholeSet } from './rows/everybody';
import { panelList, profilesReport, usersReport, wholeBackup } from './rows/panel';
import { rightsFor } from './rights';
import { Related } from './rows/related';

const service = family();

/** Whatever an address names or brings along, also only to search by it, needs its right. */
function mustSee(call: Call, path: string): void {
  const { set, member } = readAddress(path);
  const options = [...new URL(call.req.url).searchParams].filter(([name]) => name !== '$select');
  const asked = options.map(([name, value]) => (name.startsWith('$') ? value : '')).join(' ');
  const related = asked.replace(/'[^']*'/g, '').match(/\w+/g) ?? [];
  for (const name of new Set([member ?? set, ...related])) {
    const rights = rightsFor(name);
    if (rights) call.var.caller.mustAny(...rights);
  }
}

/** The list or the record that an address means; nothing where the service has none. */
function meant(call: Call, path: string): object[] | object | undefined {
  const { world, caller } = call.var;
  const { set, key, member } = readAddress(path);
  if (isAudit(path)) return auditList(world, caller, member, key && caller.dealer(key).id);
  const related = new Related(sourceOf(world), world.clock.now());
  if (key === undefined) return member ? undefined : wholeSet(related, caller, set);

  if (set === 'dealers') {
    const dealer = caller.dealer(key);
    if (!member) return related.dealer(dealer);
    if (member !== 'hv.GetSystemPeripheralsCounts') return dealerList(related, dealer, member);
    const system = caller.system(call.req.query('control_system_id'));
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

service.get('/api/v1/*', async (call, next) => {
  const { url } = call.req;
  const path = decodeURIComponent(new URL(url).pathname.split('/api/v1/')[1]);
  mustSee(call, path);
  const found = meant(call, path);
  if (!found) return next();
  const asked: Asked = { url, now: call.var.world.clock.now(), pageSize: isAudit(path) ? 1000 : undefined };
  return call.json(Array.isArray(found) ? answerList(found, asked) : answerRecord(found, asked));
});

const numbers = (list: unknown): number[] => (Array.isArray(list) ? list.map(Number) : []);

service.post('/api/v1/UsersReport', async (call) => {
  const { panel_id, profiles } = await bodyOf(call);
  return call.json(
    usersReport(call.var.world, call.var.caller.must('canReport').system(panel_id).id, numbers(profiles)),
  );
});

service.post('/api/v1/ProfilesReport', async (call) => {
  const { panel_id, areas } = await bodyOf(call);
  return call.json(
    profilesReport(call.var.world, call.var.caller.must('canReport').system(panel_id).id, numbers(areas)),
  );
});

export default service;
