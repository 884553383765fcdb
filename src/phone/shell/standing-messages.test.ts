/*
 * Mounts the banner component and sends it messages that stay, both through the popups and
 * straight through showOnPage, to check how they appear, gather under one line and go away. All
 * tests work on the one list of messages that the module keeps, so the first two empty it with
 * clearServices before they end. The last test neither registers showOnPage nor installs Notify
 * itself and builds on the first having done so.
 */
import { clearServices } from '@/common/lib/service';
import { UserService } from '@/common/session/user-service';
import { Popups, showStanding } from '@/common/ui/popups';
import { mount } from '@vue/test-utils';
import { Notify, Quasar } from 'quasar';
import { expect, test, vi } from 'vitest';
import { showOnPage } from './standing-messages';
import StandingMessages from './standing-messages.vue';

test('a message that stays takes its place on the page, once, until its buttons, its reason or the sign-out end it', async () => {
  showStanding(showOnPage);
  const page = mount(StandingMessages, { global: { plugins: [[Quasar, { plugins: { Notify } }] as never] } });
  const show = vi.fn<() => void>();
  const closed = vi.fn<() => void>();
  const press = async (label: string) => {
    const found = page.findAll('button').find((button) => button.text() === label);
    await found!.trigger('click');
  };
  // showOnPage first takes out an entry with the same text, so these two calls leave one banner.
  // With the other message below, that makes the two expected.
  for (const _ of ['first', 'again'])
    Popups.toast('The panel was not connected', 'negative', { stays: true, action: { label: 'Show', run: show } });
  Popups.toast('Three panels wait', 'info', { stays: true, closed });
  await expect.poll(() => page.findAll('.q-banner').length).toBe(2);
  expect(document.querySelector('.q-notification')).toBeNull();

  await press('Close'); // of the latest, which is the first
  // New messages go to the front of the list, so the first "Close" belongs to "Three panels wait",
  // the one with this callback.
  expect(closed).toHaveBeenCalledOnce();
  await press('Show');
  expect(show).toHaveBeenCalledOnce();
  // Running the action also takes its banner away, so nothing is left after one "Close" and one
  // "Show".
  expect(page.findAll('.q-banner')).toEqual([]);

  let end!: () => void;
  Popups.toast('Three panels wait', 'info', { stays: true });
  Popups.toast('The panel waits', 'info', { stays: true, until: new Promise<void>((over) => (end = over)) });
  await expect.poll(() => page.findAll('.q-banner').length).toBe(2);
  // Settling the promise takes out only the message that carries it, so the count goes from two to
  // one.
  end();
  await expect.poll(() => page.findAll('.q-banner').length).toBe(1);
  clearServices();
  await expect.poll(() => page.findAll('.q-banner').length).toBe(0);
  page.unmount();
});

test('messages about other systems are one line with their names until that is tapped', async () => {
  // Makes Mill the open system, so that only its message is shown in full.
  Object.assign(UserService, { controlSystem: { name: 'Mill', panels: [] } });
  const page = mount(StandingMessages, { global: { plugins: [[Quasar, {}] as never] } });
  // Each call puts its message in front, so the list ends up as Garage, Boat House, Mill. The
  // label and the opened list below follow that order.
  for (const about of ['Mill', 'Boat House', 'Garage'])
    void showOnPage({ about, message: `${about}: The panel lacks its favorites`, type: 'info' });
  const shown = () => page.findAll('.q-banner').map((one) => one.text().split(':')[0]);
  await expect.poll(shown).toEqual(['Mill']);
  const line = page.findAll('button').at(-1)!;
  expect(line.text()).toBe('About Garage, Boat House');
  await line.trigger('click');
  expect(shown()).toEqual(['Garage', 'Boat House', 'Mill']);
  clearServices();
  UserService.initialize();
  page.unmount();
});

test('a message behind a dialog is also shown above it, until the dialog closes', async () => {
  // The class alone is enough, as isHidden just looks for an element with it.
  const dialog = document.body.appendChild(document.createElement('div'));
  dialog.className = 'q-dialog';
  const toasts = () => document.querySelectorAll('.q-notification').length;
  Popups.toast('The panel lacks its favorites', 'info', { stays: true });
  // showOnPage waits 1000 ms before it looks for a dialog, which is as long as a poll lasts by
  // default.
  await expect.poll(toasts, { timeout: 3000 }).toBe(1);
  // With nothing hiding the page, untilSeen ends at its next look, at most about 200 ms later. The
  // toast has to go well before its limit of 6000 ms.
  dialog.remove();
  await expect.poll(toasts, { timeout: 3000 }).toBe(0);
});
