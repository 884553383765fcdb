import type { Form } from './form';

const closed = new Set<Form>();

/** What is being saved just now, if that is one form's. */
export const draftOnItsWay = (): number | undefined => (closed.size === 1 ? [...closed][0].draft : undefined);

/** Saves what the form holds. What is typed meanwhile would not be sent; a second save waits until the first is over. */
export async function whileClosed<T>(form: Form, save: () => Promise<T>): Promise<T | false> {
  if (form.isReadonly) return false;
  form.isReadonly = true;
  closed.add(form);
  try {
    return await save();
  } finally {
    closed.delete(form);
    form.isReadonly = false;
  }
}
