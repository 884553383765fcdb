/*
 * Holds the state behind the page that creates or edits one programming template, which is either
 * a plain list of fields or an image of a whole panel. `read` loads the templates and opens the
 * list; the hardware model found there then starts `readImage`, if that model has an image.
 * `edited` gathers both parts into one record, and `write` passes it to `createOnce` or
 * `saveEdits`, which end in `send`. Image changes travel as a list of edits that is replayed on an
 * image, not as the image itself.
 */
import { createOnce, mayBeTried } from '@/common/api/create-once';
import { saveEdits } from '@/common/api/save-edits';
import type { FieldTemplate, PanelImageTemplate, ProgrammingTemplate, TemplateModel } from '@/common/api/templates';
import { DEALER_API_DEFAULTS } from '@/common/config/panel-concepts';
import { isZNLPlus } from '@/common/config/panel-models';
import { useEditor } from '@/common/forms/editor';
import type { Form } from '@/common/forms/form';
import { log } from '@/common/lib/log';
import { copy, sameId } from '@/common/lib/model';
import { type Edits, noteRead, putEdits, takeEdits } from '@/common/lib/record-edits';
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
import { takeDrafts } from '@/common/ui/leaving';
import { useReading } from '@/common/ui/reading';
import { computed, reactive, shallowRef, watch } from 'vue';
import { type FieldList, fieldList, newTemplate } from './field-list';
import { IMAGE_KINDS } from './image-kinds';
import { type ImageEdit, type ImageEditor, imageEditor, type ImageKind } from './panel-form/image-editor';

const LIST = 'app.dealer.default_programming';
/**
 * The two kinds of templates are kept apart in the cloud: field lists are read and written under
 * `LISTS`, images under `IMAGES`.
 */
const { ZN_DEFAULTS: LISTS, ZQ_DEFAULTS: IMAGES } = DEALER_API_DEFAULTS;

/** The fields that both kinds of templates have. */
const headOf = ({ name, hardware_model, customer_id, customer_name, rate_plan }: ProgrammingTemplate) => ({
  name,
  hardware_model,
  customer_id,
  customer_name,
  rate_plan,
});

/** A template as it is edited here. One with an image uses only the fields of `headOf`. */
interface Edited extends FieldTemplate {
  readonly image: readonly ImageEdit[];
}
/** What is kept until the user has signed in again. */
interface Kept {
  readonly edits: Edits<Edited>;
  readonly draft: number;
}

/** Opens the image of a template. If it is unreadable, a new one begins. */
function openImage(kind: ImageKind, definition: PanelDefinition, template?: ProgrammingTemplate): ImageEditor {
  const editor = imageEditor(kind, definition);
  try {
    // A field list has no `template_data`, so its image starts empty. The editor is made before
    // the `try`, so it is still returned when parsing or opening throws.
    if (template && 'template_data' in template) editor.open(JSON.parse(template.template_data));
  } catch (failure) {
    log.error(failure);
  }
  return editor;
}

/** Edits the template in the address, or a new one. */
export function useTemplateEditor(form: Form) {
  const states = useStates();
  const { id, hardware_model } = useParams<{ id?: string; hardware_model?: string }>();
  // Read once, so the dealer must have been entered before the editor is set up.
  const dealer_id = UserService.dealer_id!;
  /** Used to refuse a name that exists already: orders name a template by its name alone, whatever its kind. */
  const others = shallowRef<readonly ProgrammingTemplate[]>([]);
  // Stays undefined for a new template, which is how `write` chooses between creating and
  // updating.
  const stored = shallowRef<ProgrammingTemplate>();
  // Set by `read` before it calls `toEdit`, which needs it for the defaults of a new template and
  // for the fields that an image lacks.
  let blank: FieldTemplate;
  /** Edits of an image that is not open yet: restored ones, or those of a system type that was chosen before. */
  let typedIntoImage: readonly ImageEdit[] = [];
  /** What was entered for each system type before another one was chosen. */
  const byModel: Partial<Record<TemplateModel, Pick<Edited, 'receiver_communication' | 'rate_plan' | 'image'>>> = {};

  /** The template as it is edited here, without any edits of its image. */
  function toEdit(template: ProgrammingTemplate = newTemplate(blank)): Edited {
    // A missing customer, be it null or 0, becomes 0 with an empty name, so the two do not count
    // as different. With a customer this is `false`, and spreading that adds nothing.
    const customer = !template.customer_id && { customer_id: 0, customer_name: '' };
    if ('template_data' in template) return { ...blank, ...headOf(template), ...customer, image: [] };
    return { ...fieldList({ ...template, ...customer }, blank).body, image: [] };
  }
  function edited(isKept = false): Edited {
    const { template, body } = list.value!;
    // For an image, the rate plan is dropped unless the panel reports by cellular. A field list
    // settles such things itself in `body`.
    const fields = isImage.value
      ? { ...copy(template), rate_plan: isCellular.value ? template.rate_plan : null }
      : body;
    // While the image is still loading, the edits that wait for it stand in, so they are not lost
    // if the user is signed out or changes the system type. With `isKept`, the edits come without
    // passwords.
    return { ...fields, image: image.value?.edits(isKept) ?? typedIntoImage };
  }

  async function readAll(): Promise<ProgrammingTemplate[]> {
    const [lists, images] = await Promise.all([
      DealerDefaultsService.getAllDefaults(dealer_id, LISTS),
      ProgrammingTemplateService.getProgTpls(dealer_id, IMAGES),
    ]);
    return [...lists, ...images];
  }
  const isThis = (one: ProgrammingTemplate) => sameId(one.Id, id) && one.hardware_model === hardware_model;
  const likeOf = (one: ProgrammingTemplate) => ['template', dealer_id, one.name, one.hardware_model];

  const name = `template ${id} ${hardware_model}`;
  async function read(): Promise<FieldList | undefined> {
    // `isNew` is taken out here so that it does not become one of the template's fields.
    const [{ isNew: _, ...first }, all] = await Promise.all([
      DealerDefaultsService.newDealerDefaults(dealer_id, LISTS),
      readAll(),
    ]);
    blank = first as FieldTemplate;
    stored.value = all.find(isThis);
    // Leaves out the template being edited, which may keep its own name, and those that
    // `mayBeTried` accepts. The key is the one given to `createOnce`, so a repeated save is not
    // refused because of its own first attempt.
    others.value = all.filter((one) => one !== stored.value && !mayBeTried(...likeOf(one)));
    // An id without a match ends here, before any draft is taken.
    if (id && !stored.value) return void states.closeTo('page.404');
    const [kept] = takeDrafts<Kept>(name);
    // Kept edits are put on what the cloud holds now, so changes made by others in the meantime
    // remain where the user had not edited.
    const shown = toEdit(stored.value);
    const { image: changes, ...fields } = kept ? putEdits(kept.edits, shown) : shown;
    const found = fieldList(fields, blank, shown);
    found.isEdited = kept !== undefined;
    // The image is not open yet at this point; `readImage` replays these once it is.
    typedIntoImage = changes;
    if (kept) Object.assign(form, { draft: kept.draft, isRestored: true });
    return found;
  }
  const reading = useReading('template', read);
  const list = computed(() => reading.value);

  /** The fields for large panels and communicators come from the definition of their newest firmware. */
  async function readImage(): Promise<ImageEditor | undefined> {
    const model = list.value!.template.hardware_model;
    const kind = IMAGE_KINDS[model];
    if (!kind) return undefined;
    const failed = `error generating ${model} panel definition`;
    const definition = await named(failed, PanelDefinitionService.generateHighestVersion(kind.model, false));
    // Another model in the definition is reported, but the form still opens with it.
    if (definition.hardwareProperties?.Model !== kind.model) alerts.push({ type: 'error', text: failed });
    const editor = openImage(kind, definition, stored.value);
    // The stored image comes first and the edits go on top; in the other order, opening would come
    // after the edits it should precede.
    editor.redo(typedIntoImage);
    return editor;
  }
  const image = useReading('fields', readImage, { isLater: true });
  // Runs when the list arrives and again when another system type is chosen. The old image goes at
  // once, so that `edited` does not take its edits for those of the new model.
  watch(
    () => list.value?.template.hardware_model,
    () => {
      image.value = undefined;
      void image.read();
    },
  );

  const isImage = computed(() => list.value !== undefined && list.value.template.hardware_model in IMAGE_KINDS);
  // For an image this follows from the paths and fields chosen in it, and it is false until the
  // image is there.
  const isCellular = computed(() => {
    if (!isImage.value) return list.value?.isCellular === true;
    const { panel, enabled } = image.value ?? {};
    return panel !== undefined && receiverCommunicationOf(imageOf(panel, enabled!)) === 'CELL';
  });

  async function write(): Promise<unknown> {
    // Comparing with `false` also refuses an image that has not loaded, for which `isEmpty` is
    // undefined.
    if (isImage.value && image.value?.isEmpty !== false) throw refusal('Tick at least one field for the template.');
    // If the template was deleted meanwhile, the cloud says so.
    if (stored.value)
      return update(stored.value, toEdit(stored.value), async () => (await readAll()).find(isThis) ?? stored.value!);
    const { template } = list.value!;
    return createOnce<Edited, ProgrammingTemplate, unknown>(template, edited(), {
      like: likeOf(template),
      create: (sent) => send(sent),
      // The id of a template from an earlier attempt is not known here, so it is looked up by name
      // and model.
      find: async (sent) =>
        (await readAll()).find((one) => one.name === sent.name && one.hardware_model === sent.hardware_model),
      update: (made, before) => update(made, before, async () => made),
    });
  }
  /** `before` is the template as it was when the edits began. */
  async function update(
    { Id, hardware_model: model }: ProgrammingTemplate,
    before: Edited,
    readAgain: () => Promise<ProgrammingTemplate>,
  ): Promise<void> {
    const record = edited();
    noteRead(record, before);
    // Set by `read` and used by `write` below, so the edits are sent on top of the template that
    // was read last.
    let now: ProgrammingTemplate;
    await saveEdits<Edited, Edited>(`template ${Id} ${model}`, record, {
      async read() {
        now = await readAgain();
        // Reading again gives no list of image edits, so the earlier one is passed on as
        // unchanged. Changes that others made to the image itself arrive through `now`.
        return { ...toEdit(now), image: before.image };
      },
      async write(next) {
        await send(next, now);
      },
    });
  }
  async function send({ image: changes, ...body }: Edited, now?: ProgrammingTemplate): Promise<unknown> {
    if (!image.value) {
      return now
        ? DealerDefaultsService.updateDealerDefaults(dealer_id, LISTS, body)
        : DealerDefaultsService.createDealerDefaults(dealer_id, LISTS, body);
    }
    // Replays the edits on a fresh image of `now`, not on the one in the form, so what someone
    // else changed there is kept.
    const editor = openImage(image.value.kind, image.value.panel.PDS!, now);
    editor.redo(changes);
    const { panel, enabled } = editor;
    if (now) {
      // Starting from `now` keeps the fields that this page does not edit.
      const changed = { ...(now as PanelImageTemplate), ...headOf(body) };
      return ProgrammingTemplateService.updateProgTpl(dealer_id, panel, enabled, changed, IMAGES);
    }
    const first = await ProgrammingTemplateService.newProgTpl(dealer_id, IMAGES);
    const made = { ...first, ...headOf(body), dealer_id: Number(dealer_id) };
    return ProgrammingTemplateService.createProgTpl(panel, enabled, made, IMAGES);
  }

  function keepEdits(): Kept {
    const record = edited(true);
    noteRead(record, toEdit(stored.value));
    return { edits: takeEdits(record), draft: form.draft };
  }
  const isDirty = () => form.dirty || list.value?.isEdited === true || image.value?.isEdited === true;
  function discard(): void {
    form.pristine();
    // Only the marks are cleared, not the values, which is enough for `isDirty` to let the user
    // leave.
    for (const part of [list.value, image.value]) if (part) part.isEdited = false;
  }
  const editor = useEditor(form, {
    name: () => `The template ${list.value?.template.name ?? ''}`.trim(),
    guard: {
      isUnsaved: isDirty,
      keep: { name: () => name, take: () => (list.value && isDirty() ? [keepEdits()] : []) },
    },
    discard,
    write,
    failed: 'The template could not be saved.',
    saved: () => 'Saved!',
    leave() {
      // Must come before leaving, or the guard would still find unsaved edits.
      discard();
      return states.closeTo(LIST, { dealer_id });
    },
  });

  // `reactive` unwraps `list` and `isImage`, but `image` and `reading` are objects of their own:
  // the page reads `image.value`, yet `list` directly.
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
      const { hardware_model: last, receiver_communication, rate_plan } = template;
      // Taken before the model changes, as the watcher then clears the image.
      const edits = image.value?.edits() ?? typedIntoImage;
      // With CELL and plan 313 on a ZN40, choosing ZQ580 stores both under ZN40 and starts with no
      // plan. Choosing ZN40 again finds them here and puts them back.
      byModel[last] = { receiver_communication, rate_plan, image: edits };
      const before = byModel[model];
      Object.assign(template, { hardware_model: model, rate_plan: before?.rate_plan ?? null });
      report(before?.receiver_communication ?? (isZNLPlus(model) ? 'WIFI' : receiver_communication));
      // The watcher runs after this method, so `readImage` already finds the edits that belong to
      // the new model.
      typedIntoImage = before?.image ?? [];
    },
  });
}
export type TemplateEditor = ReturnType<typeof useTemplateEditor>;
