/*
 * Turns texts into AES-GCM ciphertext and back, with a key from any source that the caller names.
 * Also provides a cipher for the browser, whose key is kept in IndexedDB.
 */
import { askOnce } from '@/common/lib/ask-once';
import type { Cipher } from './stored-sign-in';

const toText = (bytes: Uint8Array) => btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''));
const toBytes = (text: string) => Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0));

/** Encrypts texts with a key that is fetched when it is first needed. */
export function cipherWith(findKey: () => Promise<CryptoKey>): Cipher {
  const key = askOnce(findKey);
  return {
    async encrypt(value) {
      // GCM needs a new IV for each encryption with the same key. It is no secret, so it travels
      // in front of the ciphertext, and equal texts give different results.
      const iv = crypto.getRandomValues(new Uint8Array(12));
      const bytes = new TextEncoder().encode(value);
      const sealed = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, await key(), bytes);
      return `${toText(iv)}.${toText(new Uint8Array(sealed))}`;
    },
    async decrypt(text) {
      // Base64 has no dot, so the split yields exactly the two parts that `encrypt` joined.
      // Decryption rejects if the key is a different one or the bytes have changed.
      const [iv, sealed] = text.split('.').map(toBytes);
      const bytes = await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, await key(), sealed);
      return new TextDecoder().decode(bytes);
    },
  };
}

const done = <T>(request: IDBRequest<T>) =>
  new Promise<T>((resolve, reject) => {
    request.addEventListener('success', () => resolve(request.result));
    request.addEventListener('error', () => reject(request.error));
  });

/** The browser's own key. It is created once and stored so that scripts can use it, but not read it. */
async function findBrowserKey(): Promise<CryptoKey> {
  const opening = indexedDB.open('keys', 1);
  // Runs only when this browser has no such database yet, and before `success`, so the object
  // store exists when the transaction below starts.
  opening.addEventListener('upgradeneeded', () => opening.result.createObjectStore('keys'));
  const database = await done(opening);
  const kept: unknown = await done(database.transaction('keys').objectStore('keys').get('tab'));
  if (kept) return kept as CryptoKey;
  // The `false` makes the key non-extractable. IndexedDB can hold the key object itself, so its
  // bytes never need to be exported.
  const made = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt']);
  await done(database.transaction('keys', 'readwrite').objectStore('keys').put(made, 'tab'));
  return made;
}

export const browserCipher = cipherWith(findBrowserKey);
