import type { Form } from '@/common/forms/form';
import { showRefusals } from '@/common/forms/refusals';
import { alerts } from '@/common/ui/alerts';
import { watch } from 'vue';

type Errors = Readonly<Record<string, readonly string[]>>;

/** An error without information. The real reason is under another key. */
const PART = 'panels';

function tell(errors: Errors, field: string): void {
  if (field === 'panels_base') alerts.push({ type: 'error', text: errors.panels_base[0] });
  else if (field !== PART) alerts.push({ type: 'error', json: { data: { errors: { [field]: errors[field] } } } });
  else if (Object.keys(errors).length === 1)
    alerts.push({ type: 'error', text: 'Unknown Error editing Control System.' });
}

/** Shows the errors of a save at their fields and focuses the first one. Other errors are shown as messages. */
export function showErrorsAtFields(form: Form, source: () => Errors | undefined): void {
  watch(source, (errors = {}, before = {}) => {
    for (const field of Object.keys(before)) form.set(field, 'panelerrors', false);
    showRefusals(form, { data: { errors } });
    const [shown, others] = [true, false].map((isThere) =>
      Object.keys(errors).filter((field) => Boolean(form.control(field)) === isThere),
    );
    for (const field of others) tell(errors, field);
    // Waits for the busy overlay to close, because nothing below it can be focused.
    if (shown.length) setTimeout(() => form.control(shown[0])?.lead());
  });
}
