import { comm_path_type, comm_type } from '@/common/filters/systems';
import { sameId } from '@/common/lib/model';
import { findItem } from '@/common/programming/compare';
import { merging, pristineOf } from '@/common/programming/concepts';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';
import { shallowReactive, toRaw } from 'vue';
import { isWrong } from '../full/cards';
import { openOnly } from '../full/list-view';

const CONCEPT = 'communication_paths';

/** Describes a path, as it has no name. */
export const describePath = (path: Item): string => `${comm_path_type(path.path_type)} - ${comm_type(path.comm_type)}`;

/** What kind of path it was before it came first, as the first one is always a primary path. */
const typeBefore = new WeakMap<Item, unknown>();
function beFirst(path: Item, last: Item): void {
  if (toRaw(path) === toRaw(last)) return;
  if (typeBefore.has(toRaw(last))) last.path_type = typeBefore.get(toRaw(last));
  typeBefore.set(toRaw(path), path.path_type);
  path.path_type = 'P';
}

/**
 * Moves a path to another place in the list. The settings move from number to number, so that a send changes the paths
 * that the panel has and creates only the new ones. The transmit delay stays with its place.
 */
export function movePath(panel: Panel, from: number, to: number): void {
  const paths = panel.communication_paths ?? [];
  if (from === to || !paths[from] || !paths[to]) return;
  const places = paths.map(({ number, isNew, trn_delay }) => ({ number, isNew, trn_delay }));
  const refusals = panel.errors?.[CONCEPT] ?? {};
  const marks = paths.map((path) => ({ refused: refusals[path.number!], wrong: isWrong(panel, CONCEPT, path) }));
  const [first] = paths;
  for (const list of [paths, marks] as unknown[][]) list.splice(to, 0, ...list.splice(from, 1));

  merging(() => paths.forEach((path, place) => Object.assign(path, places[place])));
  if (sameId(paths[0].number, 1)) beFirst(paths[0], first);
  for (const [place, path] of paths.entries()) {
    const { refused, wrong } = marks[place];
    panel.touch(CONCEPT, path.number);
    if (refused) refusals[path.number!] = refused;
    else delete refusals[path.number!];
    panel.initializeSessionData(CONCEPT, path.number);
    panel.setInvalidIndicator(wrong, CONCEPT, path.number);
  }
}

const added = new WeakMap<Panel, Map<number, Item>>();
/** The paths that were added here, by the numbers that they had at first. Some may have come back with other edits. */
function addedTo(panel: Panel): Map<number, Item> {
  const known = added.get(toRaw(panel));
  if (known) return known;
  const restored = (panel.communication_paths ?? []).filter(({ isNew }) => isNew);
  const begun = shallowReactive(new Map(restored.map((path) => [Number(path.number), toRaw(path)])));
  added.set(toRaw(panel), begun);
  return begun;
}

export async function addPath(panel: Panel): Promise<void> {
  const path = await panel.newItem(CONCEPT);
  // its number may fill a gap
  panel.communication_paths!.sort((one, other) => Number(one.number) - Number(other.number));
  addedTo(panel).set(Number(path.number), toRaw(path));
  openOnly(panel, CONCEPT, path);
}

/** The place of the number that was added with this path. -1 after it was sent. */
function placeOfNew(panel: Panel, path: Item): number {
  const [number] = [...addedTo(panel)].find(([, one]) => one === toRaw(path)) ?? [];
  return (panel.communication_paths ?? []).findIndex((one) => one.isNew && sameId(one.number, number));
}
export const isAdded = (panel: Panel, path: Item): boolean => placeOfNew(panel, path) >= 0;

/** Until a new order is sent, the panel may have another path under this number. Then the question says so. */
export function deleteQuestion(panel: Panel, path: Item): string {
  const stored = findItem(pristineOf(panel, CONCEPT) as Item[], 'number', path.number);
  const question = `Are you sure you want to delete communication path ${path.number}?`;
  if (!stored || describePath(stored) === describePath(path)) return question;
  return `${question} On the panel it is still ${describePath(stored)}. Send your changes afterwards: then it has the paths that you see here.`;
}

/** A path that was added and moved is first moved back, so that the others are as they were before. */
export async function removePath(panel: Panel, path: Item): Promise<void> {
  const place = placeOfNew(panel, path);
  if (place >= 0) movePath(panel, panel.communication_paths!.indexOf(path), place);
  await panel.deleteItem(CONCEPT, path);
}
