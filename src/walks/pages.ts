import { wait } from '@/common/lib/wait';
import { appProperties } from '@/common/config/app-properties';
import { runForeignConceptRules } from '@/common/programming/foreign-rules';
import { conceptsFor, type Needs } from '@/common/programming/needs';
import type { Panel } from '@/common/programming/panel';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { openPanel } from '@/common/programming/testing';
import type { Item } from '@/common/programming/types';
import { mayLeave, restoreDrafts } from '@/common/ui/leaving';
import ItemList from '@/phone/programming/item-list.vue';
import PhoneProfiles from '@/phone/programming/profiles/profile-list.vue';
import PhoneUsers from '@/phone/programming/user-codes/user-code-list.vue';
import SiteProfile from '@/site/programming/profiles/profile-edit.vue';
import SiteArming from '@/site/programming/schedules/zn/schedule-edit.vue';
import SiteSchedule from '@/site/programming/schedules/zq/schedule-edit.vue';
import SiteUser from '@/site/programming/user-codes/user-code-edit.vue';
import type { VueWrapper } from '@vue/test-utils';
import type { Component } from 'vue';
import { nameIn } from '@/common/programming/item-keys';
import { openSystem } from '@/common/systems/testing';
import type { Items } from '@/phone/programming/use-items';
import { all, aMoment, boxOf, buttonOf, draw, fieldOf, isIdle, isLoading, textOf } from './screen';
import { until, type Walk } from './walk';

interface Page {
  readonly list: 'user_codes' | 'profiles' | 'time_schedules' | 'schedules';
  readonly page: Component;
  /** The state whose page this is, if that says what is edited. */
  readonly state?: string;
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
/** Each small panel has one, which has no name. */
export const ARMING_SCHEDULE = {
  list: 'schedules',
  page: SiteArming,
  state: 'app.panel_programming.schedule_edit_arming_zn',
} satisfies Page;

/**
 * Opens the page of somebody or something, or of a new person if there is no name, and uses it like a person, by the
 * labels and buttons that it shows. Undefined if the program doesn't know them, or nobody may edit them there. Who has
 * just got another name is found by each of them. On the site, pages can share the `session`'s panel.
 */
export async function openPage(
  walk: Walk,
  { list, page: component, state, needs, number }: Page,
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

  async function show(): Promise<boolean> {
    appProperties.type = needs ? 'fieldkit' : 'tradewell';
    const system = await openSystem(id, customer);
    const entry = system.panel!;
    panel = session ?? (await openPanel(id, customer, needs && conceptsFor(needs, entry)));
    if (!session) runForeignConceptRules(panel);
    const item = panel[list]!.find(isMeant);
    opened ??= item?.number;
    if (opened === undefined) return false;
    isLeft = false;
    page = draw(component, {
      panel,
      system,
      params: number && opened ? { [number]: opened } : {},
      state,
      props: needs && { panel, entry },
      closed: () => (isLeft = true),
    });
    await aMoment();
    await until(() => isLeft || !isLoading()); // whoever was deleted closes the page
    await isIdle();
    return true;
  }
  const phoneList = () => (page.findComponent(ItemList as never) as VueWrapper).props('items' as never) as Items;

  if (!(await show())) return undefined;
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
      const input = fieldOf(label);
      if (!input || input.readOnly || input.disabled) return false;
      input.value = text;
      input.dispatchEvent(new Event('input'));
      await aMoment();
      return true;
    },
    async tick(label: string): Promise<boolean> {
      const box = boxOf(label);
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
      buttonOf(label)?.click();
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
    signInAgain: (meanwhile: () => Promise<unknown>) => walk.signInAgain(page, meanwhile, show),
    close(): void {
      page.unmount();
      restoreDrafts();
    },
  };
}
