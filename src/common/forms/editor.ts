import { alerts } from '@/common/ui/alerts';
import { tell } from '@/common/ui/failures';
import { keepUnsaved, notePlace } from '@/common/ui/leaving';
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
  /** Where a save leads. Who has gone elsewhere meanwhile stays there. */
  readonly leave: () => unknown;
  /** Where "Cancel" leads, if not there. */
  readonly back?: () => unknown;
  /** Gives up what no field holds. */
  readonly discard?: () => void;
}

export type Editor = ReturnType<typeof useEditor>;

/** A form that is saved whole, and then makes place. */
export function useEditor(form: Form, plan: Plan) {
  const { mayEdit = true, name, of, write, failed, saved, leave, back = leave, discard } = plan;
  form.isReadonly = !mayEdit;
  keepUnsaved(form, of);
  const screen = getCurrentScope();
  const isHere = () => screen?.active !== false;

  /** False where the user has heard what failed. */
  const save = (wayOn = leave): Promise<boolean> =>
    whileClosed(form, async () => {
      const comeBack = notePlace();
      try {
        await write();
      } catch (failure) {
        if (!isHere()) tellBehind(failure, `${name()} could not be saved`, comeBack);
        else if (showRefusals(form, failure)) form.check();
        else tell(failure, failed);
        return false;
      }
      form.pristine();
      if (saved) alerts.push({ type: 'success', text: saved() });
      if (isHere()) await wayOn();
      return true;
    });

  function cancel(): void {
    form.pristine();
    discard?.();
    void back();
  }

  return { mayEdit, save, cancel };
}

/** The user works on something else by now. What was typed waits where it was. */
function tellBehind(json: unknown, text: string, comeBack: () => unknown): void {
  alerts.push({ type: 'error', text, json, stays: true, action: { label: 'Show', run: comeBack } });
}
