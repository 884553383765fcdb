import type { Form } from '@/common/forms/form';
import { isBlank, sameId } from '@/common/lib/model';
import { computed, onMounted, toRaw, watch } from 'vue';
import { PanelDefRuleService } from '../apply-rules';
import { itemsWithDefaults, incoming, itemsOf } from '../concepts';
import type { RuleGroup } from '../types';
import { noteDrawn, sightWith } from '../identity/sight';
import { connectingFields, followConnection, followingFields } from '../wiring';
import type { EntityProps } from './entity';
import { followChange } from './put-back';

/** Rules change fields that other rules watch. This limit stops endless loops between contradicting rules. */
const DEEPEST = 20;
let depth = 0;

/**
 * Applies the rules of the panel's definition to a form: they fill in a new item, and hide, disable and redraw fields
 * whenever a field that they depend on changes. This happens synchronously.
 */
export function useEntityRules(props: EntityProps, form: Form): void {
  const { panel, concept, field } = props;
  const number = computed(() => (field || props.entity.number === undefined ? undefined : Number(props.entity.number)));
  panel.initializeSessionData(concept, number.value, field);
  const touch = () => {
    if (number.value !== undefined) panel.touch(concept, number.value);
  };
  if (!props.forPrint) {
    const isEdited = sightWith(props.entity) && !props.entity.isNew && panel.isDirty(concept, 'number', number.value);
    if (number.value !== undefined && !isEdited) noteDrawn(panel, props.entity);
    touch();
  }

  const { referenceGroups, targetGroups } = panel.session.panelDefRules!;
  /** The fields that rules depend on, each with these rules. */
  const watched = new Map<string, RuleGroup>(Object.entries(referenceGroups[concept] ?? {}));

  function run(group: RuleGroup | undefined, ...kinds: (keyof RuleGroup)[]): void {
    for (const kind of kinds) {
      // The display of a field is shared by all items, so the first open item decides.
      const of = kind === 'overrideFieldRules' && props.entity.isOpen ? undefined : number.value;
      if (group?.[kind].length) PanelDefRuleService.processRules(group[kind], panel, of);
    }
  }

  if (props.forPrint) {
    for (const group of watched.values()) run(group, 'hideRules');
    return;
  }

  const slotOf = (one: unknown) => panel.session.CONCEPTS?.[concept]?.NUMBERS?.[Number(one)];
  const isUnique = () =>
    number.value === undefined ||
    itemsOf(panel, concept)?.filter((item) => sameId(item.number, number.value)).length === 1;

  /** If a new item has the number of another one, its errors are marked under that number until it gets its own. */
  function mark(): void {
    itemsWithDefaults.add(toRaw(props.entity));
    const slot = slotOf(number.value);
    if (!isUnique() && props.entity.isNew && slot) slot.ownInvalidForm ??= slot.invalidForm ?? false;
    if (isUnique() || props.entity.isNew) panel.setInvalidIndicator(form.invalid, concept, number.value, field);
  }
  function giveBack(claimed: unknown): void {
    const slot = slotOf(claimed);
    if (slot?.ownInvalidForm === undefined) return;
    panel.setInvalidIndicator(slot.ownInvalidForm, concept, String(claimed));
    delete slot.ownInvalidForm;
  }

  function renumber(before: unknown): void {
    const now = number.value;
    const slots = panel.session.CONCEPTS?.[concept]?.NUMBERS;
    if (now !== undefined && !sameId(now, before)) {
      const isGone = !itemsOf(panel, concept)?.some((item) => sameId(item.number, before));
      if (slots && !isBlank(before) && isGone) panel.removeBubbleUpErrors(concept, before as string);
      giveBack(before);
      panel.initializeSessionData(concept, now, field);
      touch();
      for (const [name, group] of watched) if (name !== 'number') run(group, 'hideRules');
    }
    if (!isBlank(before)) mark();
  }

  /** After an edit, other fields get their default values, or those that they had with this choice before. */
  function follow(name: string, before: unknown): void {
    const { entity } = props;
    const group = watched.get(name);
    const rules = (group?.defaultRules ?? []).filter(({ TARGET_CONCEPT }) => TARGET_CONCEPT === concept);
    const fields = [...rules.map(({ TARGET_FIELD }) => TARGET_FIELD), ...followingFields(concept, name)];
    followChange({ panel, concept, item: entity, field: name, fields }, before, () => {
      if (entity.isNew || !isBlank(before)) run(group, 'defaultRules');
      if (!field) followConnection(panel, concept, entity, name, before);
    });
  }

  const isBeginning = () => props.entity.isNew === true && !itemsWithDefaults.has(toRaw(props.entity));
  function changed(name: string, before: unknown, isSameEntity: boolean): void {
    if (depth >= DEEPEST) return;
    depth++;
    try {
      const group = watched.get(name);
      if (name === 'number') renumber(before);
      run(group, 'overrideFieldRules');
      if (!incoming.isMerging && isSameEntity) follow(name, before);
      else if (!incoming.isMerging && isBeginning()) run(group, 'defaultRules');
      run(group, 'hideRules', 'disableRules');
    } finally {
      depth--;
    }
  }

  // A new item has its first values from the cloud. Default values that depend on them are written once.
  if (props.entity.isNew)
    for (const group of Object.values(targetGroups[concept] ?? {})) {
      if (isBeginning()) run(group, 'defaultRules');
      run(group, 'hideRules', 'disableRules');
    }

  const alsoWatched = number.value === undefined ? [] : ['number', ...connectingFields(concept)];
  for (const name of new Set([...watched.keys(), ...alsoWatched])) {
    watch(
      () => ({ entity: toRaw(props.entity), value: props.entity[name] }),
      (now, before) => {
        const isSameEntity = before?.entity === now.entity;
        if (!before || !isSameEntity || before.value !== now.value) changed(name, before?.value, isSameEntity);
      },
      { immediate: true, flush: 'sync' },
    );
  }
  // A refusal no longer applies once the user has restored the panel's own values.
  const isEdited = () =>
    props.entity.isNew === true ||
    (number.value === undefined ? panel.isDirty(concept) : panel.isDirty(concept, 'number', number.value));
  if (!field)
    watch(isEdited, (isIt) => {
      if (isIt) return;
      panel.clearErrors(concept, props.entity.number as string | undefined);
      mark();
    });

  // After mounting, as the fields first read the old marks.
  onMounted(mark);
  watch(() => [form.invalid, toRaw(props.entity)], mark);
}
