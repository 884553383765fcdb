/*
 * Signs out while a form reports unsaved work and a save is still in flight, and counts the
 * questions that the user gets.
 */
import { holdPage } from '@/common/lib/hold-page';
import { useRouter } from '@/common/router/current';
import { guardUnsaved } from '@/common/ui/leaving';
import { Popups } from '@/common/ui/popups';
import { expect, test, vi } from 'vitest';
import { effectScope } from 'vue';
import { logout } from './logout';

test('who signs out while a form is being saved is asked once, and not again by the browser', async () => {
  useRouter({ href: () => '#/page/login' });
  const asking = vi.spyOn(Popups, 'confirm').mockResolvedValue(true);
  // dispatchEvent returns false if a listener cancels the event. A recorded true therefore means
  // that nothing held the page any more at the moment of the reload.
  const mayReload = vi.fn<() => boolean>(() => dispatchEvent(new Event('beforeunload', { cancelable: true })));
  vi.spyOn(location, 'reload').mockImplementation(mayReload);
  const keep = { name: () => 'form', take: () => [] };
  const screen = effectScope();
  screen.run(() => guardUnsaved({ isUnsaved: () => true, isSaving: () => true, keep }));
  let arrive = () => {};
  // Stays pending until arrive is called, so the save is under way during the whole of logout.
  const saving = holdPage(() => new Promise<void>((done) => (arrive = done)));
  await logout();
  expect([asking.mock.calls.length, mayReload.mock.results]).toEqual([1, [{ type: 'return', value: true }]]);
  arrive();
  await saving;
  screen.stop();
});
