import { hasZonesOnly, isLargePanel } from '@/common/config/panel-models';
import { sameId } from '@/common/lib/model';
import { armsByAreas } from '../arming';
import { PanelCapabilitiesService, type PanelRecord } from '../capabilities';
import type { Panel } from '../panel';
import { isLinked } from '../sequence';
import type { Item } from '../types';
import { isTemporary, SLOTS } from './user-code';

// What happens to the record of a user code around its editor.

const MASTER = '9';
const STANDARD = '6';
export const isMaster = ({ user_level }: Item): boolean => user_level === MASTER;

/** Without it a user has the level that the record had, if that was no master's. */
export function setMaster(user: Item, isOn: boolean, before?: unknown): void {
  user.user_level = isOn ? MASTER : before && before !== MASTER ? before : STANDARD;
  if (isOn) Object.assign(user, { arm_only: false, temp: false });
}

export const heldProfiles = ({ profiles }: Panel, user: Item): Item[] =>
  (profiles ?? []).filter(({ number }) => SLOTS.some((slot) => sameId(user[slot], number)));

/** One of the user's profiles belongs to the customer's end-user app: the user is managed there. */
export const isLinkedUser = (panel: Panel, user: Item): boolean => heldProfiles(panel, user).some(isLinked);

/** On top of what the panel gives a new user. Only the phone begins with a master. */
export function beginUser(panel: Panel, user: Item, where: 'phone' | 'site'): void {
  if ('areas' in user) {
    if (hasZonesOnly(panel.panel_model)) user.areas = '1';
    else if (!armsByAreas(panel)) user.areas = '1-6';
  }
  if (where === 'phone' && user.user_level) user.user_level = MASTER;
  if (user.profile1) user.profile1 = ''; // it may be one that only the end-user app gives
}

/** The cloud tells placeholders in place of code and PIN. What is not typed anew isn't sent: the panel keeps its own. */
export function openUser(user: Item): void {
  delete user.code;
  delete user.user_pin;
  user.code_fill = 'F';
}

function clear(user: Item, ...fields: string[]): void {
  for (const field of fields) if (user[field]) user[field] = '';
}

/** Before it is sent or saved: an empty code would take the panel's away, and a period that doesn't hold goes. */
export function finishUser(panel: Panel, entry: PanelRecord, user: Item): void {
  if (!user.isNew) for (const field of ['code', 'user_pin']) if (!user[field]) delete user[field];
  if (user.isNew && !PanelCapabilitiesService.canSendCodeToLocks(panel, user)) user.snd_to_lks = 'N';
  if (!isLargePanel(entry) || !panel.profiles || heldProfiles(panel, user).some(isTemporary)) return;
  if (!PanelCapabilitiesService.userCodeSupportsTempOption(entry)) clear(user, 'temp_date', 'expiretime');
  if (user.temp_user === 'N') clear(user, 'start_date', 'temp_date');
}
