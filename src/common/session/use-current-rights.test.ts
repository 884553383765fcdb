/*
 * Checks that `useCurrentRights` reads the rights anew after a refused call or a return to the
 * window, and does so sparingly. A sign-in against the simulated cloud comes first; then an admin
 * changes the role there, and the event is raised twice. The wrapped `send` counts the `about_me`
 * requests on their way to the cloud.
 */
import { send, transport } from '@/common/api/http';
import { PROPS } from '@/common/config/props';
import { wait } from '@/common/lib/wait';
import { LoginService } from '@/common/sign-in/login-service';
import { expect, test, vi } from 'vitest';
import { effectScope } from 'vue';
import { testCloud } from '../../../cloud/core/testing';
import { useCurrentRights } from './use-current-rights';
import { UserService } from './user-service';

const { fetch, as, turn } = testCloud();
let questions = 0;
transport.send = (request) => {
  if (request.url.includes('about_me')) questions++;
  return fetch(request);
};

// `setSystemTime` moves this clock without firing intervals, so the regular look can't be what
// brings the change.
vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });

/** Three calls at once that this user may never make. */
async function meetRefusals(): Promise<void> {
  const remove = () => send({ method: 'DELETE', url: `${PROPS.apiUrl}/v2/customers/2002` });
  // This `status` is that of the settled promise, not an HTTP status.
  for (const { status } of await Promise.allSettled([remove(), remove(), remove()])) expect(status).toBe('rejected');
}
async function comeBack(): Promise<void> {
  for (const value of ['hidden', 'visible']) {
    Object.defineProperty(document, 'visibilityState', { value, configurable: true });
    document.dispatchEvent(new Event('visibilitychange'));
    await wait(0);
  }
}

test.each([
  ['a refusal', meetRefusals],
  ['a return to the window', comeBack],
])('after %s, what the office has changed counts at once, and is not asked for again and again', async (_, happen) => {
  vi.spyOn(console, 'debug').mockReturnValue();
  await turn('reset');
  const { user } = await as('van+3@example.com');
  UserService.login(user.email, user.authentication_token);
  await LoginService.signInDealerUser(await LoginService.getMyInformation());
  const screen = effectScope();
  screen.run(() => useCurrentRights({ mayStay: () => true, goHome: async () => {} }));
  // Leaves the requests of the sign-in out of the count.
  questions = 0;

  const office = await as('admin@example.com');
  const role = 'dealerApiUrl/api/v1/dealers/741/roles/1101';
  for (const customers_edit of [false, true]) {
    const { data } = await office('GET', role);
    Object.assign(data.user_auth_permissions, { customers_edit });
    await office('PUT', role, data);
    expect(UserService.canEditCustomers()).toBe(!customers_edit);
    // 20 s are more than the 10 s that must lie between reads in doubt, and far less than the
    // regular 300 s.
    vi.setSystemTime(Date.now() + 20_000);
    await happen();
    await expect.poll(() => UserService.canEditCustomers()).toBe(customers_edit);
    // The clock has stood still since the last read, so this asks nothing: two rounds make two
    // questions.
    await happen();
  }
  expect(questions).toBe(2);
  screen.stop();
});
