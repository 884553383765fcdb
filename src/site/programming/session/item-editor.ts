import { isUnanswered } from '@/common/api/http';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { useEditor } from '@/common/forms/editor';
import type { Form } from '@/common/forms/form';
import { lastRun } from '@/common/lib/last-run';
import type { Item } from '@/common/programming/types';
import type { StateName } from '@/common/router/states';
import { type AllStates, useStates } from '@/common/router/use-states';
import { alerts } from '@/common/ui/alerts';
import { useReading } from '@/common/ui/reading';
import { onScopeDispose } from 'vue';
import { useProgrammingSession } from './session';

interface Plan<Opened extends object> {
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
  /** Returns what the page edits, if that is more than the item itself. */
  readonly open: (item: Item) => Opened;
  /** The message if no new item can be created. */
  readonly notBegun: string;
  readonly send: (item: Item) => Promise<unknown>;
  readonly failed: string;
  /** Opens the address that a new item has after it was saved. */
  readonly address: (number: Item['number']) => unknown;
}

/**
 * If there was no answer, the panel may have the item all the same. Its number is then kept with the typed text, so
 * that after a new sign-in the same item is sent again, and not a second one.
 */
export async function keepNumber(form: Form, sending: Promise<unknown>): Promise<void> {
  try {
    await sending;
  } catch (failure) {
    const number = (form.form('new') ?? form).control('number');
    if (number && isUnanswered(failure)) number.dirty = true;
    throw failure;
  }
}

/**
 * The editor of one item, which is edited in the session's panel. Unsent changes are dropped when the editor closes.
 */
export function useItemEditor<Opened extends object>(form: Form, plan: Plan<Opened>) {
  const { what, concept, list, found, mayEdit, failed } = plan;
  const { panel } = useProgrammingSession();
  const states = useStates();
  const isLeft = lastRun()();
  const discardChanges = () => panel.cancelEdit(concept);
  onScopeDispose(discardChanges);
  let item = found!;

  async function read(): Promise<Opened | undefined> {
    const missing = plan.missing || (mayEdit ? undefined : `You may not add ${what}s`);
    if (!found && missing) {
      alerts.push({ type: 'error', text: missing });
      return void states.closeTo(list);
    }
    item ??= await panel.newItem(concept, false, false);
    if (!isLeft()) return plan.open(item);
    await panel.deleteItem(concept, item, false);
    return undefined;
  }
  const reading = useReading(what, read, { failed: plan.notBegun });

  const editor = useEditor(form, {
    mayEdit,
    name: () => `The ${what} ${String((item?.name ?? '') as string)}`.trim(),
    of: () => `${concept} ${found?.number ?? 'new'}`,
    write: () => keepNumber(form, plan.send(item)),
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
        () => panel.saveProgramming(),
      ),
    async remove(deleting: (one: Item) => Promise<unknown>): Promise<void> {
      await deleting(item);
      editor.cancel();
    },
  };
}
