import type { FieldTemplate, PanelImageTemplate, ProgrammingTemplate, TemplateModel } from '@/common/api/templates';
import { DEALER_API_DEFAULTS } from '@/common/config/panel-concepts';
import type { Form } from '@/common/forms/form';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { sameId } from '@/common/lib/model';
import { PanelDefinitionService } from '@/common/programming/definitions';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { DealerDefaultsService } from '@/common/templates/dealer-defaults-service';
import { ProgrammingTemplateService } from '@/common/templates/programming-template-service';
import { imageOf, receiverCommunicationOf } from '@/common/templates/template-data';
import { alerts } from '@/common/ui/alerts';
import { guardUnsaved } from '@/common/ui/leaving';
import { computed, getCurrentScope, reactive, ref, shallowRef } from 'vue';
import { type FieldList, fieldList } from './field-list';
import { IMAGE_KINDS } from './image-kinds';
import { type ImageEditor, imageEditor } from './panel-form/image-editor';

const LIST = 'app.dealer.default_programming';
const { ZN_DEFAULTS: LISTS, ZQ_DEFAULTS: IMAGES } = DEALER_API_DEFAULTS;

/** What both kinds of templates have. */
const headOf = ({ name, hardware_model, customer_id, customer_name, rate_plan }: ProgrammingTemplate) => ({
  name,
  hardware_model,
  customer_id,
  customer_name,
  rate_plan,
});

/** The template in the address, or a new one. */
export function useTemplateEditor(form: Form) {
  const states = useStates();
  const { id, hardware_model } = useParams<{ id?: string; hardware_model?: string }>();
  const dealer_id = UserService.dealer_id!;

  const status = ref<'loading' | 'failed' | 'missing' | 'ready'>('loading');
  /** Orders name a template by its name alone, whatever its kind. */
  const others = shallowRef<readonly ProgrammingTemplate[]>([]);
  const stored = shallowRef<ProgrammingTemplate>();
  const list = shallowRef<FieldList>();
  const image = shallowRef<ImageEditor>();
  const hasNoDefinition = ref(false);
  const isSaving = ref(false);
  const scope = getCurrentScope()!;
  const begin = lastRun();

  const isDirty = () => form.dirty || list.value?.isEdited === true || image.value?.isEdited === true;
  function discard(): void {
    form.pristine();
    for (const part of [list.value, image.value]) if (part) part.isEdited = false;
  }
  guardUnsaved(isDirty, discard);

  /** The fields of a large panel or of a communicator come with the definition of its newest firmware. */
  async function openImage(): Promise<void> {
    const isLate = begin();
    const model = list.value!.template.hardware_model;
    const kind = IMAGE_KINDS[model];
    image.value = undefined;
    hasNoDefinition.value = false;
    if (!kind) return;
    try {
      const definition = await PanelDefinitionService.generateHighestVersion(kind.model, false);
      if (isLate()) return;
      if (definition.hardwareProperties?.Model !== kind.model) tellNoDefinition(model);
      const editor = imageEditor(kind, definition);
      if (stored.value && 'template_data' in stored.value) open(editor, stored.value.template_data);
      image.value = editor;
    } catch (json) {
      if (isLate()) return;
      hasNoDefinition.value = true;
      tellNoDefinition(model, json);
    }
  }
  const tellNoDefinition = (model: TemplateModel, json?: unknown) =>
    alerts.push({ type: 'error', text: `error generating ${model} panel definition`, json });
  /** What can't be read is made anew. */
  function open(editor: ImageEditor, data: string): void {
    try {
      editor.open(JSON.parse(data));
    } catch (failure) {
      log.error(failure);
    }
  }

  async function load(): Promise<void> {
    status.value = 'loading';
    try {
      const [blank, lists, images] = await Promise.all([
        DealerDefaultsService.newDealerDefaults(dealer_id, LISTS),
        DealerDefaultsService.getAllDefaults(dealer_id, LISTS),
        ProgrammingTemplateService.getProgTpls(dealer_id, IMAGES),
      ]);
      const all = [...lists, ...images];
      const found = all.find((one) => sameId(one.Id, id) && one.hardware_model === hardware_model);
      others.value = all.filter((one) => one !== found);
      stored.value = found;
      if (id && !found) {
        status.value = 'missing';
        return;
      }
      const { isNew: _, ...first } = blank;
      const shown = found && 'template_data' in found ? { ...first, ...headOf(found) } : (found ?? first);
      const forAll = { customer_id: 0, customer_name: '' };
      list.value = fieldList({ ...(shown as FieldTemplate), ...(!shown.customer_id && forAll) }, blank);
      status.value = 'ready';
      await openImage();
    } catch (json) {
      status.value = 'failed';
      alerts.push({ type: 'error', text: 'The templates could not be loaded.', json });
    }
  }
  void load();

  function store(): Promise<unknown> {
    const { template, body } = list.value!;
    if (!image.value) {
      return stored.value
        ? DealerDefaultsService.updateDealerDefaults(dealer_id, LISTS, body)
        : DealerDefaultsService.createDealerDefaults(dealer_id, LISTS, body);
    }
    const { panel, enabled } = image.value;
    const head = { ...headOf(template), rate_plan: isCellular.value ? template.rate_plan : null };
    if (stored.value) {
      const changed = { ...(stored.value as PanelImageTemplate), ...head };
      return ProgrammingTemplateService.updateProgTpl(dealer_id, panel, enabled, changed, IMAGES);
    }
    return ProgrammingTemplateService.newProgTpl(dealer_id, IMAGES).then((blank) =>
      ProgrammingTemplateService.createProgTpl(
        panel,
        enabled,
        { ...blank, ...head, dealer_id: Number(dealer_id) },
        IMAGES,
      ),
    );
  }

  const isImage = computed(() => list.value !== undefined && list.value.template.hardware_model in IMAGE_KINDS);
  const isCellular = computed(() => {
    if (!isImage.value) return list.value?.isCellular === true;
    const { panel, enabled } = image.value ?? {};
    return panel !== undefined && receiverCommunicationOf(imageOf(panel, enabled!)) === 'CELL';
  });

  return reactive({
    isNew: id === undefined,
    status,
    others,
    list,
    image,
    isImage,
    isCellular,
    hasNoDefinition,
    load,
    openImage,
    /** Nothing is included yet. */
    isEmpty: computed(() => isImage.value && image.value?.isEmpty !== false),

    async chooseModel(model: TemplateModel): Promise<void> {
      const { template, report } = list.value!;
      Object.assign(template, { hardware_model: model, rate_plan: null });
      if (model === 'ZNLP') report('WIFI');
      await openImage();
    },
    isSaving,
    async save(): Promise<void> {
      isSaving.value = true;
      try {
        await store();
      } catch (json) {
        alerts.push({ type: 'error', text: 'The template could not be saved.', json });
        return;
      } finally {
        isSaving.value = false;
      }
      alerts.push({ type: 'success', text: 'Saved!' });
      if (!scope.active) return;
      discard();
      await states.closeTo(LIST, { dealer_id: String(dealer_id) });
    },
    cancel(): void {
      discard();
      void states.closeTo(LIST, { dealer_id: String(dealer_id) });
    },
  });
}
export type TemplateEditor = ReturnType<typeof useTemplateEditor>;
