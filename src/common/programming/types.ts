import type { UntypedRecord } from '@/common/api/resource';
import type { ConceptKey } from '@/common/config/panel-concepts';
import type { ITEM_KEYS } from './item-keys';

// What is programmed

/** An item of a list, or the record of a concept that is not a list. */
export interface Item extends UntypedRecord {
  /** As the panel writes it, usually with leading zeros: "005". */
  number?: string | number;
  /** Created here and not yet on the panel. Never sent, never compared. */
  isNew?: boolean;
  /** Its form is open. Never sent, never compared. */
  isOpen?: boolean;
}

export type ConceptValue = Item | Item[] | string[];

/** The state of a zone, as the panel reports it. Kept in `panel.statuses`, as it is not programming. */
export interface ZoneStatus {
  readonly number: string;
  readonly status: string;
}

type ListKey = Exclude<keyof typeof ITEM_KEYS, 'capabilities' | 'feature_keys' | 'zone_statuses'>;

/** The programming by concept. A concept that was never read is missing. */
export type ConceptValues = { [Key in ListKey]?: Item[] } & {
  [Key in Exclude<ConceptKey, ListKey | 'feature_keys' | 'zone_statuses'>]?: Item;
} & { feature_keys?: string[] };

/** A read from the panel or a send. */
export interface PanelWork {
  /** What it does, for the user. */
  readonly banner: string;
  /** It reads or sends the whole programming. */
  readonly isAll: boolean;
  readonly isSend?: boolean;
}

// The definition of a model and its firmware

interface FieldDisplay {
  NAME?: string;
  Data_Type?: string;
  PLACEHOLDER?: string;
  MAXLENGTH?: number;
  ZEROPAD?: number;
  /** Must match the whole value, although it has no anchors. */
  PATTERN?: string;
  ISIPV6?: boolean;
  Default_Value?: unknown;
  FORM_GROUP?: string;
  ORDER?: number;
  TOOLTIP?: string;
  VALIDATION_MSG?: string;
}

export interface FieldMeta {
  DISPLAY: FieldDisplay;
  /** The stored value for each label. */
  VALUES?: Record<string, unknown>;
  RULES?: readonly RuleRecord[];
}

export interface ConceptDisplay {
  /** Written by `getConceptsWithDisplay`. */
  key: ConceptKey;
  NAME?: string;
  isArray?: boolean;
  /** "Y": shown in full programming. */
  FULL?: string;
  ORDER?: number;
}

type ConceptMeta = { DISPLAY: ConceptDisplay } & Record<string, FieldMeta>;

/**
 * The definition of one panel. Its rules change the `DISPLAY` and `VALUES` of fields in place, so no two panels may
 * share it.
 */
export interface PanelDefinition {
  panel_def?: {
    CONCEPTS: Partial<Record<ConceptKey, ConceptMeta>>;
    CONFIG?: Record<string, string>;
  };
  hardwareProperties?: { Model?: string; Family?: string };
  firmwareVersion?: number | string;
  panel_version?: string;

  getConcepts(): ConceptKey[];
  /** The display records themselves, each with its `key`. */
  getConceptsWithDisplay(): ConceptDisplay[];
  getConceptFieldMeta(concept: string, field: string): FieldMeta | undefined;
  getConfigItemValues(name: string): string | undefined;
}

// Rules between fields

export type RuleType = 'DEFAULT' | 'OVERRIDE_FIELD' | 'HIDE' | 'DISABLE';

/** Common to rules, their parts and their conditions: the field that is tested, and the test. */
export interface RuleTest {
  OPERATOR?: string;
  REFERENCE_FIELD?: string;
  REFERENCE_VALUES_MAP?: Record<string, unknown>;
  REFERENCE_VALUES_ARRAY?: readonly unknown[];
  REFERENCE_VALUES_RANGE?: string;
  REFERENCE_PATTERN?: string;
  REFERENCE_PATTERN_TARGET_VALUE?: { pattern: string; value: unknown };
}

export interface RuleRecord extends RuleTest {
  TYPE: string;
  MULTI_REFERENCE?: readonly RuleTest[];
  MULTI_REFERENCE_OPERATOR?: string;
  CONDITIONAL_REFERENCES?: readonly RuleTest[];
  SKIP_IF_VALID?: unknown;
}

/** A test with the place of the field that it tests. */
export interface AnnotatedTest extends RuleTest {
  TYPE?: string;
  REF_TYPE?: 'ITEM' | 'CONCEPTS';
  REF_CONCEPT?: ConceptKey;
  REF_FIELD?: string;
  TARGET_CONCEPT?: ConceptKey;
  TARGET_FIELD?: string;
}

/** A rule with the fields that it tests and the field that it changes. */
export interface Rule extends AnnotatedTest {
  TYPE: string;
  TARGET_CONCEPT: ConceptKey;
  TARGET_FIELD: string;
  MULTI_REFERENCE?: AnnotatedTest[];
  MULTI_REFERENCE_OPERATOR?: string;
  CONDITIONAL_REFERENCES?: AnnotatedTest[];
  SKIP_IF_VALID?: unknown;
}

export interface RuleGroup {
  defaultRules: Rule[];
  overrideFieldRules: Rule[];
  hideRules: Rule[];
  disableRules: Rule[];
}

type RuleGroups = Partial<Record<ConceptKey, Record<string, RuleGroup>>>;

export interface GroupedRules {
  /** By the field that is tested. */
  referenceGroups: RuleGroups;
  /** By the field that is changed. */
  targetGroups: RuleGroups;
}

// What the forms remember about a panel besides its programming

interface FieldSession {
  invalidForm?: boolean;
  hiddenByRule?: boolean;
  disabledByRule?: boolean;
}

interface ItemSession {
  invalidForm?: boolean;
  /** The item's own state, while `invalidForm` says that a new item has the same number. */
  ownInvalidForm?: boolean;
  FIELDS: Record<string, FieldSession>;
}

export interface ConceptSession {
  invalidForm?: boolean;
  /** The record itself has errors, not only its items. */
  invalidRecord?: boolean;
  FIELDS?: Record<string, FieldSession>;
  /** By number without leading zeros: the item "005" is 5. */
  NUMBERS?: Record<number, ItemSession>;
}

export interface Session {
  panelDefRules?: GroupedRules;
  CONCEPTS?: Partial<Record<ConceptKey, ConceptSession>>;
}

/** Messages by field. For lists, these are in turn grouped by the number of the item. */
export type FieldErrors = Record<string, readonly string[]>;
export type ConceptErrors = Record<string, readonly string[] | FieldErrors>;
export type ProgrammingErrors = Partial<Record<ConceptKey, ConceptErrors>>;
