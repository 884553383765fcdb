/*
 * Checks the rules for a user's record around editing: which fields it shows, how it begins, what
 * is cleared before sending, and which numbers and periods are refused. `panelOf` sets the
 * concepts directly, so no cloud is needed, and `entryOf` supplies the matching hardware record.
 * `beginUser` and `finishUser` change the user in place, which is why the tests compare the object
 * they passed in.
 */
import { expect, test } from 'vitest';
import { toDefinition } from '../definitions';
import type { PanelRecord } from '../capabilities';
import { Panel } from '../panel';
import type { Item } from '../types';
import { beginUser, finishUser, isLinkedUser } from './edit';
import { isPeriodWrong, ownNumber, userCodeFields } from './fields';
import { UserCode } from './user-code';

/**
 * Users below name these as "2", "3" or "6" too, since numbers are matched without leading zeros.
 */
const PROFILES = [
  { number: '001', name: 'STAFF' },
  { number: '002', name: 'EVENT', temp_code: true },
  { number: '003', name: 'VAULT', card_p_pin: true },
  { number: '006', name: 'SPA', linked_profile_id: 7 },
];

function panelOf(model: string, options: Item = { arm_mode: 'N' }): Panel {
  const panel = new Panel(null, model, 212, undefined, toDefinition({ panel_def: { CONCEPTS: {} } }));
  panel.setConcept('system_options', options);
  panel.setConcept('profiles', PROFILES);
  panel.setConcept('user_codes', [{ number: '0004', name: 'ANNA' }]);
  return panel;
}
/**
 * Models that don't start with "ZQ" get the small family, among them MicroSkyvane and SkyvaneV.
 */
const entryOf = (hardware_model: string, software_version = 212): PanelRecord => ({
  hardware_model,
  hardware_family: hardware_model.startsWith('ZQ') ? 'ZQ580' : 'ZN20',
  software_version: String(software_version),
});

// The expected names stand in the order in which `userCodeFields` lists them. Firmware 171 is just
// below the 172 that `active` needs. Profile "3" finds "003", whose `card_p_pin` brings in
// `user_pin`, and `temp_user` "Y" takes `expiretime` away.
test.each([
  ['ZQ580', 171, 'expiretime,profiles', { profile1: '002' }],
  ['ZQ580', 172, 'active,profiles', {}],
  ['ZQ380', 191, 'active,user_pin,temp_user,profiles', { profile1: '3' }],
  ['ZQ580', 691, 'active,temp_user,profiles', { profile1: '002', temp_user: 'Y' }],
  ['ZN40', 212, 'user_level,limits,areas', {}],
  ['MicroSkyvane', 172, 'user_level,limits', {}],
  ['SkyvaneV', 202, 'user_level,areas', {}],
] as const)('a user of a %s with firmware %i has %s', (model, version, expected, record) => {
  const panel = panelOf(model, { arm_mode: 'N', kpad_input: 'E' });
  const entry = entryOf(model, version);
  // The record is copied because `UserCode` writes into it, for example `temp` for a temporary
  // profile.
  const user = UserCode({ ...record }, entry.hardware_family!, entry.hardware_family === 'ZQ580' ? PROFILES : []);
  const shown = Object.entries(userCodeFields(panel, entry, user)).filter(([, isShown]) => isShown);
  expect(shown.map(([field]) => field).join()).toBe(expected);
});

test('a new user can not take the number of another', () => {
  // "4" collides with ANNA's "0004". Only a user with `isNew` is compared with the others, and the
  // check returns false when the number is taken.
  const { checks, messages } = ownNumber(panelOf('ZN40'), { number: '4', isNew: true });
  expect([checks.taken(), messages.taken]).toEqual([false, 'User number already in use: ANNA']);
});

test('who has a profile of the end-user app is managed there, whatever was opened before', () => {
  const panel = panelOf('ZQ580');
  expect(
    [{ profile4: '006' }, { profile1: '6' }, { profile1: '001' }].map((user) => isLinkedUser(panel, user)),
  ).toEqual([true, true, false]);
  // Without profile 006 in the panel's list, the slot that names it matches nothing, so the user
  // no longer counts as linked.
  panel.setConcept('profiles', PROFILES.slice(0, 3));
  expect(isLinkedUser(panel, { profile4: '006' })).toBe(false);
});

// MicroSkyvane gets area 1 under either arming mode, because that case is decided first. On a
// ZN40, "H" widens the areas to 1-6 and "N" leaves them as they were.
test.each([
  ['phone', 'ZN40', 'H', { areas: '1-6', user_level: '9' }],
  ['site', 'ZN40', 'H', { areas: '1-6', user_level: '6' }],
  ['phone', 'ZN40', 'N', { areas: '1-4', user_level: '9' }],
  ['phone', 'MicroSkyvane', 'N', { areas: '1', user_level: '9' }],
  ['site', 'MicroSkyvane', 'H', { areas: '1', user_level: '6' }],
] as const)('on the %s a new user of a %s armed by %s begins as %o', (where, model, arm_mode, expected) => {
  const user = { areas: '1-4', user_level: '6' };
  beginUser(panelOf(model, { arm_mode }), user, where);
  expect(user).toEqual(expected);
});

const DAYS = { start_date: '2026-01-02T00:00:00Z', temp_date: '2026-01-01T00:00:00Z' };
test.each([
  ['an empty code is not sent', 212, { code: '', user_pin: '' }, {}],
  ["the cloud's stars are not either", 212, { code: '****', user_pin: '******' }, {}],
  ['a typed one is', 212, { code: '1234' }, { code: '1234' }],
  [
    'days go with the temporary user',
    212,
    { temp_user: 'N', ...DAYS },
    { temp_user: 'N', start_date: '', temp_date: '' },
  ],
  ['but stay while a temporary profile needs them', 212, { temp_user: 'N', profile1: '2', ...DAYS }],
  ['an expiry goes with the temporary profile', 182, { temp_date: DAYS.temp_date }, { temp_date: '' }],
])('before a user is sent: %s', (_, version, user: Item, expected: Item = { ...user }) => {
  // Rows without a fourth entry expect no change: the default copy of `user` is taken on entry,
  // before `finishUser` alters it.
  finishUser(panelOf('ZQ580'), entryOf('ZQ580', version), user);
  expect(user).toEqual(expected);
});

test('a period can not end before it begins', () => {
  expect(isPeriodWrong({ temp_user: 'Y', ...DAYS })).toBe(true);
  // One day may be both first and last, as only a later start is wrong.
  expect(isPeriodWrong({ temp_user: 'Y', ...DAYS, temp_date: DAYS.start_date })).toBe(false);
});
