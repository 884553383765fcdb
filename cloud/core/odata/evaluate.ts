import type { Expression } from './filter';
import { call, COMPARISONS } from './values';

/** The value of a field. Relations are functions, which are called. Inherited properties of objects are no fields. */
function fieldOf(record: unknown, name: string): unknown {
  if (typeof record !== 'object' || record === null || !Object.hasOwn(record, name)) return undefined;
  const value = (record as Record<string, unknown>)[name];
  return typeof value === 'function' ? value() : value;
}

export function follow(record: unknown, names: readonly string[]): unknown {
  let value = record;
  for (const name of names) value = fieldOf(value, name);
  return value;
}

/** The records that a filter can refer to: the tested record under '', and one for each variable. */
type Scope = Readonly<Record<string, unknown>>;

function evaluate(expression: Expression, scope: Scope): unknown {
  switch (expression.is) {
    case 'literal':
      return expression.value;
    case 'path':
      return follow(scope[expression.from], expression.names);
    case 'not':
      return !evaluate(expression.what, scope);
    case 'and':
      return evaluate(expression.left, scope) && evaluate(expression.right, scope);
    case 'or':
      return evaluate(expression.left, scope) || evaluate(expression.right, scope);
    case 'any': {
      const { test, variable } = expression;
      const list = evaluate(expression.list, scope);
      return Array.isArray(list) && list.some((item) => evaluate(test, { ...scope, [variable]: item }));
    }
    case 'call': {
      const [first, second] = expression.given;
      return call(expression.name, evaluate(first, scope), second && evaluate(second, scope));
    }
    default:
      return COMPARISONS[expression.is](evaluate(expression.left, scope), evaluate(expression.right, scope));
  }
}

export const holds = (filter: Expression, record: unknown): boolean => Boolean(evaluate(filter, { '': record }));
