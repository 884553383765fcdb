/*
 * Tests `useArrangement` together with the settings service, whose requests go to a test cloud.
 * The tests change the settings as the page would, and then read what is stored. A watcher starts
 * the storing and nothing hands back its promise, so the tests poll for the result. Services and
 * cloud are reset before each test, as the arrangement outlives a visit and would carry over.
 */
import { wait } from '@/common/lib/wait';
import { testCloud } from '../../../cloud/core/testing';
import { transport } from '@/common/api/http';
import { DealerService } from '@/common/customers/dealer-service';
import { resetServices } from '@/common/lib/service';
import { UserService } from '@/common/session/user-service';
import { UserSettingsService } from '@/common/session/user-settings-service';
import { beforeEach, expect, test, vi } from 'vitest';
import { effectScope, nextTick } from 'vue';
import { useArrangement } from './settings';

const { fetch, as, turn } = testCloud();
transport.send = fetch;
const stored = () => UserSettingsService.getUserSettings(741, 'Tradewell');
/**
 * The scope owns the watcher, as a component would. It is not stopped, so changes are stored for
 * the rest of the test.
 */
const open = () => effectScope().run(useArrangement)!;
/**
 * For cases in which nothing should be stored: there is no change to poll for, so the test gives a
 * write time to happen.
 */
const settle = () => wait(20);

beforeEach(async () => {
  resetServices();
  await turn('reset');
  const { user } = await as('admin@example.com');
  transport.auth_token = user.authentication_token;
  UserService.setUser(user);
  UserService.enterDealer(new DealerService({ dealer_id: 741 }));
});

test('stored settings are shown, and each change is stored', async () => {
  const { settings, isReady } = open();
  await vi.waitUntil(() => isReady.value);
  expect([settings.pagination.itemsPerPage, settings.tableColumns.carrier]).toEqual(['25', true]);
  settings.tableColumns.app = true;
  await expect.poll(async () => (await stored()).tableColumns).toMatchObject({ app: true, carrier: true });
});

test('a change made before the stored settings have arrived stays, and overwrites no others', async () => {
  const { settings, isReady } = open();
  // Set before the reading has answered, so `read` has to lay this edit over the stored settings
  // instead of replacing it.
  settings.showMap = true;
  await vi.waitUntil(() => isReady.value);
  expect(settings).toMatchObject({ showMap: true, pagination: { itemsPerPage: '25' } });
  await expect.poll(stored).toMatchObject({ showMap: true, pagination: { itemsPerPage: '25' } });
});

test('a change is stored together with those of another tab, which are not shown in this one', async () => {
  const { settings, isReady } = open();
  await vi.waitUntil(() => isReady.value);
  // Stands for the other tab by storing directly, past the settings held here.
  await UserSettingsService.updateUserSettings(741, 'Tradewell', { ...(await stored()), searchFilter: 'Lodge' });
  settings.showMap = true;
  await expect.poll(stored).toMatchObject({ showMap: true, searchFilter: 'Lodge' });
  // A write merges this tab's edits into what is stored at that time. It doesn't copy the result
  // back, so "Lodge" stays out of view.
  expect(settings.searchFilter).toBe('');
});

test('a change that was not stored goes with the next one', async () => {
  const { settings, isReady } = open();
  await vi.waitUntil(() => isReady.value);
  await turn('calls', { path: 'PersonAppSettings', status: 503 });
  settings.showMap = true;
  await settle();
  expect(await stored()).toMatchObject({ showMap: false });
  // After the failed write `showMap` still counts as edited, since `write` notes what was sent
  // only after success. This change therefore sends both.
  settings.allOthers = true;
  await expect.poll(stored).toMatchObject({ showMap: true, allOthers: true });
});

test('settings that could not be read are not overwritten, and are read on the next visit', async () => {
  await turn('calls', { path: 'SettingsJson', status: 500 });
  const first = open();
  await vi.waitUntil(() => first.isReady.value);
  // `isReady` turns true after a failed reading too, but `isRead` stays false, and the watcher
  // then stores nothing.
  first.settings.showMap = true;
  await nextTick();
  await settle();
  expect(await stored()).toMatchObject({ showMap: false, pagination: { itemsPerPage: '25' } });
  // The user and dealer are the same, so the arrangement is kept. It is read again because
  // `isRead` is still false.
  const second = open();
  await vi.waitUntil(() => second.isReady.value);
  expect(second.settings.pagination.itemsPerPage).toBe('25');
});
