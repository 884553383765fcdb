/*
 * Mounts a page whose read always rejects, and checks what the failure kept by useReading makes
 * when-read show.
 */
import { HttpFailure } from '@/common/api/http';
import { mount } from '@vue/test-utils';
import { Quasar } from 'quasar';
import { expect, test, vi } from 'vitest';
import { h } from 'vue';
import { useReading } from './reading';
import WhenRead from './when-read.vue';

// Only the status -1 yields the advice about the connection; 403 and 503 leave it empty.
test.each([
  ['no answer', new HttpFailure(-1), true],
  ['a refusal', new HttpFailure(403), false],
  ['an outage of the cloud', new HttpFailure(503), false],
])('%s: the connection is blamed only if there was no answer', async (_, failure, isBlamed) => {
  const page = mount(
    {
      setup() {
        const zones = useReading('zones', () => Promise.reject(failure));
        return () => h(WhenRead, { reading: zones, text: 'What you typed is kept.' }, { default: () => 'zones' });
      },
    },
    { global: { plugins: [[Quasar, {}]] } },
  );
  // The read begins in a microtask after the set-up, so the text is not there right after
  // mounting.
  await vi.waitFor(() => expect(page.text()).toContain('The zones could not be loaded'));
  expect(page.text()).toContain('What you typed is kept.');
  expect(page.text().includes('Check the connection.')).toBe(isBlamed);
});
