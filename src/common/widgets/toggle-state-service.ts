/** CSS classes of the page's body that are kept over a reload. */
const KEY = 'toggleState';

/**
 * Undefined stands for a missing entry, broken JSON or a value that is no string, so `removeState`
 * can leave storage alone then.
 */
function words(): string[] | undefined {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(KEY) ?? 'null');
    // `filter(Boolean)` matters: an empty text splits into one empty word, on which
    // `classList.add` would throw.
    return typeof stored === 'string' ? stored.split(/\s+/).filter(Boolean) : undefined;
  } catch {
    return undefined;
  }
}
const store = (list: readonly string[]) => localStorage.setItem(KEY, JSON.stringify(list.join(' ')));

export const toggleStateService = {
  addState: (classname: string): void => store([...new Set([...(words() ?? []), classname])]),
  removeState(classname: string): void {
    const stored = words();
    if (stored) store(stored.filter((word) => word !== classname));
  },
  restoreState: (element: Element): void => element.classList.add(...(words() ?? [])),
};
