/*
 * Replaces one panel by another through the replacement dialog's own logic and checks what the new
 * panel holds and what the user is told. beginReplacing starts a push of old programming or a pull
 * of the new panel's own and answers the questions; handOver then finishes the work. The old panel
 * can be changed at its keypad beforehand, online or silent, which decides whether that change can
 * still be read. Two further tests break off midway, by leaving the page and by closing the
 * browser.
 */
import { transport } from '@/common/api/http';
import { appProperties } from '@/common/config/app-properties';
import { PROPS } from '@/common/config/props';
import { ClientEventsService } from '@/common/connections/client-events';
import { programmingCloud } from '@/common/programming/testing';
import { useRouter } from '@/common/router/current';
import { PanelProgArchiveService } from '@/common/systems/panel-prog-archive-service';
import { ReplacePanelService } from '@/common/systems/replace-panel-service';
import { tellUnsent } from '@/common/systems/tell-unsent';
import { openSystem } from '@/common/systems/testing';
import { alerts } from '@/common/ui/alerts';
import { mayLeave } from '@/common/ui/leaving';
import { atPlace } from '@/two-people/play';
import { mount } from '@vue/test-utils';
import { Dialog, Quasar } from 'quasar';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
// Compiled before a test waits for it.
import '@/common/connections/confirm.site.vue';
import { handOver } from './handover';
import { useReplacement } from './replace-panel';

/**
 * The panel keeps this id through the replacement, so the same path shows the old panel's data
 * before and the new one's after.
 */
const HOME = 5013;
let cloud: Awaited<ReturnType<typeof programmingCloud>>;
let page: ReturnType<typeof mount>;

beforeEach(async () => {
  sessionStorage.clear();
  localStorage.clear();
  page = mount({ render: () => null }, { global: { plugins: [[Quasar, { plugins: { Dialog } }] as never] } });
  useRouter({ go: async () => true });
  cloud = await programmingCloud();
  appProperties.type = 'tradewell';
  Object.assign(PROPS, { initialConnectionWatcherInterval: 1 });
});
afterEach(() => page.unmount());

/**
 * Two questions in a row can both have a Yes button, so the text of the surrounding dialog picks
 * the right one. With an empty question any dialog with that button will do.
 */
async function answer(label: string, question = ''): Promise<void> {
  const button = () =>
    [...document.querySelectorAll<HTMLButtonElement>('.q-dialog button')].find(
      (one) => one.textContent === label && one.closest('.q-dialog')!.textContent.includes(question),
    );
  await expect.poll(button).toBeDefined();
  button()!.click();
}

/** Begins to replace the panel by another one. */
async function beginReplacing(source?: 'cache' | number): Promise<() => Promise<void>> {
  const system = await openSystem(HOME, 2002);
  const dialog = { close() {}, allowClosing() {}, refuse: () => false };
  const replacement = atPlace('system', {}, () => useReplacement(system, dialog));
  Object.assign(replacement, { serial: '00A0BEEF', source });
  // Without a source the new panel keeps its own programming. With one, programming is pushed to
  // it: the most recent for cache, or a backup for a number, which brings a second question about
  // user codes.
  const pushing = source ? replacement.push() : replacement.pull();
  await answer('Yes', 'Perform Initial Connection?');
  if (typeof source === 'number') await answer('Yes', 'User codes and cards are again those of');
  // Wrapped in a function because an async function that returns a promise waits for it. This way
  // the caller can act while the push or pull is still running.
  return () => pushing;
}

/** Sends the most recent programming to the new panel. Returns the name of its fourth zone. */
async function replace(): Promise<string> {
  const pushed = await beginReplacing('cache');
  await pushed();
  await handOver(HOME);
  const { data } = await cloud.me('GET', `apiUrl/v2/panels/${HOME}/zone_informations`);
  // Index 3 is the fourth zone, the one that atKeypad renames.
  return data[3].zone_information.name;
}
const atKeypad = (state: 'online' | 'silent') =>
  cloud.turn('panel', { id: HOME, state, memory: { zone_informations: { 4: { name: 'AT KEYPAD' } } } });
const warnings = () => alerts.filter(({ type }) => type === 'warning').map(({ text }) => text);

test('a new panel also gets what was changed at the keypad of the old one', async () => {
  await atKeypad('online');
  expect(await replace()).toBe('AT KEYPAD');
  expect(warnings()).toEqual([expect.stringContaining('The panel has its programming')]);
});

test('before a new panel keeps its own programming, that of the old one is backed up', async () => {
  await atKeypad('online');
  const pulled = await beginReplacing();
  await pulled();
  await handOver(HOME);
  const { data } = await cloud.me('GET', `apiUrl/v2/panels/${HOME}/user_codes`);
  expect(data[0].user_code.name).toBe('NEW USER 1');
  expect(warnings()).toEqual([expect.stringContaining('The programming of the old panel is in the backups')]);
  const backups = await PanelProgArchiveService.getBackupsForPanel(HOME);
  // The highest Id is taken as the newest backup. AT KEYPAD was set only in the old panel's
  // memory, so finding it there shows that the panel was read before it was backed up.
  const newest = await PanelProgArchiveService.read(Math.max(...backups.map(({ Id }) => Id)));
  expect(newest.Data.zone_informations).toContainEqual(expect.objectContaining({ name: 'AT KEYPAD' }));
});

test.each([
  ['that has backups', async () => {}, /changed at its keypad since \d/],
  ['without any backup', () => PanelProgArchiveService.deleteBackups(HOME), /changed at its keypad$/],
])('an old panel %s, which can not be read any more, is replaced as the cloud knows it', async (_, begin, told) => {
  // Prepares the backups before the panel falls silent. With some left, the warning has to go on
  // with a digit after the word since; with none, it has to end at the word keypad.
  await begin();
  await atKeypad('silent');
  expect(await replace()).toBe('LIVING ROOM');
  expect(warnings()).toContainEqual(expect.stringMatching(told));
});

test('a user who leaves while the old panel is backed up replaces nothing, however late the answer', async () => {
  const [backup] = await PanelProgArchiveService.getBackupsForPanel(HOME);
  const reading = vi.spyOn(PanelProgArchiveService, 'read');
  const leaving = mayLeave({ isUnsaved: () => true });
  const pushed = await beginReplacing(backup.Id);
  // Waits until the backup has been read, so that the user leaves after the answer has come but
  // before anything is written. The spy only watches, and the real read still runs.
  await expect.poll(() => reading.mock.settledResults[0]?.type).toBe('fulfilled');
  await answer('Discard');
  await Promise.all([pushed(), leaving]);
  expect(alerts.map(({ text }) => text)).toEqual(['Panel replacement cancelled']);
  expect(cloud.writes()).toEqual([]);
});

test('if the browser is closed meanwhile, the list of users is that of the new panel at the next start', async () => {
  const pulled = await beginReplacing();
  const { send } = transport;
  transport.send = async (request) => {
    // Once a step is noted for this panel, the refresh of its users gets a promise that never
    // settles, as if the browser had closed at that point. The list in the cloud therefore still
    // shows UNA.
    if (/user_codes.refresh/.test(request.url) && ReplacePanelService.steps[HOME]) await new Promise(() => {});
    return send(request);
  };
  await pulled();
  const users = async () => (await cloud.me('GET', `apiUrl/v2/panels/${HOME}/user_codes`)).data[0].user_code.name;
  await expect.poll(() => ClientEventsService.initialConnection.hasBeenEstablished(HOME)).toBe(true);
  expect(await users()).toBe('UNA');

  // Empties what is held in memory, as a new start would, and leaves the storage alone. With no
  // step noted, the wrapper also lets the refresh through again.
  Object.assign(ReplacePanelService, { replacementPanelData: {}, steps: {} });
  await tellUnsent();
  expect(await users()).toBe('NEW USER 1');
  expect(warnings()).toEqual([expect.stringContaining('The new panel has its own programming')]);
});
