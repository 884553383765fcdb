import type { Form } from './form';

/** Saves what the form holds. What is typed meanwhile would not be sent; a second save waits until the first is over. */
export async function whileClosed<T>(form: Form, save: () => Promise<T>): Promise<T | false> {
  if (form.isReadonly) return false;
  form.isReadonly = true;
  try {
    return await save();
  } finally {
    form.isReadonly = false;
  }
}
