import { transport } from '@/common/api/http';
import { PROPS } from '@/common/config/props';
import { programmingCloud } from '@/common/programming/testing';
import { LoginService } from '@/common/sign-in/login-service';
import { openSystem } from '@/common/systems/testing';
import { expect, test, vi } from 'vitest';
import { effectScope } from 'vue';
import { useCustomerLogin } from './customer-login';

/** Tries again after each failure that is reported to the user. */
async function logIn(): Promise<void> {
  const refused = vi.fn<() => void>();
  const progress = effectScope().run(() => useCustomerLogin(undefined, refused, () => {}))!;
  await expect.poll(() => progress.value.is === 'open' || refused.mock.calls.length > 0).toBe(true);
  if (progress.value.is !== 'open') await logIn();
}

test.each([
  ['was made, and only the answer got lost', true, 0],
  ['was made, and the network is away for longer', true, 1],
  ['was not made', false, 0],
])('a login that %s: in the end there is exactly one', async (_, done, failedLooks) => {
  const cloud = await programmingCloud();
  Object.assign(PROPS, { initialConnectionWatcherInterval: 1 });
  await openSystem(5013, 2002);
  const countLogins = async () => (await LoginService.getLoggedInPerson()).length;
  const before = await countLogins();

  await cloud.turn('calls', { path: 'TempAppUser/Create', status: 0, done });
  const { send } = transport;
  let toFail = 0;
  transport.send = (request) => {
    if (request.url.includes('TempAppUser/Create')) toFail = failedLooks;
    else if (toFail-- > 0) return Promise.reject(new Error('The network is away'));
    return send(request);
  };

  await logIn();
  expect(await countLogins()).toBe(before + 1);
});

test('a login opens even if the line was gone while it was made', async () => {
  const cloud = await programmingCloud();
  Object.assign(PROPS, { initialConnectionWatcherInterval: 1 });
  await openSystem(5013, 2002);
  await cloud.turn('calls', { path: 'TempAppUser/Status', status: 0, times: 2 });
  const progress = effectScope().run(() => useCustomerLogin(undefined, vi.fn<() => void>(), () => {}))!;
  await expect.poll(() => progress.value.is).toBe('open');
});
