import { isMissing } from '@/common/lib/model';

function isLike(a: unknown, b: unknown): boolean {
  if (isMissing(a) || isMissing(b)) return isMissing(a) && isMissing(b);
  return typeof a === typeof b ? a === b : Number(a) === Number(b);
}
/** Two texts are compared letter by letter, so "99" is greater than "100". */
const ordered = (a: unknown, b: unknown) =>
  typeof a === 'string' && typeof b === 'string' ? ([a, b] as const) : ([Number(a), Number(b)] as const);

const COMPARISONS = {
  '===': (a: unknown, b: unknown) => a === b,
  '!==': (a: unknown, b: unknown) => a !== b,
  '==': isLike,
  '!=': (a: unknown, b: unknown) => !isLike(a, b),
  '<'(a: unknown, b: unknown) {
    const [one, other] = ordered(a, b);
    return one < other;
  },
  '<='(a: unknown, b: unknown) {
    const [one, other] = ordered(a, b);
    return one <= other;
  },
  '>': (a: unknown, b: unknown): boolean => COMPARISONS['<'](b, a),
  '>=': (a: unknown, b: unknown): boolean => COMPARISONS['<='](b, a),
};
export type Operator = keyof typeof COMPARISONS;

export const evalComparison = (left: unknown, operator: Operator, right: unknown): boolean =>
  COMPARISONS[operator](left, right);

/** Whether the value is in the list, or with "!=" is not in it. */
export const evalComparisonArray = (value: unknown, operator: Operator, list: readonly unknown[]): boolean =>
  list.includes(value) === (operator === '==');

const PLACEHOLDER = /\{\{\s*([^{}]*?)\s*\}\}/g;

/** Replaces `{{ a.b }}` by values of the record. Missing values are left empty. */
export function interpolateValue(template: string, record: unknown): string {
  return template.replace(PLACEHOLDER, (_, path: string) => {
    const names = path.split('.');
    const value = names.reduce<unknown>((inner, name) => (inner as Record<string, unknown> | null)?.[name], record);
    return isMissing(value) ? '' : String(value as string);
  });
}
