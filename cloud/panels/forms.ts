import type { ProgrammedConcept } from './definitions';
import type { Field, Override } from './fields';
import type { Item, Memory } from './memory';

const overridesOf = (field: Field) =>
  (field.RULES ?? []).flatMap((rule) => {
    if (rule.TYPE !== 'OVERRIDE_FIELD' || !rule.REFERENCE_FIELD) return [];
    const [place, ...names] = rule.REFERENCE_FIELD.split('.');
    return [{ place, names, map: Object.entries(rule.REFERENCE_VALUES_MAP ?? {}) as [string, Override][] }];
  });

const chosen = (map: [string, Override][], value: unknown): Override | undefined =>
  map.find(([values]) => values.split('|').includes(String(value)))?.[1];

/**
 * All forms that a field may have for an item. If the form depends on another concept, all are possible, because that
 * concept may be changed at the same time.
 */
export function formsOf(field: Field, item: Item): Field[] {
  const [override] = overridesOf(field);
  if (!override) return [field];
  if (override.place === 'ITEM') return [chosen(override.map, item[override.names[0]]) ?? field];
  return [field, ...override.map.map(([, form]) => form)];
}

/** The form of a field that fits the panel's current programming. */
export function formNow(field: Field, memory: Memory): Field {
  const override = overridesOf(field).find(({ place }) => place === 'CONCEPTS');
  if (!override) return field;
  const [concept, name] = override.names;
  return chosen(override.map, memory.record(concept as ProgrammedConcept)?.[name]) ?? field;
}
