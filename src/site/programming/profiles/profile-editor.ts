import type { Form } from '@/common/forms/form';
import { log } from '@/common/lib/log';
import { findItem } from '@/common/programming/compare';
import { PanelCapabilitiesService } from '@/common/programming/gates';
import { dropLostDoors } from '@/common/programming/profiles/memberships';
import type { Item } from '@/common/programming/types';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { alerts } from '@/common/ui/alerts';
import { keepUnsaved } from '@/common/ui/leaving';
import { computed, getCurrentScope, onScopeDispose, reactive, ref, shallowRef } from 'vue';
import { useProgrammingSession } from '../session/session';
import { deleteProfile, mayAddProfiles, mayEditProfile } from './profiles';

const LIST = 'app.panel_programming.profiles';

/** The profile in the address, or a new one. It is edited in the session's panel, and leaves with the editor unless sent. */
export function useProfileEditor(form: Form) {
  const { panel, entry } = useProgrammingSession();
  const { profile_number } = useParams<{ profile_number?: string }>();
  const states = useStates();
  const scope = getCurrentScope()!;
  const profile = shallowRef<Item>();
  const hasFailed = ref(false);

  keepUnsaved(form, () => `profile ${profile_number ?? 'new'}`);
  onScopeDispose(() => panel.cancelEdit('profiles'));

  function show(found: Item): void {
    profile.value = found;
    form.isReadonly = !mayEditProfile(found);
  }
  function refuse(text: string): void {
    alerts.push({ type: 'error', text });
    void states.go(LIST, {}, { replace: true });
  }

  async function begin(): Promise<void> {
    hasFailed.value = false;
    try {
      const begun = await panel.newItem('profiles');
      if (scope.active) show(begun);
      else await panel.deleteItem('profiles', begun, false);
    } catch (failure) {
      log.debug('The panel has told it', failure);
      hasFailed.value = true;
    }
  }

  if (profile_number) {
    const found = findItem(panel.profiles, 'number', profile_number);
    if (found) show(found);
    else refuse(`This system has no profile ${profile_number}`);
  } else if (mayAddProfiles()) void begin();
  else refuse('You may not add profiles');

  function close(): Promise<void> {
    form.pristine();
    panel.cancelEdit('profiles');
    return states.closeTo(LIST);
  }

  /** True when all that was typed has arrived, and the user is still here. */
  async function deliver(sending: (one: Item) => Promise<void>): Promise<boolean> {
    const one = profile.value!;
    form.dropRefusals();
    if (!form.check()) return false;
    if (PanelCapabilitiesService.supportsPrivateDoors(entry)) dropLostDoors(panel, one);
    try {
      await sending(one);
    } catch (failure) {
      log.debug('The panel has told it', failure);
      return false;
    }
    if (!scope.active || panel.isDirty('profiles', 'number', one.number)) return false;
    form.pristine();
    return true;
  }

  return reactive({
    panel,
    entry,
    profile,
    hasFailed,
    begin,
    cancel: close,
    async send(): Promise<void> {
      if (await deliver(({ number }) => panel.sendProgramming('profiles', true, false, number))) await close();
    },
    /** Into the cloud's copy, for a panel that is offline. A new profile has an address of its own from then on. */
    async save(): Promise<void> {
      const isSaved = await deliver(() => panel.saveProgramming());
      const { number } = profile.value!;
      if (isSaved && !profile_number)
        await states.go('app.panel_programming.profiles_edit', { profile_number: number }, { replace: true });
    },
    async destroy(): Promise<void> {
      if ((await deleteProfile(panel, profile.value!)) && scope.active) await close();
    },
    does: computed(() => (profile.value?.isNew ? 'New' : form.isReadonly ? 'View' : 'Edit')),
  });
}
