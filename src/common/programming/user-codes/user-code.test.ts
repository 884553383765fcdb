/*
 * Checks that the editor's model writes to a user's record only what was really changed. The tests
 * set `selected` on a choice and then call `selectProfile` or `selectAreas`, as the model updates
 * the record only in those calls. Each test opens a record of its own, while the list of profiles
 * is shared and must stay untouched.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import type { UntypedRecord } from '@/common/api/resource';
import { UserCode } from './user-code';

afterEach(() => vi.unstubAllEnvs());

const profiles = ['001', '002', '003', '004', '005'].map((number) => ({ number, temp_code: number === '005' }));
/**
 * `profile2` lacks its leading zeros, so a needless rewrite to "002" would show up in a
 * comparison.
 */
const anna = (): UntypedRecord => ({
  number: '0012',
  profile1: '001',
  profile2: '2',
  profile3: '003',
  profile4: '',
  temp: '0',
  start_date: '2024-03-10T02:30:00Z',
  temp_date: '2024-05-01T00:00:00Z',
});
const open = (record: UntypedRecord) => UserCode(record, 'ZQ580', profiles);

// On 10 March 2024 the clocks in Chicago skip from 2:00 to 3:00, so the stored 02:30 doesn't exist
// there as local time.
describe.each(['America/Chicago', 'Europe/Paris', 'America/St_Johns'])('in %s', (zone) => {
  test('the days of a temporary user read as stored, and opening a user changes nothing', () => {
    vi.stubEnv('TZ', zone);
    const record = anna();
    const user = open(record);
    expect(user.temp_date).toEqual(new Date(2024, 4, 1));
    // Setting the same day again must keep the stored text, including its time of 02:30.
    user.start_date = new Date(user.start_date!);
    expect(record).toEqual(anna());
    user.temp_date = new Date(2024, 9, 27);
    expect(record.temp_date).toBe('2024-10-27T00:00:00.000Z');
  });
});

test('profiles fill the slots in the order of the list, and there are four', () => {
  const user = open(anna());
  const tick = (number: string, selected: boolean) => {
    user.profiles.find((profile) => profile.number === number)!.selected = selected;
    user.selectProfile();
    return ['profile1', 'profile2', 'profile3', 'profile4'].map((slot) => user.record[slot]);
  };
  expect(user.hasMaxProfiles(false)).toBe(false);
  // The slots are filled anew from the ticked profiles, so 003 moves up into the place of 002.
  expect(tick('002', false)).toEqual(['001', '003', '', '']);
  tick('002', true);
  expect(tick('004', true)).toEqual(['001', '002', '003', '004']);
  expect([user.hasMaxProfiles(false), user.hasMaxProfiles(true), user.hasMaxProfiles()]).toEqual([true, false, false]);
  // A fifth tick leaves the record as it was, because `selectProfile` returns before it writes.
  expect(tick('005', true)).toEqual(['001', '002', '003', '004']);
  expect(profiles[0]).not.toHaveProperty('selected');
});

test('a user is temporary as long as a temporary profile is ticked', () => {
  const user = open({ ...anna(), profile1: '005' });
  // Opening alone turns the stored `temp` "0" into "1", since 005 is a temporary profile.
  expect([user.isTempProfileSelected(), user.record.temp]).toEqual([true, '1']);
  user.profiles[4].selected = false;
  user.selectProfile();
  expect([user.isTempProfileSelected(), user.record.temp]).toEqual([false, '0']);
});

test.each([
  ['1-3,5', '1,2,3,5', ['01', '02', '03']],
  ['3-1,x,4-', '1,2,3', ['01', '02', '03']],
  [undefined, '', []],
])('areas %o are %o', (areas, listed, ticked) => {
  const user = UserCode({ areas }, 'ZN20', [{ number: '01' }, { number: '02' }, { number: '03' }, { number: '04' }]);
  expect(user.record.areas).toBe(listed);
  expect(user.areaList.filter((area) => area.selected).map((area) => area.number)).toEqual(ticked);
  user.areaList[3].selected = true;
  user.selectAreas();
  // The areas are rebuilt from the checkboxes, so the 5, which has none, is lost here. Unticking
  // 04 restores the first choice, and with it the text "1,2,3,5".
  expect(user.record.areas).toBe([...ticked, '04'].join(','));
  user.areaList[3].selected = false;
  user.selectAreas();
  expect(user.record.areas).toBe(listed);
});

test('a profile that is ticked and unticked leaves the others in their places', () => {
  // Ticking 005 packs the slots as 001, 003, 005. Unticking it must bring back 003 in the first
  // slot and the gap in the second.
  const first = { ...anna(), profile1: '003', profile2: '', profile3: '001', profile4: '' };
  const user = open({ ...first });
  for (const selected of [true, false]) {
    user.profiles[4].selected = selected;
    user.selectProfile();
  }
  expect(user.record).toEqual(first);
});
