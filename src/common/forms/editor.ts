import { alerts } from '@/common/ui/alerts';
import { tell } from '@/common/ui/failures';
import { fieldsOf, guardUnsaved, isTyped, notePlace, type Typed } from '@/common/ui/leaving';
import { getCurrentScope } from 'vue';
import type { Form } from './form';
import { showRefusals } from './refusals';
import { whileClosed } from './while-closed';

interface Plan {
  readonly mayEdit?: boolean;
  /** Whom or what the form is about, for a message on another screen: "O'Neil". */
  readonly name: () => string;
  /** Tells the record from others that this form serves: what was typed finds back to its own. */
  readonly of?: () => unknown;
  /** Sends what the form holds. What it throws is told, at its field where it says which. */
  readonly write: () => Promise<unknown>;
  /** What the user hears when it fails, unless `named` says it better. */
  readonly failed: string;
  readonly saved?: () => string;
  /** Where a save leads, by the ways on from this screen: who has gone elsewhere meanwhile stays there. */
  readonly leave: () => unknown;
  /** Where "Cancel" leads, if not there. */
  readonly back?: () => unknown;
  /** What a field is called here that the cloud calls otherwise. */
  readonly fieldOf?: (name: string) => string;
  /** For a form that holds more than its fields: what is unsaved, and how it is kept. */
  readonly guard?: Partial<Pick<Typed, 'isUnsaved' | 'keep'>>;
  /** Gives up what no field holds. */
  readonly discard?: () => void;
}

export type Editor = ReturnType<typeof useEditor>;

/** A form that is saved whole, and then makes place. */
export function useEditor(form: Form, plan: Plan) {
  const { mayEdit = true, name, of, write, failed, saved, leave, back = leave, fieldOf, guard, discard } = plan;
  form.isReadonly = !mayEdit;
  const { isUnsaved = () => form.dirty, keep = fieldsOf(form, of) } = guard ?? {};
  function drop(): void {
    form.pristine();
    discard?.();
  }
  guardUnsaved({ isUnsaved, keep, discard: drop, isSaving: () => form.isReadonly && isUnsaved() });
  const screen = getCurrentScope();
  const isHere = () => screen?.active !== false;

  /** False where the user has heard what failed. `work` saves it in another way, `wayOn` leads elsewhere. */
  async function save(wayOn = leave, work = write): Promise<boolean> {
    let isRefused = false;
    const isSaved = await whileClosed(form, async () => {
      const comeBack = notePlace();
      try {
        await work();
      } catch (failure) {
        if (!isHere()) tellBehind(failure, `${name()} could not be saved`, comeBack);
        else if (showRefusals(form, failure, fieldOf)) isRefused = true;
        else tell(failure, failed);
        return false;
      }
      form.pristine();
      if (saved) alerts.push({ type: 'success', text: saved() });
      if (isHere()) await wayOn();
      // Who has gone where it leads sees there what was saved.
      else if (!isTyped()) await leave();
      return true;
    });
    if (isRefused) form.check(); // open again, it can lead to the field
    return isSaved;
  }

  /** Nothing more is typed while the way back loads. */
  function cancel(): void {
    drop();
    const go = async () => back();
    void (form.isReadonly ? go() : whileClosed(form, go));
  }

  return { mayEdit, save, cancel };
}

/** The user works on something else by now. What was typed waits where it was. */
export function tellBehind(json: unknown, text: string, comeBack: () => unknown): void {
  alerts.push({ type: 'error', text, json, stays: true, action: { label: 'Show', run: comeBack } });
}
