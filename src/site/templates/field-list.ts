import type { FieldTemplate } from '@/common/api/templates';
import { copy, isBlank } from '@/common/lib/model';
import { reactive } from 'vue';
import { LIST_CARDS, type ListConcept, type ListField } from './list-fields';

type Type = FieldTemplate['receiver_communication'];
type Boxes = Record<ListConcept, Record<string, boolean>>;

const CONCEPTS = LIST_CARDS.map(({ concept }) => concept);
/** How often the panels check in. */
const MINUTES = ['chkin_min', 'fail_time'];
/** Receiver 2 gets these reports without a choice of its own if it is the backup of receiver 1. */
const BACKED_UP = ['alarms2', 'supv_trbl2', 'o_c_user2'];
const isDialed = (by: Type) => by === 'DD' || by === 'CID';
const inEach = <T>(template: FieldTemplate, of: (value: string | null, concept: ListConcept, field: string) => T) =>
  Object.fromEntries(
    CONCEPTS.map((concept) => [
      concept,
      Object.fromEntries(Object.entries(template[concept]).map(([field, value]) => [field, of(value, concept, field)])),
    ]),
  );

/** The fields that change with the way of reporting. */
const byWayOf = ({ communication: { back_cell, chkin_min, fail_time } }: FieldTemplate) => ({
  back_cell,
  chkin_min,
  fail_time,
});

/** A new template sets how the panels report, and how often they check in. Its author ticks all else. */
export const newTemplate = (blank: FieldTemplate): FieldTemplate => ({
  ...blank,
  ...inEach(blank, (value, _, field) => (MINUTES.includes(field) ? value : null)),
});

/**
 * The fields of a template for small panels. A field that is included begins with the value in `stored`, else with that
 * in `blank`. A choice that is put back brings back the values that it had replaced.
 */
export function fieldList(template: FieldTemplate, blank: Pick<FieldTemplate, ListConcept>, stored = template) {
  /** The values that excluded fields get when they are included again. */
  const last = inEach(template, (_, concept, field) => {
    const fields: Record<string, string | null> = stored[concept];
    return fields[field] ?? (blank[concept] as typeof fields)[field];
  });
  const byWay: Partial<Record<Type, ReturnType<typeof byWayOf>>> = {
    [stored.receiver_communication]: byWayOf(stored),
  };

  const list = reactive({
    template: copy(template),
    included: inEach(template, (value) => value !== null) as Boxes,
    /** Whether the user has included or excluded a field. */
    isEdited: false,

    include(concept: ListConcept, { name, choices, text }: ListField, isOn: boolean): void {
      const fields: Record<string, string | null> = list.template[concept];
      list.included[concept][name] = isOn;
      list.isEdited = true;
      if (!isBlank(fields[name])) last[concept][name] = fields[name];
      fields[name] = isOn ? (last[concept][name] ?? (choices || text ? null : 'N')) : null;
    },

    /** Sets how the panels report, and adapts the fields that depend on it. */
    report(by: Type): void {
      const { communication, receiver_communication: before } = list.template;
      byWay[before] = byWayOf(list.template);
      list.template.receiver_communication = by;
      const isOpen = (minutes: string | null) => isBlank(minutes) || minutes === '000';
      if (byWay[by]) Object.assign(communication, byWay[by]);
      else if (by === 'CELL') Object.assign(communication, { back_cell: 'N', chkin_min: '000', fail_time: '000' });
      else if (!isDialed(by)) {
        if (isOpen(communication.chkin_min)) communication.chkin_min = '200';
        if (isOpen(communication.fail_time)) communication.fail_time = '240';
      }
    },

    get isCellular(): boolean {
      const { receiver_communication, communication } = list.template;
      return receiver_communication === 'CELL' || communication.back_cell === 'Y';
    },

    /** Whether the panels get this field. What is stored stays, unless a choice that was made here rules it out. */
    sets(concept: ListConcept, field: string): boolean {
      const { receiver_communication: by, communication } = list.template;
      const isNowDialed = isDialed(by) && by !== stored.receiver_communication;
      const isNowBackup = communication.rec2_bkup === 'Y' && stored.communication.rec2_bkup !== 'Y';
      const isWithout = [...(isNowDialed ? MINUTES : []), ...(isNowBackup ? BACKED_UP : [])];
      return list.included[concept][field] && !isWithout.includes(field);
    },

    /** The template as it is stored. Fields that it doesn't change are null. */
    get body(): FieldTemplate {
      const { template: edited, isCellular } = list;
      return {
        ...copy(edited),
        ...inEach(edited, (value, concept, field) => (list.sets(concept, field) && !isBlank(value) ? value : null)),
        rate_plan: isCellular ? edited.rate_plan : null,
        text_plan: isCellular ? (edited.text_plan ?? '0') : null,
      };
    },
  });
  return list;
}
export type FieldList = ReturnType<typeof fieldList>;
