/*
 * Checks that hidden links and closed screens agree: for one missing right at a time, it opens all
 * links that a user with full rights gets, and compares those that lead nowhere with those that
 * are no longer offered.
 */
import type { RoleKey } from '@/common/api/role-keys';
import { guardedFrontEnd } from '@/common/session/testing';
import { LoginService } from '@/common/sign-in/login-service';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { expect, test } from 'vitest';
import { guard } from '../guard';
import { phoneStates } from '../states';
import { linksOf } from './system-links';

const { router, signInWithout } = guardedFrontEnd({ states: phoneStates, home: 'login', notFound: 'login', guard });
const LODGE = { dealer_id: '741', customer_id: '2001', control_system_id: '5001' };
const LANDING = 'dealer.customer.controlsystem.controlSystemLanding';

/** Opens the system as somebody whose custom role lacks this right, and returns the links that are offered. */
async function enterWithout(key?: RoleKey) {
  await signInWithout(key);
  await LoginService.enterFieldkit();
  // The second call in a test goes to the same state with the same parameters, so reload makes it
  // enter again under the new rights.
  await router.go(LANDING, LODGE, { reload: true });
  return linksOf(ControlSystemsService.currentControlSystem);
}

test.each<[key: RoleKey, closed: string[]]>([
  ['programming_view', ['Devices', 'Zones', 'Outputs', 'Full Programming']],
  ['profiles_view', ['Profiles']],
  ['remote_update_view', ['Remote Update']],
  ['tech_tools', ['Tech Tools']],
  ['system_analytics_view', ['System Analytics']],
])('without %s, a screen that the system does not offer does not open either', async (key, closed) => {
  // The full list has to be taken first, because the loop below must run as the restricted user,
  // who signs in last.
  const all = await enterWithout();
  const offered = (await enterWithout(key)).map(({ title }) => title);
  const missing: string[] = [];
  for (const { title, open } of all) {
    // Starting from the landing page makes a refusal visible: the router is then still there, or
    // at home.
    await router.go(LANDING, LODGE);
    await open();
    await router.untilQuiet();
    if ([LANDING, 'dealer.home'].includes(router.current.value.name)) missing.push(title);
  }
  expect(missing).toEqual(closed);
  expect(all.map(({ title }) => title).filter((title) => !offered.includes(title))).toEqual(closed);
});
