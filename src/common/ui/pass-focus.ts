import { wait } from '@/common/lib/wait';

/** Leaves out text fields, as focusing one opens a phone's keyboard. */
const STOPS = ':is(a[href], button, [tabindex="0"]):not(input, textarea)';
const AROUND = '.q-dialog, main, .q-layout, body';

/**
 * To be called when a focused element disappears. Moves the focus to the element that takes its place, as it would
 * otherwise start again at the top of the page.
 */
export async function passFocus(going: HTMLElement): Promise<void> {
  const around = going.closest(AROUND)!;
  const stops = () => [...around.querySelectorAll<HTMLElement>(STOPS)];
  const before = stops();
  const place = before.indexOf(going);
  await wait(0); // a list is drawn in several steps
  const isAnotherScreen = !before.some((stop) => stop.isConnected);
  if (isAnotherScreen || document.activeElement !== document.body) return;
  const now = stops();
  const next = now.indexOf(before.slice(0, place).findLast((stop) => stop.isConnected)!) + 1;
  for (const stop of [...now.slice(next), ...now.slice(0, next).toReversed()]) {
    stop.focus({ preventScroll: true }); // a disabled element can't be focused
    if (document.activeElement === stop) return;
  }
}
