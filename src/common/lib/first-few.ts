/** The number of texts that a message names. */
const MOST_NAMED = 5;

/** The first texts in one line, and how many more there are. `total` counts also those that are not in `texts`. */
export function firstFew(texts: readonly string[], total = texts.length, separator = ', '): string {
  const named = texts.slice(0, MOST_NAMED);
  const rest = total - named.length;
  return [...named, ...(rest > 0 ? [`and ${rest} more`] : [])].join(separator);
}
