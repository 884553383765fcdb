import type { Form } from '@/common/forms/form';
import { sameId } from '@/common/lib/model';
import { GYBusService } from '@/common/systems/bus-addresses';
import { computed, toRaw, watch } from 'vue';
import { PanelDefRuleService } from '../apply-rules';
import { incoming, itemsOf } from '../concepts';
import type { RuleGroup } from '../types';
import type { EntityProps } from './entity';

const isPresent = (value: unknown) => value !== undefined && value !== null && value !== '';

/** Rules write what other rules watch. Those that never agree are stopped. */
const DEEPEST = 20;
let depth = 0;

/**
 * Keeps a form in step with the definition of its panel: rules fill a new item, and hide, disable and redraw fields
 * whenever something changes that they look at. All is done before the change itself returns.
 */
export function useEntityRules(props: EntityProps, form: Form): void {
  const { panel, concept, field } = props;
  const number = computed(() => (field || props.entity.number === undefined ? undefined : Number(props.entity.number)));
  panel.initializeSessionData(concept, number.value, field);
  if (!props.forPrint && number.value !== undefined) (panel.touched[concept] ??= new Set()).add(number.value);

  const { referenceGroups, targetGroups } = panel.session.panelDefRules!;
  /** The fields that rules look at, each with the rules that do. */
  const watched = new Map<string, RuleGroup>(Object.entries(referenceGroups[concept] ?? {}));

  function run(group: RuleGroup | undefined, ...kinds: (keyof RuleGroup)[]): void {
    for (const kind of kinds) {
      // What is shown of a field is the same for all items: the first that is open decides.
      const of = kind === 'overrideFieldRules' && props.entity.isOpen ? undefined : number.value;
      if (group?.[kind].length) PanelDefRuleService.processRules(group[kind], panel, of);
    }
  }

  if (props.forPrint) {
    for (const group of watched.values()) run(group, 'hideRules');
    return;
  }

  /** Two items with one number: whose form is wrong can't be said. */
  const isUnique = () =>
    number.value === undefined ||
    itemsOf(panel, concept)?.filter((item) => sameId(item.number, number.value)).length === 1;
  function mark(): void {
    if (isUnique()) panel.setInvalidIndicator(form.invalid, concept, number.value, field);
  }

  function renumber(before: unknown): void {
    const now = number.value;
    const slots = panel.session.CONCEPTS?.[concept]?.NUMBERS;
    if (now !== undefined && !sameId(now, before)) {
      const isGone = !itemsOf(panel, concept)?.some((item) => sameId(item.number, before));
      if (slots && isPresent(before) && isGone) delete slots[Number(before)];
      panel.initializeSessionData(concept, now, field);
      for (const [name, group] of watched) if (name !== 'number') run(group, 'hideRules');
    }
    const slot = now === undefined ? undefined : panel.session.CONCEPTS?.[concept]?.NUMBERS?.[now];
    if (slot && concept === 'device_informations' && panel.isZQ580Family(panel.panel_model))
      slot.isGYDeviceNum = GYBusService.GYBusNumbers.includes(now!);
    if (panel.isSharedConcept(concept)) panel.updateItemsAvailable(concept);
    mark();
  }

  function changed(name: string, before: unknown, isSameEntity: boolean): void {
    if (depth >= DEEPEST) return;
    depth++;
    try {
      const group = watched.get(name);
      if (name === 'number') renumber(before);
      run(group, 'overrideFieldRules');
      const isTyped = isSameEntity && isPresent(before);
      if (!incoming.isMerging && (props.entity.isNew || isTyped)) run(group, 'defaultRules');
      run(group, 'hideRules', 'disableRules');
    } finally {
      depth--;
    }
  }

  // A new item has its first values from the cloud's template; what follows from them is written once.
  if (props.entity.isNew)
    for (const group of Object.values(targetGroups[concept] ?? {}))
      run(group, 'defaultRules', 'hideRules', 'disableRules');

  for (const name of new Set([...watched.keys(), ...(number.value === undefined ? [] : ['number'])])) {
    watch(
      () => ({ entity: toRaw(props.entity), value: props.entity[name] }),
      (now, before) => {
        const isSameEntity = before?.entity === now.entity;
        if (!before || !isSameEntity || before.value !== now.value) changed(name, before?.value, isSameEntity);
      },
      { immediate: true, flush: 'sync' },
    );
  }
  watch(() => form.invalid, mark, { immediate: true });
}
