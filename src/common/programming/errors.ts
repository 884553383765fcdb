import { HttpFailure } from '@/common/api/http';
import { JobFailure } from '@/common/api/job-service';
import type { ConceptKey } from '@/common/config/panel-concepts';
import { titlecase } from '@/common/filters/text';
import type { Form } from '@/common/forms/form';
import { firstFew } from '@/common/lib/first-few';
import { log } from '@/common/lib/log';
import { same } from '@/common/lib/model';
import { isSilent } from '@/common/ui/failures';
import { findItem } from './compare';
import { itemsOf, pristineOf } from './concepts';
import type { Panel } from './panel';
import type { ConceptErrors, FieldErrors, Item } from './types';

/** A record without prototype, for names that come from outside. */
const blank = <T extends object>() => Object.create(null) as T;

function entryOf(panel: Panel, concept: ConceptKey, number?: string | number): ConceptErrors | FieldErrors {
  panel.errors ??= {};
  const entry = (panel.errors[concept] ??= blank<ConceptErrors>());
  return number === undefined ? entry : ((entry[number] ??= blank<FieldErrors>()) as FieldErrors);
}

const refusalOf = (failure: unknown): FieldErrors | undefined =>
  failure instanceof HttpFailure ? (failure.data as { errors?: FieldErrors } | undefined)?.errors : undefined;

/** The error messages of fields, from the cloud or from forms. */
export const errors = {
  /** Keeps the field errors of a refused create or update. `sent` is what was sent: the item, or the whole record. */
  handleError(this: Panel, failure: unknown, concept: ConceptKey, sent?: Item): void {
    entryOf(this, concept);
    const refusal = refusalOf(failure);
    if (!refusal) return log.debug(`The panel did not take ${concept}`, failure);
    const isList = itemsOf(this, concept) !== undefined;
    const number = isList ? sent?.number : undefined;
    const [now, before] = [(this as Partial<Record<ConceptKey, unknown>>)[concept], pristineOf(this, concept)].map(
      (value) => (isList ? findItem(value as Item[], 'number', number) : (value as Item | undefined)),
    );
    // A value that was changed after sending was not the refused one.
    const isMeant = (field: string) => [sent, before].some((known) => same(now?.[field], known?.[field]));
    const fieldErrors = Object.entries(refusal).filter(([field]) => isMeant(field));
    if (!fieldErrors.length) return;
    Object.assign(entryOf(this, concept, number), Object.fromEntries(fieldErrors));
    this.initializeSessionData(concept, number);
    this.setInvalidIndicator(true, concept, number);
  },

  /** Sets a form's message at a field, or removes the field's messages. */
  setPanelErrors(
    this: Panel,
    form: Form | undefined,
    conceptKey: ConceptKey,
    recordNumber: string | number | undefined,
    field: string,
    hasErrors: boolean | undefined,
    errorMessage = '',
  ): void {
    if (hasErrors === undefined) return;
    if (hasErrors) {
      const entry = entryOf(this, conceptKey, recordNumber) as FieldErrors;
      entry[field] = [...new Set([...(entry[field] ?? []), errorMessage])];
    } else {
      const entry = this.errors?.[conceptKey];
      const place = recordNumber === undefined ? entry : entry?.[recordNumber];
      if (place) delete (place as FieldErrors)[field];
    }
    form?.set(field, 'panelerrors', hasErrors && errorMessage);
  },

  /** Removes the messages of an item, or of a whole concept. */
  clearErrors(this: Panel, concept: ConceptKey, itemName?: string): void {
    if (itemName === undefined) delete this.errors?.[concept];
    else delete this.errors?.[concept]?.[itemName];
  },

  /** Removes the refusals of a concept, because it is sent again or has other values now. */
  forgetRefusals(this: Panel, concept: ConceptKey): void {
    const refused = this.errors?.[concept];
    if (!refused) return;
    const numbers = itemsOf(this, concept) ? Object.keys(refused) : [undefined];
    for (const number of numbers) this.setInvalidIndicator(false, concept, number);
    delete this.errors![concept];
  },
};

/** The first field errors of several failures in one line, each once: " - Name is missing, Number is taken". */
export function extractAndFormatVLAPIErrors(failures: readonly unknown[]): string {
  const fields = failures.flatMap((failure) =>
    Object.entries(refusalOf(failure) ?? {}).map(([field, texts]) => `${titlecase(field)} ${String(texts)}`),
  );
  const others = failures.flatMap((failure) => {
    if (!(failure instanceof HttpFailure)) return failure instanceof JobFailure ? failure.message : [];
    const { error } = (failure.data ?? {}) as { error?: unknown };
    return (typeof error === 'string' && error) || failure.statusText || [];
  });
  const all = new Set(fields.length ? fields : others.map(titlecase));
  return all.size ? ` - ${firstFew([...all])}` : '';
}

/** Combines several failures into one. If the user has cancelled, the others are not shown. */
export function combineFailures(failures: readonly unknown[]): unknown {
  if (failures.length === 1) return failures[0];
  return (
    failures.find(isSilent) ?? new AggregateError(failures, extractAndFormatVLAPIErrors(failures).slice(' - '.length))
  );
}
