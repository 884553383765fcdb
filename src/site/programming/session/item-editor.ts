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
  /** "schedule" */
  readonly what: string;
  readonly concept: ConceptKey;
  /** Where it was opened from, and where it leads back. */
  readonly list: StateName<AllStates>;
  /** The one in the address; without it a new one begins. */
  readonly found?: Item;
  /** Why there is nothing to edit, unless it was found. */
  readonly missing?: string;
  readonly mayEdit: boolean;
  /** What the page edits, where that is more than the item itself. */
  readonly open: (item: Item) => Opened;
  /** What the user hears when there is no new one to be had. */
  readonly notBegun: string;
  readonly send: (item: Item) => Promise<unknown>;
  readonly failed: string;
  /** Leads to the address that a new one has once it is saved. */
  readonly address: (number: Item['number']) => unknown;
}

/** The panel may have it though no answer says so: typed again after a new sign-in, it goes to the same number. */
export async function keepNumber(form: Form, sending: Promise<unknown>): Promise<void> {
  try {
    await sending;
  } catch (failure) {
    const number = (form.form('new') ?? form).control('number');
    if (number && isUnanswered(failure)) number.dirty = true;
    throw failure;
  }
}

/** The editor of one item. It is edited in the session's panel, and leaves that with the editor unless it was sent. */
export function useItemEditor<Opened extends object>(form: Form, plan: Plan<Opened>) {
  const { what, concept, list, found, mayEdit, failed } = plan;
  const { panel } = useProgrammingSession();
  const states = useStates();
  const isLeft = lastRun()();
  const takeBack = () => panel.cancelEdit(concept);
  onScopeDispose(takeBack);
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
    leave: () => isLeft() || states.closeTo(list), // the session's list has it by itself
    discard: takeBack,
  });

  return {
    ...editor,
    reading,
    /** Into the cloud's copy, for a panel that is offline. */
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
