import { wait } from '@/common/lib/wait';
import type { Panel } from '@/common/programming/panel';
import { CURRENT } from '@/common/router/router';
import { ROUTER } from '@/common/router/use-states';
import type { controlSystemModel } from '@/common/systems/control-system-model';
import { showFailure } from '@/common/ui/failures';
import { SESSION } from '@/site/programming/session/session';
import { mount, type VueWrapper } from '@vue/test-utils';
import { Dialog, Notify, Quasar } from 'quasar';
import { type Component, reactive, ref } from 'vue';
import { until } from './walk';

// What people see of a page, and how they find what they use there: by labels and buttons.

const slots = {
  inheritAttrs: false,
  setup:
    (_: unknown, { slots: { default: content } }: { slots: { default?: () => unknown } }) =>
    () =>
      content?.(),
};
export const all = <E extends HTMLElement>(selector: string): E[] => [...document.querySelectorAll<E>(selector)];
/** What a label says, without the number before a name. */
export const textOf = (element: Element) => element.textContent.trim().replace(/^\d+ /, '');
export const buttonOf = (label: string) => all('button').findLast((one) => textOf(one).startsWith(label));
/** What is typed into has a label, or says itself what it is. */
export const fieldOf = (label: string) =>
  all<HTMLInputElement>('label input').find(
    (one) => one.getAttribute('aria-label') === label || textOf(one.closest('label')!).startsWith(label),
  );
export const boxOf = (label: string) =>
  all('.q-checkbox').find((one) => one.getAttribute('aria-label') === label || textOf(one) === label);
/** Vue ignores a click in the millisecond in which its listener was added. */
export const aMoment = () => wait(100);
export const isLoading = () => all('[role=status]').some((one) => textOf(one).startsWith('Loading'));
export const isIdle = () => until(() => !all('[aria-busy=true]').length);

interface Place {
  readonly panel: Panel;
  readonly system: controlSystemModel;
  /** What the address says besides the system. */
  readonly params?: Readonly<Record<string, unknown>>;
  readonly state?: string;
  readonly props?: object;
  readonly closed?: () => void;
}
/** Draws a page about a panel. */
export function draw(page: Component, { panel, system, params, state = 'page', props, closed }: Place): VueWrapper {
  const { customer_id, control_system_id } = system;
  const ids = { customer_id, control_system_id, panel_id: control_system_id, ...params };
  const address = Object.fromEntries(Object.entries(ids).map(([key, value]) => [key, String(value)]));
  const current = ref({ name: state, params: address, extra: {} });
  return mount(page as never, {
    props: props as never,
    attachTo: document.body,
    global: {
      plugins: [[Quasar, { plugins: { Dialog, Notify } }] as never],
      provide: {
        [CURRENT as symbol]: current,
        [ROUTER as symbol]: { current, closeTo: async () => closed?.(), rowOf: () => ({}) },
        [SESSION as symbol]: reactive({ panel, entry: system.panel, controlSystem: system }),
      },
      stubs: { SessionHead: slots, StateLink: slots, PhoneFrame: slots },
      config: { errorHandler: (failure) => showFailure(failure) },
    },
  });
}
