import type { ConceptKey } from '@/common/config/panel-concepts';
import { notYet } from './not-yet';
import type { Panel } from './panel';
import type { Item } from './types';

export interface ActionItem {
  readonly concept: ConceptKey;
  readonly entity: Item;
  readonly operation: 'DELETE' | 'PUT' | 'POST';
}

/** One request after the other, each when the panel is done with the one before. Resolves with what failed. */
export async function sendSequentially(_panel: Panel, _actions: readonly ActionItem[]): Promise<unknown[]> {
  throw notYet('sendSequentially');
}

/** Writes what changed of a concept whose items the panel takes only one at a time. */
export async function sendThrottledConcept(_panel: Panel, _concept: ConceptKey): Promise<void> {
  throw notYet('sendThrottledConcept');
}

/** Empties the panel's lists before a backup or an old panel's programming is written to it. */
export async function prepForRestore(_panel: Panel, _concepts: readonly ConceptKey[]): Promise<void> {
  throw notYet('prepForRestore');
}
