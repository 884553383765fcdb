/*
 * Builds the content of the style guide's pages as groups of cards. Each page has a `read`
 * function, so its lists are only loaded when it is called. Cards come either from names written
 * here or from the data lists, and both ways end in `card`, which derives the title from the id.
 * Samples are only named here; `sampleOf` finds them later and throws if there is none.
 */
import { hyphenscoretospaces, titlecase } from '@/common/filters/text';
import { type Chip, getStyleData, type StyleData, type Widget } from './data';
import { iconOf, type Picture, pictureOf } from './icons';

export interface Card {
  id: string;
  title: string;
  /**
   * Each `name` has the form "folder/file", like the names from `sampleNames`.
   */
  samples?: { name: string; title?: string; details?: string }[];
  chips?: Chip[];
  pictures?: Picture[];
  widget?: Widget;
  footer?: string;
}
export interface Group {
  title?: string;
  cards: Card[];
}

const readable = (name: string) => titlecase(hyphenscoretospaces(name));
/**
 * The type of `content` leaves out `id` and `title`, so the spread is not meant to replace them.
 */
const card = (id: string, content: Omit<Card, 'id' | 'title'>): Card => ({ id, title: readable(id), ...content });

/**
 * Each state of a component becomes one sample of its card. The type is reached through
 * `StyleData`, as `Component` is not exported.
 */
const componentCard = ({ object_name, footer_detail, object_data }: StyleData['layout']['atoms'][number]) =>
  card(object_name, {
    samples: object_data.input_states.map(({ state_name, markup, details }) => ({
      name: markup,
      title: state_name,
      details,
    })),
    footer: footer_detail,
  });
/**
 * Only the form list has molecules and organisms. They follow the atoms in the same group, so that
 * the simplest parts come first.
 */
const components = async (file: 'layout' | 'notification' | 'form'): Promise<Group[]> =>
  (await getStyleData(file)).map((group) => ({
    title: readable(group.object_title),
    cards: [...group.atoms, ...('molecules' in group ? [...group.molecules, ...group.organisms] : [])].map(
      componentCard,
    ),
  }));

/** A card for each of these samples. They all come from the folder `name`. */
const folder = (name: string, cards: string[], title?: string): Group => ({
  title,
  cards: cards.map((id) => card(id, { samples: [{ name: `${name}/${id}` }] })),
});

const GRID = ['media-queries', 'grid-options', 'grid-example', 'nesting-columns', 'column-offset', 'panel'];

/** The pages in their order, with their content. The menu uses the same list. */
export const PAGES = [
  {
    state: 'styleguide.home',
    title: 'Home',
    read: async () => [folder('home', ['foundation', 'file-structure', 'code-style'])],
  },
  {
    state: 'styleguide.colors',
    title: 'Color Palette',
    read: async () => [
      { cards: (await getStyleData('color')).map(({ family_name, chips }) => card(family_name, { chips })) },
    ],
  },
  {
    state: 'styleguide.typography',
    title: 'Typography',
    read: async () => [
      {
        cards: (await getStyleData('typography')).map(({ object_name, markup, details }) =>
          card(object_name, { samples: [{ name: markup }], footer: details }),
        ),
      },
    ],
  },
  {
    state: 'styleguide.buttons',
    title: 'Buttons',
    read: async () => [folder('buttons', ['basic', 'default', 'primary', 'destructive'])],
  },
  {
    state: 'styleguide.layout',
    title: 'Layout',
    // The grid samples have a folder of their own, so `panel` becomes `grid/panel` and not
    // `layout/panel`. Their group comes before those from the list.
    read: async () => [folder('grid', GRID, 'Grid'), ...(await components('layout'))],
  },
  { state: 'styleguide.forms', title: 'Forms', read: () => components('form') },
  { state: 'styleguide.notification', title: 'Notification', read: () => components('notification') },
  {
    state: 'styleguide.icons',
    title: "Icons & SVG's",
    // Both lists are requested at once, but the icons come first whichever arrives earlier. All
    // families share one group without a title.
    async read() {
      const [icons, svgs] = await Promise.all([getStyleData('icon'), getStyleData('svg')]);
      return [
        {
          cards: [
            ...icons.map((family) =>
              card(family.family_name, { pictures: family.icons.map(iconOf), footer: family.details }),
            ),
            ...svgs.map((family) =>
              card(family.family_name, { pictures: family.svg_list.map(pictureOf), footer: family.details }),
            ),
          ],
        },
      ];
    },
  },
  {
    state: 'styleguide.components',
    title: 'Components',
    read: async () => [folder('components', ['data-table', 'dialog', 'charts', 'states', 'working-on-it'])],
  },
  {
    state: 'styleguide.directives',
    title: 'Directives',
    // `code_example` is already the full name of a sample, so no folder is put before it.
    read: async () => [
      {
        cards: (await getStyleData('directive')).map(({ name, info }) =>
          card(name, { widget: info, samples: [{ name: info.code_example }] }),
        ),
      },
    ],
  },
  {
    state: 'styleguide.cssUtility',
    title: 'CSS Utilities',
    read: async () => [folder('css-utilities', ['spacing-and-text'])],
  },
] as const satisfies readonly { state: string; title: string; read: () => Promise<Group[]> }[];
