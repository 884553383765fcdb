import { useForm } from '@/common/forms/form';
import { UserService } from '@/common/session/user-service';
import { computed, nextTick, reactive, ref } from 'vue';
import { isWrong } from '../full/cards';
import { openOnly } from '../full/list-view';
import type { ProgrammingSession } from '../session/session';

/** The short form of a communicator: what is edited, and whether it can be sent. */
export function useCommunicator(session: ProgrammingSession) {
  const { panel } = session;
  const form = useForm();
  form.isReadonly = !UserService.canEditProgramming();

  // The system's record gets the new key only after the panel has it, because the cloud needs the old one to connect.
  const isKeyEdited = ref(panel.remote_options?.crypt_key !== panel.pristine.remote_options?.crypt_key);
  const remoteKey = computed({
    get: () => (isKeyEdited.value ? (panel.remote_options?.crypt_key as string) : session.entry.remote_key),
    set: (now) => {
      isKeyEdited.value = true;
      panel.remote_options!.crypt_key = now;
    },
  });

  /** An error may be in a closed zone, whose fields are not part of the form. So this opens that zone. */
  async function ifZonesAreRight(work: () => unknown): Promise<void> {
    const wrong = panel.zone_informations?.find((zone) => isWrong(panel, 'zone_informations', zone));
    if (!wrong) {
      await work();
      return;
    }
    openOnly(panel, 'zone_informations', wrong);
    await nextTick();
    form.check();
  }

  return reactive({ form, remoteKey, ifZonesAreRight });
}
