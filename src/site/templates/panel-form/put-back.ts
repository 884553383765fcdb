import type { EntityProps } from '@/common/programming/form/entity';
import type { Item } from '@/common/programming/types';
import { watch } from 'vue';

/**
 * By the rules of the definition, a choice can replace the values of other fields. If the user puts it back, they get
 * back the values that it had replaced.
 */
export function usePutBack(owner: Readonly<EntityProps>, name: string): void {
  const { panel, concept } = owner;
  const rules = panel.session.panelDefRules?.referenceGroups[concept]?.[name]?.defaultRules ?? [];
  const fields = rules.filter((rule) => rule.TARGET_CONCEPT === concept).map((rule) => rule.TARGET_FIELD);
  if (!fields.length) return;

  const take = () => Object.fromEntries(fields.map((field) => [field, owner.entity[field]]));
  /** Still the old values when a choice has just replaced them, as this is updated later. */
  let last: Item = take();
  watch(take, (now) => {
    last = now;
  });
  const before = new Map<unknown, Item>();
  watch(
    () => owner.entity[name],
    (now, was) => {
      if (was === undefined) return; // it was only included
      before.set(was, last);
      const replaced = Object.entries(before.get(now) ?? {}).filter(([field]) => field in owner.entity);
      Object.assign(owner.entity, Object.fromEntries(replaced));
    },
    { flush: 'sync' },
  );
}
