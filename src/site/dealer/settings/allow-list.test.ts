/*
 * Mounts the real dialog and checks that removing a stored address is noticed as an unsaved
 * change.
 */
import { hasUnsavedChanges } from '@/common/ui/leaving';
import SiteDialog from '@/common/widgets/site-dialog.vue';
import { flushPromises, mount, type VueWrapper } from '@vue/test-utils';
import { Quasar } from 'quasar';
import { expect, test } from 'vitest';
import type { Component } from 'vue';
import AllowListDialog from './allow-list-dialog.vue';

test('an address that was removed from the IP whitelist counts as unsaved', async () => {
  const entries = [1, 2].map((Id) => ({ Id, DealerId: 741, IpAddress: `203.0.113.${Id}`, Description: 'Office' }));
  const page = mount(AllowListDialog as Component, {
    props: { dealerId: 741, entries },
    global: { plugins: [[Quasar, {}] as never] },
  });
  // `show` is called on the internal instance, through what the dialog exposes.
  const dialog = (page.findComponent(SiteDialog as never) as unknown as VueWrapper).vm.$ as {
    exposed: { show(): void } | null;
  };
  dialog.exposed!.show();
  // The dialog's content is looked up in the whole document, and polled for because it appears
  // with a delay.
  await expect.poll(() => document.querySelector<HTMLElement>('button.remove')).toBeTruthy();
  await flushPromises();
  // Makes sure that opening alone changes nothing; otherwise the last check would prove little.
  expect(hasUnsavedChanges()).toBe(false);
  document.querySelector<HTMLElement>('button.remove')!.click();
  await flushPromises();
  expect(hasUnsavedChanges()).toBe(true);
  page.unmount();
});
