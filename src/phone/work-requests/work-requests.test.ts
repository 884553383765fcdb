/*
 * Runs `useToDoList` and `useWorkRequest` in a mounted view, with a real router on in-memory
 * history and a test cloud instead of the network. `open` signs a user in, enters dealer 741, goes
 * to the request state and returns what the composable gave. The tests share the cloud,
 * `transport` and `alerts`: one that changes a request or replaces `transport.send` puts it back
 * at its end, and expected alerts are removed with `splice`.
 */
import { transport } from '@/common/api/http';
import { DealerService } from '@/common/customers/dealer-service';
import { wait } from '@/common/lib/wait';
import { changeHandlers, noteChange, useRouter } from '@/common/router/current';
import { createStateRouter } from '@/common/router/router';
import { StateView } from '@/common/router/state-view';
import { ROUTER } from '@/common/router/use-states';
import { readUser } from '@/common/session/current-user';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { showFailure } from '@/common/ui/failures';
import { untilSaved } from '@/common/ui/leaving';
import { flushPromises, mount } from '@vue/test-utils';
import { expect, test } from 'vitest';
import { createMemoryHistory } from 'vue-router';
import { testCloud } from '../../../cloud/core/testing';
import { useToDoList } from './to-do-list';
import { useWorkRequest } from './work-request';

const { fetch, as, turn } = testCloud();
transport.send = fetch;

/**
 * Kept outside `open` so that a test can navigate after the screen is there. Each `open` replaces
 * it.
 */
let router: ReturnType<typeof createStateRouter<{ home: { url: '/home' }; request: { url: '/:req_id' } }>>;
/** Opens a screen of service requests, for a technician of dealer 741. */
async function open<Screen>(email: string, useScreen: () => Screen, req_id = 0): Promise<Screen> {
  const { user } = await as(email);
  UserService.login(email, user.authentication_token);
  UserService.setUser(await readUser());
  UserService.enterDealer(new DealerService({ dealer_id: 741 }));
  let screen!: Screen;
  const setup = () => {
    // Runs only when `StateView` mounts the request view, so `screen` has no value before `mount`
    // below. Inside `setup`, lifecycle hooks have a component to attach to.
    screen = useScreen();
    return () => null;
  };
  router = createStateRouter({
    states: { home: { url: '/home', view: { render: () => null } }, request: { url: '/:req_id', view: { setup } } },
    async guard(change) {
      noteChange(change);
      // A change of state can't complete until this promise settles. The test that leaves during a
      // save goes through here.
      await untilSaved(change);
    },
    ...changeHandlers,
    home: 'home',
    notFound: 'home',
    history: createMemoryHistory(),
  });
  useRouter(router);
  // The state is entered before mounting, so the first rendering already shows the request view
  // and not home.
  await router.go('request', { req_id });
  mount(StateView, { global: { plugins: [router], provide: { [ROUTER as symbol]: router } } });
  await flushPromises();
  return screen;
}

test('closed requests are shown on demand, for 30 days', async () => {
  const list = await open('tech@example.com', useToDoList);
  const closed = () => list.jobsByDay.flat().filter(({ Status }) => Status === 'closed');
  // Waits for the three days first. On a list that is still empty, the next check would pass
  // without proving anything.
  await expect.poll(() => list.jobsByDay).toHaveLength(3);
  expect(closed()).toEqual([]);
  list.showCompleted = true;
  // `toMatchObject` also compares the length of arrays, so a second closed request would fail
  // here.
  expect(closed()).toMatchObject([{ Id: 102_004 }]); // 102005 was closed 31 days ago
});

test('a technician who must claim systems gets to a customer only if the cloud lists them', async () => {
  const request = () => open('van+3@example.com', useWorkRequest, 102_006);
  // Each attempt of the poll opens the request anew.
  await expect.poll(async () => (await request()).canOpenCustomerInfo).toBe(true);
  // Applies to one call only: the next request for customers succeeds but lists nobody.
  await turn('calls', { path: '/customers', status: 200, body: { value: [] }, times: 1 });
  const hidden = await request();
  await expect.poll(() => hidden.request.value).toBeDefined();
  // Lets pending answers be handled first; otherwise false might only mean that the customers have
  // not arrived yet.
  await flushPromises();
  expect([hidden.canOpenCustomerInfo, hidden.canOpenSystemInfo]).toEqual([false, false]);
});

type Page = ReturnType<typeof useWorkRequest>;
test.each<[when: string, what: string, method: string, work: (page: Page) => Promise<unknown>]>([
  ['a note is saved', 'given to a colleague', 'PUT', (page) => page.notes.save()],
  ['the technician returns', 'given to a colleague', 'PUT', (page) => page.request.read()],
  ['it is to be closed', 'deleted', 'DELETE', (page) => page.completeJob().catch(showFailure)],
])('when %s, the page says that the request was %s, and the typed note stays', async (_, what, method, work) => {
  const page = await open('tech@example.com', useWorkRequest, 102_001);
  await expect.poll(() => page.request.value).toBeDefined();
  const ada = await as('admin@example.com');
  const path = 'dealerApiUrl/api/v1/ServiceRequests/102001';
  const { data } = await ada('GET', path);
  // Happens behind the page's back: PUT moves the request to technician 31004, DELETE removes it.
  // The page still holds the old record.
  await ada(method, path, { ...data, TechnicianId: 31_004 });

  page.additionalNotes = 'The key hangs left';
  await work(page);
  expect(page).toMatchObject({ loss: `This request was ${what} meanwhile`, additionalNotes: 'The key hangs left' });
  // The loss is told on the page itself, so no alert may appear as well, even where `showFailure`
  // handles the rejection.
  expect(alerts).toEqual([]);
  // Restores the record, after the DELETE too, because the tests that follow use the same cloud.
  await ada('PUT', path, data);
});

test('a request that was given away opens also while a note on it is being saved', async () => {
  const page = await open('tech@example.com', useWorkRequest, 102_003);
  await expect.poll(() => page.request.value).toBeDefined();
  const ada = await as('admin@example.com');
  const path = 'dealerApiUrl/api/v1/ServiceRequests/102003';
  const { data } = await ada('GET', path);
  await ada('PUT', path, { ...data, TechnicianId: 31_004 });

  // Delays each request by 50 ms, so that the save is still under way when the router leaves the
  // page.
  transport.send = (request) => wait(50).then(() => fetch(request));
  page.additionalNotes = 'The key hangs left';
  // Not awaited here, since the navigation has to start before the save ends.
  const saving = page.notes.save();
  await router.go('home');
  // The elements are evaluated in order: first the way back to the request, which succeeds, then
  // the result of the save, which is false.
  expect([await router.go('request', { req_id: 102_003 }), await saving]).toEqual([true, false]);
  const text = `The note for ${data.CustomerName} could not be saved`;
  // The page was left, so the failure arrives as an alert that names the customer. `splice(0)`
  // also empties the shared list.
  expect(alerts.splice(0)).toMatchObject([
    { text, json: new Error('This request was given to a colleague meanwhile') },
  ]);
  transport.send = fetch;
  await ada('PUT', path, data);
});

test('a refusal for another reason does not count as the loss of a request', async () => {
  const page = await open('tech@example.com', useWorkRequest, 102_003);
  await expect.poll(() => page.request.value).toBeDefined();
  // Refuses one call while the request still belongs to the technician.
  await turn('calls', { path: 'ServiceRequests/102003', status: 403, times: 1 });
  await page.notes.save();
  // `loss` stays empty, and the refusal shows up as exactly one alert instead.
  expect([page.loss, alerts.splice(0).length]).toEqual(['', 1]);
});
