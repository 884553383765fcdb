import type { ConceptKey } from '@/common/config/panel-concepts';
import { notYet } from './not-yet';
import type { Panel } from './panel';
import type { ConceptSession, FieldMeta } from './types';

/** What the forms remember while a panel is edited, and what its definition says of a field. */
export const session = {
  /** Makes the places where flags of a concept, an item or a field are kept. The first call collects the rules. */
  initializeSessionData(this: Panel, _concept?: ConceptKey, _number?: string | number, _field?: string): void {
    this.session.CONCEPTS ??= {}; // for the others' tests, until it is written
  },
  setInvalidIndicator(
    this: Panel,
    _value: boolean,
    _concept: ConceptKey,
    _number?: string | number | null,
    _field?: string,
  ): void {
    // nothing yet, so that the others' tests run
  },
  anyInvalidForm(this: Panel, _record?: ConceptSession): boolean {
    throw notYet('anyInvalidForm');
  },
  removeBubbleUpErrors(this: Panel, _concept: ConceptKey, _number: string | number): void {
    throw notYet('removeBubbleUpErrors');
  },
  getFieldSessionProperty(
    this: Panel,
    _concept: ConceptKey,
    _field: string,
    _property: 'invalidForm' | 'hiddenByRule' | 'disabledByRule',
    _number?: string | number,
  ): boolean {
    throw notYet('getFieldSessionProperty');
  },
  getFieldMeta(this: Panel, _concept: string, _field: string): FieldMeta | undefined {
    throw notYet('getFieldMeta');
  },
  getFieldMetaProperty<Name extends keyof FieldMeta['DISPLAY']>(
    this: Panel,
    _concept: string,
    _field: string,
    _property: Name,
  ): FieldMeta['DISPLAY'][Name] | undefined {
    throw notYet('getFieldMetaProperty');
  },
  getFieldName(this: Panel, _concept: string, _field: string): string {
    throw notYet('getFieldName');
  },
  getFieldValues(this: Panel, _concept: string, _field: string): { val: unknown; display: string }[] {
    throw notYet('getFieldValues');
  },
  getConfigValues(this: Panel, _name: string): number[] {
    throw notYet('getConfigValues');
  },
  /** The last item whose field has that value, "005" being 5; false when none has. `findItem` in compare.ts does it. */
  getItemFromArray<T extends object>(this: Panel, _items: readonly T[], _key: string, _value: unknown): T | false {
    throw notYet('getItemFromArray');
  },
  isPanelFullyDefined(this: Panel, _model?: string | null): boolean {
    throw notYet('isPanelFullyDefined');
  },
};
