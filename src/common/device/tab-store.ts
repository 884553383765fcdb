import { browserCipher } from './cipher';

// What lasts as long as the browser's tab or the app's run. Secrets lie there encrypted with a key that no script can
// read out; they are decrypted before the first screen, so that everybody else can ask at once.

const SECRETS = ['auth_token', 'video_link', 'typed'];
const known = new Map<string, string>();

export const tabStore = {
  /** To be awaited before anything asks for a secret. One that can't be read any more is forgotten. */
  async load(): Promise<void> {
    for (const name of SECRETS) {
      const text = sessionStorage.getItem(name);
      if (!text) continue;
      try {
        known.set(name, await browserCipher.decrypt(text));
      } catch {
        sessionStorage.removeItem(name);
      }
    }
  },
  get: (name: string): string | undefined =>
    (SECRETS.includes(name) ? known.get(name) : sessionStorage.getItem(name)) || undefined,
  set(name: string, value: string): void {
    // Without the browser's help (an old web view, an address without https) it lasts until the page is left.
    if (SECRETS.includes(name)) tabStore.seal(name, value).catch(() => {});
    else sessionStorage.setItem(name, value);
  },
  /** Sets a secret. Settles when it lies there, and fails where it can't. */
  async seal(name: string, value: string): Promise<void> {
    known.set(name, value);
    const text = await browserCipher.encrypt(value);
    if (known.get(name) === value) sessionStorage.setItem(name, text);
  },
  drop(name: string): void {
    known.delete(name);
    sessionStorage.removeItem(name);
  },
  /** Empties it, whatever any part of the application put there. */
  clear(): void {
    known.clear();
    sessionStorage.clear();
  },
};
