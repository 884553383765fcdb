/*
 * Holds `run` pending after a Yes, so that the state during the work can be observed. The dialog
 * opens and closes with a delay, so each click waits by polling until the buttons have appeared or
 * gone.
 */
import { mount } from '@vue/test-utils';
import { Quasar } from 'quasar';
import { expect, test, vi } from 'vitest';
import ConfirmButton from './confirm-button.vue';

test('work runs once, and only after a yes; the page does not close over it', async () => {
  let end = () => {};
  const run = vi.fn<() => Promise<void>>(() => new Promise((done) => (end = done)));
  // `dispatchEvent` returns false if a listener prevented the default, which makes the browser ask
  // before it leaves.
  const canClose = () => dispatchEvent(new Event('beforeunload', { cancelable: true }));
  const button = mount(ConfirmButton, {
    props: { run, message: 'Delete <b>GARAGE</b>?' },
    attachTo: document.body,
    global: { plugins: [[Quasar, {}] as never] },
  });
  const answer = (label: string) =>
    [...document.querySelectorAll<HTMLElement>('[role=alertdialog] button')].find((one) => one.textContent === label);

  await button.trigger('click');
  await expect.poll(() => answer('No')).toBeDefined();
  // Parsed as markup, the message would lose its tags in `textContent`.
  expect(document.querySelector('[role=alertdialog] p')?.textContent).toBe('Delete <b>GARAGE</b>?');
  answer('No')!.click();
  await expect.poll(() => answer('No')).toBeUndefined();
  expect(run).not.toHaveBeenCalled();

  await button.trigger('click');
  await expect.poll(() => answer('Yes')).toBeDefined();
  answer('Yes')!.click();
  await expect.poll(() => answer('Yes')).toBeUndefined();
  expect(run).toHaveBeenCalledTimes(1);
  expect(canClose()).toBe(false);
  end();
  await expect.poll(canClose).toBe(true);
});
