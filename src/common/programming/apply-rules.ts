/*
 * Evaluates the rules of a panel definition against a panel's values and acts on the fields they
 * target: it writes defaults, replaces display data, or sets the hidden and disabled flags.
 * `processRules` looks up the reference and the target anew for each rule, packs them into a
 * `Case` and hands it to the function that `ACTS` holds for the rule's type. A rule may read what
 * an earlier one wrote, so their order matters. Hiding and disabling are worked out from all such
 * rules of the target field, not just the one at hand.
 */
import type { ConceptKey } from '@/common/config/panel-concepts';
import { log } from '@/common/lib/log';
import { isNumber } from '@/common/lib/numbers';
import { toRaw } from 'vue';
import { findItem } from './compare';
import { itemsOf, recordOf } from './concepts';
import type { Panel } from './panel';
import { getRules } from './rules';
import type { AnnotatedTest, FieldMeta, Item, Rule } from './types';

/** An item or a record, or a list of all items whose forms are open. */
type Entity = Item | Item[];
const listed = (entity: Entity | undefined): Item[] => [entity ?? []].flat();
const numberOf = ({ number }: Item) => (number === undefined ? undefined : Number(number));

/**
 * Gives a record, the one item with the number, open or not, or without a number the list of open
 * items. That list may be empty, which is still truthy for callers.
 */
function entityOf(panel: Panel, concept: ConceptKey | undefined, number?: number): Entity | undefined {
  if (!concept) return undefined;
  const items = itemsOf(panel, concept);
  if (!items) return recordOf(panel, concept);
  if (number !== undefined) return findItem(items, 'number', number);
  // `isOpen` is read from the raw list, so that a running effect does not come to depend on it.
  // The item itself is taken from `items`, so writes to it stay reactive.
  return toRaw(items).flatMap<Item>(({ isOpen }, place) => (isOpen ? items[place] : []));
}

function readReference(panel: Panel, test: AnnotatedTest, entity: Entity | undefined): unknown {
  const { REF_TYPE, REF_CONCEPT, REF_FIELD = '' } = test;
  if (REF_TYPE === 'CONCEPTS')
    return panel.isBusy(REF_CONCEPT) ? null : (recordOf(panel, REF_CONCEPT!)?.[REF_FIELD] ?? null);
  // A list of open items has no single value, so it reads as null, just like a missing field.
  return Array.isArray(entity) ? null : (entity?.[REF_FIELD] ?? null);
}

// Comparing. A text never equals a number, but ranges compare both by their numeric value.

const asNumber = (value: unknown) => (value === null || value === '' ? 0 : Number(value));

/**
 * Bounds may come in either order: "20-10" gives [10, 20]. Parts after the second are ignored.
 */
function rangeOf(text: string): readonly [number, number] | undefined {
  const bounds = text.split('-').slice(0, 2);
  if (bounds.length < 2 || !bounds.every(isNumber)) return undefined;
  const [one, other] = bounds.map(Number);
  return one < other ? [one, other] : [other, one];
}
const isInside = (value: unknown, [low, high]: readonly [number, number]) =>
  asNumber(value) >= low && asNumber(value) <= high;
/**
 * Null and empty text count as 0. Text that is no number becomes NaN, which is neither inside nor
 * outside.
 */
const isOutside = (value: unknown, [low, high]: readonly [number, number]) =>
  asNumber(value) < low || asNumber(value) > high;

/**
 * Only the first key is looked at. The search starts at its second character, so "-5" is a
 * negative number and "1-5" a range.
 */
const isRangeMap = (map: object) => (Object.keys(map)[0] ?? '').indexOf('-', 1) > 0;
const alternatives = (key: string) => key.split('|');

function holdsInMap(value: unknown, OPERATOR: string, map: object): boolean {
  const keys = Object.keys(map);
  if (isRangeMap(map)) {
    // A range map needs exactly one key without a comma. Otherwise the condition is unmet, even
    // for "!=".
    const range = keys.length === 1 && !keys[0].includes(',') ? rangeOf(keys[0]) : undefined;
    return range !== undefined && (OPERATOR === '==' ? isInside : isOutside)(value, range);
  }
  // Keys are texts, so "1|2" fits the value "1" but not the number 1. An empty map is unmet for
  // both operators.
  return keys.length > 0 && keys.flatMap(alternatives).some((one) => one === value) === (OPERATOR === '==');
}
const holdsInList = (value: unknown, OPERATOR: string, list: readonly unknown[]) =>
  list.includes(value) === (OPERATOR === '==');
const isOutsideAll = (value: unknown, ranges: string) => {
  // "1-5,10-20" is met by 7 and not by 12. One part that cannot be read as a range makes the test
  // true.
  const all = ranges.split(',').map(rangeOf);
  return all.some((range) => !range) || all.every((range) => isOutside(value, range!));
};

/** The whole value must match. An invalid pattern matches nothing. */
function matches(value: unknown, pattern: string): boolean {
  try {
    // The group makes the anchors cover every alternative: without it, "A|B" would also match
    // "AX". A null value is tested as the text "null".
    return new RegExp(`^(?:${pattern})$`).test(String(value));
  } catch {
    return false;
  }
}

/** Whether a value meets the condition of a rule, or of a part of it. Incomplete rules are never met. */
function isMet(test: AnnotatedTest, value: unknown): boolean {
  const { TYPE, OPERATOR = '', REFERENCE_VALUES_MAP: map, REFERENCE_VALUES_ARRAY: list } = test;
  // Rules that write a value are tested against the keys of their map, the others against a list
  // or ranges.
  const writes = TYPE === 'DEFAULT' || TYPE === 'OVERRIDE_FIELD';
  if (OPERATOR === 'IN_PATTERN' || OPERATOR === 'NOT_IN_PATTERN') {
    const pattern = TYPE === 'DEFAULT' ? test.REFERENCE_PATTERN_TARGET_VALUE?.pattern : test.REFERENCE_PATTERN;
    return pattern !== undefined && matches(value, pattern) === (OPERATOR === 'IN_PATTERN');
  }
  if (OPERATOR !== '==' && OPERATOR !== '!=') return false;
  if (writes) return map !== undefined && holdsInMap(value, OPERATOR, map);
  if (TYPE === 'DISABLE' && OPERATOR === '!=' && test.REFERENCE_VALUES_RANGE !== undefined)
    return isOutsideAll(value, test.REFERENCE_VALUES_RANGE);
  return list !== undefined && holdsInList(value, OPERATOR, list);
}

function conditionsMet(panel: Panel, { CONDITIONAL_REFERENCES = [] }: Rule, number?: number): boolean {
  return CONDITIONAL_REFERENCES.every((test) => {
    const { TYPE, OPERATOR = '', REF_CONCEPT, REFERENCE_VALUES_ARRAY: list } = test;
    // A condition of another type or operator, or without a list, counts as met and does not block
    // the rule.
    const isTested = (TYPE === 'DEFAULT' || TYPE === 'OVERRIDE_FIELD') && ['==', '!='].includes(OPERATOR) && list;
    if (!isTested) return true;
    return holdsInList(readReference(panel, test, entityOf(panel, REF_CONCEPT, number)), OPERATOR, list);
  });
}

const read = (panel: Panel, test: AnnotatedTest, number?: number) =>
  readReference(panel, test, entityOf(panel, test.REF_CONCEPT, number));

/** Whether any of these rules applies, of those that hide (or disable) a field. */
const anyHolds = (panel: Panel, rules: readonly Rule[], number?: number) =>
  rules.some((rule) => {
    const { MULTI_REFERENCE: parts, MULTI_REFERENCE_OPERATOR } = rule;
    // Only an explicit false from `isSet` makes a reference unknown, and a test on it fails. Under
    // AND, one such part is enough to fail the rule.
    const isKnown = ({ REF_CONCEPT, REF_FIELD }: AnnotatedTest) =>
      panel.isSet?.(REF_CONCEPT!, REF_FIELD!, number) !== false;
    const holds = (test: AnnotatedTest) => isKnown(test) && isMet(test, read(panel, test, number));
    if (!parts) return holds(rule);
    return MULTI_REFERENCE_OPERATOR === 'AND' ? parts.every(holds) : parts.some(holds);
  });

// Applying rules

interface Case {
  readonly panel: Panel;
  readonly rule: Rule;
  readonly reference: Entity | undefined;
  readonly target: Entity | undefined;
  readonly number?: number;
  readonly meta?: FieldMeta;
}

/** The first entry for the value. For ranges and other comparisons there is only one entry. */
function entryFor<T>(map: Record<string, T>, OPERATOR: string | undefined, value: unknown): T | undefined {
  // For "!=" the key says what the value must not be, so the only entry holds the result.
  const entries = Object.entries(map);
  if (OPERATOR !== '==' || isRangeMap(map)) return entries[0]?.[1];
  return entries.find(([key]) => alternatives(key).some((one) => one === value))?.[1];
}

function applyDefault({ panel, rule, target, meta }: Case): void {
  const { OPERATOR, REFERENCE_VALUES_MAP: map = {}, TARGET_FIELD, SKIP_IF_VALID } = rule;
  const pattern = meta?.DISPLAY.PATTERN;
  for (const item of listed(target)) {
    // Each target item is compared with the reference item of its own number, so the reference in
    // the `Case` is not used here.
    const number = numberOf(item);
    const reference = entityOf(panel, rule.REF_CONCEPT, number);
    const value = readReference(panel, rule, reference);
    const isRight = SKIP_IF_VALID === true && pattern !== undefined && matches(item[TARGET_FIELD] ?? null, pattern);
    // A default never adds a field that the item lacks.
    if (!reference || !(TARGET_FIELD in item) || isRight || !isMet(rule, value)) continue;
    if (!conditionsMet(panel, rule, number)) continue;
    const isPattern = OPERATOR === 'IN_PATTERN' || OPERATOR === 'NOT_IN_PATTERN';
    // With several entries, "!=" does not tell which value to write.
    if (!isPattern && OPERATOR === '!=' && Object.keys(map).length !== 1) continue;
    item[TARGET_FIELD] = isPattern ? rule.REFERENCE_PATTERN_TARGET_VALUE?.value : entryFor(map, OPERATOR, value);
  }
}

/** Replaces the field's whole display record, because the fields on the screen watch for a new one. */
function overrideField({ panel, rule, reference, meta }: Case): void {
  // The display data belongs to the field, not to an item, so the first open item decides for all.
  const [entity] = listed(reference);
  const map = rule.REFERENCE_VALUES_MAP as Record<string, Pick<FieldMeta, 'DISPLAY' | 'VALUES'>> | undefined;
  if (!entity || !map || !meta) return;
  const value = readReference(panel, rule, entity);
  if (!isMet(rule, value) || !conditionsMet(panel, rule, numberOf(entity))) return;
  const entry = entryFor(map, rule.OPERATOR, value);
  if (!entry) return;
  meta.DISPLAY = entry.DISPLAY;
  meta.VALUES = entry.VALUES;
}

const rulesFor = ({ panel, rule }: Case) =>
  panel.session.panelDefRules?.targetGroups[rule.TARGET_CONCEPT]?.[rule.TARGET_FIELD];

function flag(
  panel: Panel,
  { TARGET_CONCEPT, TARGET_FIELD }: Rule,
  name: 'hiddenByRule' | 'disabledByRule',
  now: boolean,
  number?: number,
): void {
  // This has to come first, as the lines below take the session entries for granted.
  panel.initializeSessionData(TARGET_CONCEPT, number, TARGET_FIELD);
  const concept = panel.session.CONCEPTS![TARGET_CONCEPT]!;
  const fields = number === undefined ? concept.FIELDS! : concept.NUMBERS![number].FIELDS;
  fields[TARGET_FIELD][name] = now;
}

function hide(one: Case): void {
  const { panel, rule, target } = one;
  // All hide rules count, so a rule that does not hold cannot show a field that another one hides.
  const rules = rulesFor(one)?.hideRules ?? [];
  for (const item of listed(target)) {
    const number = numberOf(item);
    // A field that `isSet` reports as set stays visible, whatever the rules say.
    const isChosen = panel.isSet?.(rule.TARGET_CONCEPT, rule.TARGET_FIELD, number) === true;
    flag(panel, rule, 'hiddenByRule', !isChosen && anyHolds(panel, rules, number), number);
  }
}

/** Applies to all items of the concept at once. The item checked last decides. */
function disable(one: Case): void {
  const { panel, rule, reference, number } = one;
  // With no item open there is nothing to judge by, and the flag keeps its former state.
  if (Array.isArray(reference) && !reference.length) return;
  flag(panel, rule, 'disabledByRule', anyHolds(panel, rulesFor(one)?.disableRules ?? [], number));
}

const ACTS: Readonly<Record<string, (one: Case) => void>> = {
  DEFAULT: applyDefault,
  OVERRIDE_FIELD: overrideField,
  HIDE: hide,
  DISABLE: disable,
};

/** Applies rules to a panel, synchronously. With a number, only for that item. */
function processRules(rules: readonly Rule[], panel: Panel, entityNumber?: string | number): void {
  const number = entityNumber === undefined ? undefined : Number(entityNumber);
  for (const rule of rules) {
    const { TYPE, TARGET_CONCEPT, TARGET_FIELD, MULTI_REFERENCE } = rule;
    const reference = entityOf(panel, rule.REF_CONCEPT, number);
    const isHeld = itemsOf(panel, TARGET_CONCEPT) ?? recordOf(panel, TARGET_CONCEPT);
    // A rule with several parts may lack a reference of its own, as each part names one.
    if ((!reference && !MULTI_REFERENCE) || !isHeld) {
      log.debug(`A rule for ${TARGET_CONCEPT} ${TARGET_FIELD} has nothing to look at`);
      continue;
    }
    const target = entityOf(panel, TARGET_CONCEPT, number);
    const meta = panel.PDS?.getConceptFieldMeta(TARGET_CONCEPT, TARGET_FIELD);
    // Types without an entry are skipped. `hasOwn` keeps inherited names like "toString" from
    // being taken for one.
    const act = Object.hasOwn(ACTS, TYPE) ? ACTS[TYPE] : undefined;
    act?.({ panel, rule, reference, target, number, meta });
  }
}

export const PanelDefRuleService = { getRules, processRules };
