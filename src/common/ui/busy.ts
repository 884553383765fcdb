import { onStateChange } from '@/common/router/current';
import { Loading, QBtn, QSpinner } from 'quasar';
import { h, type VNode } from 'vue';

/** The content of the overlay: a spinner, the message and "Close". */
const box = (message: string | undefined, close: () => void) => () =>
  h('div', { class: 'stack', style: 'justify-items: center', role: 'status' }, [
    h(QSpinner, { size: '40px', color: 'primary' }),
    message,
    h(QBtn, {
      label: 'Close',
      outline: true,
      color: 'primary',
      onClick: close,
      onVnodeMounted: ({ el }: VNode) => (el as HTMLElement).focus(),
    }),
  ]);

/**
 * For each running job, the function that ends the waiting. Each job has an overlay of its own, known by its group, so
 * the first job to end does not remove the overlay of another.
 */
const waits = new Map<string, () => void>();
let jobs = 0;

/**
 * The overlay blocks only the mouse and touches. These parts of the page are inert, so that they take no keys either.
 */
let covered: Element[] = [];
let focused: Element | null = null;

/**
 * Escape and the phone's back button end the waiting. If a dialog or a menu is open above the overlay, they close that
 * first.
 */
function leaveAll(event: KeyboardEvent): void {
  const isAsked = [...document.querySelectorAll('.q-dialog, .q-menu')].some((one) => !one.closest('[inert]'));
  if (event.keyCode !== 27 || isAsked) return;
  event.stopImmediatePropagation();
  for (const leave of waits.values()) leave();
}

function cover(): void {
  focused = document.activeElement;
  covered = [...document.querySelectorAll('#app, [id^=q-portal]')];
  for (const part of covered) part.toggleAttribute('inert', true);
  addEventListener('keyup', leaveAll, true);
}

function uncover(): void {
  for (const part of covered) part.toggleAttribute('inert', false);
  removeEventListener('keyup', leaveAll, true);
  const isFree = document.activeElement === document.body || document.activeElement?.closest('.q-loading');
  // If another screen has opened meanwhile, its heading gets the focus.
  const back = focused?.isConnected && focused !== document.body ? focused : document.querySelector('h1');
  if (isFree && back instanceof HTMLElement) back.focus({ preventScroll: true });
}

function hide(group: string): void {
  Loading.hide(group);
  if (waits.delete(group) && waits.size === 0) uncover();
}
onStateChange(() => [...waits.keys()].forEach(hide)); // a new screen is not covered by work of the one before

/** Covers the screen until the work has ended. "Close" ends only the waiting, and calls `close`; the work goes on. */
export async function busy<T>(work: Promise<T>, message?: string, close?: () => void): Promise<T> {
  const group = `busy${++jobs}`;
  const leave = () => {
    hide(group);
    close?.();
  };
  Loading.show({ spinner: box(message, leave), delay: 150, group });
  if (waits.size === 0) cover();
  waits.set(group, leave);
  try {
    return await work;
  } finally {
    hide(group);
  }
}
