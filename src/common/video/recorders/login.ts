import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { reactive } from 'vue';
import type { Nvr } from './nvr';

// Saves the owner's login at a recorder. After a refusal the record has the old one again.

async function saveLogin(nvr: Nvr, login: { local_username: string; local_password: string }, sendTimeZone: boolean) {
  const device = nvr.videoDevice;
  const { local_username, local_password } = device;
  Object.assign(device, login);
  try {
    await nvr.send(sendTimeZone);
  } catch (failure) {
    Object.assign(device, { local_username, local_password });
    throw failure;
  }
}

/** Deletes the owner's login at the recorder. */
export const deleteUser = (nvr: Nvr): Promise<void> =>
  named(
    `An error occurred while saving the ${nvr.deviceType}.`,
    saveLogin(nvr, { local_username: '', local_password: '' }, false),
  );

/**
 * The form for the login, which is not sent with the recorder's other settings. Without a new password the old one
 * stays.
 */
export function useLogin(nvr: Nvr, done: () => void) {
  const { local_username, local_password } = nvr.videoDevice;
  const login = reactive({ username: local_username ?? '', password: '', confirm: '' });

  async function save(): Promise<void> {
    const typed = { local_username: login.username, local_password: login.password || (local_password ?? '') };
    await named('An error occurred while saving the NVR login information.', saveLogin(nvr, typed, true));
    alerts.push({ type: 'success', text: 'Login Updated' });
    done();
  }
  return { login, hasPassword: Boolean(local_password), save };
}

export type Login = ReturnType<typeof useLogin>['login'];
