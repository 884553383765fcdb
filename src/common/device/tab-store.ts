// What lasts as long as the browser's tab or the app's run. Secrets lie there encrypted with a key that no script can
// read out; they are decrypted before the first screen, so that everybody else can ask at once.

const SECRETS = ['auth_token'];
const known = new Map<string, string>();

const done = <T>(request: IDBRequest<T>) =>
  new Promise<T>((resolve, reject) => {
    request.addEventListener('success', () => resolve(request.result));
    request.addEventListener('error', () => reject(request.error));
  });

let key: Promise<CryptoKey> | undefined;

/** This browser's own key: made once, kept by the browser, never handed out. */
async function findKey(): Promise<CryptoKey> {
  const opening = indexedDB.open('keys', 1);
  opening.addEventListener('upgradeneeded', () => opening.result.createObjectStore('keys'));
  const database = await done(opening);
  const kept: unknown = await done(database.transaction('keys').objectStore('keys').get('tab'));
  if (kept) return kept as CryptoKey;
  const made = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt']);
  await done(database.transaction('keys', 'readwrite').objectStore('keys').put(made, 'tab'));
  return made;
}

const toText = (bytes: Uint8Array) => btoa(String.fromCharCode(...bytes));
const toBytes = (text: string) => Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0));

async function encrypt(value: string): Promise<string> {
  const iv = crypto.getRandomValues(new Uint8Array(12));
  const sealed = await crypto.subtle.encrypt(
    { name: 'AES-GCM', iv },
    await (key ??= findKey()),
    new TextEncoder().encode(value),
  );
  return `${toText(iv)}.${toText(new Uint8Array(sealed))}`;
}

async function decrypt(text: string): Promise<string> {
  const [iv, sealed] = text.split('.').map(toBytes);
  return new TextDecoder().decode(
    await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, await (key ??= findKey()), sealed),
  );
}

export const tabStore = {
  /** To be awaited before anything asks for a secret. One that can't be read any more is forgotten. */
  async load(): Promise<void> {
    for (const name of SECRETS) {
      const text = sessionStorage.getItem(name);
      if (!text) continue;
      try {
        known.set(name, await decrypt(text));
      } catch {
        sessionStorage.removeItem(name);
      }
    }
  },
  get: (name: string): string | undefined =>
    (SECRETS.includes(name) ? known.get(name) : sessionStorage.getItem(name)) || undefined,
  set(name: string, value: string): void {
    if (!SECRETS.includes(name)) {
      sessionStorage.setItem(name, value);
      return;
    }
    known.set(name, value);
    // Without the browser's help (an old web view, an address without https) it lasts until the page is left.
    encrypt(value).then(
      (text) => {
        if (known.get(name) === value) sessionStorage.setItem(name, text);
      },
      () => {},
    );
  },
  /** Empties it, whatever any part of the application put there. */
  clear(): void {
    known.clear();
    sessionStorage.clear();
  },
};
