/*
 * Tests how a system is handed over to a new panel, and how a backup is restored, against a
 * simulated cloud. Before each test the browser's storage is emptied, the cloud is created anew
 * and one system is opened. The tests record a task by replaceBy, setReplacementData or
 * sendBackup, let handOver carry it out, and compare the panel's content, the messages and the
 * calls. Faults are arranged by cloud.turn, such as a failing call or a silent panel. Reading the
 * messages by told() also removes them, so the next call gives only newer ones.
 */
import { transport } from '@/common/api/http';
import { appProperties } from '@/common/config/app-properties';
import { PROPS } from '@/common/config/props';
import { browserCipher } from '@/common/device/cipher';
import { resetServices } from '@/common/lib/service';
import { programmingCloud } from '@/common/programming/testing';
import { useRouter } from '@/common/router/current';
import { UserService } from '@/common/session/user-service';
import { PanelProgArchiveService } from '@/common/systems/panel-prog-archive-service';
import { ReplacePanelService } from '@/common/systems/replace-panel-service';
import { tellUnsent } from '@/common/systems/tell-unsent';
import { openSystem } from '@/common/systems/testing';
import { alerts } from '@/common/ui/alerts';
import { showFailure } from '@/common/ui/failures';
import { until } from '@vueuse/core';
import { beforeEach, expect, test, vi } from 'vitest';
import { handOver, keepOldPanel, sendBackup } from './handover';

const HOME = 5013;
const OLD = '00A05013';
let cloud: Awaited<ReturnType<typeof programmingCloud>>;

beforeEach(async () => {
  sessionStorage.clear();
  localStorage.clear();
  useRouter({ go: async () => true });
  cloud = await programmingCloud();
  appProperties.type = 'tradewell';
  Object.assign(PROPS, { initialConnectionWatcherInterval: 1 });
  await openSystem(HOME, 2002);
});

/** What the panel itself has stored. */
async function held(concept: string): Promise<string[]> {
  // Without this refresh, the GET would return the cloud's copy, which may differ from what the
  // panel holds.
  await cloud.me('POST', `apiUrl/v2/panels/${HOME}/${concept}/refresh`, {});
  const { data } = await cloud.me('GET', `apiUrl/v2/panels/${HOME}/${concept}`);
  // Each record is wrapped in one key that differs by concept: { zone_information: { name: 'LATE'
  // } } gives 'LATE'.
  return data.map((one: Record<string, { name: string }>) => Object.values(one)[0].name);
}
const serial = async () =>
  (await cloud.me('GET', `apiUrl/v2/control_systems/${HOME}`)).data.control_system.panels[0].serial_number;
const newestBackup = async () => (await PanelProgArchiveService.getBackupsForPanel(HOME)).at(-1)!;
const told = () => alerts.splice(0).map(({ type, text }) => `${type}: ${text}`);

async function replaceBy(newSerialNumber: string, action: 'push' | 'pull' = 'push', isLatest = false): Promise<void> {
  // A pull reads the new panel's own programming and needs no backup.
  const backupId = action === 'push' ? (await newestBackup()).Id : undefined;
  const replaced = {
    newSerialNumber,
    oldSerialNumber: OLD,
    canRestoreUserCodes: true,
    initialConnectionCompleted: false,
  };
  // As initialConnectionCompleted is false, handOver first saves the new number and connects the
  // panel before it transfers anything.
  ReplacePanelService.setReplacementData({ panelId: HOME, action, replaced, backupId, isLatest });
  await handOver(HOME);
}

async function signIn(email: string): Promise<void> {
  const { user } = await cloud.as(email);
  transport.auth_token = user.authentication_token;
  UserService.setUser(user);
}

test('what others send to the old panel after it was backed up is on the new one', async () => {
  // Both edits come after the newest backup, which therefore knows nothing of them. With isLatest,
  // connect() reads the whole programming just before the connection, and this copy is sent
  // instead of the backup.
  await cloud.me('PUT', `apiUrl/v2/panels/${HOME}/zone_informations/004`, { zone_information: { name: 'LATE' } });
  await cloud.me('DELETE', `apiUrl/v2/panels/${HOME}/zone_informations/005`);
  await replaceBy('00A0BEEF', 'push', true);
  const zones = await held('zone_informations');
  expect(zones).toContain('LATE');
  expect(zones).not.toContain('BEDROOM');
});

test('a new panel gets all of the old programming; what has failed can be sent again, even after a reload', async () => {
  // The failure keeps carryOut from clearing the record, so the second handOver below finds it and
  // continues.
  await cloud.turn('calls', { method: 'PUT', path: 'system_options', status: 500 });
  await replaceBy('00A0BEEF');
  expect(told()).not.toContainEqual(expect.stringContaining('successfully sent to the new system'));

  // Acts like a reload: what the services had in memory is gone, so the record must come from the
  // browser's storage.
  resetServices();
  await openSystem(HOME, 2002);
  expect(ReplacePanelService.replacingPanel(HOME)).toBe(true);
  await handOver(HOME);
  const [warning] = told().filter((text) => text.startsWith('warning'));
  expect(warning).toContain('but lacks the favorites of these schedules: FAVORITE 1');
  expect(warning).toContain('can only be added at the panel: Favorite 001 FAVORITE 1, Z-Wave Device 001 FRONT LOCK');
  expect(ReplacePanelService.replacingPanel(HOME)).toBe(false);
  expect(await serial()).toBe('00A0BEEF');
  const zones = await held('zone_informations');
  expect([zones.length, zones[0]]).toEqual([12, 'FRONT DOOR']);
  expect(await held('area_informations')).toEqual(['PERIMETER', 'INTERIOR']);
  expect((await held('user_codes')).slice(0, 2)).toEqual(['UNA', 'PAT']);
  // These stay empty, in line with the warning: the lock and the favorite can only be added at the
  // panel, and the schedule would lack its favorite.
  for (const concept of ['zwave_setups', 'favorites', 'favorite_schedules']) expect(await held(concept)).toEqual([]);
});

test('even after a reload, a new panel gets what was changed since the last backup', async () => {
  // With both directions passing the text through, the test covers how the latest programming is
  // kept and read again, not how it is encrypted.
  vi.spyOn(browserCipher, 'encrypt').mockImplementation(async (text) => text);
  vi.spyOn(browserCipher, 'decrypt').mockImplementation(async (text) => text);
  await cloud.me('PUT', `apiUrl/v2/panels/${HOME}/zone_informations/004`, { zone_information: { name: 'LATE' } });
  await cloud.turn('calls', { method: 'PUT', path: 'system_options', status: 500 });
  await replaceBy('00A0BEEF', 'push', true);
  resetServices();
  await signIn('admin@example.com');
  await openSystem(HOME, 2002);
  await handOver(HOME);
  expect(await held('zone_informations')).toContain('LATE');
  // When all has been sent, neither the record nor the kept programming may remain.
  expect(localStorage).toHaveLength(0);
});

test('a replacement that the end of the session has cut off waits for the same user, and for nobody else', async () => {
  // Not awaited yet, so that the session can end in the middle of it.
  const replacing = replaceBy('00A0BEEF');
  // The sync flush notices the step at the moment when transfer() sets it, so the logout comes
  // while the sending is still under way.
  await until(() => ReplacePanelService.steps[HOME]).toBe('sending', { flush: 'sync' });
  UserService.logout();
  // After the session has ended, carryOut reports nothing and leaves the record in place.
  await replacing;
  expect(told()).toEqual([expect.stringContaining('Sign in again')]);

  await signIn('admin@example.com');
  resetServices(); // as by a reload of the page
  await signIn('admin@example.com');
  expect(ReplacePanelService.replacingPanel(HOME)).toBe(true);
  await openSystem(HOME, 2002);
  await handOver(HOME);
  expect(await held('zone_informations')).toHaveLength(12);

  // This is only recorded and never begun; the next user who signs in must not find it.
  ReplacePanelService.setReplacementData({ panelId: HOME, action: 'restore' });
  await signIn('operator@example.com');
  expect(ReplacePanelService.replacingPanel(HOME)).toBe(false);
});

test('who signs out while a panel is replaced is told at the next sign-in that it may lack something', async () => {
  const replacing = replaceBy('00A0BEEF');
  await until(() => ReplacePanelService.steps[HOME]).toBe('sending', { flush: 'sync' });
  UserService.signOut();
  await replacing;
  // Drops what was told until now, so that the check below sees only what comes with the next
  // sign-in.
  alerts.splice(0);
  await signIn('admin@example.com');
  await tellUnsent();
  expect(alerts).toMatchObject([{ title: "O'Neil Home", text: expect.stringContaining('only a part') }]);
});

test('if the new panel never connects, the old one can return', async () => {
  // The new number is already saved when this connection fails, so keepOldPanel has to write the
  // old one back.
  await replaceBy('00A0DEAD');
  expect(ReplacePanelService.replacementPanelData[HOME].replaced!.initialConnectionCompleted).toBe(false);
  await keepOldPanel(HOME);
  expect(await serial()).toBe(OLD);
  expect(await held('zone_informations')).toHaveLength(12);
  expect(ReplacePanelService.replacingPanel(HOME)).toBe(false);
});

/**
 * Writes the number straight to the cloud, as a colleague's browser would. The services here learn
 * of it only when they read the system's record again.
 */
const type = (serial_number: string) =>
  cloud.me('PUT', `apiUrl/v2/customers/2002/control_systems/${HOME}`, {
    control_system: { panels_attributes: [{ id: HOME, serial_number }] },
  });
const reload = async () => {
  resetServices();
  await openSystem(HOME, 2002);
};
/** The new panel was connected, but did not take all that was sent. */
async function replaceInPart(): Promise<void> {
  // This write comes after the connection, so a further handOver skips connect() and goes on with
  // the transfer, which checks the serial number itself.
  await cloud.turn('calls', { method: 'PUT', path: 'system_options', status: 500 });
  await replaceBy('00A0BEEF');
}

// Each case brings the replacement to some stage, lets the colleague save a number and then takes
// the next step. That step reads the record and finds a number it doesn't expect. This holds for
// the old panel's number too: once the new one has been saved, saveNewNumber accepts no other.
test.each([
  ['before the new number is saved', async () => {}, '00A0CAFE', () => replaceBy('00A0BEEF')],
  ['before it is tried again', () => replaceBy('00A0DEAD'), '00A0CAFE', () => handOver(HOME)],
  ['with the old panel', () => replaceBy('00A0DEAD'), OLD, () => handOver(HOME)],
  ['before the old panel returns', () => replaceBy('00A0DEAD'), '00A0CAFE', () => keepOldPanel(HOME)],
  ['before the rest is sent', replaceInPart, '00A0CAFE', () => handOver(HOME)],
  ['and the page is loaded again', () => replaceInPart().then(reload), '00A0CAFE', () => handOver(HOME)],
])('a panel that a colleague has put in meanwhile stays: %s', async (_, begin, theirs, goOn) => {
  await begin();
  expect((await type(theirs)).status).toBeLessThan(300);
  told();
  // Forgets the calls made so far, so that writes() below covers only the step under test.
  cloud.calls.length = 0;
  // handOver reports a failure itself, but keepOldPanel throws it to its caller. The catch turns
  // both into the same message.
  const going = await goOn().catch((failure: unknown) => showFailure(failure));
  expect(going).toBeUndefined();
  expect(told()).toEqual([
    expect.stringContaining(`This panel was replaced meanwhile. Its serial number is now ${theirs}`),
  ]);
  expect(cloud.writes()).toEqual([]);
  expect(await serial()).toBe(theirs);
  expect(ReplacePanelService.replacingPanel(HOME)).toBe(false);
});

// In the first case the system already has the number when the replacement begins; in the second
// an earlier try has saved it. Either way, a panel that has connected without this replacement
// counts as the colleague's.
test.each([
  ['before the number is saved', () => type('00A0BEEF'), '00A0BEEF'],
  ['after it could not be connected', () => replaceBy('00A0DEAD'), '00A0DEAD'],
])(
  'a panel that a colleague puts in and connects %s is not connected again, and gets nothing',
  async (_, begin, number) => {
    await begin();
    await cloud.turn('panel', { id: HOME, state: 'online' });
    told();
    cloud.calls.length = 0;
    // The failed try of the second case is still recorded and is continued. In the first case
    // nothing is recorded yet, so the replacement starts here.
    await (ReplacePanelService.replacingPanel(HOME) ? handOver(HOME) : replaceBy(number));
    expect(told()).toEqual([expect.stringContaining('This panel has already been connected')]);
    expect(cloud.writes()).toEqual([]);
    expect(ReplacePanelService.replacingPanel(HOME)).toBe(false);
  },
);

test("if the new panel's own programming is read, the old one is not sent", async () => {
  await replaceBy('00A0BEEF', 'pull');
  expect(told()).toContain('success: programming retrieved from the system');
  // The old panel's first zone is FRONT DOOR, so this name shows that the new panel kept its own
  // programming.
  expect((await held('zone_informations'))[0]).toBe('ZONE 1');
});

test('if the user codes have to be entered again, no message says that they are being restored', async () => {
  const backup = await PanelProgArchiveService.read((await newestBackup()).Id);
  const serials = { newSerialNumber: '00A0BEEF', oldSerialNumber: OLD };
  const replaced = { ...serials, canRestoreUserCodes: false, initialConnectionCompleted: false };
  // Hands over the altered backup itself. As there is no backupId, readSource has to use this one
  // and can't read the stored one.
  ReplacePanelService.setReplacementData(
    { panelId: HOME, action: 'push', replaced },
    { ...backup, CodesStored: false },
  );
  await handOver(HOME);
  expect(told().filter((text) => text.includes('codes'))).toEqual([
    expect.stringMatching(/^warning: .* not stored.*: User Code 0001 UNA, .* The panel also has these.*: .*NEW USER 1/),
  ]);
});

const restoreNewest = async () => sendBackup(await PanelProgArchiveService.read((await newestBackup()).Id), () => true);

test('a backup that did not reach its panel can be sent again', async () => {
  // Zone 5 is changed in the panel's memory, so that a restored BEDROOM proves that the backup has
  // arrived.
  await cloud.turn('panel', { id: HOME, state: 'silent', memory: { zone_informations: { 5: { name: 'CHANGED' } } } });
  await restoreNewest();
  // sendBackup starts the handover without waiting for its end. This call joins the same run
  // through singleFlight and waits for it.
  await handOver(HOME);
  expect(told()).toEqual([expect.stringMatching('^error')]);

  await cloud.turn('panel', { id: HOME, state: 'online' });
  await handOver(HOME);
  expect(told()).toContain('success: successfully restored panel');
  expect((await held('zone_informations'))[4]).toBe('BEDROOM');
  expect(cloud.writes().filter((call) => /zwave|favorites/.test(call))).toEqual([]); // locks stay paired
  // Unlike on a new panel, the schedule is still there, as the favorites were left alone.
  expect(await held('favorite_schedules')).toHaveLength(1);
});

test('the account number that a backup brings back is also in the record of the system', async () => {
  // Makes the current account number differ from the one in the backup, so that the restoring has
  // something to bring back.
  await cloud.me('POST', `jobsApiUrl/api/v1/ChangeConnectionInfo/${HOME}?DesiredAccountNumber=777`);
  await openSystem(HOME, 2002);
  await restoreNewest();
  await handOver(HOME);
  const { panels } = (await cloud.me('GET', `apiUrl/v2/control_systems/${HOME}`)).data.control_system;
  // The backup has 5013 as its account number, which equals the panel's id. If the record were not
  // updated, it would still say 777.
  expect(panels[0].account_number).toBe(HOME);
  expect(told()).toContain(`info: The account number is now 1-${HOME}.`);
});
