import type { Open } from '@/common/api/resource';
import type { ConceptKey } from '@/common/config/panel-concepts';
import type { ITEM_KEYS } from './item-keys';

// What is programmed

/** One numbered item of a list, or the one record of a concept that is no list. */
export interface Item extends Open {
  /** As the panel writes it, as a rule with its zeros: "005". */
  number?: string | number;
  /** Made here and not yet on the panel. Never sent, never compared. */
  isNew?: boolean;
  /** Its form is open. Never sent, never compared. */
  isOpen?: boolean;
}

export type ConceptValue = Item | Item[] | string[];

/** What the panel reports of itself; the answer to a refresh is kept beside the concepts. */
export interface ZoneStatus {
  readonly number: string;
  readonly status: string;
}

type ListKey = Exclude<keyof typeof ITEM_KEYS, 'capabilities' | 'feature_keys' | 'zone_statuses'>;

/** The local copies, by concept; one that was never read is not there. */
export type ConceptValues = { [Key in ListKey]?: Item[] } & {
  [Key in Exclude<ConceptKey, ListKey | 'feature_keys' | 'zone_statuses'>]?: Item;
} & { feature_keys?: string[] };

// The definition of a model and its firmware

interface FieldDisplay {
  NAME?: string;
  Data_Type?: string;
  PLACEHOLDER?: string;
  MAXLENGTH?: number;
  ZEROPAD?: number;
  /** Must match the whole value; it comes without anchors. */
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
  /** What is shown, and what is stored for it. */
  VALUES?: Record<string, unknown>;
  RULES?: readonly RuleRecord[];
}

export interface ConceptDisplay {
  /** Written by `getConceptsWithDisplay`. */
  key: ConceptKey;
  NAME?: string;
  isArray?: boolean;
  /** "Y": it belongs on the page of the full programming. */
  FULL?: string;
  ORDER?: number;
}

type ConceptMeta = { DISPLAY: ConceptDisplay } & Record<string, FieldMeta>;

/** Live: rules replace `DISPLAY` and `VALUES` of fields in place. So no two panels share one. */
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

/** What a rule, a part of one and a condition have in common: a field that is looked at, and how. */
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

/** A test that knows where it looks. */
export interface AnnotatedTest extends RuleTest {
  TYPE?: string;
  REF_TYPE?: 'ITEM' | 'CONCEPTS';
  REF_CONCEPT?: ConceptKey;
  REF_FIELD?: string;
  TARGET_CONCEPT?: ConceptKey;
  TARGET_FIELD?: string;
}

/** A rule that knows where it looks and what it changes. */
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
  /** By the field that is looked at. */
  referenceGroups: RuleGroups;
  /** By the field that is changed. */
  targetGroups: RuleGroups;
}

// What the forms keep of a panel that is no programming

interface FieldSession {
  invalidForm?: boolean;
  hiddenByRule?: boolean;
  disabledByRule?: boolean;
}

interface ItemSession {
  invalidForm?: boolean;
  /** What is said of the item itself, while a new one claims its number. */
  ownInvalidForm?: boolean;
  FIELDS: Record<string, FieldSession>;
}

export interface ConceptSession {
  invalidForm?: boolean;
  /** The record itself is wrong, and not only what stands below it. */
  invalidRecord?: boolean;
  FIELDS?: Record<string, FieldSession>;
  /** By plain number: the item "005" is 5. */
  NUMBERS?: Record<number, ItemSession>;
}

export interface Session {
  panelDefRules?: GroupedRules;
  CONCEPTS?: Partial<Record<ConceptKey, ConceptSession>>;
}

/** The messages of a field; for an item of a list they stand below its number. */
export type FieldErrors = Record<string, readonly string[]>;
export type ConceptErrors = Record<string, readonly string[] | FieldErrors>;
export type ProgrammingErrors = Partial<Record<ConceptKey, ConceptErrors>>;
