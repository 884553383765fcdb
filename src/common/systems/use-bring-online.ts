/*
 * Saves a system from a form and sorts a failure into refusals shown at fields and one remaining
 * text. The caller's saved callback runs only after save has succeeded.
 */
import { useForm } from '@/common/forms/form';
import { showRefusals } from '@/common/forms/refusals';
import { readAlert } from '@/common/ui/alert-text';
import { ref } from 'vue';
import type { controlSystemModel } from './control-system-model';
import type { Missing } from './online-panel-service';

export interface BringOnlineProps {
  system: controlSystemModel;
  missing: Missing;
  save: () => Promise<void>;
}

/** The screen stays open until the system was saved, so that refusals can be shown at its fields. */
export function useBringOnline({ system, save }: BringOnlineProps, saved: () => void) {
  const form = useForm();
  const refusal = ref('');

  async function trySave(): Promise<void> {
    // Clears the text of the previous attempt, which would otherwise stay during a retry.
    refusal.value = '';
    try {
      await save();
    } catch (failure) {
      const { errors = {} } = system;
      if (showRefusals(form, { data: { errors } })) return;
      // Fields that the form doesn't show would go unnoticed, so their errors go into the text.
      const others = Object.keys(errors).filter((name) => !form.control(name));
      // The prefix would be read out as part of the name: panels_postal_code becomes postal_code.
      const withoutField = Object.fromEntries(others.map((name) => [name.replace('panels_', ''), errors[name]]));
      const reason = others.length ? { data: { errors: withoutField } } : failure;
      refusal.value = readAlert({ type: 'error', text: 'The system was not saved.', json: reason })?.text ?? '';
      return;
    }
    saved();
  }
  return { form, refusal, trySave };
}
