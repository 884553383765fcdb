/*
 * Checks that the service waits for every promise before it reports errors, and refuses unsuitable
 * input without waiting.
 */
import { expect, test } from 'vitest';
import { QueueService } from './queue-service';

const { waitForAllPromisesToResolve } = QueueService;

test('errors come once nothing is running any more, each at the place of its promise', async () => {
  let settled = false;
  const slow = new Promise<void>((done) => {
    setTimeout(() => {
      settled = true;
      done();
    }, 5);
  });
  // The second promise is already rejected while `slow` needs 5 ms more. `settled` would still be
  // false if the first error ended the wait.
  const result = waitForAllPromisesToResolve([slow, Promise.reject('refused'), Promise.resolve(1)]);
  await expect(result).rejects.toEqual([undefined, 'refused', undefined]);
  expect(settled).toBe(true);
});

test.each([
  ['one promise', Promise.resolve(1)],
  ['an empty list', []],
])('%s that succeeds gives no value', async (_, promises) => {
  await expect(waitForAllPromisesToResolve(promises)).resolves.toBeUndefined();
});

// The list with a number also holds a promise that never settles, so the case would time out if
// the entries were checked after waiting.
test.each([
  ['nothing', undefined, 'No promises provided.'],
  ['null', null, 'Not all promises are valid.'],
  ['a list with a number', [new Promise(() => {}), 5], 'Not all promises are valid.'],
])('%s is refused at once', async (_, promises, reason) => {
  await expect(waitForAllPromisesToResolve(promises)).rejects.toBe(reason);
});
