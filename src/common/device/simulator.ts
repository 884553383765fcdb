import { PROPS } from '@/common/config/props';
import { log } from '@/common/lib/log';
import { openDialog, Popups } from '@/common/ui/popups';
import { createApp, reactive, watchEffect } from 'vue';
import { pressBack } from './back-button';
import { browserCipher } from './cipher';
import type { Abilities, Biometry, deviceState, Mail, Platform } from './device';
import { fromStored, type StoredRow, toStored } from './sign-in-row';

// Plays the phone in every other browser. A person steers it by the small panel at the edge, a test by
// `window.simulator`: both change the same record.

const ROW = 'simulator:row';
const SETTINGS = 'simulator:settings';

export interface Simulator {
  platform: Platform;
  biometry: Biometry | 'none enrolled' | 'none';
  /** What the sensor says of the next finger or face. */
  isOwner: boolean;
  /** What the scanner reads; nothing: the user backs out. */
  label: string;
  /** Otherwise the user backs out of the camera. */
  takesPictures: boolean;
  isOnline: boolean;
  latitude: number;
  longitude: number;
  /** What left the app: calls, mails, pages of the system's browser. */
  readonly sent: string[];
  back(): void;
}

const keep = { platform: 'android' as Platform, biometry: 'fingerprint' as Simulator['biometry'] };

/** A picture to take where there is no camera. */
async function drawPicture(): Promise<Blob> {
  const canvas = new OffscreenCanvas(1024, 768);
  const context = canvas.getContext('2d')!;
  const hue = Math.floor(Math.random() * 360);
  context.fillStyle = `hsl(${hue} 40% 45%)`;
  context.fillRect(0, 0, 1024, 768);
  context.fillStyle = '#fff';
  context.font = '64px system-ui';
  context.fillText(new Date().toLocaleTimeString('en-US'), 320, 400);
  return canvas.convertToBlob({ type: 'image/jpeg', quality: 0.8 });
}

/** The computer's own files stand in for the phone's photos. */
const chooseFile = () =>
  new Promise<Blob | undefined>((done) => {
    const input = Object.assign(document.createElement('input'), { type: 'file', accept: 'image/*' });
    input.addEventListener('change', () => done(input.files?.[0]));
    input.addEventListener('cancel', () => done(undefined));
    input.click();
  });

const play = (simulator: Simulator): Abilities => ({
  async readRow() {
    const text = localStorage.getItem(ROW);
    return text ? fromStored(JSON.parse(text) as StoredRow, browserCipher) : undefined;
  },
  async writeRow(row) {
    localStorage.setItem(ROW, JSON.stringify(await toStored(row, browserCipher)));
  },
  async clearRow() {
    localStorage.removeItem(ROW);
  },
  async biometry() {
    return simulator.biometry === 'none' ? undefined : simulator.biometry;
  },
  async recognise(reason) {
    return (await Popups.confirm(reason, 'This stands in for the phone’s own sensor.', 'Touch')) && simulator.isOwner;
  },
  async scan() {
    return { text: simulator.label, cancelled: !simulator.label };
  },
  async takePicture(from) {
    if (from === 'library') return chooseFile();
    return simulator.takesPictures ? drawPicture() : undefined;
  },
  async sendEmail(mail: Mail) {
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

function setLook(platform: Platform): void {
  const { classList } = document.body;
  classList.toggle('platform-ios', platform === 'ios');
  classList.toggle('platform-android', platform !== 'ios');
}

export async function start(state: typeof deviceState): Promise<Abilities> {
  Object.assign(keep, JSON.parse(localStorage.getItem(SETTINGS) ?? '{}'));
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
  watchEffect(() => {
    const { platform, biometry, isOnline } = simulator;
    localStorage.setItem(SETTINGS, JSON.stringify({ platform, biometry }));
    setLook(platform);
    state.platform = platform;
    state.isOnline = isOnline && navigator.onLine;
    state.isTablet = Math.min(innerWidth, innerHeight) >= 600;
  });
  Object.assign(globalThis, { simulator });

  setTimeout(() => showPanel(simulator).catch(log.debug), 1000); // the app comes first
  return play(simulator);
}

async function showPanel(simulator: Simulator): Promise<void> {
  const { default: Panel } = await import('./simulator-panel.vue');
  createApp(Panel, { simulator }).mount(document.body.appendChild(document.createElement('div')));
}
