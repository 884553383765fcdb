import type { ConceptKey } from '@/common/config/panel-concepts';
import { appProperties } from '@/common/config/app-properties';
import { itemsOf, pristineOf } from '@/common/programming/concepts';
import { nameIn } from '@/common/programming/item-keys';
import type { Panel } from '@/common/programming/panel';
import PanelEntity from '@/common/programming/form/panel-entity.vue';
import { same } from '@/common/lib/model';
import type { Item } from '@/common/programming/types';
import { CURRENT } from '@/common/router/router';
import { ROUTER } from '@/common/router/use-states';
import { openSystem } from '@/common/systems/testing';
import { restoreDrafts } from '@/common/ui/leaving';
import { sendAllProgramming } from '@/site/programming/session/sending';
import { useSession } from '@/site/programming/session/session';
import { mount, type VueWrapper } from '@vue/test-utils';
import { ref } from 'vue';
import type { Wish } from './ledger';
import { valueOf } from './programming';
import { until, type Walk } from './walk';

/** Each item of these lists is edited on a page of its own, which keeps what was typed there. */
export const ON_OWN_PAGES = ['user_codes', 'profiles', 'time_schedules'] as const;

/**
 * Somebody in the office has Full Programming open, for hours. What they type waits there until it is sent: only when
 * the screen stops counting it as unsent must the panel have it.
 */
export async function openOffice(walk: Walk) {
  const { id, customer, ledger, note, press, newName, newCode } = walk;
  let panel!: Panel;
  let page: VueWrapper | undefined;
  /** What was typed and not sent, by list and number. */
  const unsent = new Map<string, Wish & { readonly list: ConceptKey }>();
  const keyOf = (list: ConceptKey, { number }: Item) => `${list} ${Number(number)}`;

  /** Draws nothing: the walk types into the forms of single items. */
  async function draw(): Promise<void> {
    appProperties.type = 'tradewell';
    await openSystem(id, customer);
    const ids = { customer_id: customer, control_system_id: id, panel_id: id };
    const params = Object.fromEntries(Object.entries(ids).map(([key, value]) => [key, String(value)]));
    let session!: ReturnType<typeof useSession>;
    const setup = () => {
      session = useSession();
      return () => null;
    };
    const provide = {
      [CURRENT as symbol]: ref({ name: 'app.panel_programming.programming_full', params, extra: {} }),
      [ROUTER as symbol]: { rowOf: () => ({}) },
    };
    page = mount({ setup }, { global: { provide } });
    await until(() => session.isWhole && session.panel?.isBusy() === false);
    panel = session.panel as Panel;
  }
  async function open(): Promise<void> {
    page?.unmount();
    unsent.clear();
    await draw();
  }
  await open();

  /** Types into the form of an item. It is meant for whoever the screen shows there. */
  function type(list: ConceptKey, item: Item, values: Item): void {
    const key = keyOf(list, item);
    const { name = nameIn(item) || ((values.name ?? '') as string), gets } = unsent.get(key) ?? {};
    const before = { ...item };
    const form = mount(PanelEntity, { props: { panel, concept: list, entity: item }, slots: { default: () => '' } });
    Object.assign(item, values);
    form.unmount();
    if (!panel.changed(list).some((one) => keyOf(list, one) === key)) return void unsent.delete(key);
    // Other fields can follow.
    const typed = item.isNew
      ? Object.keys(values)
      : Object.keys(item).filter((field) => !same(item[field], before[field]));
    const lists = panel as unknown as Record<string, unknown>;
    const texts = typed.map((field) => [field, valueOf(list, field, item[field], lists)]);
    unsent.set(key, { id, list, name, gets: { ...gets, ...Object.fromEntries(texts) } });
  }

  /** What the screen no longer counts as unsent must be in the panel now. */
  function settle(): void {
    for (const [key, wish] of unsent) {
      const isUnsent = panel.changed(wish.list).some((item) => keyOf(wish.list, item) === key);
      if (isUnsent) ledger.noteUnsent(wish);
      else {
        ledger.wish(wish);
        unsent.delete(key);
      }
    }
  }

  function takeBack(...lists: readonly ConceptKey[]): void {
    for (const list of lists) panel.cancelEdit(list);
    for (const [key, { list }] of unsent) if (lists.includes(list)) unsent.delete(key);
  }

  /** Presses a button that sends something. `meanwhile` is what the same person does until that is done. */
  async function send(
    button = '"Send"',
    sending: (panel: Panel) => Promise<unknown> = sendAllProgramming,
    meanwhile = () => {},
  ): Promise<boolean> {
    appProperties.type = 'tradewell';
    const pressed = [...unsent];
    const isSent = await press(`the office presses ${button}`, () => {
      const running = sending(panel);
      meanwhile();
      return running;
    });
    // What was typed over since the press was sent as it was then.
    for (const [key, wish] of pressed) {
      const later = unsent.get(key);
      const hasArrived = () => (pristineOf(panel, wish.list) as Item[]).some((one) => nameIn(one) === wish.gets?.name);
      if (!later || same(later.gets, wish.gets) || !(isSent || hasArrived())) continue;
      ledger.wish(wish);
      unsent.set(key, { ...later, name: wish.gets?.name ?? wish.name });
    }
    settle();
    return isSent;
  }

  return {
    get panel() {
      return panel;
    },
    open,
    close: () => page?.unmount(),
    type,
    settle,
    takeBack,
    /** Of these lists those that have items with names. */
    lists: <L extends ConceptKey>(wanted: readonly L[]): L[] =>
      wanted.filter((list) => itemsOf(panel, list)?.some((item) => nameIn(item))),
    async add(list: ConceptKey): Promise<void> {
      const name = newName('');
      note(`the office adds ${name} to ${list}`);
      const item = await panel.newItem(list, false, false);
      item.name = '';
      const isWireless = item.wireless === 'Y' || item.comm_type === 'W';
      type(list, item, {
        name,
        ...(list === 'user_codes' && { code: newCode() }),
        ...(isWireless && 'serial_no' in item && { serial_no: `0201${newCode()}` }),
        ...(isWireless && 'serial_num' in item && { serial_num: `1520${newCode()}` }),
      });
    },
    async remove(list: ConceptKey, item: Item): Promise<void> {
      const key = keyOf(list, item);
      const name = unsent.get(key)?.name ?? nameIn(item);
      const isNew = item.isNew === true;
      if (!(await press(`the office deletes ${name}`, () => panel.deleteItem(list, item, false)))) return;
      unsent.delete(key);
      if (!isNew) ledger.wish({ id, list, name });
    },
    /** What the user typed stays if it didn't go, to be sent again. */
    trySend: send,
    /** Who reads that something didn't go looks at it, and takes back all that is left. */
    async send(...how: Parameters<typeof send>): Promise<boolean> {
      const isSent = await send(...how);
      if (!isSent) takeBack(...panel.concepts!);
      return isSent;
    },
    async signInAgain(meanwhile: () => Promise<unknown>): Promise<void> {
      takeBack(...ON_OWN_PAGES);
      await walk.signInAgain(page!, meanwhile, draw);
      restoreDrafts();
    },
    /** The panel refuses a name. The user thinks of a better one. */
    async sendRefused(list: ConceptKey, item: Item): Promise<void> {
      note(`the office gives ${nameIn(item)} a name that the panel refuses`);
      type(list, item, { name: 'REFUSE' });
      await this.send();
      const again = itemsOf(panel, list)!.find((one) => keyOf(list, one) === keyOf(list, item));
      if (!again) return;
      type(list, again, { name: newName('') });
      await this.send();
    },
  };
}
export type Office = Awaited<ReturnType<typeof openOffice>>;
