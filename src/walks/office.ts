import type { ConceptKey } from '@/common/config/panel-concepts';
import { appProperties } from '@/common/config/app-properties';
import { itemsOf } from '@/common/programming/concepts';
import { nameIn } from '@/common/programming/item-keys';
import type { Panel } from '@/common/programming/panel';
import PanelEntity from '@/common/programming/form/panel-entity.vue';
import { same } from '@/common/lib/model';
import { mount } from '@vue/test-utils';
import { openPanel } from '@/common/programming/testing';
import type { Item } from '@/common/programming/types';
import { watchArmMode } from '@/site/programming/session/default-areas';
import { sendAllProgramming, sendConcept } from '@/site/programming/session/sending';
import type { Wish } from './ledger';
import { valueOf } from './programming';
import type { Walk } from './walk';

/**
 * Somebody in the office has Full Programming open, for hours. What they type waits there until it is sent: only when
 * the screen stops counting it as unsent must the panel have it.
 */
export async function openOffice({ id, customer, ledger, note, press, newName, newCode }: Walk) {
  let panel!: Panel;
  /** What was typed and not sent, by list and number. */
  const unsent = new Map<string, Wish & { readonly list: ConceptKey }>();
  const keyOf = (list: ConceptKey, { number }: Item) => `${list} ${Number(number)}`;

  async function open(): Promise<void> {
    appProperties.type = 'tradewell';
    panel = await openPanel(id, customer);
    watchArmMode(panel);
    unsent.clear();
  }
  await open();

  /** Types into the form of an item. It is meant for whoever the screen shows there. */
  function type(list: ConceptKey, item: Item, values: Item): void {
    const key = keyOf(list, item);
    const { name = nameIn(item) || String(values.name), gets } = unsent.get(key) ?? {};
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
      if (panel.changed(wish.list).some((item) => keyOf(wish.list, item) === key)) continue;
      ledger.wish(wish);
      unsent.delete(key);
    }
  }

  function takeBack(...lists: readonly ConceptKey[]): void {
    for (const list of lists) panel.cancelEdit(list);
    for (const [key, { list }] of unsent) if (lists.includes(list)) unsent.delete(key);
  }

  /** Sends one list, or everything. `meanwhile` is what the same person does until that is done. */
  async function send(list?: ConceptKey, meanwhile = () => {}): Promise<boolean> {
    appProperties.type = 'tradewell';
    const isSent = await press(`the office presses "Send" for ${list ?? 'all'}`, () => {
      const sending = list ? sendConcept(panel, list) : sendAllProgramming(panel);
      meanwhile();
      return sending;
    });
    settle();
    return isSent;
  }

  return {
    get panel() {
      return panel;
    },
    open,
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
    trySend: () => send(),
    /** Who reads that something didn't go looks at it, and takes back all that is left. */
    async send(...what: Parameters<typeof send>): Promise<void> {
      if (!(await send(...what))) takeBack(...panel.concepts!);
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
