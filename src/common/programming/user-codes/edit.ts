import { hasZonesOnly, isLargePanel } from '@/common/config/panel-models';
import { sameId } from '@/common/lib/model';
import { armsByAreas } from '../arming';
import { PanelCapabilitiesService, type PanelRecord } from '../capabilities';
import { CODES, isStars } from '../compare';
import type { Panel } from '../panel';
import { isLinked } from '../sending/sequence';
import type { Item } from '../types';
import { isTemporary, SLOTS } from './user-code';

// Functions for the record of a user code, before and after it is edited.

const MASTER = '9';
const STANDARD = '6';
export const isMaster = ({ user_level }: Item): boolean => user_level === MASTER;
/** Large panels store `temp` as "1", for users with a temporary profile. */
export const isTemporaryUser = ({ temp_user, temp }: Item): boolean => temp_user === 'Y' || Number(temp) === 1;

/** Sets or removes the master level. Without it, the user gets the previous level, if that was not the master level. */
export function setMaster(user: Item, isOn: boolean, before?: unknown): void {
  user.user_level = isOn ? MASTER : before && before !== MASTER ? before : STANDARD;
  if (isOn) Object.assign(user, { arm_only: false, temp: false });
}

export const heldProfiles = ({ profiles }: Panel, user: Item): Item[] =>
  (profiles ?? []).filter(({ number }) => SLOTS.some((slot) => sameId(user[slot], number)));

/** Whether one of the user's profiles belongs to the customer's end-user app. The user is then managed in that app. */
export const isLinkedUser = (panel: Panel, user: Item): boolean => heldProfiles(panel, user).some(isLinked);

/**
 * Whether the user opens doors with a card. The code is then the number that the card's reader sends: with another code,
 * the card would open nothing.
 */
export const hasCard = ({ credential_id, isNew }: Item): boolean => !isNew && Number(credential_id) > 0;

/** Sets further first values of a new user. Only the phone begins with the master level. */
export function beginUser(panel: Panel, user: Item, where: 'phone' | 'site'): void {
  if ('areas' in user) {
    if (hasZonesOnly(panel.panel_model)) user.areas = '1';
    else if (!armsByAreas(panel)) user.areas = '1-6';
  }
  if (where === 'phone' && user.user_level) user.user_level = MASTER;
  if (user.profile1) user.profile1 = ''; // it may be a profile that only the end-user app can assign
}

/**
 * The cloud sends placeholders in place of code and PIN. This removes them, so that the panel keeps its own unless the
 * user types new ones.
 */
export function openUser(user: Item): void {
  for (const field of CODES) delete user[field];
  user.code_fill = 'F';
}

function clear(user: Item, ...fields: string[]): void {
  for (const field of fields) if (user[field]) user[field] = '';
}

/**
 * To be called before a user is sent or saved. Removes empty codes and stars, which would replace those on the panel,
 * and dates that don't apply.
 */
export function finishUser(panel: Panel, entry: PanelRecord, user: Item): void {
  if (!user.isNew) for (const field of CODES) if (isStars(user[field])) delete user[field];
  if (user.isNew && !PanelCapabilitiesService.canSendCodeToLocks(panel, user)) user.snd_to_lks = 'N';
  if (!isLargePanel(entry) || !panel.profiles || heldProfiles(panel, user).some(isTemporary)) return;
  if (!PanelCapabilitiesService.userCodeSupportsTempOption(entry)) clear(user, 'temp_date', 'expiretime');
  if (user.temp_user === 'N') clear(user, 'start_date', 'temp_date');
}
