/*
 * Checks that the menu and the guard agree: a link that disappears with a right must not open by
 * its address either. Each case compares a user with all rights to one who lacks a single right.
 */
import type { RoleKey } from '@/common/api/role-keys';
import { guardedFrontEnd } from '@/common/session/testing';
import { LoginService } from '@/common/sign-in/login-service';
import { siteStates } from '@/site/states';
import { expect, test } from 'vitest';
import { guard } from '../guard';
import { type Group, labelOf, type Link, MENU, visible } from './menu';

const places = { states: siteStates, home: 'page.login', notFound: 'page.404' } as const;
const { router, signInWithout } = guardedFrontEnd({ ...places, guard });
const LODGE = { customer_id: '2001', control_system_id: '5001', panel_id: '5001' };
const { entries } = MENU.find((entry) => 'name' in entry && entry.name === 'programming') as Group;

/** Opens the system's page as somebody whose custom role lacks this right. */
async function enterWithout(key?: RoleKey): Promise<void> {
  await signInWithout(key);
  await LoginService.signInDealerUser(await LoginService.getMyInformation());
  // Reloads because the address is the same for each user, while the rights have changed.
  await router.go('app.control_system', LODGE, { reload: true });
}

test.each<[key: RoleKey, closed: string[]]>([
  ['programming_view', ['Automation', 'Full Programming']],
  ['automation_view', ['Automation']],
  ['profiles_view', ['Profiles']],
  ['schedules_view', ['Schedules']],
  ['system_analytics_view', ['System Analytics']],
  ['remote_update_view', ['Remote Update']],
])('without %s, what the menu lacks does not open by its address either', async (key, closed) => {
  // Without a key no right is missing, so this gives the full list of links to compare with.
  await enterWithout();
  const all = visible(entries) as Link[];
  await enterWithout(key);
  const offered = visible(entries) as Link[];
  const missing: string[] = [];
  for (const link of all) {
    await router.go(link.to, LODGE);
    // A refused address leaves the router in some other state, so the name tells whether the page
    // opened.
    if (router.current.value.name !== link.to) missing.push(labelOf(link));
  }
  // First what the router refused, then what the menu left out. Both must match, in the menu's
  // order.
  expect(missing).toEqual(closed);
  expect(all.filter((link) => !offered.includes(link)).map((link) => labelOf(link))).toEqual(closed);
});
