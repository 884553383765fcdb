/*
 * Carries out the phone's functions with Capacitor plugins. `start` fills the shared device state,
 * registers the listeners that react to the network and the back button, and hands out the
 * abilities. The stored sign-in is one row in an SQLite table, whose secrets are encrypted with a
 * key that lies apart from it in the secure storage. Table and key are each prepared when they are
 * first needed.
 */
import { BiometricAuth, BiometryErrorType, BiometryType } from '@aparajita/capacitor-biometric-auth';
import { KeychainAccess, SecureStorage } from '@aparajita/capacitor-secure-storage';
import { App } from '@capacitor/app';
import { Browser } from '@capacitor/browser';
import { Camera, CameraResultType, CameraSource } from '@capacitor/camera';
import { Capacitor } from '@capacitor/core';
import { Geolocation } from '@capacitor/geolocation';
import { Keyboard } from '@capacitor/keyboard';
import { Network } from '@capacitor/network';
import { ScreenOrientation } from '@capacitor/screen-orientation';
import { StatusBar } from '@capacitor/status-bar';
import { CapacitorSQLite } from '@capacitor-community/sqlite';
import { askOnce } from '@/common/lib/ask-once';
import { toBase64 } from '@/common/lib/base64';
import { log } from '@/common/lib/log';
import { pressBack } from './back-button';
import { cipherWith } from './cipher';
import type { Abilities, deviceState, Platform } from './device';
import { fromStored, type StoredRow, toStored } from './stored-sign-in';

const DATABASE = 'PersistLoginDB';
/**
 * These names form the SQL texts and also pick the values from a `StoredRow`, so they must match
 * its fields. They must match existing tables too, as `CREATE TABLE IF NOT EXISTS` leaves those
 * unchanged.
 */
const COLUMNS = ['username', 'auth', 'keepMeSignedIn', 'biometricType', 'bioVal', 'pinEnabled', 'pinVal'] as const;
const KEY = 'sign-in-key';

/**
 * The key for the secrets of the stored sign-in is in the platform's secure storage. iOS must not copy it to another
 * phone. It is stored anew each time, because earlier versions of the app have allowed that.
 */
async function findKey(): Promise<CryptoKey> {
  const kept = await SecureStorage.get(KEY);
  // The key is kept as Base64 text of 32 bytes, which makes a 256-bit key. If there is none, a
  // random one is created, and a row encrypted with a former key can't be read any more.
  const bytes =
    typeof kept === 'string'
      ? Uint8Array.from(atob(kept), (letter) => letter.charCodeAt(0))
      : crypto.getRandomValues(new Uint8Array(32));
  const text = btoa(String.fromCharCode(...bytes));
  // On iOS the entry can be reached only while the phone is unlocked. Before that this function
  // rejects, and `cipherWith` calls it again at the next use.
  await SecureStorage.set(KEY, text, false, false, KeychainAccess.whenUnlockedThisDeviceOnly);
  return crypto.subtle.importKey('raw', bytes, 'AES-GCM', false, ['encrypt', 'decrypt']);
}
const cipher = cipherWith(findKey);

/** Opens the table. On many phones it was already created by earlier versions of the app. */
const openTable = askOnce(async () => {
  // The plugin expects its own file ending. This adds it to a file of earlier versions.
  await CapacitorSQLite.addSQLiteSuffix({ folderPath: 'default', dbNameList: [`${DATABASE}.db`] }).catch(log.debug);
  // The order matters: the plugin opens only a database that has a connection, and the table can
  // be created only once it is open.
  await CapacitorSQLite.createConnection({ database: DATABASE, version: 1 });
  await CapacitorSQLite.open({ database: DATABASE });
  const statements = `CREATE TABLE IF NOT EXISTS KMSI (${COLUMNS.join(', ')})`;
  await CapacitorSQLite.execute({ database: DATABASE, statements });
});
/**
 * Waits for the table first, so callers needn't open it. Values are bound to the question marks
 * and don't become part of the SQL text.
 */
const run = async (statement: string, values: unknown[] = []) => {
  await openTable();
  await CapacitorSQLite.run({ database: DATABASE, statement, values });
};

const PICTURE = { resultType: CameraResultType.Uri, quality: 100, width: 1920, height: 1080, correctOrientation: true };

const KINDS = {
  [BiometryType.touchId]: 'fingerprint',
  [BiometryType.fingerprintAuthentication]: 'fingerprint',
  [BiometryType.faceId]: 'faceID',
  [BiometryType.faceAuthentication]: 'faceID',
} as const;

const abilities: Abilities = {
  async readSignIn() {
    await openTable();
    const statement = `SELECT ${COLUMNS.join(', ')} FROM KMSI`;
    const { values = [] } = await CapacitorSQLite.query({ database: DATABASE, statement, values: [] });
    // On iOS the first element contains the names of the columns.
    const rows = (values as (StoredRow & { ios_columns?: string[] })[]).filter(({ ios_columns }) => !ios_columns);
    // With an empty table `rows[0]` is undefined, which counts as no stored sign-in.
    return fromStored(rows[0], cipher);
  },
  async storeSignIn(row) {
    // Encryption comes before the deletion, so that a key that can't be reached leaves the old row
    // in place.
    const stored = await toStored(row, cipher);
    // The table is emptied before each insert, because `readSignIn` takes the first row and asks
    // for no user.
    await run('DELETE FROM KMSI');
    const places = COLUMNS.map(() => '?').join(', ');
    await run(
      `INSERT INTO KMSI (${COLUMNS.join(', ')}) VALUES (${places})`,
      COLUMNS.map((column) => stored[column]),
    );
  },
  deleteSignIn: () => run('DELETE FROM KMSI'),

  async biometry() {
    const { isAvailable, biometryType, code } = await BiometricAuth.checkBiometry();
    // A sensor of a kind that `KINDS` doesn't list, such as one for the iris, gives undefined, as
    // if there were none.
    if (isAvailable) return KINDS[biometryType as keyof typeof KINDS];
    return code === BiometryErrorType.biometryNotEnrolled ? 'none enrolled' : undefined;
  },
  // Any rejection counts as not recognised, whether the user cancelled or the sensor failed.
  // `allowDeviceCredential` lets the passcode of the phone serve instead of a finger or face.
  recognise: (reason) =>
    BiometricAuth.authenticate({ reason, cancelTitle: 'Cancel', allowDeviceCredential: true }).then(
      () => true,
      () => false,
    ),

  async scan() {
    const { CapacitorBarcodeScanner, CapacitorBarcodeScannerTypeHint } = await import('@capacitor/barcode-scanner');
    try {
      const hint = CapacitorBarcodeScannerTypeHint.ALL;
      const { ScanResult } = await CapacitorBarcodeScanner.scanBarcode({ hint });
      return { text: ScanResult, cancelled: !ScanResult };
    } catch (failure) {
      // Cancelling can arrive as a rejection, which only its message tells apart from a real
      // failure. It becomes a normal result, while other failures go on to the caller.
      if (/cancel/i.test(String(failure))) return { text: '', cancelled: true };
      throw failure;
    }
  },
  async takePicture(from) {
    const source = from === 'camera' ? CameraSource.Camera : CameraSource.Photos;
    try {
      const photo = await Camera.getPhoto({ source, ...PICTURE });
      // The plugin returns an address that the web view can load, not the picture itself. Fetching
      // it gives the blob.
      return photo.webPath ? await (await fetch(photo.webPath)).blob() : undefined;
    } catch (failure) {
      if (/cancel/i.test(String(failure))) return undefined;
      throw failure;
    }
  },
  async sendEmail({ subject, body, toRecipients, ccRecipients = [], bccRecipients = [], isHtml, attachments = [] }) {
    const { EmailComposer } = await import('capacitor-email-composer');
    // The pictures are converted side by side, and `Promise.all` keeps their order. Names count
    // from one, so the first is picture-1.jpg.
    const pictures = attachments.map(async (picture, place) => ({
      type: 'base64' as const,
      path: await toBase64(picture),
      name: `picture-${place + 1}.jpg`,
    }));
    await EmailComposer.open({
      subject,
      body,
      isHtml,
      to: [...toRecipients],
      cc: [...ccRecipients],
      bcc: [...bccRecipients],
      attachments: await Promise.all(pictures),
    });
  },
  async position() {
    // A position up to 3 seconds old is accepted. If none is found within 5 seconds, the call
    // rejects.
    const { coords } = await Geolocation.getCurrentPosition({
      enableHighAccuracy: true,
      maximumAge: 3000,
      timeout: 5000,
    });
    return { latitude: coords.latitude, longitude: coords.longitude };
  },
  // Dials only digits, +, * and #, so '555-01 00' becomes 5550100.
  call: (phoneNumber) => void open(`tel:${phoneNumber.replace(/[^\d+*#]/g, '')}`, '_system'),
  showWay(address) {
    const query = encodeURIComponent(address);
    // iOS gets the address as the destination for its own map scheme. On Android, 0,0 stands for
    // no particular place, and the map searches for the text in `q`.
    open(Capacitor.getPlatform() === 'ios' ? `maps://?daddr=${query}` : `geo:0,0?q=${query}`, '_system');
  },
  openBrowser: (url) => Browser.open({ url }),
  appVersion: () => App.getInfo(),
  async lockPortrait() {
    // iPads may be used in landscape.
    if (Capacitor.getPlatform() === 'android')
      await ScreenOrientation.lock({ orientation: 'portrait' }).catch(log.debug);
  },
  exit: () => App.exitApp(),
};

/**
 * The state is filled before the abilities are returned, so whoever waits for them sees the real
 * platform and connection. Setting up the network and the back button must succeed. The two bars
 * are a matter of looks, so their failures don't stop the start.
 */
export async function start(state: typeof deviceState): Promise<Abilities> {
  state.platform = Capacitor.getPlatform() as Platform;
  // The shorter side decides, so turning the device makes no difference: 810 by 1080 is a tablet,
  // 390 by 844 is not.
  state.isTablet = Math.min(screen.width, screen.height) >= 600;
  state.isOnline = (await Network.getStatus()).connected;
  await Network.addListener('networkStatusChange', ({ connected }) => {
    state.isOnline = connected;
  });
  await App.addListener('backButton', pressBack);
  await StatusBar.setBackgroundColor({ color: '#3D85A2' }).catch(log.debug); // iOS has none
  await Keyboard.setAccessoryBarVisible({ isVisible: true }).catch(log.debug); // Android has none
  return abilities;
}
