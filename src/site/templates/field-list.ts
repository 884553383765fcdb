import type { FieldTemplate } from '@/common/api/templates';
import { copy } from '@/common/lib/model';
import { reactive } from 'vue';
import { LIST_CARDS, type ListConcept, type ListField } from './list-fields';

type Type = FieldTemplate['receiver_communication'];
type Boxes = Record<ListConcept, Record<string, boolean>>;

const CONCEPTS = LIST_CARDS.map(({ concept }) => concept);
const isSet = (value: unknown) => value !== null && value !== undefined && value !== '';
const inEach = <T>(template: FieldTemplate, of: (value: string | null, concept: ListConcept, field: string) => T) =>
  Object.fromEntries(
    CONCEPTS.map((concept) => [
      concept,
      Object.fromEntries(Object.entries(template[concept]).map(([field, value]) => [field, of(value, concept, field)])),
    ]),
  );

/** The fields of a template for small panels. `blank` contains the first values of the included fields. */
export function fieldList(template: FieldTemplate, blank: Pick<FieldTemplate, ListConcept>) {
  const list = reactive({
    template: copy(template),
    included: inEach(template, (value) => value !== null) as Boxes,
    /** Whether the user has included or excluded a field. */
    isEdited: false,

    include(concept: ListConcept, { name, choices, text }: ListField, isOn: boolean): void {
      const fields: Record<string, string | null> = list.template[concept];
      list.included[concept][name] = isOn;
      list.isEdited = true;
      const first = (blank[concept] as typeof fields)[name] ?? (choices || text ? null : 'N');
      fields[name] = isOn ? (fields[name] ?? first) : null;
    },

    /** Sets how the panels report, and adapts the fields that depend on it. */
    report(by: Type): void {
      const { communication } = list.template;
      list.template.receiver_communication = by;
      if (by === 'DD' || by === 'CID') Object.assign(communication, { chkin_min: null, fail_time: null });
      else if (by === 'CELL') Object.assign(communication, { back_cell: 'N', chkin_min: '000', fail_time: '000' });
      else {
        const isOpen = (minutes: string | null) => !isSet(minutes) || minutes === '000';
        if (isOpen(communication.chkin_min)) communication.chkin_min = '200';
        if (isOpen(communication.fail_time)) communication.fail_time = '240';
      }
    },

    /** Receiver 2 gets the reports that are meant for the other receiver, so it needs no choice of its own. */
    backUp(): void {
      for (const field of ['alarms2', 'supv_trbl2', 'o_c_user2']) {
        list.template.communication[field] = 'N';
        list.included.communication[field] = false;
      }
    },

    get isCellular(): boolean {
      const { receiver_communication, communication } = list.template;
      return receiver_communication === 'CELL' || communication.back_cell === 'Y';
    },

    /** The template as it is stored. Fields that it doesn't change are null. */
    get body(): FieldTemplate {
      const { template: edited, included, isCellular } = list;
      return {
        ...copy(edited),
        ...inEach(edited, (value, concept, field) => (included[concept][field] && isSet(value) ? value : null)),
        rate_plan: isCellular ? edited.rate_plan : null,
        text_plan: isCellular ? (edited.text_plan ?? '0') : null,
      };
    },
  });
  return list;
}
export type FieldList = ReturnType<typeof fieldList>;
