/*
 * Reads and edits the IP addresses listed for a dealer, and answers whether a given address is
 * among them. The routes under LIST start from the dealer in the path, so entryOf finds an Id only
 * among that dealer's own entries. POST and PUT both pass the body through read, which works on a
 * copy and returns it only after its checks; the stored collection changes after that.
 */
import type { AllowedAddress } from '@/common/api/roles';
import { notFound, refuse } from '../core/errors';
import { atMost, check, isIpAddress, required, applyFields } from '../core/records';
import { bodyOf, type Call, routeGroup } from '../access/service';
import { allowedAddresses } from '../world/dealers/dealers';

const service = routeGroup();
const LIST = '/api/v1/Dealer/:dealer/WhiteListIp';

const dealerOf = (call: Call) => call.var.caller.dealer(call.req.param('dealer'));

/** Removes leading zeros: 010.1.1.1 is the same address as 10.1.1.1. */
const plain = (address: string) => address.split('.').map(Number).join('.');

function ownList(call: Call): AllowedAddress[] {
  const { id } = dealerOf(call);
  call.var.caller.must('canViewDealerSettings');
  return call.var.world.of(allowedAddresses).filter(({ DealerId }) => DealerId === id);
}

/**
 * Needs two rights: the one to edit, asked for here, and the one to view, which ownList asks for.
 */
function read(call: Call, old: AllowedAddress, sent: unknown): AllowedAddress {
  call.var.caller.must('canEditDealerSettings');
  const entry = applyFields({ ...old }, sent, ['Id', 'DealerId']);
  check(entry, { IpAddress: [required, isIpAddress], Description: [atMost(64)] });
  // Leaves out the entry being edited, so saving it with its own address is no conflict. Both
  // sides go through plain, so another spelling of a listed address still counts as a duplicate.
  const others = ownList(call).filter(({ Id }) => Id !== old.Id);
  if (others.some(({ IpAddress }) => plain(IpAddress) === plain(entry.IpAddress)))
    throw refuse(409, { IpAddress: ['is in the list already'] });
  return entry;
}

const blank = (DealerId: number): AllowedAddress => ({ Id: 0, DealerId, IpAddress: '', Description: '' });

function entryOf(call: Call): AllowedAddress {
  const entry = ownList(call).find(({ Id }) => Id === Number(call.req.param('id')));
  if (!entry) throw notFound();
  return entry;
}

service.get(`${LIST}/List`, (call) => call.json(ownList(call)));
service.get(`${LIST}/AddressId/new`, (call) => call.json(blank(dealerOf(call).id)));
service.get(`${LIST}/AddressId/:id`, (call) => call.json(entryOf(call)));
service.post(LIST, async (call) => {
  // Drops the placeholder Id of 0 that blank sets, so it is not stored.
  const { Id: _, ...entry } = read(call, blank(dealerOf(call).id), await bodyOf(call));
  return call.json(call.var.world.of(allowedAddresses).add(entry), 201);
});
service.put(`${LIST}/AddressId/:id`, async (call) => {
  const entry = entryOf(call);
  // read has finished before Object.assign writes, so a refused body leaves the stored entry as it
  // was.
  return call.json(Object.assign(entry, read(call, entry, await bodyOf(call))));
});
service.delete(`${LIST}/AddressId/:id`, (call) => {
  const { Id } = entryOf(call);
  call.var.caller.must('canEditDealerSettings');
  call.var.world.of(allowedAddresses).delete(Id);
  return call.json({});
});

/** The key names an address and a dealer: `203.0.113.7\741` in Base64. */
service.post('/api/v1/Velsor/Checklist/:key', (call) => {
  const [address, dealer] = Buffer.from(call.req.param('key'), 'base64').toString().split('\\');
  const { id } = call.var.caller.dealer(dealer);
  const own = call.var.world.of(allowedAddresses).filter(({ DealerId }) => DealerId === id);
  return call.json(own.some(({ IpAddress }) => plain(IpAddress) === plain(address)));
});

export default service;
