/**
 * Like `JSON.stringify`, but keeps dates and `undefined`. Each of them is stored as an object with a nameless field.
 */
export const toText = (value: unknown): string =>
  JSON.stringify(value, function write(this: Record<string, unknown>, name: string) {
    const held = this[name];
    if (held === undefined) return { '': null };
    return held instanceof Date ? { '': held.getTime() } : held;
  });

function read(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value;
  const fields = value as Record<string, unknown>;
  if ('' in fields) return fields[''] === null ? undefined : new Date(fields[''] as number);
  for (const [name, held] of Object.entries(fields)) fields[name] = read(held);
  return fields;
}
export const fromText = (text: string): unknown => read(JSON.parse(text));
