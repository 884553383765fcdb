import { useForm } from '@/common/forms/form';
import { UserService } from '@/common/session/user-service';
import { computed, nextTick, reactive, ref } from 'vue';
import { isWrong } from '../full/cards';
import { openOnly } from '../full/list-view';
import type { ProgrammingSession } from '../session/session';

/** The short form of a communicator: what is edited in it, and whether it may be sent. */
export function useCommunicator(session: ProgrammingSession) {
  const { panel } = session;
  const form = useForm();
  form.isReadonly = !UserService.canEditProgramming();

  // The system's record takes over the key once the panel has it: until then the cloud needs the old one to connect.
  const isKeyEdited = ref(panel.remote_options?.crypt_key !== panel.pristine.remote_options?.crypt_key);
  const remoteKey = computed({
    get: () => (isKeyEdited.value ? (panel.remote_options?.crypt_key as string) : session.entry.remote_key),
    set: (now) => {
      isKeyEdited.value = true;
      panel.remote_options!.crypt_key = now;
    },
  });

  /** What is wrong may stand in a closed zone, which no form knows: it opens. */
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
