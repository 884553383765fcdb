// No caller yet: the names here were agreed on for work to come.

import { isMissing } from './model';

const NOTHING = Symbol('nothing');

/** The value at the end of a dotted path. Ignores inherited members. */
function follow(base: unknown, path: string, leadsOn: (value: unknown) => boolean): unknown {
  let value = base;
  for (const name of path.split('.')) {
    if (!leadsOn(value)) return NOTHING;
    const record = Object(value) as Record<string, unknown>;
    value = record[name]; // read even if it is not there, so that a computed is told when it comes
    if (!Object.hasOwn(record, name)) return NOTHING;
  }
  return value;
}

export const DoesNestedPropertyExist = (baseObject: unknown, pathString: string): boolean =>
  follow(baseObject, pathString, Boolean) !== NOTHING;

/** Compares exactly: the text "404" is not the number 404. */
export const propertyExistsAndEquals = (baseObject: unknown, pathString: string, value: unknown): boolean =>
  value !== undefined && follow(baseObject, pathString, (one) => !isMissing(one)) === value;

export const indexOfByPropertyValue = <T extends object>(
  objectArray: readonly T[],
  propertyKey: keyof T & string,
  value: unknown,
): number => objectArray.findIndex((one) => one[propertyKey] === value && Object.hasOwn(one, propertyKey));
