import type { TemplateData } from '@/common/api/templates';
import type { Id } from '@/common/api/odata';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { zpad } from '@/common/filters/numbers';
import { copy, same, sameId } from '@/common/lib/model';
import { findItem, withoutMarks } from '@/common/programming/compare';
import { itemsOf, recordOf } from '@/common/programming/concepts';
import { isSecret, lostIn, noteLostIn } from '@/common/programming/lost-secrets';
import { Panel } from '@/common/programming/panel';
import type { Item, PanelDefinition } from '@/common/programming/types';
import { applyImage } from '@/common/templates/template-data';
import { inject, type InjectionKey, provide, reactive } from 'vue';
import { groupsOf, type FieldGroup } from '../../programming/fields/groups';

/** What can be set for the panels of a family. */
export interface ImageKind {
  /** The definition of this model's newest firmware is used for all panels of the family. */
  readonly model: 'ZQ580' | 'ZN40' | 'Twinvane';
  readonly concepts: readonly ConceptKey[];
  /** Fields that must differ from panel to panel. */
  readonly without: readonly string[];
  /** Fields that the first communication path lacks, because it is never a backup for another one. */
  readonly withoutInFirstPath?: readonly string[];
  /** A communication path must be set with both of its types, or not at all. */
  readonly hasWholePaths?: boolean;
}

type Included = Record<string, boolean>;
/** What the user sees of a part while it is closed. */
export const includedText = (count: number): string => (count ? `${count} included` : '');

/** A changed record or path, with the checkboxes of its fields. */
export interface ImageEdit {
  readonly concept: ConceptKey;
  readonly number?: Item['number'];
  readonly record: Item;
  readonly boxes: Included;
  /** Included fields whose new values were secrets, and so are not kept. */
  readonly lost?: readonly string[];
}
type Enabled = TemplateData['enabled'];

const PATHS = 'communication_paths';
const PATH_TYPES = ['path_type', 'comm_type'];
const newPaths = (): Item[] =>
  Array.from({ length: 8 }, (_, place) => ({ number: `0${place + 1}`, isOpen: place === 0 }));

/** Edits programming that belongs to no single panel: the included fields, with the values that many panels get. */
export function imageEditor(kind: ImageKind, definition: PanelDefinition) {
  const panel = new Panel(null, kind.model, definition.firmwareVersion, [...kind.concepts], definition);
  if (kind.concepts.includes(PATHS)) panel.communication_paths = newPaths();

  function included(concept: ConceptKey, number?: Item['number']): Included | undefined {
    const fields = image.enabled.Panel[concept] as Record<string, unknown> | undefined;
    return (number === undefined ? fields : fields?.[zpad(number, 2)]) as Included | undefined;
  }
  function put(concept: ConceptKey, fields: Included, number?: Item['number']): void {
    const all = image.enabled.Panel as Record<string, object>;
    if (number === undefined) all[concept] = fields;
    else all[concept] = { ...all[concept], [number]: fields };
  }
  function recordFor(concept: ConceptKey, number?: Item['number']): Item {
    if (number !== undefined) return findItem(itemsOf(panel, concept), 'number', number)!;
    const records = panel as unknown as Record<string, Item>;
    records[concept] ??= {};
    return records[concept];
  }

  const firstValue = (concept: ConceptKey, field: string) =>
    panel.getFieldMetaProperty(concept, field, 'Default_Value') ?? '';
  /** The last values of excluded fields, by concept and path. They are back when the field is included again. */
  const last: Record<string, Item> = {};
  function set(concept: ConceptKey, field: string, isOn: boolean, number?: Item['number']): void {
    const record = recordFor(concept, number);
    const values = (last[`${concept} ${number}`] ??= {});
    put(concept, { ...included(concept, number), [field]: isOn }, number);
    if ((record[field] ?? '') !== '') values[field] = record[field];
    delete record[field]; // the rules run again, even if the value stays the same
    if (isOn) record[field] = values[field] ?? firstValue(concept, field);
  }
  /** The fields of each path that was excluded as a whole. */
  const fieldsOfPath: Record<Id, readonly string[]> = {};

  const parts = kind.concepts.flatMap((concept): Pick<ImageEdit, 'concept' | 'number'>[] =>
    concept === PATHS ? newPaths().map(({ number }) => ({ concept, number })) : [{ concept }],
  );
  /** The included fields of a part. Its record can contain more, which the rules have written. */
  function valuesOf({ concept, number }: (typeof parts)[number]): Item {
    const fields = Object.entries(included(concept, number) ?? {}).filter(([, isOn]) => isOn === true);
    const record = fields.length ? recordFor(concept, number) : {};
    return Object.fromEntries(fields.map(([field]) => [field, record[field]]));
  }
  let opened: readonly Item[] = parts.map(() => ({}));

  const image = reactive({
    kind,
    panel,
    /** Which fields are included, in the form in which it is stored. */
    enabled: { Panel: {} } as Enabled,
    /** Whether the user has included or excluded a field. */
    isEdited: false,

    /** Opens what is stored. */
    open(data: TemplateData): void {
      applyImage(panel, data);
      image.enabled = data.enabled;
      opened = parts.map(valuesOf);
    },

    /**
     * The edits since the image was opened. `isKept` leaves out passwords and the like, for edits that are stored until
     * the next sign-in.
     */
    edits: (isKept = false): ImageEdit[] =>
      parts.flatMap((part, place) => {
        const { concept, number } = part;
        const [values, before] = [valuesOf(part), opened[place]];
        const lostBefore = Object.keys(values).length ? lostIn(recordFor(concept, number)) : [];
        if (same(values, before) && !lostBefore.length) return [];
        const record = copy(withoutMarks(recordFor(concept, number)));
        const isLeftOut = (field: string) =>
          isKept && isSecret(panel, concept, field) && !same(record[field], firstValue(concept, field));
        const secrets = Object.keys(record).filter(isLeftOut);
        for (const field of secrets) delete record[field];
        const isTyped = (field: string) => field in values && !same(values[field], before[field]);
        const lost = [...new Set([...lostBefore, ...secrets.filter(isTyped)])];
        return [{ concept, number, record, boxes: { ...included(concept, number) }, lost }];
      }),
    /**
     * Repeats edits on what is open now. If an included field has no value in the edit, the present one stays. If there
     * is none, the field is not included.
     */
    redo(edits: readonly ImageEdit[]): void {
      for (const { concept, number, record, lost = [], ...edit } of edits) {
        // A form keeps nothing that has the name of a secret, not even its checkbox.
        const boxes: Included = { ...edit.boxes, ...Object.fromEntries(lost.map((field) => [field, true])) };
        const now = recordFor(concept, number);
        for (const field of Object.keys(withoutMarks(now))) {
          if (boxes[field] === true) continue;
          if (image.has(concept, field, number)) image.include(concept, field, false, number);
          delete now[field];
        }
        Object.assign(now, record);
        for (const field of lost) now[field] ??= '';
        noteLostIn(now, lost);
        const isHeld = ([field, isOn]: [string, boolean]) => [field, isOn && now[field] !== undefined];
        put(concept, Object.fromEntries(Object.entries(boxes).map(isHeld)) as Included, number);
      }
      image.isEdited ||= edits.length > 0;
    },

    has: (concept: ConceptKey, field: string, number?: Item['number']): boolean =>
      included(concept, number)?.[field] === true,

    get isEmpty(): boolean {
      return kind.concepts.every((concept) => image.count(concept) === 0);
    },
    /** The number of included fields of a concept or a path. */
    count(concept: ConceptKey, number?: Item['number']): number {
      const fields = included(concept, number) ?? {};
      const groups =
        concept === PATHS && number === undefined
          ? Object.values(fields as unknown as Record<string, Included>)
          : [fields];
      return groups.flatMap((group) => Object.values(group)).filter((isOn) => isOn === true).length;
    },

    summaryOf: (concept: ConceptKey, number?: Item['number']): string => includedText(image.count(concept, number)),

    mayInclude: (concept: ConceptKey, field: string, number?: Item['number']): boolean =>
      concept !== PATHS ||
      !kind.hasWholePaths ||
      PATH_TYPES.includes(field) ||
      PATH_TYPES.every((type) => image.has(concept, type, number)),

    /** An included field begins with its last value, else with the default value in the definition. */
    include(concept: ConceptKey, field: string, isOn: boolean, number?: Item['number']): void {
      image.isEdited = true;
      if (concept !== PATHS || !kind.hasWholePaths || !PATH_TYPES.includes(field))
        return set(concept, field, isOn, number);
      const path = recordFor(PATHS, number);
      const before = fieldsOfPath[Number(number)];
      if (isOn) {
        for (const one of before ?? PATH_TYPES) if (!image.has(PATHS, one, number)) set(PATHS, one, true, number);
        if (!before && (field === 'comm_type' || sameId(number, 1))) path.path_type = 'P';
        return;
      }
      const fields = Object.keys(included(PATHS, number) ?? {}).filter((one) => image.has(PATHS, one, number));
      fieldsOfPath[Number(number)] = fields;
      for (const one of fields) set(PATHS, one, false, number);
      for (const name of Object.keys(path)) if (name !== 'number' && name !== 'isOpen') delete path[name];
      put(PATHS, {}, number);
    },

    /**
     * The fields to choose from, by group. For a path these are only the groups in which it can differ from the others.
     */
    groups(concept: ConceptKey, number?: Item['number']): FieldGroup[] {
      const without = ['number', ...kind.without, ...(sameId(number, 1) ? (kind.withoutInFirstPath ?? []) : [])];
      return groupsOf(panel, concept)
        .filter(({ name }) => concept !== PATHS || name === 'Path' || name === 'Advanced')
        .map(({ name, fields }) => ({
          name: name === 'Path' ? '' : name,
          fields: fields.filter((field) => !without.includes(field)),
        }))
        .filter(({ fields }) => fields.length > 0);
    },

    record: (concept: ConceptKey): Item => recordOf(panel, concept) ?? {},
  });
  panel.isSet = (concept, field, number) => field === 'number' || image.has(concept, field, number);
  return image;
}
export type ImageEditor = ReturnType<typeof imageEditor>;

const IMAGE: InjectionKey<ImageEditor> = Symbol('image');
export const provideImage = (image: ImageEditor): void => provide(IMAGE, image);
export const useImage = (): ImageEditor => inject(IMAGE)!;
