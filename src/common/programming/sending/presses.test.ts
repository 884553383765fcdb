/*
 * Disturbs sends and deletions midway: an answer comes late, the panel is replaced, the session
 * ends or the screen moves on. The tests get in between by wrapping transport.send, by not
 * awaiting a call, or by holding back the promise in panel.rest for which a deletion waits. They
 * then check what the cloud has, what was written, or how the call failed.
 */
import { transport } from '@/common/api/http';
import { unansweredFailures } from '@/common/forms/failed-saves';
import { forgetUser } from '@/common/lib/service';
import { wait } from '@/common/lib/wait';
import { tellCutOff } from '@/common/session/cut-off';
import { UserService } from '@/common/session/user-service';
import { openSystem } from '@/common/systems/testing';
import { expect, test } from 'vitest';
import { findItem } from '../compare';
import { turnOf } from '../multi-panel/pending-jobs';
import type { Panel } from '../panel';
import { PanelProgrammingService } from '../panel-programming-service';
import { programmingCloud } from '../testing';
import { settle } from './changes';
import { sendSettled } from './send';

// What can happen between a press and its turn.

const [LODGE, CONFERENCE_CENTRE, HOME] = [5001, 5002, 5013];
const user = (panel: Panel, number: number) => findItem(panel.user_codes!, 'number', number)!;
/**
 * Edits the item in the list itself and settles it before anything is awaited. So two calls in a
 * row are two sends with their own names, though they share one item.
 */
function rename(panel: Panel, name: string): Promise<void> {
  const one = Object.assign(user(panel, 4), { name });
  return sendSettled(panel, settle(panel, 'user_codes', { number: one.number }), turnOf(panel, 'user_codes', one));
}

test.each([
  ['is corrected keeps the correction', (panel: Panel) => rename(panel, 'SECOND'), 'SECOND'],
  [
    'is deleted is gone',
    (panel: Panel) =>
      panel.deleteItem('user_codes', user(panel, 4), false, turnOf(panel, 'user_codes', user(panel, 4))),
    undefined,
  ],
])('somebody who is renamed and at once %s, whatever answer comes first', async (_, then, name) => {
  const { loadPanel } = await programmingCloud();
  const panel = await loadPanel(LODGE, ['user_codes']);
  const { send } = transport;
  let isFirst = true;
  transport.send = async (request) => {
    // Only the first such request is held up. The flag is cleared before the wait, so a second one
    // passes at once and its answer can come first.
    const isSlow = isFirst && /SchedulerJobs/i.test(request.url);
    if (isSlow) isFirst = false;
    if (isSlow) await wait(100);
    return send(request);
  };
  // Both start before either is awaited, and their order here is the order of the presses.
  await Promise.all([rename(panel, 'FIRST'), then(panel)]);
  // Loads the panel anew, so the name comes from the cloud and not from the edited list. A deleted
  // user is not found and gives undefined.
  expect(user(await loadPanel(LODGE, ['user_codes']), 4)?.name).toBe(name);
});

test('what waits for an answer of the panel is not written to another one that takes its place meanwhile', async () => {
  const { loadPanel, me } = await programmingCloud();
  const panel = await loadPanel(HOME, ['user_codes']);
  const { send } = transport;
  transport.send = async (request) => {
    if (!request.url.includes('user_codes/refresh')) return send(request);
    // Put back first, so that the requests below, and all later ones, go straight through.
    transport.send = send;
    const control_system = { panels_attributes: [{ serial_number: '00A0BEEF' }] };
    await me('PUT', `apiUrl/v2/customers/2002/control_systems/${HOME}`, { control_system });
    await me('POST', `jobsApiUrl/api/v1/InitialConnection/${HOME}`);
    await openSystem(HOME, 2002);
    // The refresh fails only after the replacement is complete, so the waiting send goes on with
    // another panel under the same id.
    return new Response('', { status: 504 });
  };
  await expect(rename(panel, 'OLD FOUR')).rejects.toThrow('This panel was replaced meanwhile');
});

test('who is shut out while a long list is still being read is shut out, though its screen is left', async () => {
  const { loadPanel, me } = await programmingCloud();
  const panel = await loadPanel(CONFERENCE_CENTRE, ['profiles']);
  // Goes on when the reading calls back that it has begun, not when it has ended.
  await new Promise<void>((begun) => {
    panel.fetchAllConcepts(begun, ['user_codes']).catch(() => {});
  });
  panel.concepts!.push('user_codes');
  const { number } = Object.assign(user(panel, 4), { active: 'N' });
  // Not awaited, so that the screen can be left while this is under way. The number limits it to
  // the one user.
  const sending = panel.sendProgramming('user_codes', false, false, number);
  PanelProgrammingService.init(); // as with every change of the screen
  await sending;
  const { data } = await me('GET', `apiUrl/v2/panels/${CONFERENCE_CENTRE}/user_codes`);
  expect(data[3].user_code).toMatchObject({ number, active: 'N' });
});

/** A zone is deleted, and this happens while that waits for the rest of its list. */
async function deleteZone(happens: (cloud: Awaited<ReturnType<typeof programmingCloud>>) => Promise<unknown>) {
  const cloud = await programmingCloud();
  const panel = await cloud.loadPanel(HOME);
  let end = () => {};
  // The promise runs its function at once, so `end` is already the real one when it is called
  // below.
  panel.rest.zone_informations = new Promise((done) => (end = done));
  const deleting = panel.deleteItem('zone_informations', panel.zone_informations![3], false);
  // Keeps an early failure from being reported as unhandled. The promise that is returned still
  // rejects.
  deleting.catch(() => {});
  // Lets the deletion get as far as its wait before anything happens to it.
  await wait(0);
  await happens(cloud);
  // Removed before the wait ends, so that whoever looks again finds nothing more to wait for.
  delete panel.rest.zone_informations;
  end();
  // The promise is wrapped in an object, as an async function that returned it directly would wait
  // for it and fail with it.
  return { deleting, writes: cloud.writes };
}

test('a change of a panel that a colleague replaces meanwhile is refused, and does not connect the new one', async () => {
  const { deleting } = await deleteZone(async ({ me }) => {
    const control_system = { panels_attributes: [{ serial_number: '00A0BEEF' }] };
    await me('PUT', `apiUrl/v2/customers/2002/control_systems/${HOME}`, { control_system });
    await openSystem(HOME, 2002);
  });
  await expect(deleting).rejects.toThrow('This panel was replaced meanwhile');
});

test('what waits to be deleted when the session ends is not deleted in the next one, and its user is told', async () => {
  const { deleting, writes } = await deleteZone(async ({ as, me }) => {
    UserService.logout();
    // The same user signs in again, so it is the new session that stops the deletion, not another
    // user.
    const { user: next } = await as(me.user.email);
    UserService.login(next.email, next.authentication_token);
    UserService.setUser(next);
    await openSystem(HOME, 2002);
  });
  await expect(deleting).rejects.toBe('STALE_STATE_CALL');
  expect(writes()).toEqual([]);
  await tellCutOff();
  expect(unansweredFailures().map(({ text }) => text)).toEqual([
    expect.stringMatching(/^Zone 004 .* may still be on /),
  ]);
  forgetUser();
});
