import { browserCipher } from '@/common/device/cipher';
import { tabStore } from '@/common/device/tab-store';
import { log } from '@/common/lib/log';
import { UserService } from '@/common/session/user-service';

// Video verifiers stay signed in in one tab, and open each alarm in a new one. These tabs share the session through a
// cookie, which ends with the browser. It is encrypted, so that nobody can read it.

const NAME = 'verifier';
const isSecure = () => (location.protocol === 'https:' ? '; Secure' : '');
const read = () => new RegExp(`(?:^|; )${NAME}=([^;]+)`).exec(document.cookie)?.[1];
const write = (text: string, rest = '') => (document.cookie = `${NAME}=${text}; SameSite=Strict${isSecure()}${rest}`);

/** Lets every new tab join the session of this one. */
export async function shareSession(): Promise<void> {
  const { email, auth_token } = UserService;
  try {
    write(await browserCipher.encrypt(JSON.stringify({ email, auth_token })));
    if (read()) tabStore.set(NAME, 'true'); // some browsers take no cookies
  } catch (failure) {
    log.debug('This browser can not share a session', failure);
  }
}

/** False if there is no shared session. */
export async function joinSession(): Promise<boolean> {
  const sealed = read();
  if (!sealed) return false;
  try {
    const { email, auth_token } = JSON.parse(await browserCipher.decrypt(sealed));
    UserService.login(email, auth_token);
    tabStore.set(NAME, 'true');
    return true;
  } catch (failure) {
    log.debug('The shared session can not be read', failure);
    return false;
  }
}

export const endSharing = () => write('', '; Max-Age=0');
/** Whether the verifier has signed out in another tab. */
export const hasSharingEnded = () => tabStore.get(NAME) !== undefined && !read();
