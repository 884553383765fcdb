import { reactive } from 'vue';
import type { SignInRow } from './sign-in-row';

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
  /** Pictures, as `takePicture` gives them. */
  readonly attachments?: readonly Blob[];
}

export interface Spot {
  readonly latitude: number;
  readonly longitude: number;
}

/** What a phone can do. On a phone the plugins do it, elsewhere a simulator. */
export interface Abilities {
  /** The one row that lets the last user in again, as it was written down. */
  readRow(): Promise<SignInRow | undefined>;
  /** Takes the place of whatever row there was. */
  writeRow(row: SignInRow): Promise<void>;
  clearRow(): Promise<void>;

  /** Which kind the owner has set up; "none enrolled" where the device could, but knows nobody. */
  biometry(): Promise<Biometry | 'none enrolled' | undefined>;
  /** True when the device has recognised its owner. */
  recognise(reason: string): Promise<boolean>;

  scan(): Promise<Scan>;
  /** Nothing when the user took none. */
  takePicture(from: 'camera' | 'library'): Promise<Blob | undefined>;
  sendEmail(mail: Mail): Promise<void>;
  position(): Promise<Spot>;
  call(phoneNumber: string): void;
  /** The device's own map shows the way. */
  showWay(address: string): void;
  openBrowser(url: string): Promise<void>;
  appVersion(): Promise<{ readonly version: string; readonly build: string }>;
  lockPortrait(): Promise<void>;
  exit(): Promise<void>;
}

export type Platform = 'ios' | 'android' | 'web';

/** The state of the device, kept up by its adapter. */
export const deviceState = reactive({ platform: 'web' as Platform, isTablet: false, isOnline: true });

let abilities: Promise<Abilities> | undefined;

/** Fetches the adapter and starts what it watches. Called once, before the first screen. */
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
  readRow: ask('readRow'),
  writeRow: ask('writeRow'),
  clearRow: ask('clearRow'),
  biometry: ask('biometry'),
  recognise: ask('recognise'),
  /** One scanner at a time: who asks meanwhile gets what it reads. */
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

/** What a code on a device's label says. Without a result it is none of ours. */
export interface Label extends Scan {
  readonly invalidBarcode?: true;
  /** What stands before the serial number on some labels. */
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
