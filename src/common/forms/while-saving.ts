import type { Form } from './form';

const closed = new Set<Form>();
/** The forms that are being saved. */
export const formsBeingSaved = (): readonly Form[] => [...closed];

/** The `draft` of the form that is being saved. Undefined if there is none, or more than one. */
export const draftBeingSaved = (): number | undefined => (closed.size === 1 ? [...closed][0].draft : undefined);

/**
 * Keeps a form read-only while it is saved, as text typed meanwhile would not be sent. Gives false, and saves nothing,
 * if the form is read-only already: a second press on "Save" does nothing.
 */
export async function whileSaving<T>(form: Form, save: () => Promise<T>): Promise<T | false> {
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
