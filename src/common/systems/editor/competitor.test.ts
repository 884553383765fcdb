/*
 * Runs the competitor part of the editor against a simulated cloud, whose `fetch` takes the place
 * of the real transport. The tests build an editor from `competitorUpgradeWork` alone, then read,
 * change and save the record as the screen would. `cloud.turn` arranges a failing answer
 * beforehand, which shows what happens to typed text when a read or a write fails. Services and
 * `alerts` are shared between tests, so services are reset before each test and messages are
 * cleared where they are counted.
 */
import { testCloud } from '../../../../cloud/core/testing';
import { transport } from '@/common/api/http';
import { DealerService } from '@/common/customers/dealer-service';
import { resetServices } from '@/common/lib/service';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { beforeEach, expect, test } from 'vitest';
import { CompetitorUpgradeService } from '../competitor-upgrade-service';
import { competitorUpgradeWork } from './competitor';
import { editorWith } from './testing';

let cloud: ReturnType<typeof testCloud>;

// The dealer has to be entered before an editor is built, because `competitorUpgradeWork` reads
// `dealer_id` once, when it is called.
beforeEach(async () => {
  resetServices();
  cloud = testCloud();
  transport.send = cloud.fetch;
  const { user } = await cloud.as('admin@example.com');
  transport.auth_token = user.authentication_token;
  UserService.enterDealer(new DealerService({ dealer_id: 741 }));
});

const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString();

// The rows with 29 and 31 days lie on either side of the age limit. ZNLP also needs the dealer's
// feature, SkyvaneV earns the rebate without it, and ZQ580 earns none even as a new system.
test.each([
  ['ZNLP', 29, true, true],
  ['ZNLP', 31, true, false],
  ['ZNLP', 29, false, false],
  ['SkyvaneV', undefined, false, true],
  ['ZQ580', undefined, true, false],
])('a %s, %s days old, of a dealer with the ZNL program (%s): %s', (hardware_model, days, allow, isEligible) => {
  Object.assign(UserService.dealerInfo!, { allow_znl_upgrade_program: allow });
  // Without a number of days the system is new and has no creation time, so the age check is
  // skipped.
  const system = days ? { created_at: daysAgo(days) } : { isNew: true, created_at: null };
  const editor = editorWith([competitorUpgradeWork], { system, panel: { hardware_model } });
  expect(editor.eligibleForCompetitorUpgradeProg()).toBe(isEligible);
});

// System 5019 has a record, so `isNew` becomes false. For 5013 the cloud answers 404, which makes
// it true. A 503 tells neither, so it stays undefined.
test.each([
  [5019, 200, false],
  [5013, 200, true],
  [5013, 503, undefined],
])('whether system %i, asked for with %i, has a record is known: %s', async (id, status, isNew) => {
  if (status !== 200) await cloud.turn('calls', { path: 'CompetitorUpgrades', status });
  const editor = editorWith([competitorUpgradeWork], { system: { id } });
  await editor.getCompetitorUpgradeInfo();
  expect(editor.competitorUpgradeInfo.isNew).toBe(isNew);
});

test('the stored photo is shown, and a new one takes its place', async () => {
  const editor = editorWith([competitorUpgradeWork], { system: { id: 5019 } });
  // Until the read has answered, `isNew` is undefined and no address is given.
  expect(editor.getCompetitorImageSrc()).toBeUndefined();
  await editor.getCompetitorUpgradeInfo();
  // The address is asked for at each call, so the second call does not reuse the one from before
  // the upload.
  const photo = async () => (await transport.send(new Request(editor.getCompetitorImageSrc()!))).text();
  expect(await photo()).toContain('JFIF');
  await CompetitorUpgradeService.uploadImage(741, 5019, new File(['newer'], 'a.jpg', { type: 'image/jpeg' }));
  expect(await photo()).toBe('newer');
});

test('a record that could not be read keeps its fields closed until it is, and is not overwritten', async () => {
  await cloud.turn('calls', { path: 'CompetitorUpgrades', status: 503 });
  const editor = editorWith([competitorUpgradeWork], {
    system: { id: 5019 },
    services: { competitor_upgrade_program: true },
  });
  await editor.getCompetitorUpgradeInfo();
  expect(editor.competitorReading).toMatchObject({ hasFailed: true, value: undefined });
  // Nothing was typed and `isNew` is still undefined, so this save returns without sending empty
  // fields over the stored ones.
  await editor.saveCompetitorUpgrade();
  await editor.competitorReading.read();
  expect(editor.competitorReading).toMatchObject({ hasFailed: false, value: true });
  expect(editor.competitorUpgradeInfo).toMatchObject({ CompetitorName: 'other', CompetitorCellId: '5035550199' });
});

test('what is typed for a system that takes part from now on is sent, though the first read failed', async () => {
  // The first 503 meets the opening read, the second one the read that the first save begins with.
  // The second save then gets through.
  await cloud.turn('calls', { path: 'CompetitorUpgrades', status: 503, times: 2 });
  const editor = editorWith([competitorUpgradeWork], { system: { id: 5019 } });
  await editor.getCompetitorUpgradeInfo();
  editor.controlSystem.services_manager.competitor_upgrade_program = true;
  editor.competitorUpgradeInfo.CompetitorName = 'napco';
  await expect(editor.saveCompetitorUpgrade()).rejects.toMatchObject({ status: 503 });
  await editor.saveCompetitorUpgrade();
  // The typed name wins over the stored one, while the cell number, which nobody typed, comes from
  // the stored record.
  expect(await CompetitorUpgradeService.getCompUpgradeInfo(741, 5019)).toMatchObject({
    CompetitorName: 'napco',
    CompetitorCellId: '5035550199',
  });
});

test.each([
  ['a colleague has taken the system out of the program', true, 1],
  ['the user has', false, 0],
])('what was typed about an upgrade is not lost unheard when %s', async (_, wasIn, messages) => {
  const editor = editorWith([competitorUpgradeWork], { system: { id: 5019 } });
  await editor.getCompetitorUpgradeInfo();
  // Changed after the read, so it counts as an edit and there is something to lose.
  editor.competitorUpgradeInfo.CompetitorCellId = '5035550197';
  alerts.length = 0;
  await editor.saveCompetitorUpgrade(wasIn);
  expect(alerts).toHaveLength(messages);
});

test('a rebate whose record got no answer is asked for once, with what was typed since', async () => {
  const editor = editorWith([competitorUpgradeWork], {
    system: { id: 5013 },
    services: { competitor_upgrade_program: true },
  });
  await editor.getCompetitorUpgradeInfo();
  Object.assign(editor.competitorUpgradeInfo, { CompetitorName: 'bosch', CompetitorCellId: '5035550197' });
  // The cloud carries out the POST but its answer is lost, which the client sees as status -1.
  await cloud.turn('calls', { path: 'CompetitorUpgrades', method: 'POST', status: 0, done: true });
  await expect(editor.saveCompetitorUpgrade()).rejects.toMatchObject({ status: -1 });
  editor.competitorUpgradeInfo.CompetitorName = 'napco';
  // `isNew` is still true after the lost answer, so this save reads first, finds the record and
  // changes it instead of creating a second one.
  await editor.saveCompetitorUpgrade();
  expect(await CompetitorUpgradeService.getCompUpgradeInfo(741, 5013)).toMatchObject({
    CompetitorName: 'napco',
    CompetitorCellId: '5035550197',
  });
});
