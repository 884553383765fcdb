import type { ConceptKey } from '@/common/config/panel-concepts';
import { inject, type InjectionKey } from 'vue';
import { findItem } from '../compare';
import { pristineOf } from '../concepts';
import type { Panel } from '../panel';
import type { Item } from '../types';

/** The subject of a form: an item of a list, or the record of a concept that is not a list. */
export interface EntityProps {
  panel: Panel;
  concept: ConceptKey;
  entity: Item;
  /** Shows only this field, which has the same value in all items of the list. */
  field?: string;
  forPrint?: boolean;
}

/** Choices by label. A list if labels may not be unique. */
export type Choices = Readonly<Record<string, string>> | readonly { label: string; value: string }[];

export const ENTITY: InjectionKey<Readonly<EntityProps>> = Symbol('entity');

/** Whether it had errors when its form was last open, or the panel has refused it. */
export function isMarkedWrong({ panel, concept, entity }: EntityProps): boolean {
  const marks = panel.session.CONCEPTS?.[concept];
  return (entity.number === undefined ? marks : marks?.NUMBERS?.[Number(entity.number)])?.invalidForm === true;
}

/** Whether the panel has no such field, by its definition. */
export function lacksField({ panel, concept }: EntityProps, field: string): boolean {
  const fields = panel.PDS?.panel_def?.CONCEPTS[concept];
  return fields !== undefined && !(field in fields);
}

/** The item or record as the panel has it. Undefined for a new item. */
export function storedOf({ panel, concept, entity: { number, isNew } }: EntityProps): Item | undefined {
  if (isNew) return undefined;
  const stored = pristineOf(panel, concept);
  return Array.isArray(stored) ? findItem(stored as Item[], 'number', number) : stored;
}

export function useEntity(): Readonly<EntityProps> {
  const entity = inject(ENTITY);
  if (!entity) throw new Error('Fields of a panel stand in a <panel-entity>');
  return entity;
}
