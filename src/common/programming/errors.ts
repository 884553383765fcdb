import type { Form } from '@/common/forms/form';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { notYet } from './not-yet';
import type { Panel } from './panel';
import type { Item } from './types';

/** What the cloud or a form has against the values of fields. */
export const errors = {
  /** Keeps the field errors of a refused create or update. `sent` is what was sent: the item, or the whole record. */
  handleError(this: Panel, _failure: unknown, _concept: ConceptKey, _sent?: Item): void {
    throw notYet('handleError');
  },
  /** Places one message of a form at a field, or takes the field's messages away. */
  setPanelErrors(
    this: Panel,
    _form: Form | undefined,
    _conceptKey: ConceptKey,
    _recordNumber: string | number | undefined,
    _field: string,
    _hasErrors: boolean | undefined,
    _errorMessage?: string,
  ): void {
    throw notYet('setPanelErrors');
  },
  clearErrors(this: Panel, _concept: ConceptKey, _itemName: string): void {
    throw notYet('clearErrors');
  },
};

/** The field errors of several failures in one line: " - Name is missing, Number is taken". */
export function extractAndFormatVLAPIErrors(_failures: readonly unknown[]): string {
  throw notYet('extractAndFormatVLAPIErrors');
}
