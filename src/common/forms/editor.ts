import { holdPage } from '@/common/lib/hold-page';
import { alerts } from '@/common/ui/alerts';
import { showFailure } from '@/common/ui/failures';
import { guardUnsaved, mayLeave, notePlace, savesOfForms, type UnsavedInput } from '@/common/ui/leaving';
import { getCurrentScope } from 'vue';
import { showFailureAfterLeaving, untilArrived } from './failed-saves';
import type { Form } from './form';
import { fieldsOf } from './keep-text';
import { showRefusals } from './refusals';
import { whileSaving } from './while-saving';

interface Plan {
  readonly mayEdit?: boolean;
  /** Names the record in the message of a save that failed after the user had left: "O'Neil". */
  readonly name: () => string;
  /** Which record the form shows, if it shows several in turn: unsaved text is put back only into the same one. */
  readonly of?: () => unknown;
  /** Saves the record. What it throws is shown: at the field if the cloud names one, else as a message. */
  readonly write: () => Promise<unknown>;
  /** The message if it fails, unless `write` gave the failure one by `named`. */
  readonly failed: string;
  readonly saved?: () => string;
  /** Goes on to the next screen after a save, by `useStates()`: then a user who has already left is not moved. */
  readonly leave: () => unknown;
  /** Screens show at once what was sent, so nobody has to wait for it. */
  readonly isShownAtOnce?: boolean;
  /** Where "Cancel" leads, if not to the same screen. */
  readonly back?: () => unknown;
  /** Finds the form's name of a field by the cloud's name, where the two differ. */
  readonly fieldOf?: (name: string) => string;
  /** For an editor with more to save than its fields, like ticks in a list: what is unsaved, and how it is kept. */
  readonly guard?: Partial<Pick<UnsavedInput, 'isUnsaved' | 'keep'>>;
  /** Takes back the changes that no field holds. */
  readonly discard?: () => void;
}

export type Editor = ReturnType<typeof useEditor>;

/** For a screen with "Save" and "Cancel" that ends with the save. */
export function useEditor(form: Form, plan: Plan) {
  const { mayEdit = true, of, write, failed, leave, back = leave, fieldOf, guard, discard } = plan;
  form.isReadonly = !mayEdit;
  const { isUnsaved = () => form.dirty, keep = fieldsOf(form, of) } = guard ?? {};
  function drop(): void {
    form.pristine();
    discard?.();
  }
  const typed: UnsavedInput = { isUnsaved, keep, discard: drop, isSaving: () => form.isReadonly };
  guardUnsaved(typed);
  const screen = getCurrentScope();
  /** Counts the records to which the user has turned. */
  let turned = 0;
  /** False if it failed, which the user has been told. `wayOn` and `work` replace the plan's `leave` and `write`. */
  async function save(wayOn = leave, work = write): Promise<boolean> {
    let isRefused = false;
    const isSaved = await whileSaving(form, async () => {
      const [comeBack, name, record] = [notePlace(), plan.name(), turned];
      async function isHere(): Promise<boolean> {
        await untilArrived();
        return screen?.active !== false && record === turned;
      }
      const one = { place: comeBack.place, end: holdPage(work) };
      if (!plan.isShownAtOnce) savesOfForms.add(one);
      try {
        await one.end;
      } catch (failure) {
        if (!(await isHere())) showFailureAfterLeaving(failure, `${name} could not be saved`, comeBack);
        else if (showRefusals(form, failure, fieldOf)) isRefused = true;
        else showFailure(failure, failed);
        return false;
      } finally {
        savesOfForms.delete(one);
      }
      form.pristine();
      if (plan.saved) alerts.push({ type: 'success', text: plan.saved() });
      if (await isHere()) await wayOn();
      return true;
    });
    if (isRefused) form.check(); // the form is editable again, so the first refused field can take the focus
    return isSaved;
  }

  /** Drops the changes and leaves. The form is read-only while the next screen loads. */
  function cancel(): void {
    drop();
    const go = async () => back();
    void (form.isReadonly ? go() : whileSaving(form, go));
  }

  async function mayTurn(): Promise<boolean> {
    const mayGo = await mayLeave(typed);
    if (mayGo) turned++;
    return mayGo;
  }

  return {
    mayEdit,
    save,
    cancel,
    /** To be called before another record takes the place of this one. Asks only about this form. */
    mayLeave: mayTurn,
  };
}
