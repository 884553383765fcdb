/*
 * Checks where the focus ends up after the delay of `focusFirstField`, depending on where it was
 * at the call and where it went meanwhile. The headline and the dialog have a `tabindex`, without
 * which they could not take the focus.
 */
import { nextTick } from 'vue';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { focusFirstField } from './focus';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test.each([
  ['begins at its first field', 'title', 'title', 'name'],
  ['begins there too when a dialog has taken the focus meanwhile', 'title', 'dialog', 'name'],
  ['leaves who types in another field', 'city', 'city', 'city'],
  ['leaves who has gone to a button', 'title', 'menu', 'menu'],
])('a new screen %s', async (_, start, place, expected) => {
  document.body.innerHTML = `
    <h1 id="title" tabindex="-1"></h1><button id="menu"></button>
    <div id="dialog" tabindex="-1"><input id="name" /><input id="city" /></div>`;
  document.getElementById(start)!.focus();
  focusFirstField('name');
  // Lets the function record the starting place before the focus moves. This tick is a promise,
  // which the fake timers don't hold back.
  await nextTick();
  document.getElementById(place)!.focus();
  vi.runAllTimers();
  expect(document.activeElement?.id).toBe(expected);
});
