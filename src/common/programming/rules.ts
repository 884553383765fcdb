/*
 * Turns the rule records in a panel's definition into two indexes, both holding the same rule
 * objects. getRules passes each record of the given concepts through annotate, which resolves its
 * paths with placeOf and drops a record that has no usable reference. Then file puts each
 * remaining rule into the list for its type, once under the fields it reads and once under the
 * field it belongs to.
 */
import type { ConceptKey } from '@/common/config/panel-concepts';
import { log } from '@/common/lib/log';
import { copy } from '@/common/lib/model';
import type { Panel } from './panel';
import type {
  AnnotatedTest,
  ConceptDisplay,
  FieldMeta,
  GroupedRules,
  Rule,
  RuleGroup,
  RuleRecord,
  RuleTest,
  RuleType,
} from './types';

/**
 * Parses a path: "ITEM.tipe" means a field of the same item, "CONCEPTS.system_options.arm_mode" one of another concept.
 */
function placeOf(path: string, own: ConceptKey): Pick<AnnotatedTest, 'REF_TYPE' | 'REF_CONCEPT' | 'REF_FIELD'> {
  const [first, second, third] = path.split('.');
  if (first === 'ITEM') return { REF_TYPE: 'ITEM', REF_CONCEPT: own, REF_FIELD: second };
  if (first === 'CONCEPTS') return { REF_TYPE: 'CONCEPTS', REF_CONCEPT: second as ConceptKey, REF_FIELD: third };
  log.debug(`Unrecognized REFERENCE_FIELD: ${first}`);
  return {};
}
const isPlaced = ({ REF_CONCEPT, REF_FIELD }: AnnotatedTest) => Boolean(REF_CONCEPT && REF_FIELD);

/** Undefined for a rule with an invalid path. */
function annotate(record: RuleRecord, TARGET_CONCEPT: ConceptKey, TARGET_FIELD: string): Rule | undefined {
  // The three kinds of reference are taken out of rest, so the rule gets them back only after
  // their paths are resolved.
  const { TYPE, REFERENCE_FIELD, MULTI_REFERENCE, CONDITIONAL_REFERENCES, ...rest } = copy(record);
  const place = (test: RuleTest) => (test.REFERENCE_FIELD ? placeOf(test.REFERENCE_FIELD, TARGET_CONCEPT) : {});
  const rule: Rule = { ...rest, TYPE, TARGET_CONCEPT, TARGET_FIELD };
  // A condition with an invalid path doesn't drop the rule. It stays in this list, and getRules
  // merely skips it when filing.
  if (CONDITIONAL_REFERENCES)
    rule.CONDITIONAL_REFERENCES = CONDITIONAL_REFERENCES.map((test) =>
      test.REFERENCE_FIELD ? { ...test, ...place(test), TYPE, TARGET_CONCEPT, TARGET_FIELD } : test,
    );
  // A single path takes precedence: if a record also has MULTI_REFERENCE, that is left off the
  // rule.
  if (REFERENCE_FIELD) {
    Object.assign(rule, { REFERENCE_FIELD }, placeOf(REFERENCE_FIELD, TARGET_CONCEPT));
    return isPlaced(rule) ? rule : undefined;
  }
  if (!MULTI_REFERENCE) return undefined;
  rule.MULTI_REFERENCE = MULTI_REFERENCE.map((test) => ({ ...test, TYPE, ...place(test) }));
  // One unresolved test drops the whole rule. An empty list passes, since every is true for it.
  return rule.MULTI_REFERENCE.every(isPlaced) ? rule : undefined;
}

const LISTS: Readonly<Record<RuleType, keyof RuleGroup>> = {
  DEFAULT: 'defaultRules',
  OVERRIDE_FIELD: 'overrideFieldRules',
  HIDE: 'hideRules',
  DISABLE: 'disableRules',
};

function file(groups: GroupedRules['targetGroups'], concept: ConceptKey, field: string, rule: Rule): void {
  const fields = (groups[concept] ??= {});
  // The group is created before the type is checked, so a field whose rules all have unknown types
  // still gets four empty lists.
  const group = (fields[field] ??= { defaultRules: [], overrideFieldRules: [], hideRules: [], disableRules: [] });
  if (Object.hasOwn(LISTS, rule.TYPE)) group[LISTS[rule.TYPE as RuleType]].push(rule);
  else log.debug(`Unknown rule type: '${rule.TYPE}'`);
}

/**
 * Copies of a definition's rules with their paths resolved, grouped by the field that they test and by the field that
 * they change.
 */
export function getRules(panel: Panel, concepts: ConceptDisplay | readonly ConceptDisplay[]): GroupedRules {
  const rules = [concepts]
    .flat()
    .flatMap(({ key }) =>
      Object.entries<FieldMeta>(panel.PDS?.panel_def?.CONCEPTS[key] ?? {}).flatMap(([field, { RULES = [] }]) =>
        RULES.flatMap((record) => annotate(record, key, field) ?? []),
      ),
    );
  const groups: GroupedRules = { referenceGroups: {}, targetGroups: {} };
  for (const rule of rules) {
    // A rule with a single reference carries the REF fields itself, so it stands in for its own
    // test here.
    const watched = rule.REF_CONCEPT ? [rule] : (rule.MULTI_REFERENCE ?? []);
    const conditions = (rule.CONDITIONAL_REFERENCES ?? []).filter(isPlaced);
    for (const { REF_CONCEPT, REF_FIELD } of [...watched, ...conditions])
      file(groups.referenceGroups, REF_CONCEPT!, REF_FIELD!, rule);
    file(groups.targetGroups, rule.TARGET_CONCEPT, rule.TARGET_FIELD, rule);
  }
  return groups;
}
