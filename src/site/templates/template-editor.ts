import { createOnce, mayBeTried } from '@/common/api/create-once';
import type { FieldTemplate, PanelImageTemplate, ProgrammingTemplate, TemplateModel } from '@/common/api/templates';
import { DEALER_API_DEFAULTS } from '@/common/config/panel-concepts';
import { isZNLPlus } from '@/common/config/panel-models';
import { useEditor } from '@/common/forms/editor';
import type { Form } from '@/common/forms/form';
import { log } from '@/common/lib/log';
import { copy, sameId } from '@/common/lib/model';
import { editsOf, noteRead } from '@/common/lib/whole-record';
import { PanelDefinitionService } from '@/common/programming/definitions';
import type { PanelDefinition } from '@/common/programming/types';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { UserService } from '@/common/session/user-service';
import { DealerDefaultsService } from '@/common/templates/dealer-defaults-service';
import { ProgrammingTemplateService } from '@/common/templates/programming-template-service';
import { imageOf, receiverCommunicationOf } from '@/common/templates/template-data';
import { alerts } from '@/common/ui/alerts';
import { named, refusal } from '@/common/ui/failures';
import { typedBefore } from '@/common/ui/leaving';
import { useReading } from '@/common/ui/reading';
import { computed, reactive, shallowRef, watch } from 'vue';
import { type FieldList, fieldList } from './field-list';
import { IMAGE_KINDS } from './image-kinds';
import { type ImageEdit, type ImageEditor, imageEditor, type ImageKind } from './panel-form/image-editor';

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

type TemplateHead = Pick<ProgrammingTemplate, 'name' | 'hardware_model'>;

/** What was changed here, to be put on the template as it stands by then. */
interface Edits {
  readonly fields: (now: object) => FieldTemplate;
  readonly image: readonly ImageEdit[];
  readonly draft: symbol;
}

/** An image as the template has it. What can't be read is made anew. */
function openImage(kind: ImageKind, definition: PanelDefinition, template?: ProgrammingTemplate): ImageEditor {
  const editor = imageEditor(kind, definition);
  try {
    if (template && 'template_data' in template) editor.open(JSON.parse(template.template_data));
  } catch (failure) {
    log.error(failure);
  }
  return editor;
}

/** The template in the address, or a new one. */
export function useTemplateEditor(form: Form) {
  const states = useStates();
  const { id, hardware_model } = useParams<{ id?: string; hardware_model?: string }>();
  const dealer_id = UserService.dealer_id!;
  /** Orders name a template by its name alone, whatever its kind. */
  const others = shallowRef<readonly ProgrammingTemplate[]>([]);
  const stored = shallowRef<ProgrammingTemplate>();
  let blank: FieldTemplate;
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
    return { fields: editsOf(edited), image: image.value?.edits(isKept) ?? typedIntoImage, draft: form.draft };
  }

  async function readAll(): Promise<ProgrammingTemplate[]> {
    const [lists, images] = await Promise.all([
      DealerDefaultsService.getAllDefaults(dealer_id, LISTS),
      ProgrammingTemplateService.getProgTpls(dealer_id, IMAGES),
    ]);
    return [...lists, ...images];
  }
  const isThis = (one: ProgrammingTemplate) => sameId(one.Id, id) && one.hardware_model === hardware_model;
  const likeOf = (one: TemplateHead) => ['template', dealer_id, one.name, one.hardware_model];

  const name = `template ${id} ${hardware_model}`;
  async function read(): Promise<FieldList | undefined> {
    const [{ isNew: _, ...first }, all] = await Promise.all([
      DealerDefaultsService.newDealerDefaults(dealer_id, LISTS),
      readAll(),
    ]);
    blank = first as FieldTemplate;
    stored.value = all.find(isThis);
    others.value = all.filter((one) => one !== stored.value && !mayBeTried(...likeOf(one)));
    if (id && !stored.value) return void states.closeTo('page.404');
    const shown = asList(stored.value);
    const [typed] = typedBefore<Edits>(name);
    const found = fieldList(typed ? typed.fields(shown) : shown, blank);
    found.isEdited = typed !== undefined;
    typedIntoImage = typed?.image ?? [];
    if (typed) form.draft = typed.draft;
    return found;
  }
  const reading = useReading('template', read);
  const list = computed(() => reading.value);

  /** The fields of a large panel or of a communicator come with the definition of its newest firmware. */
  async function readImage(): Promise<ImageEditor | undefined> {
    const model = list.value!.template.hardware_model;
    const kind = IMAGE_KINDS[model];
    if (!kind) return undefined;
    const failed = `error generating ${model} panel definition`;
    const definition = await named(failed, PanelDefinitionService.generateHighestVersion(kind.model, false));
    if (definition.hardwareProperties?.Model !== kind.model) alerts.push({ type: 'error', text: failed });
    const editor = openImage(kind, definition, stored.value);
    editor.redo(typedIntoImage);
    return editor;
  }
  const image = useReading('fields', readImage, { isLater: true });
  watch(
    () => list.value?.template.hardware_model,
    () => {
      image.value = undefined;
      void image.read();
    },
  );

  const isImage = computed(() => list.value !== undefined && list.value.template.hardware_model in IMAGE_KINDS);
  const isCellular = computed(() => {
    if (!isImage.value) return list.value?.isCellular === true;
    const { panel, enabled } = image.value ?? {};
    return panel !== undefined && receiverCommunicationOf(imageOf(panel, enabled!)) === 'CELL';
  });

  /** A template travels whole: what a colleague has changed meanwhile stays. */
  async function write(): Promise<unknown> {
    if (isImage.value && image.value?.isEmpty !== false) throw refusal('Tick at least one field for the template.');
    // Of one that is gone the cloud says so.
    if (stored.value) return send((await readAll()).find(isThis) ?? stored.value);
    const { template } = list.value!;
    return createOnce<TemplateHead, ProgrammingTemplate, unknown>(template, template, {
      like: likeOf(template),
      create: () => send(),
      find: async ({ name, hardware_model }) =>
        (await readAll()).find((one) => one.name === name && one.hardware_model === hardware_model),
      update: (made) => send(made),
    });
  }
  async function send(now?: ProgrammingTemplate): Promise<unknown> {
    const { fields, image: changes } = edits();
    const body = fields(asList(now));
    if (!image.value) {
      return now
        ? DealerDefaultsService.updateDealerDefaults(dealer_id, LISTS, body)
        : DealerDefaultsService.createDealerDefaults(dealer_id, LISTS, body);
    }
    const editor = openImage(image.value.kind, image.value.panel.PDS!, now);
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

  const isDirty = () => form.dirty || list.value?.isEdited === true || image.value?.isEdited === true;
  function discard(): void {
    form.pristine();
    for (const part of [list.value, image.value]) if (part) part.isEdited = false;
  }
  const editor = useEditor(form, {
    name: () => `The template ${list.value?.template.name ?? ''}`.trim(),
    guard: {
      isUnsaved: isDirty,
      keep: { name: () => name, take: () => (list.value && isDirty() ? [edits(true)] : []) },
    },
    discard,
    write,
    failed: 'The template could not be saved.',
    saved: () => 'Saved!',
    leave() {
      discard();
      return states.closeTo(LIST, { dealer_id });
    },
  });

  return reactive({
    ...editor,
    isNew: id === undefined,
    reading,
    others,
    list,
    image,
    isImage,
    isCellular,

    chooseModel(model: TemplateModel): void {
      const { template, report } = list.value!;
      Object.assign(template, { hardware_model: model, rate_plan: null });
      if (isZNLPlus(model)) report('WIFI');
      typedIntoImage = [];
    },
  });
}
export type TemplateEditor = ReturnType<typeof useTemplateEditor>;
