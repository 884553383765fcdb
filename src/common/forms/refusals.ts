import { titlecase } from '@/common/filters/text';
import { toRaw } from 'vue';
import type { Form } from './form';

type Errors = Readonly<Record<string, string | readonly string[]>>;
type Answer = { readonly data?: { readonly errors?: Errors } } | undefined;

/** The record that was refused, by its failure. */
const refused = new WeakMap<object, object>();

/** For one of several records that a form saves. What the cloud refuses is told in the form that is `of` this record. */
export async function savingOne<T>(record: object, saving: Promise<T>): Promise<T> {
  try {
    return await saving;
  } catch (failure) {
    if (failure instanceof Error) refused.set(failure, toRaw(record));
    throw failure;
  }
}

/** Where the record's own fields stand. Nowhere, if none of them is on the page. */
function formOf(form: Form, record?: object): Form | undefined {
  return record ? form.within().find(({ of }) => toRaw(of?.()) === record) : form;
}

/** The form itself, or the only one within that has a field of that name. */
function formWith(form: Form, name: string): Form | undefined {
  if (form.control(name)) return form;
  const inner = form.within().filter((one) => one.control(name));
  return inner.length === 1 ? inner[0] : undefined;
}

/** Puts what the cloud says of a field there. True when it said nothing else: no message may lie over the fields. */
export function showRefusals(form: Form, failure: unknown, fieldOf = (name: string) => name): boolean {
  const errors = Object.entries((failure as Answer)?.data?.errors ?? {});
  const whole = formOf(form, refused.get(failure as object));
  const told = errors.filter(([name, said]) => {
    const field = fieldOf(name);
    const part = whole && formWith(whole, field);
    part?.set(field, 'panelerrors', [said].flat().map(titlecase).join(', '));
    return part !== undefined;
  });
  return errors.length > 0 && told.length === errors.length;
}
