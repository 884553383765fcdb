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

/** What the forms remember while a panel is edited, and what its definition says of a field. */
export const session = {
  /** Makes the places where flags of a concept, an item or a field are kept. The first call collects the rules. */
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

  /** Marks a field, an item or a concept as wrong or right; what stands above it follows. */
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
    if (number === undefined || number === null) {
      own.invalidRecord = value;
      const isHead = concept === 'system_area_information';
      own.invalidForm = value || (isHead && this.anyInvalidForm(concepts.area_informations));
      return;
    }
    const item = own.NUMBERS?.[Number(number)];
    if (!item) return;
    item.invalidForm = value;
    own.invalidForm = value || this.anyInvalidForm(own);
    // On the large panels the areas stand below the settings of all areas.
    if (concept === 'area_informations' && this.isZQ580Family(this.panel_model)) {
      const head = (concepts.system_area_information ??= {});
      head.invalidForm = own.invalidForm || head.invalidRecord === true;
    }
  },

  /** All values of the concept are others now. Forms that are open judge them anew. */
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

  /** The item is gone, and what was wrong with it. */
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

  /** The last item whose field has that value, "005" being 5; false when none has. */
  getItemFromArray<T extends object>(this: Panel, items: readonly T[], key: string, value: unknown): T | false {
    return findItem(items, key, value) ?? false;
  },
  isPanelFullyDefined,
};
