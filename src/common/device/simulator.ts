/*
 * Carries out the phone's functions in a browser with local storage, dialogs and a reactive record
 * of settings. `start` builds this record, ties it to the shared device state and passes it to
 * `play`, whose functions read it at each call, so a change takes effect at once. Only the
 * platform and the kind of biometry outlast a reload.
 */
import { PROPS } from '@/common/config/props';
import { log } from '@/common/lib/log';
import { openDialog, Popups } from '@/common/ui/popups';
import { createApp, reactive, watchEffect } from 'vue';
import { pressBack } from './back-button';
import { browserCipher } from './cipher';
import type { Abilities, Biometry, deviceState, Mail, Platform } from './device';
import { fromStored, type StoredRow, toStored } from './stored-sign-in';

// Simulates the phone's functions in a browser. People control it with the small panel at the edge of the screen, tests
// with `window.simulator`. Both change the same record.

const ROW = 'simulator:row';
const SETTINGS = 'simulator:settings';

export interface Simulator {
  platform: Platform;
  biometry: Biometry | 'none enrolled' | 'none';
  /** Whether the sensor recognises the next finger or face. */
  isOwner: boolean;
  /** The text that the scanner reads. If it is empty, the user cancels. */
  label: string;
  /** If false, the user cancels taking a picture. */
  takesPictures: boolean;
  isOnline: boolean;
  latitude: number;
  longitude: number;
  /** Everything that was passed to other apps: calls, mails, web pages. */
  readonly sent: string[];
  back(): void;
}

/**
 * The defaults of the settings that are stored. `start` lays the stored values over them.
 */
const keep = { platform: 'android' as Platform, biometry: 'fingerprint' as Simulator['biometry'] };

const play = (simulator: Simulator): Abilities => ({
  async readSignIn() {
    const text = localStorage.getItem(ROW);
    // The row takes the same way through `toStored` and `fromStored` as on a phone, only with the
    // browser's key.
    return text ? fromStored(JSON.parse(text) as StoredRow, browserCipher) : undefined;
  },
  async storeSignIn(row) {
    localStorage.setItem(ROW, JSON.stringify(await toStored(row, browserCipher)));
  },
  async deleteSignIn() {
    localStorage.removeItem(ROW);
  },
  async biometry() {
    return simulator.biometry === 'none' ? undefined : simulator.biometry;
  },
  async recognise(reason) {
    // Confirming the dialog stands for touching the sensor. Whether the touch is recognised
    // depends on `isOwner`.
    return (await Popups.confirm(reason, 'This stands in for the phone’s own sensor.', 'Touch')) && simulator.isOwner;
  },
  async scan() {
    return { text: simulator.label, cancelled: !simulator.label };
  },
  async takePicture(from) {
    const { chooseFile, drawPicture } = await import('./simulator-pictures');
    // `takesPictures` applies to the camera only. In the file dialog the user can cancel for real.
    if (from === 'library') return chooseFile();
    return simulator.takesPictures ? drawPicture() : undefined;
  },
  async sendEmail(mail: Mail) {
    // Noted before the dialog opens, so the entry is already in `sent` while the mail is on show.
    simulator.sent.push(`mail to ${mail.toRecipients.join(', ')}: ${mail.subject}`);
    const { default: SimulatorMail } = await import('./simulator-mail.vue');
    await openDialog(SimulatorMail, { mail });
  },
  async position() {
    const { latitude, longitude } = simulator;
    return { latitude, longitude };
  },
  call: (phoneNumber) => void simulator.sent.push(`call ${phoneNumber}`),
  showWay: (address) => void simulator.sent.push(`way to ${address}`),
  async openBrowser(url) {
    open(url, '_blank', 'noopener,noreferrer');
  },
  appVersion: async () => ({ version: PROPS.appMobileVersion, build: 'simulator' }),
  async lockPortrait() {},
  async exit() {
    simulator.sent.push('exit');
  },
});

/**
 * Anything that isn't iOS gets the Android look, including 'web', so exactly one of the two
 * classes is set.
 */
function setLook(platform: Platform): void {
  const { classList } = document.body;
  classList.toggle('platform-ios', platform === 'ios');
  classList.toggle('platform-android', platform !== 'ios');
}

export async function start(state: typeof deviceState): Promise<Abilities> {
  Object.assign(keep, JSON.parse(localStorage.getItem(SETTINGS) ?? '{}'));
  // Comes after the stored settings and so overrides them: a browser that presents itself as an
  // iPhone or iPad is always iOS.
  if (/iPhone|iPad/.test(navigator.userAgent)) keep.platform = 'ios';
  const simulator = reactive<Simulator>({
    ...keep,
    isOwner: true,
    label: '02000007',
    takesPictures: true,
    isOnline: true,
    latitude: 45.515,
    longitude: -122.685,
    sent: [],
    back: pressBack,
  });
  // Runs once immediately, so the device state is set before `start` returns, and again whenever
  // one of the three values read from the simulator changes. The browser's connection and window
  // size are read as they are at each run.
  watchEffect(() => {
    const { platform, biometry, isOnline } = simulator;
    localStorage.setItem(SETTINGS, JSON.stringify({ platform, biometry }));
    setLook(platform);
    state.platform = platform;
    state.isOnline = isOnline && navigator.onLine;
    state.isTablet = Math.min(innerWidth, innerHeight) >= 600;
  });
  // Publishes the reactive record itself and not a copy, so that setting `simulator.isOnline =
  // false` from outside triggers the effect above.
  Object.assign(globalThis, { simulator });

  // Nothing waits for the panel, so the app starts even if it fails to load.
  setTimeout(() => showPanel(simulator).catch(log.debug), 1000); // after the app itself has loaded
  return play(simulator);
}

/**
 * The panel is a Vue app of its own in its own element, so it shares no component tree with the
 * app that it controls.
 */
async function showPanel(simulator: Simulator): Promise<void> {
  const { default: Panel } = await import('./simulator-panel.vue');
  createApp(Panel, { simulator }).mount(document.body.appendChild(document.createElement('div')));
}
