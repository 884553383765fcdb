import type { Biometry } from './device';

/** Data stored on the phone, so that its last user can sign in again without a password. */
export interface StoredSignIn {
  /** The user's e-mail address. */
  readonly username: string;
  readonly token: string;
  readonly keepMeSignedIn: boolean;
  readonly biometry: Biometry | null;
  /** Six digits, or none. */
  readonly pin: string | null;
}

/** The row as stored in the table. Token and PIN are encrypted. */
export interface StoredRow {
  readonly username: string | null;
  readonly auth: string | null;
  readonly keepMeSignedIn: string | null;
  readonly biometricType: string | null;
  readonly bioVal: string | null;
  readonly pinEnabled: string | null;
  readonly pinVal: string | null;
}

export interface Cipher {
  readonly encrypt: (text: string) => Promise<string>;
  readonly decrypt: (text: string) => Promise<string>;
}

const isBiometry = (text: string | null): text is Biometry => text === 'fingerprint' || text === 'faceID';

export async function toStored(row: StoredSignIn, { encrypt }: Cipher): Promise<StoredRow> {
  return {
    username: row.username,
    auth: await encrypt(row.token),
    keepMeSignedIn: String(row.keepMeSignedIn),
    biometricType: row.biometry,
    bioVal: row.biometry && 'true',
    pinEnabled: String(row.pin !== null),
    pinVal: row.pin && (await encrypt(row.pin)),
  };
}

/** Undefined if the row is incomplete, or can't be decrypted on this device any more. */
export async function fromStored(row: StoredRow | undefined, { decrypt }: Cipher): Promise<StoredSignIn | undefined> {
  if (!row?.username || !row.auth) return undefined;
  try {
    return {
      username: row.username,
      token: await decrypt(row.auth),
      keepMeSignedIn: row.keepMeSignedIn === 'true',
      biometry: isBiometry(row.biometricType) ? row.biometricType : null,
      pin: row.pinEnabled === 'true' && row.pinVal ? await decrypt(row.pinVal) : null,
    };
  } catch {
    return undefined;
  }
}
