// The real states of both front ends, with screens that only show their name, and loads that take a moment. This runs
// in the browser; `open.ts` beside it builds a page from it.
import {
  createStateRouter,
  type Decision,
  type GoOptions,
  type StateChange,
  type StateRouter,
} from '@/common/router/router';
import { wait } from '@/common/lib/wait';
import { StateView } from '@/common/router/state-view';
import type { Params, StateConfig, StateTable, View } from '@/common/router/states';
import { phoneStates } from '@/phone/states';
import { siteStates } from '@/site/states';
import { createApp, defineComponent, h } from 'vue';

type Load = [what: string, param: string, milliseconds: number];

const OUTLETS = ['control_system', 'video_devices', 'tech_notes', 'system_images', 'programming_archive'];

const FRONT_ENDS: Record<
  string,
  { table: StateTable; home: string; notFound: string; frames: Record<string, string[]>; loads: Record<string, Load> }
> = {
  phone: {
    table: phoneStates,
    home: 'login',
    notFound: 'login',
    frames: { dealer: [] },
    loads: {
      dealer: ['dealer', 'dealer_id', 30],
      'dealer.customer': ['customer', 'customer_id', 20],
      'dealer.customer.controlsystem': ['system', 'control_system_id', 10],
    },
  },
  site: {
    table: siteStates,
    home: 'page.login',
    notFound: 'page.404',
    frames: { app: [], styleguide: [], page: [], 'app.control_system': OUTLETS, 'app.panel_programming': [] },
    loads: {
      'app.dealer': ['dealer', 'dealer_id', 10],
      'app.customers': ['customer', 'customer_id', 10],
      'app.control_system': ['system', 'control_system_id', 10],
      'app.panel_programming': ['panel', 'panel_id', 10],
    },
  },
};

const { table, home, notFound, frames, loads } = FRONT_ENDS[location.pathname.slice(1)];

const log: string[] = [];
const write = (line: string) => void log.push(line);
let screens = 0;
let loading = 0;

const screen = (name: string) =>
  defineComponent({
    setup() {
      const number = ++screens;
      return () => h('i', { 'data-name': name, 'data-number': number }, name);
    },
  });

/** This screen is loaded when it is first needed, as all real ones are. */
const fetched = (name: string): View =>
  name === 'dealer.about' ? () => wait(5).then(() => screen(name)) : screen(name);

/** A frame shows its child. If it is the current state itself, it also shows its named views. */
const frame = (name: string, outlets: string[]) =>
  defineComponent({
    setup() {
      const number = ++screens;
      const named = () =>
        router.current.value.name === name ? outlets.map((outlet) => h(StateView, { name: outlet })) : [];
      return () => h('section', { 'data-name': name, 'data-number': number }, [h(StateView), ...named()]);
    },
  });

const load =
  ([what, param, milliseconds]: Load) =>
  async (params: Params) => {
    loading++;
    write(`loads ${what} ${params[param]}`);
    await wait(milliseconds);
    write(`has ${what}`);
    loading--;
    if (harness.missing === what) void router.go(notFound);
    if (harness.failing === what) throw new Error(`no ${what}`);
  };

function dress([name, state]: [string, StateConfig]): [string, StateConfig] {
  const outlets = frames[name];
  const view: View | undefined = outlets ? frame(name, outlets) : state.abstract ? undefined : fetched(name);
  const views = outlets?.length ? Object.fromEntries(outlets.map((outlet) => [outlet, screen(outlet)])) : undefined;
  const resolve = loads[name] && { init: load(loads[name]) };
  return [name, { ...state, view, views, frame: outlets !== undefined, resolve }];
}

const states: StateTable = Object.fromEntries(Object.entries(table).map(dress));
const router: StateRouter<StateTable> = createStateRouter({
  states,
  home,
  notFound,
  async guard(change) {
    loading++;
    const decision = await harness.guard(change);
    loading--;
    return decision;
  },
  opened: ({ next }) => write(`opened ${next}`),
});
router.vueRouter.onError((error: Error) => write(`failed: ${error.message}`));

const now = () => {
  const { name, params, extra } = router.current.value;
  const shown = [...document.querySelectorAll('i')].map((one) => one.textContent).join(' ');
  return { name, params, extra, address: location.hash.slice(1), shown };
};

/** Waits until nothing has happened for a while. */
async function rest() {
  for (let quiet = 0; quiet < 4; quiet++) {
    const before = `${location.hash} ${log.length}`;
    await wait(10);
    if (loading || before !== `${location.hash} ${log.length}`) quiet = -1;
  }
  return now();
}

const popstate = () => new Promise((come) => addEventListener('popstate', come, { once: true }));

export const harness = {
  states,
  router,
  log,
  rest,
  popstate,
  /** The data that the next loads don't find, or fail to load. */
  missing: '',
  failing: '',
  guard: (() => undefined) as (change: StateChange) => Decision | Promise<Decision>,
  async go(name: string, params?: Params, options?: GoOptions) {
    await router.go(name as never, params as never, options);
    return rest();
  },
  async visit(address: string) {
    const come = popstate();
    location.hash = address;
    await come;
    return rest();
  },
  async back() {
    const come = popstate();
    history.back();
    await come;
    return rest();
  },
  /** Every screen and frame gets a number when it is built. The same number means that it was not built again. */
  number: (name: string) => document.querySelector<HTMLElement>(`[data-name="${name}"]`)?.dataset.number,
};

declare global {
  interface Window {
    harness: typeof harness;
  }
}
window.harness = harness;

createApp({ render: () => h(StateView) })
  .use(router)
  .mount('#app');
