import { onStateChange } from '@/common/router/current';
import { Loading, QBtn, QSpinner } from 'quasar';
import { h, type VNode } from 'vue';

/** What the overlay says, and the way out of it. */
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

/** How to stop waiting for each job, by its group: the first that ends must not take the overlay of the others away. */
const waits = new Map<string, () => void>();
let jobs = 0;

/** The overlay stops fingers only; what lies behind it must not take keys either. */
let covered: Element[] = [];
let focused: Element | null = null;

/** Escape and the phone's back button end the waiting, unless something lies over it that they close first. */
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
  // Another screen may have come meanwhile.
  const back = focused?.isConnected && focused !== document.body ? focused : document.querySelector('h1');
  if (isFree && back instanceof HTMLElement) back.focus({ preventScroll: true });
}

function hide(group: string): void {
  Loading.hide(group);
  if (waits.delete(group) && waits.size === 0) uncover();
}
onStateChange(() => [...waits.keys()].forEach(hide)); // the next screen is not to be covered by what this one waits for

/** Keeps the user from disturbing the work. Who leaves ends the waiting, not the work; `close` hears of it. */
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
