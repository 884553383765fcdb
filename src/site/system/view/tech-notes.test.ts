/*
 * Mounts the notes of an opened system, adds a note through the service behind the page's back,
 * and expects the page to read again once the window is visible.
 */
import { programmingCloud } from '@/common/programming/testing';
import { ControlSystemNotesService } from '@/common/systems/control-system-notes-service';
import { openSystem } from '@/common/systems/testing';
import { mount } from '@vue/test-utils';
import { Quasar } from 'quasar';
import { expect, test } from 'vitest';
import { nextTick } from 'vue';
import TechNotes from './tech-notes.vue';

test('a note that a technician has added meanwhile appears when one returns to the window', async () => {
  await programmingCloud();
  await openSystem(5003, 2001);
  const page = mount(TechNotes, { global: { plugins: [[Quasar, {}]] } });
  // Waiting for the empty list proves that the first read is over, so the note can only come from
  // a later one.
  await expect.poll(() => page.text()).toContain('No notes have been added');

  const note = await ControlSystemNotesService.getNewNoteTemplate(5003);
  await ControlSystemNotesService.create({ ...note, Title: 'Key', Body: 'Under the mat' });
  // `visibilityState` is read-only, so it is redefined, and `configurable` allows the second round
  // to do it again.
  for (const value of ['hidden', 'visible']) {
    Object.defineProperty(document, 'visibilityState', { value, configurable: true });
    document.dispatchEvent(new Event('visibilitychange'));
    await nextTick();
  }
  await expect.poll(() => page.text()).toContain('Under the mat');
  page.unmount();
});
