import { isMissing } from '@/common/lib/model';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { isPanelFullyDefined } from '@/common/config/panel-models';
import { numberRangeToCSV } from '@/common/lib/slots';
import { findItem } from './compare';
import { itemsOf } from './concepts';
import type { Panel } from './panel';
import { getRules } from './rules';
import type { ConceptSession, FieldMeta } from './types';

const YES_NO = [
  { val: 'Y', display: 'Yes' },
  { val: 'N', display: 'No' },
];

/** Data that the forms keep while a panel is being edited, and access to the definition of fields. */
export const session = {
  /** Creates the records for the flags of a concept, an item or a field. The first call also collects the rules. */
  initializeSessionData(this: Panel, concept?: ConceptKey, number?: string | number, field?: string): void {
    if (!this.session.panelDefRules)
      this.session = { panelDefRules: getRules(this, this.conceptsWithDisplay), CONCEPTS: {} };
    if (!concept) return;
    const concepts = (this.session.CONCEPTS ??= {});
    const own = (concepts[concept] ??= {});
    if (concept === 'system_area_information') concepts.area_informations ??= {};
    if (number === undefined) {
      if (field) (own.FIELDS ??= {})[field] ??= {};
      return;
    }
    const item = ((own.NUMBERS ??= {})[Number(number)] ??= { FIELDS: {} });
    if (field) item.FIELDS[field] ??= {};
  },

  /** Marks a field, an item or a concept as wrong or right, and updates the marks of everything that contains it. */
  setInvalidIndicator(
    this: Panel,
    value: boolean,
    concept: ConceptKey,
    number?: string | number | null,
    field?: string,
  ): void {
    const concepts = this.session.CONCEPTS ?? {};
    const own = concepts[concept];
    if (!own) return;
    const ownField = field ? own.FIELDS?.[field] : undefined;
    if (ownField) {
      ownField.invalidForm = value;
      own.invalidForm = value || this.anyInvalidForm(own);
      return;
    }
    if (isMissing(number)) {
      own.invalidRecord = value;
      const isHead = concept === 'system_area_information';
      own.invalidForm = value || (isHead && this.anyInvalidForm(concepts.area_informations));
      return;
    }
    const item = own.NUMBERS?.[Number(number)];
    if (!item) return;
    item.invalidForm = value;
    own.invalidForm = value || this.anyInvalidForm(own);
    // On large panels, areas are shown below the common settings of all areas.
    if (concept === 'area_informations' && this.isZQ580Family(this.panel_model)) {
      const head = (concepts.system_area_information ??= {});
      head.invalidForm = own.invalidForm || head.invalidRecord === true;
    }
  },

  /** To be called when all values of a concept were replaced. Open forms then check them again. */
  forgetMarks(this: Panel, concept: ConceptKey): void {
    const { NUMBERS = {}, FIELDS = {} } = this.session.CONCEPTS?.[concept] ?? {};
    for (const number of Object.keys(NUMBERS)) this.setInvalidIndicator(false, concept, number);
    for (const field of Object.keys(FIELDS)) this.setInvalidIndicator(false, concept, undefined, field);
    this.setInvalidIndicator(false, concept);
  },

  anyInvalidForm(this: Panel, record?: ConceptSession): boolean {
    const parts = [...Object.values(record?.NUMBERS ?? {}), ...Object.values(record?.FIELDS ?? {})];
    return parts.some(({ invalidForm }) => invalidForm === true);
  },

  /** Removes the marks of a deleted item. */
  removeBubbleUpErrors(this: Panel, concept: ConceptKey, number: string | number): void {
    this.setInvalidIndicator(false, concept, number);
    delete this.session.CONCEPTS?.[concept]?.NUMBERS?.[Number(number)];
  },

  getFieldSessionProperty(
    this: Panel,
    concept: ConceptKey,
    field: string,
    property: 'invalidForm' | 'hiddenByRule' | 'disabledByRule',
    number?: string | number,
  ): boolean {
    const own = this.session.CONCEPTS?.[concept];
    const ofItem = property === 'hiddenByRule' && number !== undefined && itemsOf(this, concept) !== undefined;
    const fields = ofItem ? own?.NUMBERS?.[Number(number)]?.FIELDS : own?.FIELDS;
    return fields?.[field]?.[property] ?? false;
  },

  getFieldMeta(this: Panel, concept: string, field: string): FieldMeta | undefined {
    return this.PDS?.getConceptFieldMeta(concept, field);
  },
  getFieldMetaProperty<Name extends keyof FieldMeta['DISPLAY']>(
    this: Panel,
    concept: string,
    field: string,
    property: Name,
  ): FieldMeta['DISPLAY'][Name] | undefined {
    return this.getFieldMeta(concept, field)?.DISPLAY[property];
  },
  getFieldName(this: Panel, concept: string, field: string): string {
    return this.getFieldMetaProperty(concept, field, 'NAME') || field.toUpperCase();
  },
  getFieldValues(this: Panel, concept: string, field: string): { val: unknown; display: string }[] {
    const meta = this.getFieldMeta(concept, field);
    if (meta?.DISPLAY.Data_Type === 'Boolean') return YES_NO;
    return Object.entries(meta?.VALUES ?? {}).map(([display, val]) => ({ val, display }));
  },
  getConfigValues(this: Panel, name: string): number[] {
    return numberRangeToCSV(String(this.PDS?.getConfigItemValues(name) ?? ''));
  },

  /** The last item whose field has that value ("005" equals 5). False if there is none. */
  getItemFromArray<T extends object>(this: Panel, items: readonly T[], key: string, value: unknown): T | false {
    return findItem(items, key, value) ?? false;
  },
  isPanelFullyDefined,
};
