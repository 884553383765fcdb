import { expect, test } from 'vitest';
import { computed } from 'vue';
import { toDefinition } from './definitions';
import { applyEdits, unsentEdits } from './item-edits';
import { Panel } from './panel';

const CONCEPT = 'zone_informations';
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
  for (const edits of kept) {
    const known = count.value;
    applyEdits(panel, edits);
    expect(count.value).toBe(known + 1);
  }
  expect(panel.session.CONCEPTS![CONCEPT]!.invalidForm).toBe(true);
  expect(unsentEdits(panel, [CONCEPT])).toEqual(kept);
});
