/*
 * Checks that a page's `save` wins when called from outside, and that a write to a member only the
 * screen has lands in the screen and is rendered.
 */
import { mount } from '@vue/test-utils';
import { expect, test } from 'vitest';
import { defineComponent, h, reactive } from 'vue';
import { extendScreen } from '@/common/lib/extend-screen';

test('a page sees the layer first; the shared screen keeps its own members', async () => {
  const shared = reactive({
    name: 'A',
    save(): string {
      return `shared ${shared.name}`;
    },
    saveTwice(): string {
      return shared.save() + shared.save();
    },
  });
  const page = reactive({
    opened: false,
    save(): string {
      page.opened = true;
      return `phone, then ${shared.save()}`;
    },
  });
  const s = extendScreen(shared, page);
  const shown = mount(defineComponent(() => () => h('p', `${s.name} ${s.opened}`)));
  expect(s.save()).toBe('phone, then shared A');
  // `saveTwice` calls `shared.save` directly and not through the proxy, so the page's `save` stays
  // out of it.
  expect(s.saveTwice()).toBe('shared Ashared A');
  s.name = 'B';
  await shown.vm.$nextTick();
  expect(shared.name).toBe('B');
  expect(shown.text()).toBe('B true');
});
