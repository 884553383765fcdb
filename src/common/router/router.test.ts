/*
 * Tests the state router together with a mounted `StateView` and a history in memory, comparing
 * the text on the screen with the router's current state. `open` starts a router that knows only
 * the sign-in state and gets the others from `allStates`. `load`, `read` and `decide` stand in for
 * slow data, data about a customer and the guard's lookups. Their variables belong to the whole
 * file and keep their values from one test to the next.
 */
import { wait } from '@/common/lib/wait';
import { mount } from '@vue/test-utils';
import { expect, test } from 'vitest';
import { createMemoryHistory } from 'vue-router';
import { noteChange, changeHandlers, stateChange } from './current';
import { createStateRouter, type Decision, type StateChange } from './router';
import { StateView } from './state-view';
import { defineStates } from './states';

const login = defineStates({ login: { url: '/login', view: { render: () => 'Sign in' } } });
let isLoading = false;
/**
 * Sets the flag at once and then takes 100 milliseconds, so a test can wait for the flag and act
 * in the middle of a change. Nothing here clears the flag: a test that polls it again has to do so
 * first.
 */
const load = () => {
  isLoading = true;
  return wait(100);
};
/** What one works on, and what was read for it. */
let context = '';
const reads: string[] = [];
/**
 * Reading alone leaves `context` as it is; only the returned function sets it. This is how the
 * tests tell a customer who was merely read from the one whose screen was opened.
 */
async function read({ id }: { id: string }) {
  reads.push(id);
  if (id === 'slow') await load();
  if (id === 'missing') throw new Error('Nobody knows them');
  return () => void (context = id);
}
const all = defineStates({
  ...login,
  home: { url: '/home/:id', view: { render: () => 'Home' } },
  customer: { url: '/customer/:id', view: { render: () => 'Customer' }, resolve: { read } },
  'customer.users': { url: '/users', view: { render: () => 'Users' } },
  slow: { url: '/slow', view: { render: () => 'Slow' }, resolve: { load } },
});

/** What the guard looks up once it has asked its questions. */
let decide: () => Promise<void> | Decision | void = () => {};

/** A front end that begins at the last of the addresses, and knows only how to sign in. */
async function open(...addresses: string[]) {
  // The last address is where the router begins, and the earlier ones are what `back` leads to.
  const history = createMemoryHistory();
  for (const address of addresses) history.push(address);
  const fetched: string[] = [];
  const allStates = async () => {
    fetched.push('all');
    return all;
  };
  const table = { states: login, allStates, home: 'login', notFound: 'login' } as const;
  // Reports that the questions are over first, then notes the change, and only then answers with
  // whatever `decide` gives.
  const guard = (change: StateChange, asked: () => void) => (asked(), noteChange(change), decide());
  const router = createStateRouter({ ...table, guard, ...changeHandlers, history });
  await router.findAddress();
  const page = mount(StateView, { global: { plugins: [router] } });
  await router.vueRouter.isReady();
  return { router, page, fetched };
}

test('the first screen fetches no other states; the first way elsewhere does, by name or by Back', async () => {
  const { router, page, fetched } = await open('/login');
  expect([page.text(), fetched]).toEqual(['Sign in', []]);
  expect(await router.go('home', { id: 7 })).toBe(true);
  expect([page.text(), router.current.value.params.id]).toEqual(['Home', '7']);

  // Here the unknown state is reached by its address in the history, not by its name.
  const other = await open('/home/8', '/login');
  other.router.back();
  await expect.poll(() => other.page.text()).toBe('Home');
  expect(other.router.current.value.params.id).toBe('8');
});

test.each([
  ['/home/7', 'home'],
  ['/nowhere', 'login'],
])('%s, opened first, leads to %s', async (address, name) => {
  const { router } = await open(address);
  expect(router.current.value.name).toBe(name);
});

test('new parameters for a screen do not hold who is on the way elsewhere', async () => {
  const { router, page } = await open('/home/7');
  // Not awaited, so that the parameters change while the slow screen is still loading.
  const leaving = router.go('slow');
  await expect.poll(() => isLoading).toBe(true);
  await router.rename({ id: 8 });
  expect([await leaving, page.text()]).toEqual([true, 'Slow']);
});

test('one works on what the open screen is about, whatever changes fail or are given up', async () => {
  const { router } = await open('/home/7');
  // Without a handler, vue-router writes the expected error to the console.
  router.vueRouter.onError(() => {});
  await router.go('customer', { id: 'Ann' });
  isLoading = false;
  const left = router.go('customer', { id: 'slow' });
  await expect.poll(() => isLoading).toBe(true);
  // Takes over while the slow customer is still being read. That read goes on to its end but must
  // not set `context`.
  expect(await router.go('customer.users', { id: 'Ann' })).toBe(true);
  await left;
  expect(await router.go('customer', { id: 'missing' })).toBe(false);
  expect([context, router.current.value.name]).toEqual(['Ann', 'customer.users']);
  // Ann is in the list once: going to the users of the same customer does not read her again.
  expect(reads).toEqual(['Ann', 'slow', 'missing']);
});

test('a change that fails, or that somebody does not wait for, leaves them where they were', async () => {
  const { router, page } = await open('/slow', '/home/7');
  router.vueRouter.onError(() => {});
  await router.go('customer', { id: 'missing' });
  expect(stateChange?.next).toBe('home');
  // The guard sends the change back to the screen it came from, which has to leave the noted state
  // as it was too.
  decide = () => ({ to: 'home' });
  await router.go('customer', { id: 'Ann' });
  decide = () => {};
  expect([stateChange?.next, router.isUnderWay()]).toEqual(['home', false]);

  // One way out goes by name, the other back to `/slow`, the earlier address in the history.
  for (const leave of [() => void router.go('slow'), () => router.back()]) {
    isLoading = false;
    leave();
    await expect.poll(() => isLoading).toBe(true);
    router.stay();
    // Longer than the 100 milliseconds of `load`, so the abandoned change has had time to end and
    // would show if it still counted.
    await wait(150);
    expect([page.text(), stateChange?.next, router.isLoading.value]).toEqual(['Home', 'home', false]);
  }
  expect(await router.go('customer', { id: 'Ann' })).toBe(true);
});

test('who enters the address of the open screen once more is asked nothing, and it stays as it is', async () => {
  // The same address is in the history twice, so going back is a navigation to the screen that is
  // already open.
  const { router, page } = await open('/customer/Ann', '/customer/Ann');
  const screen = page.element;
  const before = reads.length;
  let questions = 0;
  decide = () => {
    questions++;
  };
  router.back();
  await wait(20);
  decide = () => {};
  // The same element means that the screen was not drawn anew, which would lose what was typed
  // there.
  expect([questions, reads.length, page.element === screen]).toEqual([0, before, true]);
  expect(await router.go('home', { id: 7 })).toBe(true);
});

test('once the user has agreed to leave a screen it takes no more text, and the next one counts as loading', async () => {
  const { router } = await open('/home/7');
  const field = document.body.appendChild(document.createElement('main'));
  // `dispatchEvent` returns false if a handler has cancelled the event, that is, if the text is
  // refused.
  const isTaken = () => field.dispatchEvent(new InputEvent('beforeinput', { bubbles: true, cancelable: true }));
  expect([isTaken(), router.isLoading.value]).toEqual([true, false]);
  decide = () => wait(50);
  const leaving = router.go('customer', { id: 'Ann' });
  // After 10 of the 50 milliseconds the guard has already called `asked` but is still looking
  // things up: the user has agreed, and the old screen is still open.
  await wait(10);
  expect([isTaken(), router.isLoading.value]).toEqual([false, true]);
  await leaving;
  expect([isTaken(), router.isLoading.value]).toEqual([true, false]);
});
