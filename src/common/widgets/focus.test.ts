import { afterEach, expect, test, vi } from 'vitest';
import { beginAt } from './focus';

vi.useFakeTimers();
afterEach(() => vi.useRealTimers());

test('a new screen begins at its first field, unless somebody types in another by then', () => {
  document.body.innerHTML = '<h1 tabindex="-1"></h1><input id="name" /><input id="city" />';
  const beginIn = (start: string) => {
    document.querySelector<HTMLElement>(start)!.focus();
    beginAt('name');
    vi.runAllTimers();
    return document.activeElement?.id;
  };
  expect(beginIn('h1')).toBe('name');
  expect(beginIn('#city')).toBe('city');
});
