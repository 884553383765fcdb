const PLAIN: unknown[] = [Object.prototype, Array.prototype, null];

/**
 * Throws a `TypeError` if storing the value as text would lose something: functions, symbols, maps, sets or class
 * members.
 */
export function checkPlain(value: unknown, path: string): void {
  if (value instanceof Date || value instanceof Blob) return;
  const isHolder = typeof value === 'object' && value !== null;
  const isLost = isHolder
    ? !PLAIN.includes(Object.getPrototypeOf(value))
    : ['function', 'symbol'].includes(typeof value);
  if (isLost) throw new TypeError(`${path} is no plain data`);
  if (isHolder) for (const [name, property] of Object.entries(value)) checkPlain(property, `${path}.${name}`);
}
