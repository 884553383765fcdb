/*
 * Runs one comparison over a table of cases: the programming of a panel before a restore, the
 * lists that the backup brings, and the effects that people should be told about. Small builders
 * turn texts like "5 ANNA, 7 BEN" into items, so that a row holds little more than what differs.
 * `LODGE` supplies the profiles and areas behind the users, and the rows override whole lists of
 * it. The `after` side stays partial, because `effectsOf` fills its gaps from `before`.
 */
import { expect, test } from 'vitest';
import { type Effects, effectsOf } from './restore-effects';
import type { ConceptValues, Item } from '../types';

/** "5 ANNA, 7 BEN" */
const list = (text: string, fields: Item = {}): Item[] =>
  text.split(', ').map((one) => {
    // A number without a name, as in "5, 7", gives the name '', which the case of nameless users
    // needs. Names must be one word, since a second space would cut off the rest.
    const [number, name = ''] = one.split(' ');
    return { number: number.padStart(4, '0'), name, ...fields };
  });
/** Users who all have the profile STAFF. */
const users = (text: string): ConceptValues => ({ user_codes: list(text, { code: '****', profile1: '001' }) });
const ANNA: Item = { number: '0005', name: 'ANNA', code: '****', profile1: '001' };
/**
 * `more` sets whole lists beside the one user, so `staff(...)` there replaces both profiles of
 * `LODGE`.
 */
const anna = (fields: Item, more: ConceptValues = {}): ConceptValues => ({
  user_codes: [{ ...ANNA, ...fields }],
  ...more,
});

/**
 * OWNER has one area more than STAFF. This makes OFFICE the gain when a user or a profile gets
 * area 2.
 */
const LODGE: ConceptValues = {
  profiles: [
    { number: '001', name: 'STAFF', accessible_areas: [1] },
    { number: '002', name: 'OWNER', accessible_areas: [1, 2] },
  ],
  area_informations: [
    { number: '01', name: 'HALL' },
    { number: '02', name: 'OFFICE' },
  ],
};
/**
 * The list holds STAFF alone. As a backup it therefore lacks profile 002, which leaves a user who
 * has only that one without access.
 */
const staff = (fields: Item): ConceptValues => ({ profiles: [{ ...LODGE.profiles![0], ...fields }] });
/**
 * Has no `profile1`, so access does not depend on a profile here, and areas and rights are in the
 * user item itself.
 */
const small = (fields: Item): ConceptValues => ({ user_codes: [{ number: '0005', name: 'ANNA', ...fields }] });
const fob = (kf_serial: string): ConceptValues => ({ keyfobs: [{ number: '003', kf_serial, user_num: '00005' }] });

// The second value is the panel now, the third the backup that replaces it. With the guest, 1
// March plus a day is before 1 June, so access is over now, but the backup's 1 December brings it
// back. The small panel gains an area, Master and disarming: two are named, and the third becomes
// "and 1 more".
test.each<[string, ConceptValues, ConceptValues, Partial<Effects>]>([
  ['nothing has changed', users('5 ANNA'), users('5 ANNA'), {}],
  ['a code is known here, and else only in the cloud', anna({ code: '1234' }), anna({}), {}],
  ['somebody was deleted since', users('5 ANNA'), users('5 ANNA, 7 BEN'), { admitted: ['0007 BEN'] }],
  ['somebody was added since', users('5 ANNA, 7 INES'), users('5 ANNA'), { shutOut: ['0007 INES'] }],
  [
    'somebody was renamed or replaced since',
    users('5 MARIA'),
    users('5 LOPEZ'),
    { admitted: ['0005 LOPEZ'], shutOut: ['0005 MARIA'] },
  ],
  ['somebody had another number', users('5 BEN, 7 ANNA'), users('5 ANNA, 7 BEN'), {}],
  [
    'there was only one of two with the same name',
    users('5 ANNA, 7 ANNA'),
    users('5 ANNA'),
    { shutOut: ['0007 ANNA'] },
  ],
  ['one of two with the same name has moved', users('8 ANNA, 9 ANNA'), users('5 ANNA'), { shutOut: ['0009 ANNA'] }],
  ['nobody has a name', users('5, 7'), users('5, 9'), { admitted: ['User 0009'], shutOut: ['User 0007'] }],
  ['somebody was switched off since', anna({ active: 'N' }), anna({ active: 'Y' }), { admitted: ['0005 ANNA'] }],
  ['somebody was switched off then', anna({ active: 'Y' }), anna({ active: 'N' }), { shutOut: ['0005 ANNA'] }],
  ['somebody who was switched off is deleted', anna({ active: 'N' }), { user_codes: [] }, {}],
  [
    'the time of a guest was ended since',
    anna({ temp_user: 'Y', temp_date: '2026-03-01T00:00:00Z' }),
    anna({ temp_user: 'Y', temp_date: '2026-12-01T00:00:00Z' }),
    { admitted: ['0005 ANNA'] },
  ],
  [
    'a lost card was taken away since',
    anna({ credential_id: '' }),
    anna({ credential_id: '105001' }),
    { extended: ['0005 ANNA (former card)'] },
  ],
  ['a card was given since', anna({ credential_id: '105001' }), anna({ credential_id: '' }), {}],
  ['a profile was taken away since', anna({}), anna({ profile2: '002' }), { extended: ['0005 ANNA (Profile OWNER)'] }],
  ['a profile was given since', anna({ profile2: '002' }), anna({}), {}],
  [
    'a profile has lost an area since, and the users stay as they are',
    anna({}, staff({})),
    staff({ accessible_areas: [1, 2] }),
    { extended: ['0005 ANNA (Area OFFICE)'] },
  ],
  ['a profile was only renamed', anna({}, staff({ name: 'TEAM' })), staff({}), {}],
  [
    'an area was only renamed',
    anna({}),
    { area_informations: [{ number: '01', name: 'LOBBY' }, LODGE.area_informations![1]] },
    {},
  ],
  [
    'an area was replaced since',
    anna({}),
    { area_informations: list('1 VAULT', { armed_output: '5' }) },
    { extended: ['0005 ANNA (Area VAULT)'], dropped: ['Area 01 HALL (VAULT again)', 'Area 02 OFFICE'] },
  ],
  [
    'the only profile of a user was added since',
    anna({ profile1: '002' }),
    staff({}),
    { shutOut: ['0005 ANNA'], dropped: ['Profile 002 OWNER'] },
  ],
  [
    'a small panel: fewer areas and rights since',
    small({ areas: '1', user_level: '6', arm_only: true }),
    small({ areas: '1-2', user_level: '9', arm_only: false }),
    { extended: ['0005 ANNA (Area OFFICE, Master, and 1 more)'] },
  ],
  [
    'a lost key fob was replaced since',
    anna({}, fob('05000002')),
    anna({}, fob('05000001')),
    { admitted: ['Key Fob 003 05000001 (ANNA)'], shutOut: ['Key Fob 003 05000002 (ANNA)'] },
  ],
  [
    'the remote key was changed since',
    { remote_options: { crypt_key: 'NEW1' } },
    { remote_options: { crypt_key: 'OLD1' } },
    { admitted: ['whoever knows the former remote key'] },
  ],
  [
    'zones were renamed, added or replaced since',
    { zone_informations: [...list('1 LOBBY, 2 POOL, 9 BUILT-IN'), ...list('3 BAR', { serial_no: '02017777' })] },
    { zone_informations: list('1 HALL, 3 KITCHEN') },
    { dropped: ['Zone 0002 POOL', 'Zone 0003 BAR (KITCHEN again)'] },
  ],
])('a backup goes back to a panel: %s', (_, before, after, expected) => {
  // Stands for a zone that a restore cannot remove: zone 9 is missing in the backup, but must not
  // be told as dropped.
  const isDeleted = (_concept: string, { name }: Item) => name !== 'BUILT-IN';
  // The fixed day keeps the guest's case independent of the clock.
  const effects = effectsOf({ ...LODGE, ...before }, after, isDeleted, Date.parse('2026-06-01'));
  // The empty lists make a case fail on effects that it does not name, too.
  expect(effects).toEqual({ admitted: [], extended: [], shutOut: [], dropped: [], ...expected });
});
