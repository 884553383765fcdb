/*
 * Runs the replacement of a panel and the restoration of a backup from beginning to end against a
 * simulated cloud. The dialogs are real and appear on an empty mounted page, where a timer presses
 * their buttons; the router only records where it is sent. The work answers a function that leads
 * on, and the tests call it, too. Afterwards they compare the serial number, the stored lists or
 * the recorded ways.
 */
import { appProperties } from '@/common/config/app-properties';
import { PROPS } from '@/common/config/props';
import { programmingCloud } from '@/common/programming/testing';
import { useRouter } from '@/common/router/current';
import { PanelProgArchiveService } from '@/common/systems/panel-prog-archive-service';
import { ReplacePanelService } from '@/common/systems/replace-panel-service';
import { alerts } from '@/common/ui/alerts';
import { mount } from '@vue/test-utils';
import { Dialog, Quasar } from 'quasar';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
// Compiled before a test waits for them.
import '@/common/connections/confirm.site.vue';
import '@/common/connections/progress.site.vue';
import { replacePanel } from './replacement';
import { restoreFromBackup } from './restore';

const HOME = 5013;
/**
 * The states to which the router was sent, or "reload", in their order.
 */
const ways: string[] = [];
let page: ReturnType<typeof mount>;
let answering: ReturnType<typeof setInterval>;

/** Says yes to the connection, and closes what it tells. */
function answer(): void {
  // The whole text of a button must fit, so a dialog with other buttons stays open.
  for (const button of document.querySelectorAll<HTMLButtonElement>('.q-dialog button'))
    if (/^(Yes|Close)$/.test(button.textContent)) button.click();
}

beforeEach(() => {
  // Emptied and not replaced, as the constant is shared by all tests.
  ways.length = 0;
  useRouter({ go: (name: string) => ways.push(name), reload: () => ways.push('reload') });
  // Quasar's dialogs need an app in which the plugin is installed. The page itself shows nothing.
  page = mount({ render: () => null }, { global: { plugins: [[Quasar, { plugins: { Dialog } }] as never] } });
  // The dialogs open at some moment while a test awaits the work, so the page is searched again
  // and again.
  answering = setInterval(answer, 5);
});
afterEach(() => {
  // Otherwise the timer would go on pressing buttons during the next test, beside its own.
  clearInterval(answering);
  page.unmount();
});

async function home() {
  const cloud = await programmingCloud();
  appProperties.type = 'tradewell';
  // A short interval, so that the tests need not wait long for the connection.
  Object.assign(PROPS, { initialConnectionWatcherInterval: 5 });
  /** What the panel itself holds. */
  async function held(concept: string): Promise<string[]> {
    await cloud.me('POST', `apiUrl/v2/panels/${HOME}/${concept}/refresh`, {});
    const { data } = await cloud.me('GET', `apiUrl/v2/panels/${HOME}/${concept}`);
    return data.map((one: Record<string, { name: string }>) => Object.values(one)[0].name);
  }
  const serial = async () =>
    (await cloud.me('GET', `apiUrl/v2/control_systems/${HOME}`)).data.control_system.panels[0].serial_number;
  return { ...cloud, held, serial };
}
async function replace(serialNumber: string, askAgain: () => Promise<boolean>, prepare: object = {}) {
  const cloud = await home();
  ReplacePanelService.setReplacementData(HOME, 'push', serialNumber, true);
  const panel = await cloud.loadPanel(HOME);
  // Set only after the panel is loaded, so that the failure hits the replacement and not the
  // loading.
  if (Object.keys(prepare).length) await cloud.turn('calls', prepare);
  // The inner await ends the work, the outer one the way on that it has answered.
  await (
    await replacePanel(panel, askAgain)
  )();
  return cloud;
}

test('a new panel gets all that the old one was programmed with; what failed is sent again', async () => {
  const askAgain = vi.fn<() => Promise<boolean>>(async () => true);
  // One sending of the options fails. The answer is to try again, so exactly one question is
  // expected.
  const failure = { method: 'PUT', path: 'system_options', status: 500 };
  const { held, serial } = await replace('00A0BEEF', askAgain, failure);
  expect(askAgain).toHaveBeenCalledOnce();
  expect(await serial()).toBe('00A0BEEF');
  const zones = await held('zone_informations');
  // Both the number of zones and a name are compared, since a new panel could also have zones
  // without the old names.
  expect([zones.length, zones[0]]).toEqual([12, 'FRONT DOOR']);
  expect(await held('area_informations')).toEqual(['PERIMETER', 'INTERIOR']);
  expect((await held('user_codes')).slice(0, 2)).toEqual(['UNA', 'PAT']);
  expect(ways).toEqual(['reload']);
});

test('a panel that never connects makes place for the old one when the user gives up', async () => {
  // The first question is answered with another try, the second with giving up, which makes two
  // calls.
  const askAgain = vi.fn<() => Promise<boolean>>().mockResolvedValueOnce(true).mockResolvedValue(false);
  const { held, serial } = await replace('00A0DEAD', askAgain);
  expect(askAgain).toHaveBeenCalledTimes(2);
  // The system has the old panel's serial number again, no longer the one that was entered.
  expect(await serial()).toBe('00A05013');
  expect(await held('zone_informations')).toHaveLength(12);
  expect(ways).toEqual(['app.control_system']);
});

test('a backup that did not reach its panel stays open until it has', async () => {
  const { loadPanel, turn, held } = await home();
  const [{ Id }] = await PanelProgArchiveService.getBackupsForPanel(HOME);
  const { backup } = PanelProgArchiveService.cache;
  await backup.load(Id);
  const panel = await loadPanel(HOME);
  await panel.loadProgBackup();
  // The service is made to say that a restoration is running, without starting one through it.
  vi.spyOn(PanelProgArchiveService, 'restoringPanel', 'get').mockReturnValue(true);
  // The panel is silent, so the first attempt can't succeed. Zone 5 gets another name than in the
  // backup, which shows later whether the backup has arrived.
  await turn('panel', { id: HOME, state: 'silent', memory: { zone_informations: { 5: { name: 'CHANGED' } } } });
  const askAgain = async () => {
    // Asked between the attempts: the backup must still be loaded, or there would be nothing to
    // send again.
    expect(backup.data).not.toBeNull();
    // From now on the panel answers, so the second attempt can succeed.
    await turn('panel', { id: HOME, state: 'online' });
    return true;
  };
  await (
    await restoreFromBackup(panel, askAgain)
  )();
  // Index 4 is zone 5: the name from the backup has replaced "CHANGED".
  expect((await held('zone_informations'))[4]).toBe('BEDROOM');
  expect(alerts).toContainEqual({ type: 'success', text: 'successfully restored panel' });
});
