/*
 * Checks that unsent edits survive a change of panel object: `unsentEdits` takes them from one
 * `Panel`, and `applyEdits` puts them on a second one that starts without changes. The first test
 * uses a small hand-made panel, the second draws a real form field on panels from the test cloud.
 * In both, the mark of a wrong form has to come along.
 */
import type { ConceptKey } from '@/common/config/panel-concepts';
import { flushPromises, mount } from '@vue/test-utils';
import { Quasar } from 'quasar';
import { expect, test } from 'vitest';
import { computed, h } from 'vue';
import { itemsOf, recordOf } from './concepts';
import { toDefinition } from './definitions';
import PanelEntity from './form/panel-entity.vue';
import ProgrammingField from './form/programming-field.vue';
import { applyEdits, unsentEdits } from './item-edits';
import { Panel } from './panel';
import { programmingCloud } from './testing';
import { openUser } from './user-codes/edit';

const CONCEPT = 'zone_informations';
/**
 * Each call builds a separate panel with the same two zones, so only applied edits can carry
 * changes across.
 */
function open(): Panel {
  const fields = { number: { DISPLAY: {} }, name: { DISPLAY: {} } };
  const definition = toDefinition({
    panel_def: { CONCEPTS: { [CONCEPT]: { DISPLAY: { isArray: true }, ...fields } } },
  });
  const panel = new Panel(null, 'ZN40', 212, undefined, definition);
  panel.setConcept(CONCEPT, [
    { number: '001', name: 'DOOR' },
    { number: '002', name: 'HALL' },
  ]);
  return panel;
}

test('what comes back counts as unsent, with its errors, and is kept again', () => {
  const before = open();
  before.zone_informations!.push({ number: '007', name: 'SHED', isNew: true });
  before.zone_informations![0].name = 'MUCH TOO LONG';
  before.touch(CONCEPT, 1);
  before.initializeSessionData(CONCEPT, 1);
  before.setInvalidIndicator(true, CONCEPT, 1);

  const panel = open();
  const count = computed(() => panel.changesOf(CONCEPT));
  expect(count.value).toBe(0);
  const kept = unsentEdits(before, [CONCEPT]);
  // The count must rise with each edit, for the new zone as for the renamed one, without the
  // caller touching anything.
  for (const edits of kept) {
    const known = count.value;
    applyEdits(panel, edits);
    expect(count.value).toBe(known + 1);
  }
  expect(panel.session.CONCEPTS![CONCEPT]!.invalidForm).toBe(true);
  // A second round has to give equal edits, old values included, or they would wear away each time
  // they are carried over.
  expect(unsentEdits(panel, [CONCEPT])).toEqual(kept);
});

test.each<[ConceptKey, string]>([
  ['user_codes', 'code'],
  ['remote_options', 'crypt_key'],
  ['remote_options', 'app_key'],
])('a secret is never kept, and its form stays wrong until it is typed again: %s %s', async (concept, name) => {
  const { loadPanel } = await programmingCloud();
  async function signIn() {
    const panel = await loadPanel(5001, [concept]);
    // A concept that is a single record has no list, so the record itself is edited.
    const entity = itemsOf(panel, concept)?.[7] ?? recordOf(panel, concept)!;
    if (concept === 'user_codes') openUser(entity);
    async function draw() {
      const page = mount(PanelEntity, {
        props: { panel, concept, entity },
        slots: { default: () => h(ProgrammingField, { name }) },
        global: { plugins: [Quasar as never] },
      });
      await flushPromises();
      return page;
    }
    return { panel, draw, isWrong: () => panel.session.CONCEPTS![concept]!.invalidForm };
  }
  const before = await signIn();
  const form = await before.draw();
  expect(unsentEdits(before.panel, [concept])).toEqual([]);
  await form.get('input').setValue('8642');
  const kept = unsentEdits(before.panel, [concept]);
  // Only the field's name may stay, in `lost`.
  expect(JSON.stringify(kept)).not.toContain('8642');
  form.unmount();

  const after = await signIn();
  for (const edits of kept) applyEdits(after.panel, edits);
  // Twice, since drawing and closing the form must not clear the mark.
  for (const _ of ['drawn', 'drawn again']) {
    expect(after.isWrong()).toBe(true);
    const page = await after.draw();
    expect(page.text()).toContain('not kept');
    page.unmount();
  }
  // Nothing was typed here, yet the item counts as unsent, because `unsentItems` also takes those
  // with lost secrets.
  expect(unsentEdits(after.panel, [concept])).toMatchObject([{ lost: [name] }]);
  const page = await after.draw();
  await page.get('input').setValue('8643');
  await flushPromises();
  expect([page.text().includes('not kept'), after.isWrong()]).toEqual([false, false]);
  page.unmount();
});
