import { hasStatus } from '@/common/api/http';
import type { Form } from '@/common/forms/form';
import { lastRun } from '@/common/lib/last-run';
import { PanelDefinitionService } from '@/common/programming/definitions';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { guardUnsaved } from '@/common/ui/leaving';
import { openDialog, Popups } from '@/common/ui/popups';
import { computed, getCurrentScope, reactive, ref, shallowRef } from 'vue';
import { type ImageEditor, imageEditor } from '../templates/panel-form/image-editor';
import { MassProgrammingService } from './mass-programming-service';
import SelectSystems from './select-systems.vue';
import { type ClassName, SYSTEM_CLASSES } from './system-classes';
import { useSystemChoice } from './system-choice';

/** A new change of many panels: what is changed, why, and where. */
export function useMassProgramming(form: Form) {
  const states = useStates();
  const scope = getCurrentScope()!;
  const dealer = { dealer_id: String(UserService.dealer_id) };

  const type = ref<ClassName | null>(null);
  const reason = ref('');
  const image = shallowRef<ImageEditor>();
  const hasNoDefinition = ref(false);
  const isSending = ref(false);
  const choice = useSystemChoice(type);

  const isUnsaved = () => form.dirty || image.value?.isEdited === true || choice.chosen.size > 0;
  function discard(): void {
    form.pristine();
    choice.chosen = new Set();
    if (image.value) image.value.isEdited = false;
  }
  guardUnsaved(isUnsaved, discard);

  const begin = lastRun();
  async function openImage(): Promise<void> {
    const isLate = begin();
    image.value = undefined;
    hasNoDefinition.value = false;
    const kind = SYSTEM_CLASSES[type.value!];
    try {
      const definition = await PanelDefinitionService.generateHighestVersion(kind.model, false);
      if (!isLate()) image.value = imageEditor(kind, definition);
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
      type.value = name;
      reason.value = '';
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
