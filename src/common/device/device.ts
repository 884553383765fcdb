import { reactive } from 'vue';
import type { StoredSignIn } from './stored-sign-in';

export type Biometry = 'fingerprint' | 'faceID';

export interface Scan {
  readonly text: string;
  readonly cancelled: boolean;
}

export interface Mail {
  readonly subject: string;
  readonly body: string;
  readonly toRecipients: readonly string[];
  readonly ccRecipients?: readonly string[];
  readonly bccRecipients?: readonly string[];
  readonly isHtml?: boolean;
  /** Pictures from `takePicture`. */
  readonly attachments?: readonly Blob[];
}

export interface Spot {
  readonly latitude: number;
  readonly longitude: number;
}

/** The functions of a phone. On a phone they are done by plugins, in a browser by a simulator. */
export interface Abilities {
  /** The stored data with which the last user can sign in again. */
  readSignIn(): Promise<StoredSignIn | undefined>;
  /** Replaces the stored data. */
  storeSignIn(row: StoredSignIn): Promise<void>;
  deleteSignIn(): Promise<void>;

  /** The kind that the owner has set up. "none enrolled" if the device has a sensor, but nobody has set it up. */
  biometry(): Promise<Biometry | 'none enrolled' | undefined>;
  /** True when the device has recognised its owner. */
  recognise(reason: string): Promise<boolean>;

  scan(): Promise<Scan>;
  /** Undefined if the user took none. */
  takePicture(from: 'camera' | 'library'): Promise<Blob | undefined>;
  sendEmail(mail: Mail): Promise<void>;
  position(): Promise<Spot>;
  call(phoneNumber: string): void;
  /** Shows the way there in the device's own map. */
  showWay(address: string): void;
  openBrowser(url: string): Promise<void>;
  appVersion(): Promise<{ readonly version: string; readonly build: string }>;
  lockPortrait(): Promise<void>;
  exit(): Promise<void>;
}

export type Platform = 'ios' | 'android' | 'web';

/** The state of the device, updated by its adapter. */
export const deviceState = reactive({ platform: 'web' as Platform, isTablet: false, isOnline: true });

let abilities: Promise<Abilities> | undefined;

/** Loads the adapter, which then updates `deviceState`. Called once, before the first screen. */
export function startDevice(): Promise<Abilities> {
  const isPhone = 'Capacitor' in globalThis && (globalThis as { Capacitor?: Native }).Capacitor?.isNativePlatform();
  abilities ??= (isPhone ? import('./phone') : import('./simulator')).then(({ start }) => start(deviceState));
  return abilities;
}
interface Native {
  isNativePlatform(): boolean;
}

const ask =
  <Name extends keyof Abilities>(name: Name) =>
  async (...args: Parameters<Abilities[Name]>): Promise<Awaited<ReturnType<Abilities[Name]>>> => {
    const adapter = await startDevice();
    const able = adapter[name] as (...args: Parameters<Abilities[Name]>) => Awaited<ReturnType<Abilities[Name]>>;
    return able(...args);
  };

let scanning: ReturnType<Abilities['scan']> | undefined;

export const device = {
  state: deviceState,
  readSignIn: ask('readSignIn'),
  storeSignIn: ask('storeSignIn'),
  deleteSignIn: ask('deleteSignIn'),
  biometry: ask('biometry'),
  recognise: ask('recognise'),
  /** Only one scanner is opened at a time. Another call meanwhile gets the same result. */
  scan: () => (scanning ??= ask('scan')().finally(() => (scanning = undefined))),
  takePicture: ask('takePicture'),
  sendEmail: ask('sendEmail'),
  position: ask('position'),
  call: ask('call'),
  showWay: ask('showWay'),
  openBrowser: ask('openBrowser'),
  appVersion: ask('appVersion'),
  lockPortrait: ask('lockPortrait'),
  exit: ask('exit'),
};

/** The content of a code on a device's label. Without a `result` the label is not from a known device. */
export interface Label extends Scan {
  readonly invalidBarcode?: true;
  /** The text before the serial number, which some labels have. */
  readonly preString?: string;
  readonly result?: string;
}

/** Reads the label of a panel or sensor: 8 characters, or 12 of which the last 8 count. */
export async function scanBarcode(): Promise<Label> {
  const scan = await device.scan();
  if (scan.cancelled) return scan;
  if (![8, 12].includes(scan.text.length)) return { ...scan, invalidBarcode: true };
  const result = scan.text.slice(-8);
  return { ...scan, result, ...(scan.text.length === 12 && { preString: scan.text.slice(0, 4) }) };
}
