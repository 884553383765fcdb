import type { Biometry } from './device';

/** What the phone keeps of its last user, so that they need no password next time. */
export interface SignInRow {
  /** The address by which the cloud knows the user. */
  readonly username: string;
  readonly token: string;
  readonly keepMeSignedIn: boolean;
  readonly biometry: Biometry | null;
  /** Six digits, or none. */
  readonly pin: string | null;
}

/** The row as it lies in the table: texts and nothing else, token and PIN as the cipher left them. */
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

export async function toStored(row: SignInRow, { encrypt }: Cipher): Promise<StoredRow> {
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

/** Nothing for a row that lets nobody in, or that this device can't read any more. */
export async function fromStored(row: StoredRow | undefined, { decrypt }: Cipher): Promise<SignInRow | undefined> {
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
