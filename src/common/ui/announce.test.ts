/*
 * Checks that announce keeps repeated messages apart and removes them after its delay, using fake
 * timers.
 */
import { expect, test, vi } from 'vitest';
import { announce } from './announce';

test('screen readers are told each of several messages, and find none of them later', () => {
  vi.useFakeTimers();
  const region = document.querySelector('[role=status]')!;
  // The repeated text must give a second element.
  const said = ['Prices Saved', 'Reports Saved', 'Reports Saved'];
  said.forEach(announce);
  expect([...region.children].map((one) => one.textContent)).toEqual(said);
  vi.runAllTimers();
  expect(region.textContent).toBe('');
  vi.useRealTimers();
});
