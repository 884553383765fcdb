/*
 * Checks that the layout of a page survives in localStorage: which cards are collapsed, the order
 * of cards in their lists, and the class words of the body. The tests compare what is shown with
 * the exact JSON under each key, so a change of the stored form fails here.
 */
import { mount } from '@vue/test-utils';
import { Quasar } from 'quasar';
import { beforeEach, expect, test } from 'vitest';
import { nextTick } from 'vue';
import { toggleStateService } from '../toggle-state-service';
import Card from './card.vue';
import SortPortlets from './sort-portlets.vue';

const plugins = { global: { plugins: [[Quasar, {}] as never] } };
beforeEach(() => localStorage.clear());

const openCard = () => mount(Card, { ...plugins, props: { id: 'address', title: 'Address', collapse: 'collapsed' } });
const isOpen = (card: ReturnType<typeof openCard>) => card.get('button').attributes('aria-expanded');

test('a card opens as the user left it, not as the page wants it', async () => {
  const card = openCard();
  expect(isOpen(card)).toBe('false');
  await card.get('button').trigger('click');
  // Stored is whether the card is collapsed, the opposite of `aria-expanded`.
  expect(JSON.parse(localStorage.panelCollapseState)).toEqual({ address: false });
  card.unmount();
  expect(isOpen(openCard())).toBe('true');
});

test('cards stand in their stored order, without those that are gone; the arrow keys move them', async () => {
  localStorage.portletState = JSON.stringify({ left: ['gone', 'b', 'a'] });
  const page = mount(SortPortlets, { ...plugins, props: { lists: { left: ['a', 'b', 'new'], right: [] } } });
  const order = () => page.findAll('button').map((one) => one.attributes('aria-label'));
  // The unknown id 'gone' is dropped, and 'new', which has no stored place, comes first.
  expect(order()).toEqual(['Move new', 'Move b', 'Move a']);
  await page.findAll('button')[2].trigger('keydown', { key: 'ArrowRight' });
  await nextTick();
  // The third button, 'a', went to the other list. The move also stores the cleaned order, without
  // 'gone'.
  expect(JSON.parse(localStorage.portletState)).toEqual({ left: ['new', 'b'], right: ['a'] });
});

test('class words of the body are whole words', () => {
  // 'ab' is added twice but removed once, and must be gone without cutting into 'abc'.
  for (const word of ['a', 'ab', 'abc', 'ab']) toggleStateService.addState(word);
  toggleStateService.removeState('ab');
  expect(localStorage.toggleState).toBe('"a abc"');
  const body = document.createElement('body');
  toggleStateService.restoreState(body);
  expect(body.className).toBe('a abc');
  for (const word of ['a', 'abc']) toggleStateService.removeState(word);
  expect(localStorage.toggleState).toBe('""');
  toggleStateService.restoreState(body);
});
