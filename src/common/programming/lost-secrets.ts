import type { Control } from '@/common/forms/form';
import { onMounted, shallowReactive, toRaw, watch } from 'vue';
import { CODES, isStars } from './compare';
import type { Panel } from './panel';
import type { Item } from './types';

// Codes, keys and the like are never kept over the end of a session. If one was typed, the user has to type it again, or
// to leave it as it was, before the item or record is sent.

/** In addition to the fields that the definition calls passwords. */
const SECRETS = [...CODES, 'passphrase', 'crypt_key'];
export const isSecret = (panel: Panel, concept: string, field: string): boolean =>
  SECRETS.includes(field) || panel.getFieldMeta(concept, field)?.DISPLAY.Data_Type === 'Password';

/** Whether somebody has typed this. Codes are empty or stars until then. */
export const isTyped = (field: string, value: unknown): boolean => !(CODES.includes(field) && isStars(value));

/** The names of the fields, by item or record. */
const lost = shallowReactive(new WeakMap<Item, readonly string[]>());
export const lostIn = (item: Item): readonly string[] => lost.get(toRaw(item)) ?? [];
export const noteLostIn = (item: Item, fields: readonly string[]): void => void lost.set(toRaw(item), fields);

/** For a field of a panel's item or record: what it has lost stays known while its form is closed. */
export function useLostSecret(item: () => Item | undefined, field: string, control: () => Control | undefined): void {
  const isNoted = () => lostIn(item() ?? {}).includes(field);
  function mark(isLost: boolean): void {
    const one = control();
    if (one) one.isLost = isLost;
  }
  function note(isLost?: boolean): void {
    const owner = item();
    if (!owner || isLost === undefined || isLost === isNoted()) return;
    noteLostIn(owner, isLost ? [...lostIn(owner), field] : lostIn(owner).filter((one) => one !== field));
  }
  onMounted(() => {
    if (isNoted()) mark(true);
    watch(() => control()?.isLost, note);
    // All edits were taken back, or the form shows another item.
    watch(
      () => toRaw(item()),
      () => mark(isNoted()),
      { flush: 'post' },
    );
  });
}
