import { browserCipher } from './cipher';

// Data that lasts as long as the browser's tab, or until the app is closed. Secrets are stored encrypted, with a key
// that scripts can't read. They are decrypted before the first screen, so that `get` can return them at once.

const SECRETS = ['auth_token', 'video_link', 'typed'];
const known = new Map<string, string>();

export const tabStore = {
  /** Decrypts the secrets. Await it before the first `get`. Secrets that can't be decrypted are dropped. */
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
    // If the browser can't encrypt (an old web view, an address without https), the secret lasts only until the page is
    // closed.
    if (SECRETS.includes(name)) tabStore.seal(name, value).catch(() => {});
    else sessionStorage.setItem(name, value);
  },
  /** Stores a secret. Resolves when it is stored, and rejects if that is not possible. */
  async seal(name: string, value: string): Promise<void> {
    known.set(name, value);
    const text = await browserCipher.encrypt(value);
    if (known.get(name) === value) sessionStorage.setItem(name, text);
  },
  drop(name: string): void {
    known.delete(name);
    sessionStorage.removeItem(name);
  },
  /** Deletes all data, whichever part of the application has stored it. */
  clear(): void {
    known.clear();
    sessionStorage.clear();
  },
};
