import type { ConceptKey } from '@/common/config/panel-concepts';
import { useEditor } from '@/common/forms/editor';
import type { Form } from '@/common/forms/form';
import { type EditedRecord, keepRecord, together } from '@/common/forms/keep-record';
import { lastRead, noteRead } from '@/common/lib/record-edits';
import { editedItem, noteNumber } from '@/common/programming/form/edited-item';
import { noteSeen } from '@/common/programming/identity/sight';
import { keepDeletedText } from '@/common/programming/item-edits';
import { turnOf } from '@/common/programming/multi-panel/pending-jobs';
import { beginNew, type How, openCopy, sendCopy } from '@/common/programming/sending/own-copy';
import { turnAfter } from '@/common/programming/sending/turns';
import type { Item } from '@/common/programming/types';
import type { StateName } from '@/common/router/states';
import { type AllStates, useStates } from '@/common/router/use-states';
import { alerts } from '@/common/ui/alerts';
import { useReading } from '@/common/ui/reading';
import { reactive } from 'vue';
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
  /** Sends or saves what must be there before the item. */
  readonly sendBefore?: (isSaving: boolean) => Promise<void>;
  /** Sends the item when `before` has arrived, by the function that it gets or to several systems. */
  readonly send: (item: Item, sendOwn: (how?: How) => Promise<void>, before?: Promise<void>) => Promise<unknown>;
  readonly failed: string;
  /** Opens the address that a new item has after it was saved. */
  readonly address: (number: Item['number']) => unknown;
}

/** The editor of one item, which works on a copy of its own: the session's panel never contains unsent text. */
export function useItemEditor(form: Form, plan: Plan) {
  const { what, concept, list, found, mayEdit, failed, alsoSent } = plan;
  const { panel } = useProgrammingSession();
  const states = useStates();
  let item!: Item;
  const deleted = keepDeletedText(panel, concept, () => form.dirty && item);

  async function read(): Promise<Item | undefined> {
    const missing = plan.missing || (mayEdit ? undefined : `You may not add ${what}s`);
    if (!found && missing) {
      alerts.push({ type: 'error', text: deleted ?? missing });
      return void states.closeTo(list);
    }
    item = reactive(found ? openCopy(panel, concept, found) : await beginNew(panel, concept));
    if (!found) plan.begin?.(item);
    noteRead(item);
    noteSeen(panel, item);
    return item;
  }
  const reading = useReading(what, read, { failed: plan.notBegun });
  keepRecord(
    form,
    () => reading.value && together({ item: editedItem(panel, concept, item, () => lastRead(item)), ...alsoSent }),
  );

  const sendOwn = (how?: How) => sendCopy(panel, concept, item, how);
  const editor = useEditor(form, {
    mayEdit,
    name: () => `The ${what} ${String((item?.name ?? '') as string)}`.trim(),
    of: () => `${concept} ${found?.number ?? 'new'}`,
    async write() {
      noteNumber(item);
      await plan.ask?.(item);
      return plan.send(item, sendOwn, plan.sendBefore?.(false));
    },
    failed,
    leave: () => states.closeTo(list),
    isShownAtOnce: true,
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
          const turn = turnAfter(plan.sendBefore?.(true), turnOf(panel, concept, item));
          await sendOwn({ turn, toasts: true, isSaving: true });
        },
      ),
    async remove(deleting: (one: Item) => Promise<unknown>): Promise<void> {
      await deleting(item);
      editor.cancel();
    },
  };
}
