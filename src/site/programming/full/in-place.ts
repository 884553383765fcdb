import { nextTick } from 'vue';

/** Makes a change after which the element is still where it was in the window, though what is above it opens or closes. */
export async function inPlace(element: Element, change: () => void): Promise<void> {
  const top = () => element.getBoundingClientRect().top;
  const before = top();
  change();
  await nextTick();
  if (element.isConnected) scrollBy(0, top() - before);
}
