import { isBlank } from '@/common/lib/model';

/** The errors of a value by key. A text replaces the usual message. */
export type Errors = Record<string, true | string>;

/** Gets the value as the record holds it, and the text in the field. */
export type Check = (value: unknown, text: string) => boolean;

export interface Rules {
  required?: boolean;
  /** An input's type, of which "email" is a rule of its own. */
  type?: string;
  /** Must match the whole value. An invalid pattern is ignored. */
  pattern?: RegExp | string;
  min?: number;
  max?: number;
  minlength?: number;
  maxlength?: number;
  /** The page's own rules, by the key of the error that they set. */
  checks?: Record<string, Check>;
  /** Messages in place of the usual ones, by key. */
  messages?: Record<string, string>;
}

const isEmpty = (value: unknown) => isBlank(value) || (Array.isArray(value) && value.length === 0);

const PART = /[^\s@,;:<>()[\]"\\]+/.source;
const EMAIL = new RegExp(String.raw`^${PART}@${PART}\.${PART}$`);
/** Whether this can be one e-mail address. Who types a comma for a dot would wait for mail in vain. */
export const isEmailAddress = (text: string): boolean => EMAIL.test(text);

/** Some patterns come from a panel's definition. An invalid one must not break the page. */
function fits(text: string, pattern: RegExp | string): boolean {
  const { source, flags } = typeof pattern === 'string' ? { source: pattern, flags: '' } : pattern;
  try {
    return new RegExp(`^(?:${source})$`, flags).test(text);
  } catch {
    return true;
  }
}

/** The keys of all broken rules. An empty field only breaks `required`. */
function brokenRules(value: unknown, rules: Rules, typed: string): string[] {
  const { required, type, pattern, min, max, minlength, maxlength, checks = {} } = rules;
  const broken = Object.keys(checks).filter((key) => !checks[key](value, typed));
  if (isEmpty(value)) return required ? ['required', ...broken] : broken;
  const text = String(value);
  // The message of the first broken rule is shown. Ranges and lengths come first, as they say more than a pattern.
  const holds = {
    min: min === undefined || Number(text) >= min,
    max: max === undefined || Number(text) <= max,
    email: type !== 'email' || isEmailAddress(text),
    minlength: minlength === undefined || text.length >= minlength,
    maxlength: maxlength === undefined || text.length <= maxlength,
    pattern: !pattern || fits(text, pattern),
  };
  return [...Object.keys(holds).filter((key) => !holds[key as keyof typeof holds]), ...broken];
}

export const validate = (value: unknown, rules: Rules, text = isEmpty(value) ? '' : String(value)): Errors =>
  Object.fromEntries(brokenRules(value, rules, text).map((key) => [key, rules.messages?.[key] ?? true]));

function range({ min, max }: Rules): string {
  if (min === undefined) return `Valid values go up to ${max}`;
  if (max === undefined) return `Valid values start at ${min}`;
  return `Valid values are ${min}-${max}`;
}

/** The messages say what is right, not only that something is wrong. */
const MESSAGES: Record<string, (rules: Rules) => string> = {
  required: () => 'This field is required',
  lost: () => 'What you typed here was not kept. Please type it again.',
  email: () => 'A valid email address is required',
  pattern: () => 'Not in the right form',
  min: range,
  max: range,
  minlength: ({ minlength }) => `Needs at least ${minlength} characters`,
  maxlength: ({ maxlength }) => `Takes at most ${maxlength} characters`,
  invalid: () => 'This can not be read',
  equals: () => 'The two fields must match',
  greaterThan: () => 'This value is too low',
  greaterThanOrEqual: () => 'This value is too low',
  lowerThan: () => 'This value is too high',
  unique: () => 'This name is already in use',
  validItem: () => 'Choose one of the list',
  panelerrors: () => 'The panel refused this value',
};

/** The message for the first error. Empty if there is none. */
export function messageFor(errors: Errors, rules: Rules): string {
  const [first] = Object.entries(errors);
  if (!first) return '';
  const [key, words] = first;
  return words === true ? (MESSAGES[key]?.(rules) ?? 'This value is not right') : words;
}
