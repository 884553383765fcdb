/*
 * Follows the messages that a sign-out in the middle of a restore leaves for the next sign-in,
 * with the alerts gathered in a set instead of drawn on a page.
 */
import { resetServices } from '@/common/lib/service';
import { UserService } from '@/common/session/user-service';
import { alerts, showAlerts } from '@/common/ui/alerts';
import { afterEach, expect, test } from 'vitest';
import { ReplacePanelService } from './replace-panel-service';

const PANEL = 5013;
const signIn = (id: number) =>
  UserService.setUser({ id, email: `${id}@example.com`, accessible_type: 'Dealer', accessible_id: 741 });

afterEach(() => {
  resetServices();
  alerts.length = 0;
});

test.each([
  ['its user, until they go on', 1, [expect.stringContaining('ended. Go on from the page')]],
  ['nobody else', 2, []],
])('who signs in after a panel was cut off is told how to go on: %s', async (_, next, told) => {
  const shown = new Set<string>();
  const stop = showAlerts(({ text, until }) => {
    shown.add(text!);
    void until!.then(() => shown.delete(text!));
  });
  signIn(1);
  ReplacePanelService.setReplacementData({ panelId: PANEL, action: 'restore' });
  // Must be set before the logout, since only panels with a running step count as cut off.
  ReplacePanelService.steps[PANEL] = 'sending';
  UserService.logout();
  // With replacement data but no step, the panel waits for its user. Setting a step again below
  // ends the message.
  delete ReplacePanelService.steps[PANEL];
  await expect.poll(() => [...shown]).toEqual([expect.stringContaining('Sign in again')]);
  signIn(next);
  await expect.poll(() => [...shown]).toEqual(told);
  ReplacePanelService.steps[PANEL] = 'sending';
  await expect.poll(() => [...shown]).toEqual([]);
  stop();
});
