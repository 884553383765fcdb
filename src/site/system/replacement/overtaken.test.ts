/*
 * Lets two people work on the same panel at once and checks whose zones end up in the cloud. The
 * user's page and the colleague's session share one cloud; edit makes the user's change, connect
 * or begin makes the colleague's, and press answers the dialogs in between. What differs between
 * the tests is the moment at which the colleague steps in: before the sending starts, or while its
 * question is open. The last test has no colleague and only checks the warning before a repeated
 * send.
 */
import { appProperties } from '@/common/config/app-properties';
import { PROPS } from '@/common/config/props';
import type { Panel } from '@/common/programming/panel';
import { programmingCloud } from '@/common/programming/testing';
import { ReplacePanelService } from '@/common/systems/replace-panel-service';
import { unsentPanels } from '@/common/systems/unsent-panels';
import { alerts } from '@/common/ui/alerts';
import { sendAllProgramming } from '@/site/programming/session/sending';
import { mount } from '@vue/test-utils';
import { Dialog, Quasar } from 'quasar';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { tryAgain } from './handover';
// Compiled before a test waits for them.
import '@/common/connections/confirm.site.vue';
import '@/common/connections/progress.site.vue';

const SUCCESSOR = 5006;
const PREPARED = 5018;
let cloud: Awaited<ReturnType<typeof programmingCloud>>;
let colleague: Awaited<ReturnType<typeof cloud.as>>;
let page: ReturnType<typeof mount>;

beforeEach(async () => {
  sessionStorage.clear();
  localStorage.clear();
  // Dialogs open only with the Dialog plugin installed, so an empty component is mounted to bring
  // Quasar in. It is unmounted after each test.
  page = mount({ render: () => null }, { global: { plugins: [[Quasar, { plugins: { Dialog } }] as never] } });
  cloud = await programmingCloud();
  colleague = await cloud.as('tech@example.com');
  appProperties.type = 'tradewell';
  Object.assign(PROPS, { initialConnectionWatcherInterval: 1 });
});
afterEach(() => page.unmount());

async function press(label: string): Promise<void> {
  const button = () =>
    [...document.querySelectorAll<HTMLButtonElement>('.q-dialog button')].find((one) => one.textContent === label);
  await expect.poll(button).toBeDefined();
  button()!.click();
}

const ZONES = 'zone_informations';
const begin = (id: number) => colleague('POST', `jobsApiUrl/api/v1/InitialConnection/${id}`);
async function zonesOf(id: number): Promise<Record<string, string>> {
  const { data } = await colleague('GET', `apiUrl/v2/panels/${id}/${ZONES}`);
  return Object.fromEntries(
    data.map(({ zone_information: { number, name } }: Record<string, Record<string, string>>) => [number, name]),
  );
}

/** Opens a panel in place of an old one, or one that was prepared in the office, and renames its first zone. */
async function edit(id: number): Promise<Panel> {
  if (id === SUCCESSOR) {
    const control_system = { panels_attributes: [{ id, serial_number: '00A0BEEF' }] };
    await cloud.me('PUT', `apiUrl/v2/customers/2001/control_systems/${id}`, { control_system });
  }
  const panel = await cloud.loadPanel(id, [ZONES]);
  // The zone at index 0 has to be the touched zone 001, as the tests look for PORCH under that
  // number.
  panel.touch(ZONES, '001');
  panel.zone_informations![0].name = 'PORCH';
  return panel;
}
/** A colleague connects the panel, and sends two zones to it. */
async function connect(id: number): Promise<void> {
  // The zones are read before the connection begins, to serve as templates, and again after it, to
  // learn which exist by then. A number already known is changed with PUT, any other is created
  // with POST.
  const { data } = await colleague('GET', `apiUrl/v2/panels/${id}/${ZONES}`);
  await begin(id);
  const known = await zonesOf(id);
  for (const [place, name] of ['DOOR', 'BATHROOM'].entries()) {
    const zone_information = { ...data[place].zone_information, name };
    const { number } = zone_information;
    const path = `apiUrl/v2/panels/${id}/${ZONES}`;
    await (number in known
      ? colleague('PUT', `${path}/${number}`, { zone_information })
      : colleague('POST', path, { zone_information }));
  }
}

test.each([SUCCESSOR, PREPARED])(
  'panel %i, which a colleague connects while the user is asked, only gets what the user has edited',
  async (id) => {
    // Not awaited here, because the promise can't settle until the dialog is answered further
    // down. The poll makes sure the question is open before the colleague connects.
    const sending = sendAllProgramming(await edit(id));
    await expect.poll(() => document.body.textContent).toContain('Perform Initial Connection?');
    await connect(id);
    const before = await zonesOf(id);
    await press('Yes');
    await sending;
    // Both had changed zone 001, and the user's PORCH replaces the colleague's DOOR. The other
    // zones must be exactly as the colleague left them.
    expect(await zonesOf(id)).toEqual({ ...before, '001': 'PORCH' });
    // Shows that the snapshot really holds the colleague's work, without which the comparison
    // above would prove little.
    expect(before['002']).toBe('BATHROOM');
    expect(alerts.map(({ text }) => text)).toContainEqual(
      expect.stringContaining('This panel was connected meanwhile'),
    );
    expect(unsentPanels().all()).toEqual([]);
  },
);

test.each([SUCCESSOR, PREPARED])(
  'panel %i, which a colleague is connecting, gets nothing from a second user, whose edits stay',
  async (id) => {
    // The colleague only begins to connect here and sends no zones.
    const panel = await edit(id);
    await cloud.turn('speed', { factor: 1 });
    // The catch is attached at once, so a rejection during the polls below is not reported as
    // unhandled. It also turns the error into text, which is checked later.
    const sending = sendAllProgramming(panel).catch(String);
    await expect.poll(() => document.body.textContent).toContain('Perform Initial Connection?');
    await begin(id);
    await press('Yes');
    await expect.poll(() => document.body.textContent).toContain('Preparing...');
    await cloud.turn('speed', { factor: 0 });
    // Moves the cloud's clock one minute ahead, 60,000 milliseconds. The recorded calls are
    // emptied after that, so the check for writes covers only what follows; writes to app_features
    // are left out of it.
    await cloud.turn('clock', { now: String(Date.now() + 60_000) });
    cloud.calls.length = 0;
    expect(await sending).toContain('may still be programming it');
    expect(cloud.writes().filter((call) => !call.includes('app_features'))).toEqual([]);
    expect(panel.zone_informations!.map(({ name }) => name)).toContain('PORCH');
    expect(unsentPanels().all()).toEqual([]);
  },
);

test('a new panel that a colleague has connected since the page was opened gets nothing of the old one', async () => {
  const panel = await edit(SUCCESSOR);
  // Here the colleague is done before the sending starts, so the page still holds what it loaded
  // earlier. The send has to reject without a single write.
  await connect(SUCCESSOR);
  const before = await zonesOf(SUCCESSOR);
  cloud.calls.length = 0;
  await expect(sendAllProgramming(panel)).rejects.toThrow('The new panel was connected meanwhile');
  expect(cloud.writes()).toEqual([]);
  expect(await zonesOf(SUCCESSOR)).toEqual(before);
  // What was typed stays, between what the colleague has sent.
  expect(panel.zone_informations!.slice(0, 2).map(({ name }) => name)).toEqual(['PORCH', 'BATHROOM']);
});

test('before everything is sent once more, the user hears that this undoes what others have changed since', async () => {
  const panelId = SUCCESSOR;
  await cloud.loadPanel(panelId, [ZONES]);
  const numbers = { newSerialNumber: '00A05006', oldSerialNumber: null };
  // The first connection counts as completed, so this is a repeated send. After Cancel, tryAgain
  // has to resolve, not reject, and the replacement stays on record for another attempt.
  const replaced = { ...numbers, canRestoreUserCodes: true, initialConnectionCompleted: true };
  ReplacePanelService.setReplacementData({ panelId, action: 'push', replaced });
  const trying = tryAgain(panelId);
  await expect.poll(() => document.body.textContent).toContain('What others have changed there since');
  await press('Cancel');
  await trying;
  expect(cloud.calls).toEqual([]);
  expect(ReplacePanelService.replacingPanel(panelId)).toBe(true);
});
