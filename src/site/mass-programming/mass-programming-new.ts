/*
 * Holds the form for one change to many panels: the type, the reason, the edited fields and the
 * chosen systems. Choosing a type resets the rest and reads the fields for it. What has been
 * entered can be taken as a draft and put back, with the edits replayed once the fields are read.
 * Saving checks the input, asks for confirmation and then sends the change.
 */
import { useEditor } from '@/common/forms/editor';
import type { Form } from '@/common/forms/form';
import { type EditedRecord, keepRecord } from '@/common/forms/keep-record';
import { LostOrder } from '@/common/jobs/place-order';
import { counted } from '@/common/lib/numbers';
import { PanelDefinitionService } from '@/common/programming/definitions';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { named, refusal } from '@/common/ui/failures';
import { openDialog, Popups } from '@/common/ui/popups';
import { useReading } from '@/common/ui/reading';
import { reactive, ref } from 'vue';
import { type ImageEdit, type ImageEditor, imageEditor } from '../templates/panel-form/image-editor';
import { MassProgrammingService } from './mass-programming-service';
import SelectSystems from './select-systems.vue';
import { type ClassName, SYSTEM_CLASSES } from './system-classes';
import { useSystemChoice } from './system-choice';

/** What is kept until the user has signed in again. */
interface Draft {
  readonly type: ClassName | null;
  readonly reason: string;
  readonly chosen: readonly number[];
  readonly edits: readonly ImageEdit[];
}

/** A new change of many panels: what is changed, why, and where. */
export function useMassProgramming(form: Form) {
  const states = useStates();
  const dealer_id = UserService.dealer_id!;
  const type = ref<ClassName | null>(null);
  const reason = ref('');
  const choice = useSystemChoice(dealer_id, type);
  /** The ticks in the open dialog. The page takes them over when the dialog closes. */
  let ticked: ReadonlySet<number> | undefined;
  // While the dialog is open its ticks count, so a draft taken then includes them.
  const chosen = () => ticked ?? choice.chosen;
  /** Restored edits, until the fields for them exist. */
  let edits: readonly ImageEdit[] = [];

  // Needs a type, so `chooseType` and `put` set one before they read. `edits` is replayed on the
  // new fields here.
  async function readImage(): Promise<ImageEditor> {
    const kind = SYSTEM_CLASSES[type.value!];
    const defining = PanelDefinitionService.generateHighestVersion(kind.model, false);
    const editor = imageEditor(kind, await named(`error generating ${type.value} panel definition`, defining));
    editor.redo(edits);
    return editor;
  }
  const image = useReading('fields', readImage, { isLater: true });

  async function write(): Promise<void> {
    // `save` has made sure that the image exists.
    const { panel, enabled } = image.value!;
    const ids = choice.systems.map(({ id }) => id);
    const about = { reason: reason.value, panel_hardware_class: type.value! };
    try {
      await MassProgrammingService.massProgramPanels(dealer_id, panel, ids, enabled, about);
    } catch (failure) {
      // After a lost order nobody knows whether the change was accepted, so the user is warned
      // against sending it twice. Other failures pass unchanged.
      if (!(failure instanceof LostOrder)) throw failure;
      throw refusal('No answer came. The change may be on its way: look at the list before you send it again.');
    }
  }

  const change: EditedRecord = {
    record: choice,
    // Empty parts are left out: a reason of 'x' without ticks or edits gives `{ reason: 'x' }`.
    // The type alone gives an empty object.
    changes: () => ({
      ...(reason.value && { reason: reason.value }),
      ...(chosen().size && { chosen: [...chosen()] }),
      ...((image.value?.isEdited ?? edits.length > 0) && { edits: image.value?.edits() ?? edits }),
    }),
    take: (): Draft => ({
      type: type.value,
      reason: reason.value,
      chosen: [...chosen()],
      edits: image.value?.edits(true) ?? edits,
    }),
    put(draft: Draft) {
      type.value = draft.type;
      reason.value = draft.reason;
      choice.chosen = new Set(draft.chosen);
      // Must be set before `image.read()`, which replays them.
      ({ edits } = draft);
      if (type.value) void image.read();
    },
  };
  keepRecord(form, () => change);
  const editor = useEditor(form, {
    mayEdit: UserService.canEditProgramming(),
    name: () => 'The mass change',
    write,
    failed: 'Error Submitting Mass Programming Change',
    saved: () => 'Mass Programming Change Submitted',
    leave: () => states.closeTo('app.dealer.mass_programming', { dealer_id }),
  });

  return reactive({
    ...editor,
    type,
    reason,
    image,
    choice,

    async chooseType(name: ClassName): Promise<void> {
      if (!(await editor.mayLeave())) return;
      form.pristine(); // the type alone is no work that could be lost
      type.value = name;
      reason.value = '';
      // Otherwise edits restored for the former type would be replayed on the new one's fields.
      edits = [];
      choice.chosen = new Set();
      // Until the new fields are read, `save` refuses.
      image.value = undefined;
      await image.read();
    },
    async openCustomerSelectModal(): Promise<void> {
      if (ticked) return; // the second click of a double click
      // A copy, so that ticking leaves the page's choice alone until the dialog closes.
      const now = reactive(new Set(choice.chosen));
      ticked = now;
      await openDialog(SelectSystems, { customers: choice.customers, ticked: now });
      choice.chosen = new Set(now);
      ticked = undefined;
    },

    // Replaces the `save` spread from `editor` above, and calls it once the user has confirmed.
    // Gives false if they decline.
    async save(): Promise<boolean> {
      // Also true while there is no image, when `isEmpty` is undefined.
      if (image.value?.isEmpty !== false) throw refusal('Tick at least one field to change.');
      if (!choice.systems.length) throw refusal('Choose at least one system.');
      const words = `Are you sure you want to make these changes to ${counted(choice.systems.length, 'system')}?`;
      const isMeant = await Popups.confirm('Confirm', words, 'Ok');
      return isMeant && editor.save();
    },
  });
}
