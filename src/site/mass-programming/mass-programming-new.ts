import { hasStatus } from '@/common/api/http';
import { lastRun } from '@/common/lib/last-run';
import { PanelDefinitionService } from '@/common/programming/definitions';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { guardUnsaved, mayLeave, typedBefore } from '@/common/ui/leaving';
import { openDialog, Popups } from '@/common/ui/popups';
import { computed, getCurrentScope, reactive, ref, shallowRef } from 'vue';
import { type ImageEdit, type ImageEditor, imageEditor } from '../templates/panel-form/image-editor';
import { MassProgrammingService } from './mass-programming-service';
import SelectSystems from './select-systems.vue';
import { type ClassName, SYSTEM_CLASSES } from './system-classes';
import { useSystemChoice } from './system-choice';

/** What waits for the same person to sign in again. */
interface Typed {
  readonly type: ClassName;
  readonly reason: string;
  readonly chosen: ReadonlySet<number>;
  readonly edits: readonly ImageEdit[];
}
const NAME = 'mass change';

/** A new change of many panels: what is changed, why, and where. */
export function useMassProgramming() {
  const states = useStates();
  const scope = getCurrentScope()!;
  const dealer = { dealer_id: String(UserService.dealer_id) };

  const type = ref<ClassName | null>(null);
  const reason = ref('');
  const image = shallowRef<ImageEditor>();
  const hasNoDefinition = ref(false);
  const isSending = ref(false);
  const choice = useSystemChoice(type);

  /** Of fields that are not there yet. */
  let edits: readonly ImageEdit[] = [];
  let isGivenUp = false;
  const hasInput = () => reason.value !== '' || choice.chosen.size > 0 || image.value?.isEdited === true;
  function discard(): void {
    isGivenUp = true;
  }
  const take = (): Typed[] =>
    hasInput()
      ? [{ type: type.value!, reason: reason.value, chosen: choice.chosen, edits: image.value?.edits(true) ?? edits }]
      : [];
  guardUnsaved({
    isUnsaved: () => !isGivenUp && hasInput(),
    keep: { name: () => NAME, take },
    discard,
    isSaving: () => isSending.value,
  });

  const begin = lastRun();
  async function openImage(): Promise<void> {
    const isLate = begin();
    image.value = undefined;
    hasNoDefinition.value = false;
    const kind = SYSTEM_CLASSES[type.value!];
    try {
      const definition = await PanelDefinitionService.generateHighestVersion(kind.model, false);
      if (isLate()) return;
      const editor = imageEditor(kind, definition);
      editor.redo(edits);
      edits = [];
      image.value = editor;
    } catch (json) {
      if (isLate()) return;
      hasNoDefinition.value = true;
      alerts.push({ type: 'error', text: `error generating ${type.value} panel definition`, json });
    }
  }

  async function send(): Promise<boolean> {
    const { panel, enabled } = image.value!;
    const ids = choice.systems.map(({ id }) => id);
    isSending.value = true;
    try {
      const about = { reason: reason.value, panel_hardware_class: type.value! };
      await MassProgrammingService.massProgramPanels(panel, ids, enabled, about);
      return true;
    } catch (json) {
      const isUnknown = hasStatus(json, -1);
      const text = isUnknown
        ? 'No answer came. The change may be on its way: look at the list before you send it again.'
        : 'Error Submitting Mass Programming Change';
      alerts.push({ type: 'error', text, json: isUnknown ? undefined : json });
      return false;
    } finally {
      isSending.value = false;
    }
  }

  const [typed] = typedBefore<Typed>(NAME);
  if (typed) {
    type.value = typed.type;
    reason.value = typed.reason;
    choice.chosen = typed.chosen;
    edits = typed.edits;
    void openImage();
  }

  return reactive({
    type,
    reason,
    image,
    hasNoDefinition,
    isSending,
    choice,
    openImage,
    isReady: computed(() => image.value?.isEmpty === false && choice.systems.length > 0),

    async chooseType(name: ClassName): Promise<void> {
      if (!(await mayLeave(hasInput))) return;
      type.value = name;
      reason.value = '';
      edits = [];
      choice.chosen = new Set();
      await openImage();
    },
    openCustomerSelectModal: () =>
      openDialog(SelectSystems, {
        customers: choice.customers,
        chosen: choice.chosen,
        onChoose: (ids: ReadonlySet<number>) => (choice.chosen = ids),
      }),

    async sendMassUpdate(): Promise<void> {
      if (!(await Popups.confirm('Confirm', 'Are you sure you want to make these changes?', 'Ok'))) return;
      if (!(await send())) return;
      alerts.push({ type: 'success', text: 'Mass Programming Change Submitted' });
      if (!scope.active) return;
      discard();
      await states.closeTo('app.dealer.mass_programming', dealer);
    },
    cancel(): void {
      discard();
      void states.closeTo('app.dealer.mass_programming', dealer);
    },
  });
}
