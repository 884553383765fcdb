import type { ConceptKey } from '@/common/config/panel-concepts';
import { CODES, findItem } from '@/common/programming/compare';
import { itemsOf } from '@/common/programming/concepts';
import { noteReturn } from '@/common/programming/identity/kept-sight';
import {
  editsOfItem,
  type ItemEdits,
  joinedFields,
  tellDeleted,
  withoutSecrets,
} from '@/common/programming/item-edits';
import { lostIn, noteLostIn } from '@/common/programming/lost-secrets';
import { same, sameId } from '@/common/lib/model';
import { showFailureAfterLeaving } from '@/common/forms/failed-saves';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import type { Panel } from '@/common/programming/panel';
import { isUnderWay } from '@/common/programming/sending/underway';
import type { Item } from '@/common/programming/types';
import { outsideHoursReason } from '@/common/session/working-hours';
import { guardUnsaved, mayLeave, notePlace, takeDrafts } from '@/common/ui/leaving';
import { dropErrors } from '@/common/ui/popups';
import { computed, onScopeDispose, shallowReactive } from 'vue';
import { nameOf, singleName } from './kind';
import type { OpenItem } from './open-item';

/** What was typed and is not on the panel yet: into the open item, those being sent, and those that were refused. */
export function useUnsent(panel: Panel, concept: ConceptKey, editor: OpenItem) {
  const { current, isOpen } = editor;
  /** The items that are being sent, and what was typed into them. */
  const underway = shallowReactive(new Map<Item, ItemEdits>());
  /** What was typed into items that could not be sent, and whose editor was closed by then. */
  const refused: ItemEdits[] = [];
  /** Tell why once more, if an item opens again only after another one: the message has gone by then. */
  const reasons = new WeakMap<ItemEdits, () => void>();
  /** False if all of it was sent anew since. */
  const hasText = ({ fields, lost = [] }: ItemEdits) => Object.keys(fields).length + lost.length > 0;
  /** Either of an item. */
  const typedInto = ({ number }: Item) =>
    [...refused, ...underway.values()].filter((typed) => sameId(typed.number, number));

  /** Whether the open item is being sent. */
  const isBeingSent = (number: Item['number']) => [...underway.keys()].some((one) => one.number === number);
  const isSending = computed(() => isOpen.value && isBeingSent(current.value?.number));
  const hasLost = () => isOpen.value && lostIn(current.value!).length > 0;
  const isTyped = () => hasLost() || (editor.isTyped() && !isUnderWay(panel, concept, current.value!));
  const input = { isUnsaved: () => isTyped() || isSending.value, isSaving: () => isSending.value && !isTyped() };

  /** Closes the editor and discards unsent changes. Items that are being sent keep their new values. */
  function close(): void {
    dropErrors();
    editor.hide();
    panel.cancelEdit(concept);
  }
  async function leave(): Promise<void> {
    if (await mayLeave(input)) close();
  }
  guardUnsaved({
    ...input,
    keep: {
      name: () => concept,
      // Includes items that are being sent, as that may fail.
      take: () =>
        [...refused, ...underway.values(), ...(isTyped() ? [editsOfItem(panel, concept, current.value!)] : [])].map(
          (typed) => withoutSecrets(panel, typed),
        ),
    },
    discard: close,
  });
  const { place } = notePlace();
  const system = ControlSystemsService.systemOf(panel.panel_id!)?.name;
  /** Offers on another screen what could not be sent. Other items have their own messages. */
  function offerBack(typed: ItemEdits, failure?: unknown): void {
    if (!hasText(typed)) return;
    const { number, fields } = typed;
    const name = fields.name ?? findItem(itemsOf(panel, concept), 'number', number)?.name;
    const text = `${singleName(concept)} ${nameOf({ number, name })} of ${system} could not be saved`;
    const own = [concept, [withoutSecrets(panel, typed)]] as const;
    showFailureAfterLeaving(failure, text, { place: { ...place, typed: [own] } });
  }
  onScopeDispose(() => {
    for (const typed of refused) offerBack(typed);
  });
  let isHeld = false;
  /** Opens the next item that could not be sent, unless the user has turned to another one. */
  function reopen(): void {
    const next = refused.findIndex((typed) => hasText(typed) && !isBeingSent(typed.number));
    if (current.value || isHeld || next < 0) return;
    const [typed] = refused.splice(next, 1);
    const { number, fields, seen, lost = [] } = typed;
    const items = itemsOf(panel, concept)!;
    const find = () => findItem(fields.isNew ? items.filter(({ isNew }) => isNew) : items, 'number', number);
    if (fields.isNew && !find()) items.push({ ...fields, number });
    const item = find();
    if (!item) {
      tellDeleted(panel, typed);
      return reopen();
    }
    noteReturn(panel, concept, item, seen, fields.name);
    noteLostIn(item, lost);
    editor.open(item, joinedFields(item, typed));
    reasons.get(typed)?.();
  }
  /** Shows the user again what could not be sent. They have just been told why, by `tell`. */
  function giveBack(typed: ItemEdits, tell: () => void): void {
    refused.push(typed);
    if (isOpen.value) reasons.set(typed, tell);
    reopen();
  }
  // Who has lost the right can't send the text, so it goes on waiting. Outside the hours of a role it only has to wait.
  if (editor.isEditable({}) || outsideHoursReason()) refused.push(...takeDrafts<ItemEdits>(concept));
  reopen();

  /** To be called when an item is sent. Call the returned function when that has ended. */
  function begin(sent: Item, typed: ItemEdits): () => void {
    // What was typed anew must not come back as it was before, should that be refused.
    for (const earlier of typedInto(sent)) {
      const { fields } = earlier;
      const isSentAgain = refused.includes(earlier); // but for codes, as no form shows them again
      for (const field of Object.keys(fields)) {
        const isHidden = CODES.includes(field) && !typed.fields[field];
        const isOver = !fields.isNew && !isHidden && (isSentAgain || !same(fields[field], typed.fields[field]));
        if (typed.fields.isNew && isHidden) typed.fields[field] = fields[field];
        if (typed.fields.isNew || isOver) delete fields[field];
      }
    }
    underway.set(sent, typed);
    return () => {
      underway.delete(sent);
      reopen();
    };
  }

  /** To be put around what the user does with an item that isn't open: nothing else opens meanwhile. */
  async function hold<T>(work: () => Promise<T>): Promise<T> {
    isHeld = true;
    try {
      return await work();
    } finally {
      isHeld = false;
      reopen();
    }
  }
  /** To be called when the user deletes an item: what is being sent of it doesn't come back, should that be refused. */
  function forget(item: Item): void {
    for (const { fields } of typedInto(item)) for (const field of Object.keys(fields)) delete fields[field];
  }

  return { isSending, close, leave, begin, giveBack, offerBack, reopen, hold, forget };
}
export type Unsent = ReturnType<typeof useUnsent>;
