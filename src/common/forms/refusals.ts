import { titlecase } from '@/common/filters/text';
import { toRaw } from 'vue';
import type { Form } from './form';

type Errors = Readonly<Record<string, string | readonly string[]>>;
type Answer = { readonly data?: { readonly errors?: Errors } } | undefined;

/** For failures from `withRefusalsAt`, the record that the cloud refused. */
const refused = new WeakMap<object, object>();

/**
 * To be put around the save of one of several records in a form. If the cloud refuses a value, the message is shown in
 * the inner form whose `of` is this record.
 */
export async function withRefusalsAt<T>(record: object, saving: Promise<T>): Promise<T> {
  try {
    return await saving;
  } catch (failure) {
    if (failure instanceof Error) refused.set(failure, toRaw(record));
    throw failure;
  }
}

/** The inner form that shows this record. Undefined if the record is not on the page. */
function formOf(form: Form, record?: object): Form | undefined {
  return record ? form.within().find(({ of }) => toRaw(of?.()) === record) : form;
}

/** The form itself, or the only one within that has a field of that name. */
function formWith(form: Form, name: string): Form | undefined {
  if (form.control(name)) return form;
  const inner = form.within().filter((one) => one.control(name));
  return inner.length === 1 ? inner[0] : undefined;
}

/**
 * Shows the cloud's messages at the fields that they are about. True if that was possible for all of them, so that no
 * other message is needed.
 */
export function showRefusals(form: Form, failure: unknown, fieldOf = (name: string) => name): boolean {
  const errors = Object.entries((failure as Answer)?.data?.errors ?? {});
  const whole = formOf(form, refused.get(failure as object));
  const shownErrors = errors.filter(([name, said]) => {
    const field = fieldOf(name);
    const part = whole && formWith(whole, field);
    part?.set(field, 'panelerrors', [said].flat().map(titlecase).join(', '));
    return part !== undefined;
  });
  return errors.length > 0 && shownErrors.length === errors.length;
}
