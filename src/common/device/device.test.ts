/*
 * Tests how the stored sign-in is converted, how the cipher copes with a key that can't be had at
 * first, and which action the back button takes. The conversion runs with a simple cipher that
 * reverses texts. For the back button, mounted components write their names into `calls`, which is
 * emptied before each test.
 */
import { mount } from '@vue/test-utils';
import { beforeEach, expect, test, vi } from 'vitest';
import { defineComponent } from 'vue';
import { pressBack, useBackButton } from './back-button';
import { cipherWith } from './cipher';
import { fromStored, type StoredRow, toStored } from './stored-sign-in';

/**
 * Reversing keeps a secret from showing up unchanged in the stored row. A text without the prefix
 * is refused, as real decryption refuses one made with another key.
 */
const cipher = {
  encrypt: async (text: string) => `sealed ${text.split('').toReversed().join('')}`,
  async decrypt(text: string) {
    if (!text.startsWith('sealed ')) throw new Error('not mine');
    return text.slice(7).split('').toReversed().join('');
  },
};
/**
 * A complete row that can be read: the token decrypts to T0P and the PIN to 123456. Each case
 * below changes one field of it.
 */
const stored: StoredRow = {
  username: 'a@example.com',
  auth: 'sealed P0T',
  keepMeSignedIn: 'true',
  biometricType: 'faceID',
  bioVal: 'true',
  pinEnabled: 'true',
  pinVal: 'sealed 654321',
};

test('what is written down is read back, and no secret stands in it', async () => {
  const row = {
    username: 'a@example.com',
    token: 'T0P',
    keepMeSignedIn: false,
    biometry: null,
    pin: '123456',
  } as const;
  const text = await toStored(row, cipher);
  expect(JSON.stringify(text)).not.toMatch(/T0P|123456/);
  expect(await fromStored(text, cipher)).toEqual(row);
});

test.each<[string, Partial<StoredRow>, object | undefined]>([
  ['an older app wrote "false"', { keepMeSignedIn: 'false' }, { keepMeSignedIn: false }],
  ['the PIN was switched off', { pinEnabled: 'false' }, { pin: null }],
  ['no biometry was chosen', { biometricType: null }, { biometry: null }],
  ['the key of the device is gone', { auth: 'other' }, undefined],
  ['the token is missing', { auth: null }, undefined],
])('a row where %s', async (_, change, expected) => {
  const row = await fromStored({ ...stored, ...change }, cipher);
  // Lays the expected fields over the row and compares the result with the row itself, so a case
  // names just the fields it is about. Where `undefined` is expected, a row that could be read
  // fails the test.
  expect(row && { ...row, ...expected }).toEqual(expected && row);
});

test('a device whose secure storage was still locked can encrypt after it was unlocked', async () => {
  const key = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt']);
  const findKey = vi.fn<() => Promise<CryptoKey>>(async () => key).mockRejectedValueOnce(new Error('locked'));
  const { encrypt, decrypt } = cipherWith(findKey);
  await expect(encrypt('T0P')).rejects.toThrow('locked');
  expect(await decrypt(await encrypt('T0P'))).toBe('T0P');
  // One call failed and one served the second `encrypt`, whose key `decrypt` then reused. Without
  // that reuse there would be three.
  expect(findKey).toHaveBeenCalledTimes(2);
});

const calls: string[] = [];
beforeEach(() => void calls.splice(0));
const screen = (name: string, priority: number) =>
  mount(
    defineComponent({
      setup() {
        useBackButton(priority, () => calls.push(name));
        return () => null;
      },
    }),
  );

test('the back button leaves a wait that has a way out, and other work alone', () => {
  const list = screen('list', 1);
  document.body.innerHTML = '<div id="app" inert></div><div class="q-loading"><button></button></div>';
  const left = vi.fn<() => void>();
  document.querySelector('button')!.addEventListener('click', left);
  pressBack();
  expect(left).toHaveBeenCalledOnce();
  // Without the button the overlay still lies on top and receives Escape, so the action of the
  // list must not run.
  document.querySelector('button')!.remove();
  pressBack();
  document.body.innerHTML = '';
  // The actions are shared by the whole module. One that stayed registered would also take part in
  // the next test.
  list.unmount();
  expect(calls).toEqual([]);
});

test('the back button belongs to the highest priority, and to nobody who has left', () => {
  const back = vi.spyOn(history, 'back').mockImplementation(() => {});
  const home = screen('home', 100);
  const list = screen('list', 1);
  // Priority 100 wins over 1, although `list` was mounted later. Once `home` is gone `list` gets
  // its turn, and with no action left the history goes back.
  pressBack();
  home.unmount();
  pressBack();
  list.unmount();
  pressBack();
  expect(calls).toEqual(['home', 'list']);
  expect(back).toHaveBeenCalledOnce();
});
