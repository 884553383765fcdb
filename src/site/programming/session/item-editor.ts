import type { ConceptKey } from '@/common/config/panel-concepts';
import { useEditor } from '@/common/forms/editor';
import type { Form } from '@/common/forms/form';
import { type EditedRecord, keepRecord, together } from '@/common/forms/keep-record';
import { lastRun } from '@/common/lib/last-run';
import { noteRead } from '@/common/lib/record-edits';
import { editedItem, noteNumber } from '@/common/programming/form/edited-item';
import { noteSeen } from '@/common/programming/identity/sight';
import { keepDeletedText } from '@/common/programming/item-edits';
import type { Item } from '@/common/programming/types';
import type { StateName } from '@/common/router/states';
import { type AllStates, useStates } from '@/common/router/use-states';
import { saveAndFollow } from '@/common/systems/shared-fields';
import { alerts } from '@/common/ui/alerts';
import { useReading } from '@/common/ui/reading';
import { onScopeDispose } from 'vue';
import { useProgrammingSession } from './session';

interface Plan {
  /** For messages, like "schedule". */
  readonly what: string;
  readonly concept: ConceptKey;
  /** The list from which the editor was opened, and to which it returns. */
  readonly list: StateName<AllStates>;
  /** The item in the address. If missing, a new one is created. */
  readonly found?: Item;
  /** The message if the item was not found. */
  readonly missing?: string;
  readonly mayEdit: boolean;
  /** Changes the first values of a new item. */
  readonly begin?: (item: Item) => void;
  /** The message if no new item can be created. */
  readonly notBegun: string;
  /** What is sent together with the item, by name. */
  readonly alsoSent?: Readonly<Record<string, EditedRecord>>;
  /** Called before the item is sent or stored. Throws "USER_CANCELLED" if the user thinks better of it. */
  readonly ask?: (item: Item) => Promise<unknown>;
  readonly send: (item: Item) => Promise<unknown>;
  readonly failed: string;
  /** Opens the address that a new item has after it was saved. */
  readonly address: (number: Item['number']) => unknown;
}

/**
 * The editor of one item, which is edited in the session's panel. Unsent changes are dropped when the editor closes.
 */
export function useItemEditor(form: Form, plan: Plan) {
  const { what, concept, list, found, mayEdit, failed, alsoSent } = plan;
  const { panel } = useProgrammingSession();
  const states = useStates();
  const isLeft = lastRun()();
  const discardChanges = () => panel.cancelEdit(concept);
  onScopeDispose(discardChanges);
  let item = found!;
  const deleted = keepDeletedText(panel, concept, () => form.dirty && item);

  async function read(): Promise<Item | undefined> {
    const missing = plan.missing || (mayEdit ? undefined : `You may not add ${what}s`);
    if (!found && missing) {
      alerts.push({ type: 'error', text: deleted ?? missing });
      return void states.closeTo(list);
    }
    item ??= await panel.newItem(concept, false, false);
    if (isLeft()) {
      await panel.deleteItem(concept, item, false);
      return undefined;
    }
    if (!found) plan.begin?.(item);
    if (item.isNew) noteRead(item);
    noteSeen(panel, item);
    return item;
  }
  const reading = useReading(what, read, { failed: plan.notBegun });
  keepRecord(form, () => reading.value && together({ item: editedItem(panel, concept, reading.value), ...alsoSent }));

  const editor = useEditor(form, {
    mayEdit,
    name: () => `The ${what} ${String((item?.name ?? '') as string)}`.trim(),
    of: () => `${concept} ${found?.number ?? 'new'}`,
    async write() {
      noteNumber(item);
      await plan.ask?.(item);
      return plan.send(item);
    },
    failed,
    leave: () => isLeft() || states.closeTo(list), // the list needs no new read
    discard: discardChanges,
  });

  return {
    ...editor,
    reading,
    /** Stores the item only in the cloud, for a panel that is offline. */
    keep: () =>
      editor.save(
        () => found ?? plan.address(item.number),
        async () => {
          await plan.ask?.(item);
          return saveAndFollow(panel);
        },
      ),
    async remove(deleting: (one: Item) => Promise<unknown>): Promise<void> {
      await deleting(item);
      editor.cancel();
    },
  };
}
