/*
 * Sends programming through `sending.ts` and `Panel` to the simulated cloud of `programmingCloud`,
 * and checks both what arrives and what the user is told. The first two tests send single
 * concepts, one of them after the user has left. The others start with `replace`, which puts a new
 * serial number into the record, and mostly compare the users held in the panel's memory. Each
 * test sets up its own cloud before it loads a panel.
 */
import { appProperties } from '@/common/config/app-properties';
import { agreeToAll } from '@/common/connections/testing';
import { unansweredFailures } from '@/common/forms/failed-saves';
import { unsentEdits } from '@/common/programming/item-edits';
import { panelServices, providePanelServices } from '@/common/programming/panel-services';
import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { programmingCloud } from '@/common/programming/testing';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { alerts } from '@/common/ui/alerts';
import { keepDraft } from '@/common/ui/leaving';
import { afterEach, expect, test } from 'vitest';
import { effectScope } from 'vue';
import { EDITS, forceSendAllProgramming, sendConcept } from './sending';

const MAIN_LODGE = 5001;
/**
 * A copy taken before the tests run, which `afterEach` provides again so that services set in one
 * test do not reach the next.
 */
const given = { ...panelServices };
afterEach(() => providePanelServices(given));

test('a remote key that the panel has accepted is used for all later connections', async () => {
  const { loadPanel, me } = await programmingCloud();
  const panel = await loadPanel(MAIN_LODGE, ['remote_options']);
  panel.remote_options!.crypt_key = 'LODGE7';
  await sendConcept(panel, 'remote_options');
  expect(ControlSystemsService.currentControlSystem.panel!.remote_key).toBe('LODGE7');
  // Asks the cloud as well, since the check above sees only the client's own record.
  const { data } = await me('GET', `apiUrl/v2/control_systems/${MAIN_LODGE}`);
  expect(data.control_system.panels[0].remote_key).toBe('LODGE7');
  expect(alerts.map(({ type }) => type)).toEqual(['success']);
});

test('if a send fails after the user has left, the message names the system and leads back to what the panel lacks', async () => {
  const { loadPanel, turn } = await programmingCloud();
  const panel = await loadPanel(MAIN_LODGE, ['zone_informations', 'system_options']);
  const [taken, refused] = [await panel.newItem('zone_informations'), await panel.newItem('zone_informations')];
  Object.assign(taken, { name: 'PORCH' });
  Object.assign(refused, { name: 'SHED' });
  const screen = effectScope();
  // The draft must bear the name `EDITS`: only under that name does a failed send take out the
  // edits that were accepted.
  screen.run(() => keepDraft(EDITS, () => unsentEdits(panel, ['zone_informations'])));
  // A send remembers this very function when it starts and compares it after a failure. A
  // different value then means that the user has left.
  PanelProgrammingService.staysOpen = () => true;
  await turn('calls', { path: '5001/zone_informations', method: 'POST', status: 500 });
  // Not awaited, so that the user can leave while it runs. The session and the place are noted
  // before the call returns, hence the next two lines come too late to change them.
  const sending = sendConcept(panel, 'zone_informations');
  PanelProgrammingService.staysOpen = undefined;
  screen.stop();
  await expect(sending).rejects.toBe('STALE_STATE_CALL');
  const [{ text, place }] = unansweredFailures();
  expect(text).toBe('The programming of Main Lodge could not be sent');
  const [, edits] = place.typed.find(([name]) => name === EDITS)!;
  // The lists must have the same length, so exactly one edit may be left. Its name is taken from
  // the zone that is still new, whichever of the two was refused.
  expect(edits).toMatchObject([{ fields: { name: panel.zone_informations!.find(({ isNew }) => isNew)!.name } }]);
});

const HOME = 5013;
/** Another panel takes the place of the old one, because somebody has typed its serial number into the record. */
async function replace(keepsCodes: boolean) {
  const cloud = await programmingCloud();
  appProperties.type = 'tradewell';
  const path = `apiUrl/v2/customers/2002/control_systems/${HOME}`;
  const services_manager_attributes = { store_user_codes: keepsCodes };
  const record = { services_manager_attributes, panels_attributes: [{ serial_number: '00A0BEEF' }] };
  // Goes straight to the cloud, past `replacePanel`, so nothing here starts a first connection.
  await cloud.me('PUT', path, { control_system: record });
  agreeToAll();
  return cloud;
}
/**
 * Reads the panel's memory and not the `Panel` object, so a test sees what has really arrived. A
 * user with the name UNA and the code 1001 becomes "UNA 1001".
 */
async function users(cloud: Awaited<ReturnType<typeof replace>>): Promise<string[]> {
  const { data } = await cloud.call('GET', `console/memory?panel=${HOME}`);
  const held = data.filter(({ concept }: { concept: string }) => concept === 'user_codes');
  return held.map(({ fields }: { fields: Record<string, string> }) => `${fields.name} ${fields.code}`);
}

test('a panel whose serial number was typed gets the programming of the old one, and its people keep their codes', async () => {
  const cloud = await replace(true);
  const panel = await cloud.loadPanel(HOME);
  panel.user_codes![1].name = 'PATRICIA';
  Object.assign(await panel.newItem('user_codes'), { name: 'NED', code: '8271' });
  panel.zone_informations![0].name = 'RENAMED';
  await forceSendAllProgramming(panel);
  const now = await users(cloud);
  // The second user has the new name with the old code 1002, and the added one comes last of the
  // nine.
  expect([now.length, ...now.slice(0, 2), now.at(-1)]).toEqual([9, 'UNA 1001', 'PATRICIA 1002', 'NED 8271']);
  expect((await cloud.loadPanel(HOME)).zone_informations![0].name).toBe('RENAMED');
  expect(alerts.at(-1)!.text).toContain('can only be added at the panel: Favorite 001');
});

test('if their codes were not stored, they are named, and nobody gets a code of the new panel', async () => {
  const cloud = await replace(false);
  const panel = await cloud.loadPanel(HOME);
  panel.user_codes![1].name = 'PATRICIA';
  await forceSendAllProgramming(panel);
  // The new panel's own first user is still there with its code 6001, so UNA has not been given
  // that code.
  expect((await users(cloud))[0]).toBe('NEW USER 1 6001');
  // PATRICIA is named as edited just before the send, not as the cloud had stored her.
  expect(alerts.at(-1)!.text).toMatch(/were not stored. Enter them again: User Code 0001 UNA, User Code 0002 PATRICIA/);
});

test('people also keep their codes if only one user is sent to the new panel', async () => {
  const cloud = await replace(true);
  const panel = await cloud.loadPanel(HOME, ['user_codes']);
  panel.user_codes![1].name = 'PATRICIA';
  // The last argument limits the send to the second user. UNA is not asked for, yet must be there
  // with her code afterwards.
  await panel.sendProgramming('user_codes', false, false, panel.user_codes![1].number);
  expect((await users(cloud)).slice(0, 2)).toEqual(['UNA 1001', 'PATRICIA 1002']);
});

test('if a colleague has connected the new panel meanwhile, the user is told so, and sees its own programming', async () => {
  const cloud = await replace(true);
  const panel = await cloud.loadPanel(HOME, ['zone_informations']);
  const old = panel.zone_informations!.length;
  // Comes after `loadPanel`, so that `panel` still holds the old programming when the new panel
  // connects.
  await cloud.me('POST', `jobsApiUrl/api/v1/InitialConnection/${HOME}?DesiredRemoteKey=NEW`);
  // Moves the cloud's clock on by 600,000 ms, which is ten minutes, to let the connection run its
  // course without waiting.
  await cloud.turn('clock', { now: String(Date.now() + 600_000) });
  panel.zone_informations![0].name = 'RENAMED';
  await expect(forceSendAllProgramming(panel)).rejects.toThrow('The new panel was connected meanwhile');
  // The rejected send must also have replaced the zones on the screen. Their number tells the two
  // panels apart, which is why it was noted before.
  expect(panel.zone_informations!.length).not.toBe(old);
});
