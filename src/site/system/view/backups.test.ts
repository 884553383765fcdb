/*
 * Runs useBackups against a simulated cloud and checks when a backup may be made, how protection
 * limits that, and what happens when a request fails, gets no answer or comes back late. Each test
 * opens a system and waits for the first reading, because the list and the message are judged
 * after it. Faults are set with cloud.turn before the call that they should hit.
 */
import { programmingCloud } from '@/common/programming/testing';
import { noteChange, useRouter } from '@/common/router/current';
import { PanelProgArchiveService } from '@/common/systems/panel-prog-archive-service';
import { openSystem } from '@/common/systems/testing';
import { alerts } from '@/common/ui/alerts';
import { expect, test, vi } from 'vitest';
import { effectScope } from 'vue';
import { useBackups } from './backups';

async function open(id: number, customerId: number) {
  const cloud = await programmingCloud();
  const system = await openSystem(id, customerId);
  const archive = effectScope().run(() => useBackups(system))!;
  await expect.poll(() => archive.reading.value).toBeDefined();
  return { cloud, archive };
}

test.each([
  ['no schedule yet', 5002, 2001, 'Scheduling first backup', true, false],
  ['switched off', 5003, 2001, 'Backups have been disabled for this system', false, false],
  ['as many protected as can be', 5013, 2002, 'Max number of backups protected', false, true],
])('%s', async (_, id, customerId, message, mayBackUp, hasTable) => {
  const { archive } = await open(id, customerId);
  expect(archive).toMatchObject({ scheduleMessage: message, mayBackUp, hasTable });
  expect(alerts).toEqual([]);
});

test('a backup that lost its protection makes room for another one, and a refused change is undone', async () => {
  const { cloud, archive } = await open(5013, 2002);
  const backup = archive.backups.find(({ Type }) => Type !== 'Original')!;
  // Hits one call only: the same change succeeds when it is tried again below.
  await cloud.turn('calls', { path: 'SetProtection', status: 500 });
  await archive.protectionChange(backup, false);
  expect([backup.Protected, archive.mayBackUp]).toEqual([true, false]);
  expect(alerts.splice(0)).toMatchObject([{ text: 'error setting protection' }]);

  await archive.protectionChange(backup, false);
  // One protected backup fewer takes the archive below its maximum, so another backup may be made.
  expect([backup.Protected, archive.mayBackUp]).toEqual([false, true]);
  expect(archive.scheduleMessage).toMatch(/^Next backup scheduled for /);
  const count = archive.backups.length;
  await archive.triggerBackup();
  await archive.reading.read();
  expect(archive.backups).toHaveLength(count + 1);
});

test('if the order for a backup got no answer, it is not repeated while the backup is being made', async () => {
  const { cloud, archive } = await open(5001, 2001);
  await cloud.turn('speed', { factor: 1 });
  const lose = (done: boolean) => cloud.turn('calls', { path: 'Backups/Create', status: 0, done });
  // Here the order was not carried out, so the caller gets the failure, with -1 as the status of
  // an unanswered request. In the second round only the answer is lost, and the order counts as a
  // success.
  await lose(false);
  await expect(archive.triggerBackup()).rejects.toMatchObject({ status: -1 });
  await lose(true);
  await archive.triggerBackup();
  expect(alerts.splice(0)).toMatchObject([{ type: 'success' }]);
});

test('a backup that arrives after its page was left stays closed, as another one may be open', async () => {
  const { archive } = await open(5001, 2001);
  const go = vi.fn<() => void>();
  useRouter({ go });
  // Not awaited yet, so that the page can change while the backup is still loading.
  const viewing = archive.loadToView(archive.backups[0]);
  noteChange({ next: 'app.control_system', nextParams: { control_system_id: '5013' } } as never);
  await viewing;
  expect([PanelProgArchiveService.cache.backup.data, go.mock.calls]).toEqual([null, []]);
});
