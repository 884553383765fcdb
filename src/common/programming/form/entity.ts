import type { ConceptKey } from '@/common/config/panel-concepts';
import { inject, type InjectionKey } from 'vue';
import type { Panel } from '../panel';
import type { Item } from '../types';

/** What a form is about: one item of a list, or the record of a concept that is none. */
export interface EntityProps {
  panel: Panel;
  concept: ConceptKey;
  entity: Item;
  /** Only this field is shown, and it is the same in every item of the list. */
  field?: string;
  forPrint?: boolean;
}

/** What can be chosen, by label; as a list where two labels may be the same. */
export type Choices = Readonly<Record<string, string>> | readonly { label: string; value: string }[];

export const ENTITY: InjectionKey<Readonly<EntityProps>> = Symbol('entity');

/** Something was wrong with it when its form was last open, or the panel refused it. */
export function isMarkedWrong({ panel, concept, entity }: EntityProps): boolean {
  const marks = panel.session.CONCEPTS?.[concept];
  return (entity.number === undefined ? marks : marks?.NUMBERS?.[Number(entity.number)])?.invalidForm === true;
}

export function useEntity(): Readonly<EntityProps> {
  const entity = inject(ENTITY);
  if (!entity) throw new Error('Fields of a panel stand in a <panel-entity>');
  return entity;
}
