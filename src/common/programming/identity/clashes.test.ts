/*
 * Plays two people who change the same programming: a colleague writes straight to the cloud while
 * a loaded panel still holds the older state. Sending from that panel is then expected either to
 * go through at once or to be refused with a text that tells what changed. A refusal must leave
 * nothing written, and repeating the same call must succeed, because the user has been told by
 * then. The first two tables are about names that show whether a number still means the same
 * thing, the last about fields that belong together.
 */
import type { ConceptKey } from '@/common/config/panel-concepts';
import { expect, test } from 'vitest';
import { findItem } from '../compare';
import { itemKeyOf } from '../item-keys';
import { programmingCloud } from '../testing';
import type { Item } from '../types';

/**
 * The first number is the item edited here, the second the one that the colleague also renames.
 * The edit leaves the name alone, so a difference in names comes from the colleague.
 */
const ZONES = { id: 5013, concept: 'zone_informations', edit: { chime_snd: '2' }, numbers: ['005', '007'] } as const;
const PROFILES = { id: 5001, concept: 'profiles', edit: { rearm_dly: '5' }, numbers: ['005', '006'] } as const;
const MANY_USERS = { id: 5002, concept: 'user_codes', edit: { active: 'N' }, numbers: ['0005', '0700'] } as const;
type List = typeof ZONES | typeof PROFILES | typeof MANY_USERS;
/** The names of the edited item and of another one. */
type Names = readonly [string, string];

/** Edits an item while a colleague changes the names. */
async function editWhile({ id, concept, edit, numbers }: List, before: Names, after: Names) {
  const cloud = await programmingCloud();
  async function rename(names: Names): Promise<void> {
    for (const [place, name] of names.entries())
      await cloud.me('PUT', `apiUrl/v2/panels/${id}/${concept}/${numbers[place]}`, { [itemKeyOf(concept)!]: { name } });
  }
  // The order matters: the panel is loaded between the two renames, so it knows the first names
  // while the cloud already has the second.
  await rename(before);
  const panel = await cloud.loadPanel(id, [concept]);
  await rename(after);
  const [number] = numbers;
  Object.assign(findItem(panel[concept], 'number', number)!, edit);
  // Handed out as a function because the tests send twice: the first call may be refused, the
  // second repeats it with the edit still in place.
  return { ...cloud, send: () => panel.sendProgramming(concept, false, false, number) };
}

// In the zone and profile rows, the old name turns up under the other number or the two names
// trade places, which speaks for another thing under the number. For a user, a new name alone is
// enough: ANNA becoming ANN is told too.
test.each<[string, List, Names, Names, string]>([
  ['swaps two zones', ZONES, ['HALL', 'ATTIC'], ['ATTIC', 'HALL'], 'Zone 005 HALL is now ATTIC'],
  ['gives a zone another number', ZONES, ['HALL', 'ATTIC'], ['SPARE', 'HALL'], 'Zone 005 HALL is now SPARE'],
  ['swaps two profiles', PROFILES, ['STAFF', 'OWNER'], ['OWNER', 'STAFF'], 'Profile 005 STAFF is now OWNER'],
  [
    'renames or replaces one of many users',
    MANY_USERS,
    ['ANNA', 'BEN'],
    ['ANN', 'BEN'],
    'User Code 0005 ANNA is now ANN',
  ],
  ['swaps two of many users', MANY_USERS, ['ANNA', 'BEN'], ['BEN', 'ANNA'], 'User Code 0005 ANNA is now BEN'],
])('if a colleague %s, edits reach the other one only when that is known', async (_, list, before, after, told) => {
  const { send, writes } = await editWhile(list, before, after);
  await expect(send()).rejects.toThrow(told);
  // The colleague's own requests have run by now, so this list has to leave them out for the check
  // to hold.
  expect(writes()).toEqual([]);
  await send();
  expect(writes()).toHaveLength(1);
});

// Here the old name gives no sign of having moved. In the last row HALL was under 007 from the
// start, so finding it there afterwards proves nothing about 005.
test.each<[string, List, Names, Names]>([
  ['renames a sensor', ZONES, ['HALL', 'ATTIC'], ['LOBBY', 'ATTIC']],
  ['gives another zone the same name', ZONES, ['HALL', 'ATTIC'], ['HALL', 'HALL']],
  ['renames one of two zones with the same name', ZONES, ['HALL', 'HALL'], ['LOBBY', 'HALL']],
])('edits are sent at once if a colleague only %s', async (_, list, before, after) => {
  const { send, writes } = await editWhile(list, before, after);
  await send();
  expect(writes()).toHaveLength(1);
});

/**
 * The date is a Monday, and the expected texts show the hours as they stand in UTC: 10:00Z is told
 * as 10:00 AM.
 */
const MONDAY = { mon_open: '2000-01-03T08:00:00Z', mon_close: '2000-01-03T18:00:00Z' };
// After the number come the first state, the colleague's fields and the user's. The user changes
// one field of a group that the colleague changed as well. Merged field by field, the schedule
// would open at 10:00 as the colleague wants and close at 20:00 as the user wants, which neither
// of them chose.
test.each<[string, ConceptKey, string, Item, Item, Item, string]>([
  [
    'the times of a day',
    'time_schedules',
    '001',
    MONDAY,
    { mon_open: '2000-01-03T10:00:00Z', mon_close: '2000-01-03T14:00:00Z' },
    { mon_close: '2000-01-03T20:00:00Z' },
    'Monday of Schedule 001 OPENING HOURS is now Mon 10:00 AM to Mon 2:00 PM',
  ],
  [
    'the address of a receiver',
    'communication_paths',
    '01',
    { rec_ip: '203.0.113.1', rec_port: '03000' },
    { rec_ip: '203.0.113.9', rec_port: '04000' },
    { rec_port: '05000' },
    'Receiver of Communication Path 01 is now Receiver IP 203.0.113.9, Receiver Port 04000',
  ],
  [
    'the addresses in a record',
    'network_options',
    '',
    { dhcp: 'N', local_ip: '10.0.0.5', gateway: '10.0.0.1' },
    { local_ip: '10.1.0.5', gateway: '10.1.0.1' },
    { gateway: '10.0.0.2' },
    'Address of Network Options is now Local IP 10.1.0.5, Gateway 10.1.0.1',
  ],
  [
    'the sensor of a zone',
    'zone_informations',
    '006',
    { wireless: 'Y', serial_no: '02000001' },
    { serial_no: '02000002' },
    { serial_no: '02000003' },
    'Transmitter of Zone 006 ZONE 6 is now Serial Number 02000002',
  ],
])('nobody gets a mixture of what two people made of %s', async (...[, concept, number, first, theirs, mine, told]) => {
  const { loadPanel, me, writes } = await programmingCloud();
  // Network options are a single record without a number, so the empty text adds nothing to the
  // path.
  const path = `apiUrl/v2/panels/5001/${concept}${number && `/${number}`}`;
  const put = (fields: Item) => me('PUT', path, { [itemKeyOf(concept) ?? concept]: fields });
  await put(first);
  const panel = await loadPanel(5001, [concept]);
  // Looked up anew at each call, so the last check sees what the panel holds after sending, even
  // if the list was replaced.
  const edited = () => (number ? findItem(panel[concept as 'user_codes'], 'number', number)! : panel.network_options!);
  await put(theirs);
  Object.assign(edited(), mine);
  await expect(panel.sendProgramming(concept)).rejects.toThrow(told);
  expect(writes()).toEqual([]);
  await panel.sendProgramming(concept);
  // The user's version wins as a whole: the schedule is back to opening at 08:00 and closes at
  // 20:00, with nothing left of the colleague's 10:00.
  expect(edited()).toMatchObject({ ...first, ...mine });
});
