/** What is wrong with a value, by key. Words instead of `true` take the place of the usual message. */
export type Errors = Record<string, true | string>;

export interface Rules {
  required?: boolean;
  /** An input's type, of which "email" is a rule of its own. */
  type?: string;
  /** Holds for the whole value. */
  pattern?: RegExp;
  min?: number;
  max?: number;
  minlength?: number;
  maxlength?: number;
  /** Rules of the page's own, by the key that they set when they fail. */
  checks?: Record<string, (value: unknown) => boolean>;
  /** What to say instead of the usual message, by key. */
  messages?: Record<string, string>;
}

const isEmpty = (value: unknown) =>
  value === null || value === undefined || value === '' || (Array.isArray(value) && value.length === 0);

const EMAIL = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

/** A field that may stay empty is only wrong when something wrong stands in it. */
function brokenRules(value: unknown, rules: Rules): string[] {
  const { required, type, pattern, min, max, minlength, maxlength, checks = {} } = rules;
  const broken = Object.keys(checks).filter((key) => !checks[key](value));
  if (isEmpty(value)) return required ? ['required', ...broken] : broken;
  const text = String(value);
  const holds = {
    email: type !== 'email' || EMAIL.test(text),
    pattern: !pattern || new RegExp(`^(?:${pattern.source})$`, pattern.flags).test(text),
    min: min === undefined || Number(text) >= min,
    max: max === undefined || Number(text) <= max,
    minlength: minlength === undefined || text.length >= minlength,
    maxlength: maxlength === undefined || text.length <= maxlength,
  };
  return [...Object.keys(holds).filter((key) => !holds[key as keyof typeof holds]), ...broken];
}

export const validate = (value: unknown, rules: Rules): Errors =>
  Object.fromEntries(brokenRules(value, rules).map((key) => [key, rules.messages?.[key] ?? true]));

function range({ min, max }: Rules): string {
  if (min === undefined) return `Valid values go up to ${max}`;
  if (max === undefined) return `Valid values start at ${min}`;
  return `Valid values are ${min}-${max}`;
}

/** They say what is right, not only that something is wrong. */
const MESSAGES: Record<string, (rules: Rules) => string> = {
  required: () => 'This field is required',
  email: () => 'A valid email address is required',
  pattern: () => 'Not in the right form',
  min: range,
  max: range,
  minlength: ({ minlength }) => `Needs at least ${minlength} characters`,
  maxlength: ({ maxlength }) => `Takes at most ${maxlength} characters`,
  panelerrors: () => 'The panel refused this value',
};

/** The first thing to tell the user, or nothing. */
export function messageFor(errors: Errors, rules: Rules): string {
  const [first] = Object.entries(errors);
  if (!first) return '';
  const [key, words] = first;
  return words === true ? (MESSAGES[key]?.(rules) ?? 'This value is not right') : words;
}
