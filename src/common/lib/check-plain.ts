const PLAIN: unknown[] = [Object.prototype, Array.prototype, null];

/** Throws a `TypeError` for what a text of it would lose: functions, symbols, maps, sets, and the members of a class. */
export function checkPlain(value: unknown, path: string): void {
  if (value instanceof Date || value instanceof Blob) return;
  const isHolder = typeof value === 'object' && value !== null;
  const isLost = isHolder
    ? !PLAIN.includes(Object.getPrototypeOf(value))
    : ['function', 'symbol'].includes(typeof value);
  if (isLost) throw new TypeError(`${path} is no plain data`);
  if (isHolder) for (const [name, held] of Object.entries(value)) checkPlain(held, `${path}.${name}`);
}
