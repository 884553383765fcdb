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

/** The screen stays open until the system is saved: what the cloud says to it stands under what was typed. */
export function useBringOnline({ system, save }: BringOnlineProps, saved: () => void) {
  const form = useForm();
  const refusal = ref('');

  async function trySave(): Promise<void> {
    refusal.value = '';
    try {
      await save();
    } catch (json) {
      const { errors = {} } = system;
      if (showRefusals(form, { data: { errors } })) return;
      const others = Object.keys(errors).filter((name) => !form.control(name));
      const words = others.flatMap((name) => errors[name]).join(', ');
      refusal.value = words || (readAlert({ type: 'error', text: 'The system was not saved.', json })?.text ?? '');
      return;
    }
    saved();
  }
  return { form, refusal, trySave };
}
