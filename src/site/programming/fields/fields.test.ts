/*
 * Mounts the fields of panels from a simulated cloud and checks what drawing them does to the
 * panel's state. The widgets are stubbed, so what counts is the number of drawn fields, the
 * attributes passed to the widgets, and whether a concept became dirty or invalid. Each test sets
 * up its own cloud, loads a panel, mounts an entry and waits a turn before it looks.
 */
import type { ConceptKey } from '@/common/config/panel-concepts';
import { itemsOf, recordOf } from '@/common/programming/concepts';
import { runForeignConceptRules } from '@/common/programming/foreign-rules';
import type { Panel } from '@/common/programming/panel';
import { programmingCloud } from '@/common/programming/testing';
import type { Item } from '@/common/programming/types';
import { mount } from '@vue/test-utils';
import { Quasar } from 'quasar';
import { expect, test, vi } from 'vitest';
import { nextTick } from 'vue';
import ItemEntry from '../full/item-entry.vue';
import RecordFields from './record-fields.vue';
import { nextTurn } from './turns';

// Runs the callback at once, so that nextTurn waits only for its timer and not for a frame.
vi.stubGlobal('requestAnimationFrame', (run: () => void) => run());
/**
 * Draws nothing, but what a field passes to its widget can still be read from $attrs. The last
 * test also finds the widgets by this object.
 */
const bare = { inheritAttrs: false, render: () => null };
/** The tests are about rules and validation, not about the look of the widgets. */
const global = { plugins: [Quasar as never], stubs: { QInput: bare, QSelect: bare, QToggle: bare } };

/** Leaves out items that differ from another one only in what they are called. */
function kindsOf(items: readonly Item[]): Item[] {
  // Of the serial number only the first two characters count: 1234 and 1299 are of one kind, 2234
  // is of another.
  const kind = ({ number: _number, name: _name, serial_no, ...rest }: Item) =>
    JSON.stringify({ ...rest, serial: String(serial_no).slice(0, 2) });
  // A later item of the same kind replaces the earlier one in the map, so one item per kind
  // remains.
  return [...new Map(items.map((item) => [kind(item), item])).values()];
}

/**
 * Gives the number of fields drawn for all kinds of items together. Zero means that nothing
 * appeared, which the caller treats as trouble.
 */
async function look(panel: Panel, concept: ConceptKey): Promise<number> {
  let drawn = 0;
  // A concept without a list gets a single round with undefined, which draws its record instead.
  for (const item of itemsOf(panel, concept) ? kindsOf(itemsOf(panel, concept)!) : [undefined]) {
    if (item) item.isOpen = true;
    const page = item
      ? mount(ItemEntry, { props: { panel, concept, item }, global })
      : mount(RecordFields, { props: { panel, concept }, global });
    await nextTurn();
    await nextTick();
    drawn += page.findAll('.prop').length;
    page.unmount();
    if (item) item.isOpen = false;
  }
  return drawn;
}

test.each([
  [5001, 'ZQ580'],
  [5009, 'SkyvaneV'],
  [5011, 'NetvaneQ'],
  [5013, 'ZN40'],
])(
  'opening all fields of panel %i, a %s, neither changes anything nor causes errors',
  async (id) => {
    const { loadPanel } = await programmingCloud();
    const panel = await loadPanel(id);
    runForeignConceptRules(panel);
    // The length of a list decides even if it is 0, so empty lists are left out and are not looked
    // up as records.
    const shown = panel.fullProgrammingConceptsWithDisplay
      .map(({ key }) => key)
      .filter((concept) => itemsOf(panel, concept)?.length ?? recordOf(panel, concept));
    const troubled: ConceptKey[] = [];
    for (const concept of shown) {
      const drawn = await look(panel, concept);
      // Collects the concepts instead of stopping at the first, so that a failure names all of
      // them.
      if (!drawn || panel.isDirty(concept) || panel.session.CONCEPTS![concept]!.invalidForm) troubled.push(concept);
    }
    expect(troubled).toEqual([]);
  },
  60_000,
);

test("a communicator can't change the zones of the panel that it reports for", async () => {
  const { loadPanel } = await programmingCloud();
  const panel = await loadPanel(5009);
  // Tells whether all fields of a zone are locked. The check of the length is needed because
  // every() is also true for no fields at all.
  const isClosed = async (number: string) => {
    const item = panel.zone_informations!.find((zone) => zone.number === number)!;
    const page = mount(ItemEntry, { props: { panel, concept: 'zone_informations', item }, global });
    await nextTurn();
    const fields = page.findAllComponents(bare).map(({ vm }) => vm.$attrs.readonly ?? vm.$attrs.disable);
    page.unmount();
    return fields.length > 0 && fields.every(Boolean);
  };
  expect([await isClosed('001'), await isClosed('201')]).toEqual([true, false]);
});
