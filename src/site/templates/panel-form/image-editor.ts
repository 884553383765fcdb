import type { TemplateData } from '@/common/api/templates';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { zpad } from '@/common/filters/numbers';
import { copy, same, sameId } from '@/common/lib/model';
import { findItem, withoutMarks } from '@/common/programming/compare';
import { itemsOf, recordOf } from '@/common/programming/concepts';
import { Panel } from '@/common/programming/panel';
import type { Item, PanelDefinition } from '@/common/programming/types';
import { applyImage } from '@/common/templates/template-data';
import { inject, type InjectionKey, provide, reactive } from 'vue';
import { groupsOf, type FieldGroup } from '../../programming/fields/groups';

/** What can be set for the panels of a family. */
export interface ImageKind {
  /** The definition of its newest firmware serves for all. */
  readonly model: 'ZQ580' | 'ZN40' | 'Twinvane';
  readonly concepts: readonly ConceptKey[];
  /** Fields that each panel has for itself. */
  readonly without: readonly string[];
  /** The same of the first communication path, which is never a backup of another. */
  readonly withoutInFirstPath?: readonly string[];
  /** A communication path is set with both of its types, or not at all. */
  readonly hasWholePaths?: boolean;
}

type Included = Record<string, boolean>;
/** A record or a path with its boxes, as somebody has changed it. */
export interface ImageEdit {
  readonly concept: ConceptKey;
  readonly number?: Item['number'];
  readonly record: Item;
  readonly boxes: Included;
}
type Enabled = TemplateData['enabled'];

const PATHS = 'communication_paths';
const PATH_TYPES = ['path_type', 'comm_type'];
const newPaths = (): Item[] =>
  Array.from({ length: 8 }, (_, place) => ({ number: `0${place + 1}`, isOpen: place === 0 }));

/** Programming of no panel: the fields that are included, with the values that many panels are to have. */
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

  function set(concept: ConceptKey, field: string, isOn: boolean, number?: Item['number']): void {
    const record = recordFor(concept, number);
    put(concept, { ...included(concept, number), [field]: isOn }, number);
    delete record[field]; // the rules look again, also where the value stays
    if (isOn) record[field] = panel.getFieldMetaProperty(concept, field, 'Default_Value') ?? '';
  }

  const parts = kind.concepts.flatMap((concept): Pick<ImageEdit, 'concept' | 'number'>[] =>
    concept === PATHS ? newPaths().map(({ number }) => ({ concept, number })) : [{ concept }],
  );
  /** What one of them sets: the rules write more into its record. */
  function valuesOf({ concept, number }: (typeof parts)[number]): Item {
    const fields = Object.entries(included(concept, number) ?? {}).filter(([, isOn]) => isOn === true);
    const record = fields.length ? recordFor(concept, number) : {};
    return Object.fromEntries(fields.map(([field]) => [field, record[field]]));
  }
  let opened: readonly Item[] = parts.map(() => ({}));

  const image = reactive({
    kind,
    panel,
    /** As it is stored. */
    enabled: { Panel: {} } as Enabled,
    /** A box was ticked or cleared here. */
    isEdited: false,

    /** Shows what is stored. */
    open(data: TemplateData): void {
      applyImage(panel, data);
      image.enabled = data.enabled;
      opened = parts.map(valuesOf);
    },

    /** Since it was opened; without passwords, if it is to outlive the session. */
    edits: (isKept = false): ImageEdit[] =>
      parts
        .filter((part, place) => !same(valuesOf(part), opened[place]))
        .map(({ concept, number }) => {
          const record = copy(withoutMarks(recordFor(concept, number)));
          const isSecret = (field: string) => panel.getFieldMeta(concept, field)?.DISPLAY.Data_Type === 'Password';
          if (isKept) for (const field of Object.keys(record).filter(isSecret)) delete record[field];
          return { concept, number, record, boxes: { ...included(concept, number) } };
        }),
    /** On what is open here. An included value that the edit lacks stays; where there is none, the field is left out. */
    redo(edits: readonly ImageEdit[]): void {
      for (const { concept, number, record, boxes } of edits) {
        const now = recordFor(concept, number);
        for (const field of Object.keys(withoutMarks(now))) if (boxes[field] !== true) delete now[field];
        Object.assign(now, record);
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
    /** How many fields of a concept, or of a path, are included. */
    count(concept: ConceptKey, number?: Item['number']): number {
      const fields = included(concept, number) ?? {};
      const parts =
        concept === PATHS && number === undefined
          ? Object.values(fields as unknown as Record<string, Included>)
          : [fields];
      return parts.flatMap((part) => Object.values(part)).filter((isOn) => isOn === true).length;
    },

    /** What there is to know of a part while it is closed. */
    told(concept: ConceptKey, number?: Item['number']): string {
      const count = image.count(concept, number);
      return count ? `${count} included` : '';
    },

    mayInclude: (concept: ConceptKey, field: string, number?: Item['number']): boolean =>
      concept !== PATHS ||
      !kind.hasWholePaths ||
      PATH_TYPES.includes(field) ||
      PATH_TYPES.every((type) => image.has(concept, type, number)),

    /** An included field begins with what the definition has for it. */
    include(concept: ConceptKey, field: string, isOn: boolean, number?: Item['number']): void {
      image.isEdited = true;
      if (concept !== PATHS || !kind.hasWholePaths || !PATH_TYPES.includes(field))
        return set(concept, field, isOn, number);
      const path = recordFor(PATHS, number);
      if (isOn) {
        for (const type of PATH_TYPES) if (!image.has(PATHS, type, number)) set(PATHS, type, true, number);
        if (field === 'comm_type' || sameId(number, 1)) path.path_type = 'P';
        return;
      }
      for (const name of Object.keys(path)) if (name !== 'number' && name !== 'isOpen') delete path[name];
      put(PATHS, {}, number);
    },

    /** What is offered, by group. Of a path that is only what tells it from the others. */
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
