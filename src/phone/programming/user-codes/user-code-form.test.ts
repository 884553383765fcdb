/*
 * Mounts the user code form inside `PanelEntity` and checks that the code is read-only for a user
 * with a card and can be typed for one without.
 */
import PanelEntity from '@/common/programming/form/panel-entity.vue';
import { programmingCloud } from '@/common/programming/testing';
import type { Item } from '@/common/programming/types';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { mount } from '@vue/test-utils';
import { Quasar } from 'quasar';
import { expect, test } from 'vitest';
import { h } from 'vue';
import { newAppUser } from './app-user';
import UserCodeForm from './user-code-form.vue';

test('the code of a user with a card can not be typed, as the card would open nothing any more', async () => {
  const { loadPanel } = await programmingCloud();
  const panel = await loadPanel(5001);
  const system = ControlSystemsService.systemOf(5001)!;
  const props = { panel, entry: system.panel!, appUser: newAppUser(system) };
  function isLocked(item: Item): boolean {
    // The form goes into the slot, so it is rendered within the entity whose concept and item it
    // edits.
    const page = mount(PanelEntity, {
      props: { panel, concept: 'user_codes', entity: item },
      slots: { default: () => h(UserCodeForm, { ...props, item }) },
      global: { plugins: [Quasar as never] },
    });
    const code = page.findAll('label').find((label) => label.text().startsWith('User Code'))!;
    const { readOnly } = code.find('input').element;
    // The hint about the card must appear exactly when the field is locked, for either user.
    expect(page.text().includes('card')).toBe(readOnly);
    page.unmount();
    return readOnly;
  }
  // The fourth user of this panel has a card and the fifth has none.
  const [withCard, without] = panel.user_codes!.slice(3);
  expect([isLocked(withCard), isLocked(without)]).toEqual([true, false]);
});
