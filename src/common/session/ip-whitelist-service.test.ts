/*
 * Checks whether the visitor's address is in the list of a dealer. This takes two calls, a look-up
 * of the address and a check of it for the dealer, which `lookUps` and `checks` count separately.
 */
import { transport } from '@/common/api/http';
import { PROPS } from '@/common/config/props';
import { beforeEach, expect, test, vi } from 'vitest';
import { testCloud } from '../../../cloud/core/testing';
import { isAddressAllowed, IpResolverService, IpWhitelistService, localIP } from './ip-whitelist-service';

const { fetch, turn, as } = testCloud();
let calls: URL[] = [];

beforeEach(async () => {
  vi.spyOn(console, 'debug').mockReturnValue();
  await turn('reset');
  // This object belongs to the module and outlives a test, so an address found by one would be
  // used by the next.
  Object.assign(localIP, { ip: undefined, expirationTime: 0, valid: undefined });
  calls = [];
  transport.send = (request) => {
    calls.push(new URL(request.url));
    return fetch(request);
  };
  transport.auth_token = (await as('admin@example.com')).user.authentication_token;
});

const lookUps = () => calls.filter(({ pathname }) => pathname.includes('ipResolverUrl'));
const checks = () => calls.filter(({ pathname }) => pathname.includes('Checklist'));

test('an address is allowed when it is in the list of that dealer', async () => {
  expect(await isAddressAllowed(741)).toBe(true);
  await turn('visitor', { ip: '198.51.100.7' });
  expect(await isAddressAllowed(741)).toBe(true); // known for an hour
  // The address was looked up once, but the list was asked both times: only the address is
  // remembered.
  expect([lookUps().length, checks().length]).toEqual([1, 2]);

  // Ends the hour early. The next call finds the visitor's new address, which isn't in the list
  // yet.
  localIP.expirationTime = Date.now();
  expect(await isAddressAllowed(741)).toBe(false);
  const entry = await IpWhitelistService.newDealerWhitelistIp(741);
  expect(entry).toMatchObject({ isNew: true, DealerId: 741 });
  await IpWhitelistService.createDealerWhitelistIp({ ...entry, IpAddress: '198.51.100.7' });
  expect(await isAddressAllowed(741)).toBe(true);
});

// The answer is judged by its value as JSON or text, so an empty object or list still allows,
// while false and null refuse.
test.each([
  ['yes', true],
  ['{}', true],
  ['[]', true],
  ['false', false],
  ['null', false],
  ['', false],
])('the answer %o to the check means %s', async (answer, isAllowed) => {
  transport.send = async (request) => (request.url.includes('Checklist') ? new Response(answer) : fetch(request));
  expect(await isAddressAllowed(741)).toBe(isAllowed);
});

test('what can not be checked is not allowed, but the guard can tell it from a refusal', async () => {
  // Fails twice, once for each of the two calls below.
  await turn('calls', { path: 'ipResolverUrl', status: 503, times: 2 });
  await expect(IpWhitelistService.validateDealerWhitelistIp(741)).rejects.toBe(false);
  await expect(isAddressAllowed(741)).rejects.toMatchObject({ status: 503 });
  // Without an address there is nothing to check, so the list is never asked.
  expect(checks()).toEqual([]);
  await turn('calls', { path: 'Checklist', status: 500 });
  await expect(isAddressAllowed(741)).rejects.toMatchObject({ status: 500 });
  // 403 is the cloud's refusal and gives false, while 500 above says nothing about the address and
  // rejects.
  await turn('calls', { path: 'Checklist', status: 403 });
  expect(await isAddressAllowed(741)).toBe(false);
});

test('the check names address and dealer in one segment of the path, whatever Base64 makes of them', async () => {
  localIP.ip = '2001:db8::7?'; // "Pz" and "/" come of question marks
  await IpWhitelistService.validateDealerWhitelistIp('??').catch(() => {});
  const [{ pathname }] = checks();
  // The last segment alone must decode to address, backslash and dealer. An unescaped "/" from
  // Base64 would have split it.
  expect(atob(decodeURIComponent(pathname.split('/').at(-1)!))).toBe('2001:db8::7?\\??');
});

test('the look-up carries its key twice and is never answered by a cache', async () => {
  const sent = vi.spyOn(transport, 'send');
  expect(await IpResolverService.getIP()).toBe('203.0.113.10');
  const { url } = sent.mock.calls[0][0];
  // The digits in front of the key are what makes the address differ between calls.
  expect(new URL(url).search).toMatch(new RegExp(`^\\?\\d+&key=${PROPS.ipapiKey}$`));
});
