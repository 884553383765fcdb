import { wait } from '@/common/lib/wait';
import { appProperties } from '@/common/config/app-properties';
import { runForeignConceptRules } from '@/common/programming/foreign-rules';
import { conceptsFor, type Needs } from '@/common/programming/needs';
import type { Panel } from '@/common/programming/panel';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { openPanel } from '@/common/programming/testing';
import type { Item } from '@/common/programming/types';
import { CURRENT } from '@/common/router/router';
import { ROUTER } from '@/common/router/use-states';
import { showFailure } from '@/common/ui/failures';
import { mayLeave, restoreDrafts } from '@/common/ui/leaving';
import { SESSION } from '@/site/programming/session/session';
import ItemList from '@/phone/programming/item-list.vue';
import PhoneProfiles from '@/phone/programming/profiles/profile-list.vue';
import PhoneUsers from '@/phone/programming/user-codes/user-code-list.vue';
import SiteProfile from '@/site/programming/profiles/profile-edit.vue';
import SiteSchedule from '@/site/programming/schedules/zq/schedule-edit.vue';
import SiteUser from '@/site/programming/user-codes/user-code-edit.vue';
import { mount, type VueWrapper } from '@vue/test-utils';
import { Dialog, Notify, Quasar } from 'quasar';
import { type Component, reactive, ref } from 'vue';
import { nameIn } from '@/common/programming/item-keys';
import { openSystem } from '@/common/systems/testing';
import type { Items } from '@/phone/programming/use-items';
import { until, type Walk } from './walk';

interface Page {
  readonly list: 'user_codes' | 'profiles' | 'time_schedules';
  readonly page: Component;
  /** On the phone one page has the whole list, which needs this. */
  readonly needs?: Needs;
  /** On the site the address of a page has the number of the item. */
  readonly number?: string;
}
/** The pages on which one person or thing is edited. */
export const PAGES = {
  "the phone's users": { list: 'user_codes', page: PhoneUsers, needs: 'user_codes' },
  "the phone's profiles": { list: 'profiles', page: PhoneProfiles, needs: 'profiles' },
  "the site's user": { list: 'user_codes', page: SiteUser, number: 'user_number' },
  "the site's profile": { list: 'profiles', page: SiteProfile, number: 'profile_number' },
  "the site's schedule": { list: 'time_schedules', page: SiteSchedule, number: 'schedule_number' },
} satisfies Record<string, Page>;

const slots = {
  inheritAttrs: false,
  setup:
    (_: unknown, { slots: { default: content } }: { slots: { default?: () => unknown } }) =>
    () =>
      content?.(),
};
const all = <E extends HTMLElement>(selector: string): E[] => [...document.querySelectorAll<E>(selector)];
/** What a label says, without the number before a name. */
const textOf = (element: Element) => element.textContent.trim().replace(/^\d+ /, '');
const buttonOf = (label: string) => all('button').findLast((one) => textOf(one).startsWith(label));
/** Vue ignores a click in the millisecond in which its listener was added. */
const aMoment = () => wait(100);
const isLoading = () => all('[role=status]').some((one) => textOf(one).startsWith('Loading'));
const isIdle = () => until(() => !all('[aria-busy=true]').length);

/**
 * Opens the page of somebody or something, or of a new person if there is no name, and uses it like a person, by the
 * labels and buttons that it shows. Undefined if the program doesn't know them, or nobody may edit them there. Who has
 * just got another name is found by each of them. On the site, pages can share the `session`'s panel.
 */
export async function openPage(
  walk: Walk,
  { list, page: component, needs, number }: Page,
  name: string | readonly string[],
  session?: Panel,
) {
  const { id, customer } = walk;
  let page!: VueWrapper;
  let isLeft = false;
  /** The number by which the page was opened. That of a new person has none. */
  let opened: unknown = name ? undefined : '';
  const isMeant = (item: Item) => [name].flat().includes(nameIn(item));
  let panel!: Panel;

  async function draw(): Promise<boolean> {
    appProperties.type = needs ? 'fieldkit' : 'tradewell';
    const system = await openSystem(id, customer);
    const entry = system.panel!;
    panel = session ?? (await openPanel(id, customer, needs && conceptsFor(needs, entry)));
    if (!session) runForeignConceptRules(panel);
    const item = panel[list]!.find(isMeant);
    opened ??= item?.number;
    if (opened === undefined) return false;
    isLeft = false;
    const ids = {
      customer_id: customer,
      control_system_id: id,
      panel_id: id,
      ...(number && opened ? { [number]: opened } : {}),
    };
    const params = Object.fromEntries(Object.entries(ids).map(([key, value]) => [key, String(value)]));
    page = mount(component as never, {
      props: (needs && { panel, entry }) as never,
      attachTo: document.body,
      global: {
        plugins: [[Quasar, { plugins: { Dialog, Notify } }] as never],
        provide: {
          [CURRENT as symbol]: ref({ name: 'page', params, extra: {} }),
          [ROUTER as symbol]: { closeTo: async () => void (isLeft = true) },
          [SESSION as symbol]: reactive({ panel, entry, controlSystem: system }),
        },
        stubs: { SessionHead: slots, StateLink: slots, PhoneFrame: slots },
        config: { errorHandler: (failure) => showFailure(failure) },
      },
    });
    await aMoment();
    await until(() => isLeft || !isLoading()); // whoever was deleted closes the page
    await isIdle();
    return true;
  }
  const phoneList = () => (page.findComponent(ItemList as never) as VueWrapper).props('items' as never) as Items;

  if (!(await draw())) return undefined;
  if (needs) phoneList().open(phoneList().items.find(isMeant)!);
  await aMoment();
  if (!buttonOf('Send')) {
    page.unmount();
    return undefined;
  }

  return {
    panel,
    /** Whether the form is there. It closes when all was sent. */
    isOpen: () => (needs ? phoneList().isOpen : !isLeft),
    /** Returns false if the field is closed. */
    async type(label: string, text: string): Promise<boolean> {
      const input = all('label')
        .find((one) => textOf(one).startsWith(label))!
        .querySelector('input')!;
      if (input.readOnly || input.disabled) return false;
      input.value = text;
      input.dispatchEvent(new Event('input'));
      await aMoment();
      return true;
    },
    async tick(label: string): Promise<boolean> {
      const box = all('.q-checkbox').find((one) => textOf(one) === label);
      if (!box || box.getAttribute('aria-disabled') === 'true') return false;
      box.click();
      await aMoment();
      return true;
    },
    has: (button: string) => buttonOf(button) !== undefined,
    async press(label: string): Promise<void> {
      buttonOf(label)!.click();
      await aMoment();
      await isIdle();
    },
    /** Presses a button, and looks after these milliseconds. Returns whether the form is at work, or has closed. */
    async click(label: string, after: number): Promise<boolean> {
      buttonOf(label)!.click();
      await wait(after);
      return !this.isOpen() || all('[aria-busy=true]').length > 0;
    },
    /** Closes the form on the phone, whatever is on its way, and opens somebody else's from the same list. */
    async turnTo(next: readonly string[]): Promise<boolean> {
      if (phoneList().isOpen) await phoneList().leave();
      await wait(1000);
      const item = phoneList().items.find((one) => next.includes(nameIn(one)));
      if (item) phoneList().open(item);
      await aMoment();
      return buttonOf('Send') !== undefined;
    },
    /** Opens another screen, whatever is on its way. */
    async leave(): Promise<void> {
      const next = session ? 'app.panel_programming.user_codes' : 'elsewhere';
      await mayLeave(undefined, { next, nextParams: { panel_id: id } });
      if (!session) PanelProgrammingService.init();
      page.unmount();
    },
    /** What is written at the fields. */
    complaints: () => all('[role=alert]').map(textOf),
    signInAgain: (meanwhile: () => Promise<unknown>) => walk.signInAgain(page, meanwhile, draw),
    close(): void {
      page.unmount();
      restoreDrafts();
    },
  };
}
