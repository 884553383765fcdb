import { InitialConnectionResource } from '@/common/api/connections';
import { PROPS } from '@/common/config/props';
import { InitialConnectionService } from '@/common/connections/initial-connection-service';
import { resetServices } from '@/common/lib/service';
import { panelEntryOf } from '@/common/programming/panel-services';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { programmingCloud } from '@/common/programming/testing';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { mount } from '@vue/test-utils';
import { Dialog, Quasar } from 'quasar';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { PanelProgArchiveService } from './panel-prog-archive-service';
import { tellUnsent } from './tell-unsent';
import { openSystem } from './testing';
import { unsentPanels } from './unsent-panels';
// Compiled before a test waits for them.
import '../connections/confirm.phone.vue';
import '../connections/progress.phone.vue';
import './connect-prepared';

const PREPARED = 5018;
const CONCEPTS = ['zone_informations', 'user_codes', 'area_informations'];
let cloud: Awaited<ReturnType<typeof programmingCloud>>;
let page: ReturnType<typeof mount>;

beforeEach(async () => {
  page = mount({ render: () => null }, { global: { plugins: [[Quasar, { plugins: { Dialog } }] as never] } });
  cloud = await programmingCloud();
  Object.assign(PROPS, { initialConnectionWatcherInterval: 1 });
  await cloud.turn('panel', { id: PREPARED, state: 'new' });
  await openSystem(PREPARED, 2006);
});
afterEach(() => {
  page.unmount();
  localStorage.clear();
});

interface Held {
  readonly concept: string;
  readonly fields: { readonly name?: string; readonly code?: string };
}
async function memory(panel: number): Promise<readonly Held[]> {
  return (await cloud.fetch(new Request(`http://cloud/cloud/console/memory?panel=${panel}`))).json();
}
const countOf = async (concept: string) => (await memory(PREPARED)).filter((item) => item.concept === concept).length;
async function press(label: string): Promise<void> {
  const buttons = () => [...document.querySelectorAll<HTMLButtonElement>('.q-dialog button')];
  const find = () => buttons().find(({ textContent }) => textContent === label);
  await expect.poll(find).toBeDefined();
  find()!.click();
}

const saved = async (concept: string) => (await cloud.me('GET', `apiUrl/v2/panels/${PREPARED}/${concept}`)).data.length;

test('whoever connects a prepared panel first gives it all that was prepared; what fails is offered again', async () => {
  const counts = await Promise.all(CONCEPTS.map(saved));
  await cloud.turn('calls', { method: 'POST', path: 'user_codes', status: 500 });
  const refreshing = PanelProgrammingService.refresh('zone_informations', { panel_id: PREPARED });
  await press('Yes');
  await refreshing;
  await press('Close');
  expect(unsentPanels().all()).toEqual([PREPARED]); // until it has everything
  await alerts.find(({ action }) => action)!.action!.run();
  expect(unsentPanels().all()).toEqual([]);
  expect(await Promise.all(CONCEPTS.map(countOf))).toEqual(counts);
  expect(counts).not.toContain(0);
  const users = (await memory(PREPARED)).filter(({ concept }) => concept === 'user_codes');
  expect(users.map(({ fields }) => fields.code)).toEqual(['1001', '1002', '1003', '1004']);
});

test('a new panel gets the user codes that the cloud has stored for the old one, if that has no backups', async () => {
  const REPLACED = 5013;
  await PanelProgArchiveService.deleteBackups(REPLACED);
  const path = `apiUrl/v2/customers/2002/control_systems/${REPLACED}`;
  await cloud.me('PUT', path, { control_system: { panels_attributes: [{ serial_number: '00A0BEEF' }] } });
  await openSystem(REPLACED, 2002);
  const refreshing = PanelProgrammingService.refresh('zone_informations', { panel_id: REPLACED });
  await press('Yes');
  await refreshing;
  await press('Close');
  const users = (await memory(REPLACED)).filter(({ concept }) => concept === 'user_codes');
  expect(users.map(({ fields }) => fields.code)).toEqual([1, 2, 3, 4, 5, 6, 7, 8].map((user) => `100${user}`));
});

test('a reload during the first connection loses nothing of what was prepared', async () => {
  const counts = await Promise.all(CONCEPTS.map(saved));
  const { account_number, remote_key } = panelEntryOf(PREPARED)!;
  await cloud.turn('speed', { factor: 1 });
  await InitialConnectionResource.create({ panel_id: PREPARED, acct_num: account_number, remote_key });
  const following = InitialConnectionService.checkForRunningJob(PREPARED);
  await expect.poll(() => document.body.textContent).toContain('Preparing...');
  await cloud.turn('speed', { factor: 0 });
  await cloud.turn('clock', { now: String(Date.now() + 60_000) });
  await following;
  await press('Close');
  expect(await Promise.all(CONCEPTS.map(countOf))).toEqual(counts);
});

test("a panel in another's place keeps its own programming: what the other had lies in its backups", async () => {
  expect(await PanelProgArchiveService.getBackupsForPanel(5013)).not.toEqual([]);
  await cloud.turn('panel', { id: 5013, state: 'new', memory: { zone_informations: { 1: { name: 'CELLAR' } } } });
  await openSystem(5013, 2002);
  const refreshing = PanelProgrammingService.refresh('zone_informations', { panel_id: 5013 });
  await press('Yes');
  await press('Close');
  await refreshing;
  expect((await memory(5013)).map(({ fields }) => fields.name)).toContain('CELLAR');
});

test('nothing is connected while it is unknown whether the panel was prepared', async () => {
  await cloud.turn('panel', { id: 5007, state: 'new' });
  await openSystem(5007, 2001);
  await cloud.turn('calls', { method: 'GET', path: 'v2/panels/5007', status: 503, times: 6 });
  const refreshing = PanelProgrammingService.refresh('zone_informations', { panel_id: 5007 });
  await expect(refreshing).rejects.toMatchObject({ status: 503 });
});

test('after an end of the program during a first connection, its user is told once, and nobody else', async () => {
  const LODGE = 5001; // is connected by now
  unsentPanels().add(LODGE);
  const { user } = UserService;
  UserService.setUser((await cloud.as('tech@example.com')).user);
  await tellUnsent();
  expect(alerts).toEqual([]);
  UserService.setUser(user!);
  await tellUnsent();
  await tellUnsent();
  expect(alerts).toMatchObject([{ title: 'Main Lodge', stays: true, action: { label: 'Show' } }]);
});

test.each([
  ['was never connected', async () => {}],
  ['was deleted', () => cloud.me('DELETE', `apiUrl/v2/control_systems/${PREPARED}`)],
])('nothing is told of a panel that %s', async (_, happens) => {
  unsentPanels().add(PREPARED);
  await happens();
  await tellUnsent();
  expect([alerts.length, unsentPanels().all()]).toEqual([0, []]);
});

test('a first connection that the user does not want is forgotten', async () => {
  const refreshing = PanelProgrammingService.refresh('zone_informations', { panel_id: PREPARED });
  await press('Cancel');
  await expect(refreshing).rejects.toBe('USER_CANCELLED');
  expect(unsentPanels().all()).toEqual([]);
});

test('after a reload, a prepared panel does not count as connected before what was prepared is read', async () => {
  await cloud.turn('speed', { factor: 1 });
  PanelProgrammingService.refresh('zone_informations', { panel_id: PREPARED }).catch(() => {});
  await press('Yes');
  await expect.poll(() => document.body.textContent).toContain('Preparing...');
  resetServices();
  InitialConnectionService.takeUp(PREPARED);
  expect(InitialConnectionService.isAtWork(PREPARED)).toBe(false);
});
