import type { FieldTemplate, PanelImageTemplate, ProgrammingTemplate, TemplateModel } from '@/common/api/templates';
import { DEALER_API_DEFAULTS } from '@/common/config/panel-concepts';
import type { Form } from '@/common/forms/form';
import { lastRun } from '@/common/lib/last-run';
import { log } from '@/common/lib/log';
import { copy, sameId } from '@/common/lib/model';
import { editsOf, noteRead } from '@/common/lib/whole-record';
import { PanelDefinitionService } from '@/common/programming/definitions';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { DealerDefaultsService } from '@/common/templates/dealer-defaults-service';
import { ProgrammingTemplateService } from '@/common/templates/programming-template-service';
import { imageOf, receiverCommunicationOf } from '@/common/templates/template-data';
import { alerts } from '@/common/ui/alerts';
import { guardUnsaved, typedBefore } from '@/common/ui/leaving';
import { computed, getCurrentScope, reactive, ref, shallowRef } from 'vue';
import { type FieldList, fieldList } from './field-list';
import { IMAGE_KINDS } from './image-kinds';
import { type ImageEdit, type ImageEditor, imageEditor } from './panel-form/image-editor';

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

/** What was changed here, to be put on the template as it stands by then. */
interface Edits {
  readonly fields: (now: object) => FieldTemplate;
  readonly image: readonly ImageEdit[];
}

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
  let blank: FieldTemplate;
  let newImage: (template?: ProgrammingTemplate) => ImageEditor;
  /** Of an image that isn't open yet. */
  let typedIntoImage: readonly ImageEdit[] = [];

  /** A template of either kind as a list of fields. That of an image has only its head. */
  function asList(template: ProgrammingTemplate = blank): FieldTemplate {
    const fields = 'template_data' in template ? { ...blank, ...headOf(template) } : template;
    return { ...fields, ...(!template.customer_id && { customer_id: 0, customer_name: '' }) };
  }
  function edits(isKept = false): Edits {
    const { template, body } = list.value!;
    const edited = isImage.value
      ? { ...copy(template), rate_plan: isCellular.value ? template.rate_plan : null }
      : body;
    noteRead(edited, asList(stored.value));
    return { fields: editsOf(edited), image: image.value?.edits(isKept) ?? [] };
  }

  const isDirty = () => form.dirty || list.value?.isEdited === true || image.value?.isEdited === true;
  function discard(): void {
    form.pristine();
    for (const part of [list.value, image.value]) if (part) part.isEdited = false;
  }
  const name = `template ${id} ${hardware_model}`;
  const keep = { name: () => name, take: () => (list.value && isDirty() ? [edits(true)] : []) };
  guardUnsaved({ isUnsaved: isDirty, keep, discard, isSaving: () => isSaving.value });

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
      newImage = (template) => {
        const editor = imageEditor(kind, definition);
        if (template && 'template_data' in template) open(editor, template.template_data);
        return editor;
      };
      const editor = newImage(stored.value);
      editor.redo(typedIntoImage);
      typedIntoImage = [];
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

  async function readAll(): Promise<ProgrammingTemplate[]> {
    const [lists, images] = await Promise.all([
      DealerDefaultsService.getAllDefaults(dealer_id, LISTS),
      ProgrammingTemplateService.getProgTpls(dealer_id, IMAGES),
    ]);
    return [...lists, ...images];
  }
  const isThis = (one: ProgrammingTemplate) => sameId(one.Id, id) && one.hardware_model === hardware_model;

  async function load(): Promise<void> {
    status.value = 'loading';
    try {
      const [{ isNew: _, ...first }, all] = await Promise.all([
        DealerDefaultsService.newDealerDefaults(dealer_id, LISTS),
        readAll(),
      ]);
      blank = first as FieldTemplate;
      stored.value = all.find(isThis);
      others.value = all.filter((one) => one !== stored.value);
      if (id && !stored.value) {
        status.value = 'missing';
        return;
      }
      const shown = asList(stored.value);
      const [typed] = typedBefore<Edits>(name);
      list.value = fieldList(typed ? typed.fields(shown) : shown, blank);
      list.value.isEdited = typed !== undefined;
      typedIntoImage = typed?.image ?? [];
      status.value = 'ready';
      await openImage();
    } catch (json) {
      status.value = 'failed';
      alerts.push({ type: 'error', text: 'The templates could not be loaded.', json });
    }
  }
  void load();

  /** A template travels whole: what a colleague has changed meanwhile stays. */
  async function store(): Promise<unknown> {
    // Of one that is gone the cloud says so.
    const now = stored.value && ((await readAll()).find(isThis) ?? stored.value);
    const { fields, image: changes } = edits();
    const body = fields(asList(now));
    if (!image.value) {
      return now
        ? DealerDefaultsService.updateDealerDefaults(dealer_id, LISTS, body)
        : DealerDefaultsService.createDealerDefaults(dealer_id, LISTS, body);
    }
    const editor = newImage(now);
    editor.redo(changes);
    const { panel, enabled } = editor;
    if (now) {
      const changed = { ...(now as PanelImageTemplate), ...headOf(body) };
      return ProgrammingTemplateService.updateProgTpl(dealer_id, panel, enabled, changed, IMAGES);
    }
    const first = await ProgrammingTemplateService.newProgTpl(dealer_id, IMAGES);
    const made = { ...first, ...headOf(body), dealer_id: Number(dealer_id) };
    return ProgrammingTemplateService.createProgTpl(panel, enabled, made, IMAGES);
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
      typedIntoImage = [];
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
