/*
 * Turns the profiles and areas of a user into cards with checkboxes. A tick writes to the choice
 * itself and then calls the user's own method for the change.
 */
import type { userCodeFields } from '@/common/programming/user-codes/fields';
import type { Choice, UserCode } from '@/common/programming/user-codes/user-code';
import { SLOTS } from '@/common/programming/user-codes/user-code';
import type { Part } from '../profiles/parts';

const tick = (choice: Choice, isClosed: boolean, changed: () => void) => ({
  name: `choice ${choice.number}`,
  label: `${choice.number} ${String((choice.name ?? '') as string).toUpperCase()}`,
  isOn: choice.selected,
  isClosed,
  // The choice is set first, so that `changed` already finds the new state.
  turn(isOn: boolean) {
    choice.selected = isOn;
    changed();
  },
});

/**
 * Linked profiles are closed whether ticked or not. The empty array in `note` vanishes in
 * `flat()`, so without a full user or linked profiles the note is empty.
 */
const profiles = (user: UserCode): Part => ({
  title: 'Select Profiles for this User',
  ticks: user.profiles.map((one) =>
    tick(one, Boolean(one.linked_profile_id) || user.hasMaxProfiles(one.selected), user.selectProfile),
  ),
  empty: 'This system has no profiles',
  note: [
    user.hasMaxProfiles(false) ? `Maximum number (${SLOTS.length}) of profiles selected` : [],
    user.profiles
      .filter(({ linked_profile_id }) => linked_profile_id)
      .map(({ number }) => `Profile ${number} can only be added through Hearthview Access`),
  ]
    .flat()
    .join('. '),
});

/**
 * Areas are never closed, as they have neither a maximum nor links here.
 */
const areas = (user: UserCode): Part => ({
  title: 'Select Areas for this User',
  ticks: user.areaList.map((one) => tick(one, false, user.selectAreas)),
  empty: 'This system has no areas',
});

/** What a user gets access to, as cards with checkboxes. */
export const partsOf = (user: UserCode, fields: ReturnType<typeof userCodeFields>): Part[] => [
  ...(fields.profiles ? [profiles(user)] : []),
  ...(fields.areas ? [areas(user)] : []),
];
