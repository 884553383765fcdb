import type { StoreItem } from '@/common/api/store';

/** Groups the items by the result of `by`, in the order in which the results first occur. */
function groupsOf(items: readonly StoreItem[], by: (item: StoreItem) => string) {
  const groups = new Map<string, StoreItem[]>();
  for (const item of items) groups.set(by(item), [...(groups.get(by(item)) ?? []), item]);
  return [...groups].map(([name, list]) => ({ name, items: list }));
}

/**
 * The catalogue as the page shows it. Only items of the category "Packages" belong to packages, and some of these to
 * none.
 */
export const categoriesOf = (items: readonly StoreItem[]) =>
  groupsOf(items, ({ category }) => category).map(({ name, items: all }) => ({
    name,
    packages: groupsOf(all, ({ subcategory }) => (name === 'Packages' && subcategory) || ''),
  }));

/** A set in "Packages" that belongs to no package is shown without its part number. */
export function titleOf({ category, subcategory, part_number, name, tw_name }: StoreItem): string {
  const isSet = category === 'Packages';
  const number = isSet && !subcategory && tw_name ? undefined : part_number;
  return [number, isSet ? tw_name : name].filter(Boolean).join(': ');
}

/** The sales app sells only whole packages. A package is ticked if any of its items is offered. */
export const isOffered = (items: readonly StoreItem[], name: string) =>
  items.some(({ subcategory, available }) => subcategory === name && available);

export function syncSubItemsCheck(items: readonly StoreItem[], name: string, isChecked: boolean): void {
  for (const item of items) if (item.subcategory === name) item.available = isChecked;
}
