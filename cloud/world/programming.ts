import type { World } from '../core/world';

export type Item = Readonly<Record<string, unknown>>;

/** What the cloud's copy of a panel's programming holds of a concept: its items, in their order. */
export function programmed(_world: World, _panelId: number, _concept: string): readonly Item[] {
  return [];
}
