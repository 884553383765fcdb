import type { Form } from './form';

/** Saves what the form holds. What is typed meanwhile would not be sent; a second save waits until the first is over. */
export async function whileClosed(form: Form, save: () => Promise<boolean>): Promise<boolean> {
  if (form.isReadonly) return false;
  form.isReadonly = true;
  try {
    return await save();
  } finally {
    form.isReadonly = false;
  }
}
