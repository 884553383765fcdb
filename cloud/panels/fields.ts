import { VALIDATION_PATTERNS } from '@/common/config/validation-patterns';
import { patternOfRange } from './range-pattern';

/** How a field is shown, and which values it accepts. */
export interface Display {
  NAME?: string;
  /** By default "String". */
  Data_Type?: 'Numeric' | 'Boolean' | 'IP Address' | 'UTC Time' | 'Password' | 'email';
  PLACEHOLDER?: string;
  MAXLENGTH?: number;
  ZEROPAD?: number;
  /** Needs no anchors, as the whole value must match. */
  PATTERN?: string;
  Default_Value?: string | boolean;
  FORM_GROUP?: string;
  ORDER?: number;
  VALIDATION_MSG?: string;
  TOOLTIP?: string;
}
/** The shown texts, with the stored values. */
export type Values = Readonly<Record<string, string | boolean>>;

interface Test {
  REFERENCE_FIELD: string;
  OPERATOR: '==' | '!=' | 'IN_PATTERN' | 'NOT_IN_PATTERN';
  REFERENCE_VALUES_ARRAY?: string[];
  REFERENCE_PATTERN?: string;
}
export interface Override {
  DISPLAY: Display;
  VALUES?: Values;
}
export interface Rule extends Partial<Test> {
  TYPE: 'DEFAULT' | 'OVERRIDE_FIELD' | 'HIDE' | 'DISABLE';
  MULTI_REFERENCE?: Test[];
  MULTI_REFERENCE_OPERATOR?: 'AND';
  CONDITIONAL_REFERENCES?: Test[];
  REFERENCE_VALUES_MAP?: Record<string, string | Override>;
}
export interface Field {
  DISPLAY: Display;
  VALUES?: Values;
  RULES?: Rule[];
}
export type Fields = Record<string, Field>;

const field = (DISPLAY: Display, RULES: Rule[], VALUES?: Values): Field => ({
  DISPLAY,
  ...(VALUES && { VALUES }),
  ...(RULES.length > 0 && { RULES }),
});

export const text = (NAME: string, MAXLENGTH: number, more: Display = {}, ...rules: Rule[]): Field =>
  field({ NAME, MAXLENGTH, Default_Value: '', ...more }, rules);

export const number = (NAME: string, more: Display, ...rules: Rule[]): Field =>
  field({ NAME, Data_Type: 'Numeric', MAXLENGTH: more.ZEROPAD, ...more }, rules);

/** A field that is stored as "Y" or "N". */
export const flag = (NAME: string, Default_Value: 'Y' | 'N' = 'N', ...rules: Rule[]): Field =>
  field({ NAME, Data_Type: 'Boolean', Default_Value }, rules);

/** A field that is stored as true or false. */
export const toggle = (NAME: string): Field => field({ NAME, Default_Value: false }, [], { Yes: true, No: false });

export const choice = (NAME: string, values: Values, Default_Value: string, ...rules: Rule[]): Field =>
  field({ NAME, Default_Value }, rules, values);

export const address = (NAME: string, ...rules: Rule[]): Field =>
  field(
    {
      NAME,
      Data_Type: 'IP Address',
      MAXLENGTH: 15,
      PATTERN: VALIDATION_PATTERNS.IP_ADDRESS,
      VALIDATION_MSG: 'Enter four numbers from 0 to 255, joined by points.',
      Default_Value: '0.0.0.0',
    },
    rules,
  );

export const port = (NAME: string, Default_Value: string, ...rules: Rule[]): Field =>
  number(NAME, { ZEROPAD: 5, ...as('PORT', '1-65535'), Default_Value }, ...rules);

export const phone = (NAME: string, ...rules: Rule[]): Field =>
  text(NAME, 32, { PATTERN: VALIDATION_PATTERNS.PHONE }, ...rules);

/** A time of day on the panel's own clock, or a time of the week in a schedule. */
export const time = (NAME: string): Field => field({ NAME, Data_Type: 'UTC Time', Default_Value: '' }, []);

const says = (range: string) => `Valid values are ${range}.`;

/** Accepts what the shared pattern with that name accepts. */
export const as = (pattern: keyof typeof VALIDATION_PATTERNS, range: string): Display => ({
  PATTERN: VALIDATION_PATTERNS[pattern],
  VALIDATION_MSG: says(range),
});

/** The serial number of a wireless sensor. The first two digits tell what kind it is. */
export const SENSOR = '(0[1-46-9]|1[0-3])[0-9]{6}';
/** The serial number of a zone on a door bus. */
const BUS_SENSOR = '[A0][0-9]{7}';
/** The serial number of any other wireless device. */
export const DIGITS = '[0-9]{8}';

export const serial = (...rules: Rule[]): Field =>
  text('Serial Number', 8, { PATTERN: DIGITS, VALIDATION_MSG: 'Enter the 8 digits of its label.' }, ...rules);
export const sensorSerial = (): Field =>
  text('Serial Number', 8, {
    PATTERN: `${SENSOR}|${BUS_SENSOR}`,
    VALIDATION_MSG: 'Enter the 8 characters of its label.',
  });

/** Accepts the numbers of a text like "1-6, 11-14". */
export const within = (range: string): Display => ({ PATTERN: patternOfRange(range), VALIDATION_MSG: says(range) });

/** The number of a list's item. Programming screens use its range to find free numbers. */
export const itemNumber = (range: string, ZEROPAD: number, ...rules: Rule[]): Field =>
  number('Number', { ...itemRange(range, ZEROPAD) }, ...rules);
export const itemRange = (range: string, ZEROPAD: number): Display => ({
  PLACEHOLDER: range,
  ZEROPAD,
  MAXLENGTH: Math.max(ZEROPAD, ...range.split(/\D+/).map((bound) => bound.length)),
  ...within(range),
});

/** Shows fields together under a title. The rules apply to each of them. */
export const group = (FORM_GROUP: string | undefined, fields: Fields, ...rules: Rule[]): Fields =>
  Object.fromEntries(
    Object.entries(fields).map(([key, one]) => {
      const RULES = [...rules, ...(one.RULES ?? [])];
      return [key, field({ ...one.DISPLAY, ...(FORM_GROUP && { FORM_GROUP }) }, RULES, one.VALUES)];
    }),
  );
export const each = (fields: Fields, ...rules: Rule[]): Fields => group(undefined, fields, ...rules);

/** Fields that only some panels have. */
export const when = <Some extends object>(isThere: boolean, fields: Some): Some | object => (isThere ? fields : {});

// Rules. They refer to a field of the same item by its name, and to other fields as `concept.field`.

const path = (reference: string) => (reference.includes('.') ? `CONCEPTS.${reference}` : `ITEM.${reference}`);

export const is = (reference: string, ...values: string[]): Test => ({
  REFERENCE_FIELD: path(reference),
  OPERATOR: '==',
  REFERENCE_VALUES_ARRAY: values,
});
export const isNot = (reference: string, ...values: string[]): Test => ({
  ...is(reference, ...values),
  OPERATOR: '!=',
});
export const like = (reference: string, REFERENCE_PATTERN: string): Test => ({
  REFERENCE_FIELD: path(reference),
  OPERATOR: 'IN_PATTERN',
  REFERENCE_PATTERN,
});
export const unlike = (reference: string, pattern: string): Test => ({
  ...like(reference, pattern),
  OPERATOR: 'NOT_IN_PATTERN',
});

/** A rule that applies if all tests are true. */
const ruled = (TYPE: 'HIDE' | 'DISABLE', tests: Test[]): Rule =>
  tests.length === 1 ? { TYPE, ...tests[0] } : { TYPE, MULTI_REFERENCE_OPERATOR: 'AND', MULTI_REFERENCE: tests };
export const hide = (...tests: Test[]): Rule => ruled('HIDE', tests);
export const disable = (...tests: Test[]): Rule => ruled('DISABLE', tests);

const byValue = (reference: string, map: Record<string, string | Override>) => {
  // Clients would read a first key such as "NT|--" as a range of numbers.
  if (/^.+-/.test(Object.keys(map)[0])) throw new Error(`The first value of ${reference} reads as a range.`);
  return { OPERATOR: '==', REFERENCE_FIELD: path(reference), REFERENCE_VALUES_MAP: map } as const;
};
export const defaultBy = (reference: string, map: Record<string, string>, ...conditions: Test[]): Rule => ({
  TYPE: 'DEFAULT',
  ...byValue(reference, map),
  ...(conditions.length > 0 && { CONDITIONAL_REFERENCES: conditions }),
});
/** Contains only the properties that change. The others are added when the definition is made. */
export const overrideBy = (reference: string, map: Record<string, Override>): Rule => ({
  TYPE: 'OVERRIDE_FIELD',
  ...byValue(reference, map),
});
