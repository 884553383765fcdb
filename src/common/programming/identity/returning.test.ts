/*
 * Checks that edits which come back after a new sign-in still know whom they were made for. A run
 * edits an item, turns the edits into text and opens the panel twice more with them, while a
 * colleague changes it before they return or once they are back in a form. If the item or
 * something it refers to means another one by then, the first sending has to fail with that news
 * and write nothing, and the second has to go through.
 */
import type { ConceptKey } from '@/common/config/panel-concepts';
import { fromText, toText } from '@/common/lib/as-text';
import { copy } from '@/common/lib/model';
import { noteRead } from '@/common/lib/record-edits';
import { enableAutoUnmount, mount } from '@vue/test-utils';
import { Quasar } from 'quasar';
import { afterEach, expect, test } from 'vitest';
import { reactive } from 'vue';
import { findItem } from '../compare';
import { editedItem } from '../form/edited-item';
import PanelEntity from '../form/panel-entity.vue';
import { applyEdits, type ItemEdits, unsentEdits } from '../item-edits';
import { itemKeyOf } from '../item-keys';
import { programmingCloud } from '../testing';
import type { Item } from '../types';
import { shareSight } from './sight';

enableAutoUnmount(afterEach);

interface Thing {
  readonly concept: ConceptKey;
  readonly number: string;
}
const user = (number: string): Thing => ({ concept: 'user_codes', number });
const profile = (number: string): Thing => ({ concept: 'profiles', number });
const SCHEDULE: Thing = { concept: 'time_schedules', number: '001' };
const DOOR: Thing = { concept: 'device_informations', number: '02' };
const AREA: Thing = { concept: 'area_informations', number: '05' };
const CONCEPTS = [
  ...[user(''), profile(''), SCHEDULE, DOOR, AREA].map(({ concept }) => concept),
  'output_groups',
] as const;

type Call = (method: string, thing: Thing, item?: Item) => Promise<unknown>;
/** What a colleague does meanwhile. */
type Change = (call: Call) => unknown;
/**
 * The new item gets the number of the deleted one, as `act` puts `thing` into the body. Whatever
 * referred to that number now means the new item.
 */
const replace =
  (thing: Thing, next: Item): Change =>
  async (call) => {
    await call('DELETE', thing);
    await call('POST', thing, next);
  };
const INES = replace(user('0008'), { name: 'INES PARK', code: '4242', profile1: '001' });
const TEMPORARY = { temp_user: 'Y' };

/**
 * Without `told`, the edits have to go out at once. The message names what the user saw, not what
 * they typed: a USER 8 renamed to TOM is still "USER 8 is now INES PARK". A reference that the
 * edit removes counts too: user 0002 changes to profile 001, but hears of the replaced 002.
 */
const CASES: readonly [what: string, Thing, edit: Item, Change, told?: string][] = [
  ['a user was replaced', user('0008'), TEMPORARY, INES, 'USER 8 is now INES PARK'],
  [
    'a profile was replaced',
    profile('002'),
    { rearm_dly: '7' },
    replace(profile('002'), { name: 'GUESTS' }),
    'now GUESTS',
  ],
  ['a schedule was replaced', SCHEDULE, { door_ids: [3] }, replace(SCHEDULE, { name: 'CLEANERS' }), 'is now CLEANERS'],
  ['a renamed user was replaced', user('0008'), { name: 'TOM' }, INES, 'USER 8 is now INES PARK'],
  [
    'a user has another number',
    user('0008'),
    TEMPORARY,
    async (call) => {
      // USER 8 is deleted before 0060 gets that name. The name was not at 0060 when the user
      // looked, so it counts as a move.
      await INES(call);
      await call('POST', user('0060'), { name: 'USER 8', code: '4343' });
    },
    'is now INES PARK, and USER 8 has the number 0060',
  ],
  ['only others were replaced', user('0009'), TEMPORARY, INES],
  [
    'the panel has got the new name',
    user('0008'),
    { ...TEMPORARY, name: 'TOM' },
    (call) => call('PUT', user('0008'), { name: 'TOM' }),
  ],
  ...(
    [
      ['the profile of a user', user('0007'), { profile1: '002' }, profile('002'), 'STAFF'],
      ['a profile that a user loses', user('0002'), { profile1: '001' }, profile('002'), 'STAFF'],
      ['the private door of a profile', profile('003'), { private_doors: [2] }, DOOR, 'MAIN DOOR'],
      ['an area that a profile loses', profile('003'), { armable_areas: [1, 2] }, AREA, 'AREA 5'],
      ['the door of a schedule', SCHEDULE, { door_ids: [2] }, DOOR, 'MAIN DOOR'],
    ] as const
  ).map(([what, thing, edit, chosen, name]): (typeof CASES)[number] => [
    `${what} was replaced`,
    thing,
    edit,
    replace(chosen, { name: 'ANNEX', tipe: '1' }),
    `${name} is now ANNEX`,
  ]),
];
/** Edits come back to the panel's list, or to the editor of an item. That of a user has a copy. */
const RUNS = CASES.flatMap((one, place) =>
  [true, false].flatMap((isInList) =>
    (place < 2 ? [false, true] : [false]).map((isOpen) => [...one.slice(0, 1), isInList, isOpen, one] as const),
  ),
);

test.each(RUNS)(
  'edits come back for whom they were made: %s (in the list: %s, form open: %s)',
  async (_, isInList, isOpen, one) => {
    const [, { concept, number }, edit, change, told = 'sent'] = one as (typeof CASES)[number];
    const { loadPanel, me, calls, writes } = await programmingCloud();

    /** Opens the panel with the item's form, and puts the edits back. */
    async function open(edits?: unknown) {
      const panel = await loadPanel(5001, [...CONCEPTS]);
      const list = panel[concept as 'user_codes']!;
      const find = () => findItem(list, 'number', number)!;
      if (isInList) for (const typed of (edits ?? []) as ItemEdits[]) applyEdits(panel, typed);
      // The editor of a user works on a copy, and the list gets it only on sending. Edits in the
      // list have to be in the row itself, where `unsentEdits` looks for them.
      const isCopy = !isInList && concept === 'user_codes';
      const item = isCopy ? reactive(copy(find())) : find();
      noteRead(item);
      const record = editedItem(panel, concept, item);
      if (!isInList && edits) record.put(edits);
      mount(PanelEntity, { props: { panel, concept, entity: item }, global: { plugins: [Quasar as never] } });
      return {
        item,
        // Going through text cuts the tie to the objects of this opening. What the user saw is
        // remembered by object, so the next opening can know it only from what was kept with the
        // edits.
        keep: () =>
          fromText(toText(isInList ? unsentEdits(panel, [concept]) : record.take(Object.keys(record.changes())))),
        async send(): Promise<string> {
          const sent = isCopy ? copy(item) : item;
          // The copy must know what the user saw before it takes the row's place. Both then share
          // one record, so news told about the copy also counts as told for `item`, and the next
          // copy can be sent.
          shareSight(item, sent);
          if (isCopy) list.splice(list.indexOf(find()), 1, sent);
          return panel.sendProgramming(concept, false, false, number).then(
            () => 'sent',
            ({ message }: Error) => message,
          );
        },
      };
    }
    async function act(): Promise<void> {
      await change((method, thing, item) => {
        const path = method === 'POST' ? thing.concept : `${thing.concept}/${thing.number}`;
        return me(method, `apiUrl/v2/panels/5001/${path}`, { [itemKeyOf(thing.concept)!]: { ...thing, ...item } });
      });
    }

    const before = await open();
    Object.assign(before.item, edit);
    const typed = before.keep();
    if (!isOpen) await act();
    const again = await open(typed);
    // Unless the form is open during the change, `again` was already read with the replacement in
    // it. Its edits must pass on what was seen at the first opening, not what its own lists say.
    const after = await open(again.keep()); // the session has ended twice
    if (isOpen) await act();
    calls.length = 0;
    expect(await after.send()).toContain(told);
    expect(writes()).toHaveLength(told === 'sent' ? 1 : 0);
    // The user is told only once, so sending again means that they still want it.
    if (told !== 'sent') await after.send();
    expect(writes()).toHaveLength(1);
  },
);
