/** Class words of the page's body that outlast a reload. */
const KEY = 'toggleState';

function words(): string[] | undefined {
  try {
    const held: unknown = JSON.parse(localStorage.getItem(KEY) ?? 'null');
    return typeof held === 'string' ? held.split(/\s+/).filter(Boolean) : undefined;
  } catch {
    return undefined;
  }
}
const store = (list: readonly string[]) => localStorage.setItem(KEY, JSON.stringify(list.join(' ')));

export const toggleStateService = {
  addState: (classname: string): void => store([...new Set([...(words() ?? []), classname])]),
  removeState(classname: string): void {
    const held = words();
    if (held) store(held.filter((word) => word !== classname));
  },
  restoreState: (element: Element): void => element.classList.add(...(words() ?? [])),
};
