/** The number of texts that a message names. */
const MOST_NAMED = 5;

/** The first texts in one line, and how many more there are. `total` counts also those that are not in `texts`. */
export function firstFew(texts: readonly string[], total = texts.length, separator = ', '): string {
  const first = texts.slice(0, MOST_NAMED);
  const rest = total - first.length;
  return [...first, ...(rest > 0 ? [`and ${rest} more`] : [])].join(separator);
}
