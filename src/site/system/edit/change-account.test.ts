import { ChangeConnectionInfoService } from '@/common/connections/change-connection-info-service';
import { panelRefresh } from '@/common/systems/editor/refresh';
import { openEditor } from '@/common/systems/editor/testing';
import { Popups } from '@/common/ui/popups';
import { expect, test, vi } from 'vitest';
import { effectScope } from 'vue';
import { useAccountChange } from './change-account';

test('a failed look at the programming does not count as missing programming', async () => {
  const { cloud, editor } = await openEditor([panelRefresh], 5013, 2002);
  const send = vi.spyOn(ChangeConnectionInfoService, 'changeConnectionInfo').mockResolvedValue(undefined as never);
  Object.assign(editor.sysForm, { control() {} });
  await cloud.turn('calls', { path: '/system_options', status: 503, times: 2 });
  const change = effectScope().run(() => useAccountChange(editor))!;
  await expect(change.run()).rejects.toThrow('503');
  expect([change.isReady, send.mock.calls.length]).toEqual([undefined, 0]);
  expect(await change.run()).toBe(true);
  send.mockRestore();
});

test('a panel with a new account keeps the remote key that a colleague has given it meanwhile', async () => {
  const { cloud, editor } = await openEditor([panelRefresh], 5013, 2002);
  const theirs = { control_system: { panels_attributes: [{ id: 5013, remote_key: 'THEIRS' }] } };
  await cloud.me('PUT', 'apiUrl/v2/customers/2002/control_systems/5013', theirs);
  const send = vi.spyOn(ChangeConnectionInfoService, 'changeConnectionInfo').mockResolvedValue(undefined as never);
  Object.assign(editor.sysForm, { control() {} });
  const change = effectScope().run(() => useAccountChange(editor))!;
  change.account.account_number = 777;
  expect(await change.run()).toBe(true);
  expect(send).toHaveBeenCalledWith(5013, expect.objectContaining({ account_number: 777, remote_key: 'THEIRS' }));
});

test("another panel's account number is asked about, however quick its user is, and not sent against their will", async () => {
  const { editor } = await openEditor([panelRefresh], 5013, 2002);
  const send = vi.spyOn(ChangeConnectionInfoService, 'changeConnectionInfo').mockResolvedValue(undefined as never);
  const ask = vi.spyOn(Popups, 'confirm').mockResolvedValue(false);
  send.mockClear();
  const change = effectScope().run(() => useAccountChange(editor))!;
  change.account.account_number = 5014;
  await expect(change.run()).rejects.toBe('USER_CANCELLED');
  expect([ask.mock.calls.length, send.mock.calls.length]).toEqual([1, 0]);
});
