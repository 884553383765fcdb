import { testCloud } from '../../../../cloud/core/testing';
import { wire } from '@/common/api/http';
import { DealerService } from '@/common/customers/dealer-service';
import { resetServices } from '@/common/lib/service';
import { UserService } from '@/common/session/user-service';
import { beforeEach, expect, test } from 'vitest';
import { CompetitorUpgradeService } from '../competitor-upgrade-service';
import { competitorUpgradeWork } from './competitor';
import { editorWith } from './testing';

let cloud: ReturnType<typeof testCloud>;

beforeEach(async () => {
  resetServices();
  cloud = testCloud();
  wire.send = cloud.fetch;
  const { user } = await cloud.as('admin@example.com');
  wire.auth_token = user.authentication_token;
  UserService.enterDealer(new DealerService({ dealer_id: 741 }));
});

const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString();

test.each([
  ['ZNLP', 29, true, true],
  ['ZNLP', 31, true, false],
  ['ZNLP', 29, false, false],
  ['SkyvaneV', undefined, false, true],
  ['ZQ580', undefined, true, false],
])('a %s, %s days old, of a dealer with the ZNL program (%s): %s', (hardware_model, days, allow, isEligible) => {
  Object.assign(UserService.dealerInfo!, { allow_znl_upgrade_program: allow });
  const system = days ? { created_at: daysAgo(days) } : { isNew: true, created_at: null };
  const editor = editorWith([competitorUpgradeWork], { system, panel: { hardware_model } });
  expect(editor.eligibleForCompetitorUpgradeProg()).toBe(isEligible);
});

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
  expect(editor.getCompetitorImageSrc()).toBeUndefined();
  await editor.getCompetitorUpgradeInfo();
  const photo = async () => (await wire.send(new Request(editor.getCompetitorImageSrc()!))).text();
  expect(await photo()).toContain('JFIF');
  await CompetitorUpgradeService.uploadImage(741, 5019, new File(['newer'], 'a.jpg', { type: 'image/jpeg' }));
  expect(await photo()).toBe('newer');
});
