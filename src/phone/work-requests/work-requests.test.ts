import { transport } from '@/common/api/http';
import { DealerService } from '@/common/customers/dealer-service';
import { createStateRouter } from '@/common/router/router';
import { ROUTER } from '@/common/router/use-states';
import { readUser } from '@/common/session/current-user';
import { UserService } from '@/common/session/user-service';
import { flushPromises, mount } from '@vue/test-utils';
import { expect, test } from 'vitest';
import { createMemoryHistory } from 'vue-router';
import { testCloud } from '../../../cloud/core/testing';
import { useToDoList } from './to-do-list';
import { useWorkRequest } from './work-request';

const { fetch, as, turn } = testCloud();
transport.send = fetch;

/** Opens a screen of service requests, for a technician of dealer 741. */
async function open<Screen>(email: string, useScreen: () => Screen, req_id = 0): Promise<Screen> {
  const { user } = await as(email);
  UserService.login(email, user.authentication_token);
  UserService.setUser(await readUser());
  UserService.enterDealer(new DealerService({ dealer_id: 741 }));
  const router = createStateRouter({
    states: { request: { url: '/:req_id', view: { render: () => null } } },
    home: 'request',
    notFound: 'request',
    history: createMemoryHistory(),
  });
  await router.go('request', { req_id });
  let screen: Screen;
  const setup = () => {
    screen = useScreen();
    return () => null;
  };
  mount({ setup }, { global: { plugins: [router], provide: { [ROUTER as symbol]: router } } });
  await flushPromises();
  return screen!;
}

test('closed requests are shown on demand, for 30 days', async () => {
  const list = await open('tech@example.com', useToDoList);
  const closed = () => list.jobsByDay.flat().filter(({ Status }) => Status === 'closed');
  await expect.poll(() => list.jobsByDay).toHaveLength(3);
  expect(closed()).toEqual([]);
  list.showCompleted = true;
  expect(closed()).toMatchObject([{ Id: 102_004 }]); // 102005 was closed 31 days ago
});

test('a technician who must claim systems gets to a customer only if the cloud lists them', async () => {
  const request = () => open('van+3@example.com', useWorkRequest, 102_006);
  await expect.poll(async () => (await request()).canOpenCustomerInfo).toBe(true);
  await turn('calls', { path: '/customers', status: 200, body: { value: [] }, times: 1 });
  const hidden = await request();
  await expect.poll(() => hidden.request.value).toBeDefined();
  await flushPromises();
  expect([hidden.canOpenCustomerInfo, hidden.canOpenSystemInfo]).toEqual([false, false]);
});
