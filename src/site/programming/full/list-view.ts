import type { ConceptKey } from '@/common/config/panel-concepts';
import { forSearch } from '@/common/lib/search-text';
import { itemsOf } from '@/common/programming/concepts';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';
import { computed, reactive, ref, toRaw, watch } from 'vue';

/** The number of items on one page. More of them are hard to survey, and slow to draw. */
export const PAGE = 5;

type Texts = Record<string, string | undefined>;
const textsOfPanels = new WeakMap<object, Texts>();

/** The search texts for the lists of a panel. They are kept while the user is on another screen. */
function searchTexts(panel: Panel): Texts {
  const known = textsOfPanels.get(toRaw(panel)) ?? reactive<Texts>({});
  textsOfPanels.set(toRaw(panel), known);
  return known;
}

const SEARCH_FIELDS: Partial<Record<ConceptKey, readonly string[]>> = { keyfobs: ['number', 'user_num', 'kf_serial'] };
const nameIn = (concept: ConceptKey) => (concept === 'keyfobs' ? 'number' : 'name');

/** Items without a name are always found. */
function searchFor(panel: Panel, concept: ConceptKey, text: string): (item: Item) => boolean {
  const wanted = forSearch(text.trim());
  const types = concept === 'zone_informations' ? panel.getFieldValues(concept, 'tipe') : [];
  const typeOf = new Map(types.map(({ val, display }) => [val, display]));
  const valuesOf = (item: Item) => [
    ...(SEARCH_FIELDS[concept] ?? ['name', 'number']).map((field) => item[field]),
    typeOf.get(item.tipe),
  ];
  return (item) =>
    !item[nameIn(concept)] ||
    valuesOf(item).some((value) => forSearch(String((value ?? '') as string)).includes(wanted));
}

/**
 * Opens one item and closes the others. Rules show and hide fields for all items of a list at once, as the open one
 * needs them.
 */
export function openOnly(panel: Panel, concept: ConceptKey, wanted?: Item): void {
  for (const item of itemsOf(panel, concept) ?? []) {
    const isWanted = toRaw(item) === toRaw(wanted);
    if (Boolean(item.isOpen) !== isWanted) item.isOpen = isWanted;
  }
}

/**
 * A list as the user sees it: searched, in pages, with one open item. If two lists show items of the same concept,
 * `name` tells their search texts apart.
 */
export function useListView(panel: Panel, concept: ConceptKey, isShown: (item: Item) => boolean, name: string) {
  const texts = searchTexts(panel);
  const shownPage = ref(1);
  const all = computed(() => (itemsOf(panel, concept) ?? []).filter(isShown));
  const open = computed(() => all.value.find(({ isOpen }) => isOpen));

  /** Closes the open item, as no item is open out of sight: so whoever opens one always gets to see it. */
  function turnTo(page: number): void {
    if (open.value) openOnly(panel, concept);
    shownPage.value = page;
  }
  const page = computed({ get: () => shownPage.value, set: turnTo });
  const search = computed({
    get: () => texts[name] ?? '',
    set: (now) => {
      texts[name] = now;
      turnTo(1);
    },
  });

  const matches = computed(() => searchFor(panel, concept, search.value));
  /** The open item stays in the list while it is edited, even if it does not match the search. */
  const found = computed(() =>
    search.value ? all.value.filter((item) => item === open.value || matches.value(item)) : all.value,
  );
  const pages = computed(() => Math.max(1, Math.ceil(found.value.length / PAGE)));
  const shown = computed(() => found.value.slice((page.value - 1) * PAGE, page.value * PAGE));

  watch(pages, (now) => {
    shownPage.value = Math.min(shownPage.value, now);
  });
  // Turns to the page with the open item, also when sending has given the item another place.
  watch(
    () => (open.value ? found.value.indexOf(open.value) : -1),
    (place) => {
      if (place >= 0) shownPage.value = Math.floor(place / PAGE) + 1;
    },
    { immediate: true },
  );

  return reactive({ search, page, pages, all, shown });
}

const keys = new WeakMap<object, number>();
let made = 0;
/** A key for the item's place on the screen. The number would not do, because it changes while it is typed. */
export function keyOf(item: object): number {
  const key = keys.get(toRaw(item)) ?? ++made;
  keys.set(toRaw(item), key);
  return key;
}
