import type { Form } from '@/common/forms/form';
import { showRefusals } from '@/common/forms/refusals';
import { alerts } from '@/common/ui/alerts';
import { watch } from 'vue';

type Errors = Readonly<Record<string, readonly string[]>>;

/** What says nothing of its own: the reason stands beside it. */
const PART = 'panels';

function tell(errors: Errors, field: string): void {
  if (field === 'panels_base') alerts.push({ type: 'error', text: errors.panels_base[0] });
  else if (field !== PART) alerts.push({ type: 'error', json: { data: { errors: { [field]: errors[field] } } } });
  else if (Object.keys(errors).length === 1)
    alerts.push({ type: 'error', text: 'Unknown Error editing Control System.' });
}

/** What was wrong with a save stands at its fields, and the user is led to the first of them. The rest is told. */
export function tellAtFields(form: Form, source: () => Errors | undefined): void {
  watch(source, (errors = {}, before = {}) => {
    for (const field of Object.keys(before)) form.set(field, 'panelerrors', false);
    showRefusals(form, { data: { errors } });
    const [shown, others] = [true, false].map((isThere) =>
      Object.keys(errors).filter((field) => Boolean(form.control(field)) === isThere),
    );
    for (const field of others) tell(errors, field);
    // As long as the busy overlay is there, nothing below it takes the focus.
    if (shown.length) setTimeout(() => form.control(shown[0])?.lead());
  });
}
