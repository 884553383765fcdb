/*
 * Checks what `planOn` would send to another system after an edit here, and whom `choicesOn`
 * offers when the person there is not clear. `planned` lays the edits over the user as they were,
 * plans against a simple stand-alone object and turns the result into one line of text, which the
 * tables compare. The same MARIA has number 0005 here and other numbers there, and STAFF is 002
 * here but 003 there, so anything matched by number alone would show in that line.
 */
import type { OfferedPanel } from '@/common/programming/multi-panel/multi-panel-service';
import { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';
import { expect, test } from 'vitest';
import { choicesOn, planOn } from './plan';

const STAFF = { number: '002', name: 'STAFF' };
const OWNER = { number: '001', name: 'OWNER' };
const MARIA = { number: '0005', name: 'MARIA', profile1: '001', active: 'Y' };

function own(profiles: Item[] = [OWNER, STAFF]): Panel {
  const panel = new Panel(null, 'ZQ580', 212);
  panel.setConcept('profiles', profiles);
  // TESS WOOD must be known here, too. If 0005 is TESS WOOD on the other system, `isOther` counts
  // one of that name here and one there, so she is not offered as a renamed MARIA.
  panel.setConcept('user_codes', [MARIA, { number: '0009', name: 'TESS WOOD' }]);
  return panel;
}
/**
 * The empty `rest` matters: with an entry for `user_codes` in it, `meantOn` would treat the list
 * as unread and nothing would be planned.
 */
const system = (users: Item[], more: object = {}) =>
  ({
    hardware_family: 'ZQ580',
    software_version: '212',
    rest: {},
    user_codes: users,
    profiles: [
      { number: '001', name: 'OWNER' },
      { number: '003', name: 'STAFF' },
    ],
    ...more,
  }) as unknown as OfferedPanel;
/**
 * Inactive there though MARIA is active here: a plan that sent fields nobody edited would show
 * active=Y.
 */
const there = (number: string, more: Item = {}) => ({ number, name: 'MARIA', profile1: '001', active: 'N', ...more });

/** What another system gets if this was edited here: "UPDATE 0012 code: MARIA (0012): new code". */
function planned(panel: OfferedPanel, edits: Item, before = MARIA, added?: ReadonlySet<unknown>): string {
  const user: Item = { ...before, ...edits };
  const {
    verb = 'nothing',
    number = '',
    data,
    text,
    problems,
    doubt,
  } = planOn(panel, {
    panel: own(),
    user,
    before,
    added,
    hasFreeNumber: true,
  });
  // Fields that are sent empty are left out of the text, so these rows don't show which ones are
  // cleared.
  const fields = Object.entries(data).flatMap(([field, value]) => (value === '' ? [] : `${field}=${String(value)}`));
  // Problems replace the whole line, so a row that expects one says nothing about the verb or the
  // data.
  return problems.join(' ') || [verb, number, fields.join(' '), `| ${text}`, doubt].filter(Boolean).join(' ');
}

// An edit of access sends all of it: adding STAFF as profile2 also sends the unchanged profile1,
// and 002 becomes 003. The dates of a temporary user belong together as well, but `pick` drops
// those that are undefined, which leaves temp_date and temp.
test.each<[string, Item[], Item, string]>([
  ['a new code', [there('0012')], { code: '4712' }, 'UPDATE 0012 code=4712 | MARIA (0012): new code'],
  ['a new name', [there('0012')], { name: 'MARIA PAZ' }, 'UPDATE 0012 name=MARIA PAZ | MARIA (0012): new name'],
  [
    'a name that is there already',
    [there('0012', { name: 'MARIA PAZ' })],
    { name: 'MARIA PAZ', active: 'N' },
    'UPDATE 0012 name=MARIA PAZ active=N | MARIA PAZ (0012): new name, inactive',
  ],
  [
    'another profile, which has another number there',
    [there('0012')],
    { profile2: '002' },
    'UPDATE 0012 profile1=001 profile2=003 | MARIA (0012): access to OWNER, STAFF',
  ],
  [
    'a temporary profile',
    [there('0012')],
    { temp: '1', temp_date: '2026-07-01' },
    'UPDATE 0012 temp_date=2026-07-01 temp=1 | MARIA (0012): temporary, with these dates',
  ],
  ['nothing', [there('0012')], {}, 'nothing | MARIA (0012) is there'],
  ['a new code for one of two', [there('0012'), there('0013')], { code: '4712' }, 'Choose who is meant.'],
  [
    'a new code for who has a card',
    [there('0012', { credential_id: '7' })],
    { code: '1' },
    'The new code would replace the card of MARIA there.',
  ],
  [
    'a new code for who is not there, but her number is: she may have another name there',
    [there('0005', { name: 'MARIA KING' })],
    { code: '4712' },
    'Choose who is meant.',
  ],
  [
    'a new code for who is not there, but somebody unknown with a similar name',
    [there('0031', { name: 'MARIA KING' })],
    { code: '4712' },
    'Choose who is meant.',
  ],
  [
    'a new code for who is not there, and somebody else has her number',
    [there('0005', { name: 'TESS WOOD' })],
    { code: '4712' },
    'nothing | MARIA is not there',
  ],
  ['a new name for who is not there', [], { name: 'PAZ' }, 'nothing | MARIA is not there'],
])('only what was edited here changes for the same person on another system: %s', (_, users, edits, expected) => {
  expect(planned(system(users), edits)).toBe(expected);
});

test.each<[string, Item, object, string]>([
  ['with a code', { code: '4712' }, {}, 'ADD name=MARIA profile1=001 active=Y code=4712 | MARIA is new there: OWNER'],
  ['without one', { name: 'PAZ' }, {}, 'Type the code again to send it there, as codes are never read.'],
  [
    'inactive, which is unknown there',
    { code: '4712', active: 'N' },
    { software_version: '171' },
    'The code would be valid there, as the system knows no inactive users. Untick it.',
  ],
])('who is edited here can be added to another system: %s', (_, edits, more, expected) => {
  // The id 5003 is in `added`, so somebody who is not there gets a whole record instead of the
  // text that they are missing. Their number here is not part of it.
  expect(planned(system([], { id: 5003, ...more }), edits, MARIA, new Set([5003]))).toBe(expected);
});

test('who is not clear is chosen by the user, also whether somebody new has the name of another one', () => {
  const panel = system([there('0012'), there('0013', { profile1: '003' })]);
  const edited = { panel: own(), user: { ...MARIA, code: '1' }, before: MARIA, hasFreeNumber: true };
  expect(choicesOn(panel, edited)).toEqual([
    { value: 'MARIA (0012)', label: 'MARIA (0012), OWNER' },
    { value: 'MARIA (0013)', label: 'MARIA (0013), STAFF' },
    { value: 'new', label: expect.any(String) },
  ]);
  panel.meant = 'MARIA (0013)';
  expect(planned(panel, { code: '1' })).toMatch(/^UPDATE 0013/);

  // With two MARIAs here, `mostClear` is 0, so even a single MARIA there has to be chosen.
  const twice = own();
  twice.setConcept('user_codes', [MARIA, { ...MARIA, number: '0006' }]);
  const other = { ...edited, panel: twice };
  expect(planOn(system([there('0012')]), other).problems).toEqual(['Choose who is meant.']);

  // Only the former name MARIA finds 0012, so `all` has one entry and `sure` has none. The
  // difference is enough to ask.
  const renamed = { ...edited, before: { ...MARIA, name: 'TESS' }, formerNames: ['MARIA', 'TESS'] };
  const tess = { ...renamed, user: { ...renamed.before, code: '1' } };
  expect(planOn(system([there('0012')]), tess).problems).toEqual(['Choose who is meant.']); // or another person

  // One MARIA besides junior is known here. Against two there, 1 >= 2 fails, so one of them may be
  // junior and the user must choose. Against one there, 1 >= 1 holds: that is the other MARIA, and
  // junior is not there.
  const junior = { ...MARIA, number: '0020', name: 'MARIA JR' }; // had the name of another MARIA before
  expect(planned(system([there('0012'), there('0013')]), { code: '1' }, junior)).toBe('Choose who is meant.');
  expect(planned(system([there('0012')]), { code: '1' }, junior)).toMatch('MARIA JR is not there');

  // `meant` still says MARIA (0013), which nobody there is called now. The old choice lapses, and
  // 0012 is the only match left.
  panel.user_codes![1].name = 'MARIA KING'; // the successor of who was chosen
  expect(planned(panel, { code: '1' })).toMatch(/^UPDATE 0012/);

  // Without `before` no match is ever clear, so one namesake is enough to ask. Choosing `new`
  // skips the search and leads to an ADD.
  const one = system([there('0012')]);
  const created = { name: 'MARIA', code: '1', profile1: '002' };
  expect(planOn(one, { panel: own(), user: created, hasFreeNumber: true }).problems).toEqual(['Choose who is meant.']);
  one.meant = 'new';
  expect(planOn(one, { panel: own(), user: created, hasFreeNumber: true })).toMatchObject({ verb: 'ADD' });
});

test.each<[string, object, Item, string]>([
  [
    'lacks the profile',
    { profiles: [{ number: '001', name: 'OWNER' }] },
    { profile2: '002' },
    'It has no STAFF. Choose what MARIA gets there.',
  ],
  [
    'has another profile with its number',
    { name: 'Mill', profiles: [{ number: '002', name: 'CLEANERS' }] },
    { profile2: '002' },
    'UPDATE 0012 profile1=002 | MARIA (0012): access to CLEANERS Mill has no STAFF, so MARIA gets CLEANERS there.',
  ],
  [
    'has given another profile with its number before',
    {
      name: 'Mill',
      profiles: [
        { number: '001', name: 'CLEANERS' },
        { number: '003', name: 'STAFF' },
      ],
    },
    { profile1: '002' },
    'UPDATE 0012 profile1=003 | MARIA (0012): access to STAFF Mill has no OWNER, so MARIA gets STAFF there.',
  ],
  [
    'gets another one, which was chosen for it',
    { profiles: [{ number: '002', name: 'CLEANERS', selected: true }] },
    {},
    'UPDATE 0012 profile1=002 | MARIA (0012): access to CLEANERS',
  ],
  [
    'knows no inactive users',
    { software_version: '171' },
    { active: 'N' },
    'The code would stay valid there, as the system knows no inactive users. Untick it, and delete the user there.',
  ],
  [
    'knows no temporary users',
    { software_version: '172' },
    { temp_user: 'Y' },
    'The code would stay valid there, as the system knows no temporary users. Untick it, and delete the user there.',
  ],
  [
    'knows no inactive users, but that was not edited',
    { software_version: '171' },
    { code: '1' },
    'UPDATE 0012 code=1 | MARIA (0012): new code',
  ],
])('what a system can not take is known before anything is sent: it %s', (_, more, edits, expected) => {
  // A problem keeps the change from being planned as sendable, while a doubt is only added to a
  // normal UPDATE. Version 171 is below the 172 that inactive users need, but this is a problem
  // only if `active` is among the edited fields: a new code alone goes through.
  expect(planned(system([there('0012')], more), edits)).toBe(expected);
});

test.each([
  ['some areas, which are found by their names', 'AREA', '1', '2'],
  ['all areas', 'AREA', '1,2,3,4,5,6', '1,2,3,4,5,6'],
  ['no areas, as the system has none', 'HOME', '1,2', '1,2'],
])('on small systems access means %s', (_, arming_system, areas, expected) => {
  const panel = new Panel(null, 'ZN40', 212);
  panel.setConcept('area_informations', [{ number: '01', name: 'SHOP' }]);
  // SHOP is area 1 here and area 2 there, so access to 1 must arrive as 2.
  const area_informations = [
    { number: '01', name: 'FLAT' },
    { number: '02', name: 'SHOP' },
  ];
  const small = system([], { hardware_family: 'ZN20', arming_system, area_informations });
  const user = { name: 'MARIA', code: '1', areas, isNew: true };
  expect(planOn(small, { panel, user, hasFreeNumber: true }).data.areas).toBe(expected);
});
