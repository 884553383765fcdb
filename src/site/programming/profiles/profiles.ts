import { log } from '@/common/lib/log';
import type { Panel } from '@/common/programming/panel';
import { isLinked } from '@/common/programming/sequence';
import type { Item } from '@/common/programming/types';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';

export const mayEditProfile = (profile: Item): boolean =>
  UserService.canEditProgramming() && UserService.canEditProfiles() && !isLinked(profile);

export const mayAddProfiles = (): boolean => mayEditProfile({}) && UserService.canAddProgramming();

/** True when the panel has it no more. */
export async function deleteProfile(panel: Panel, profile: Item): Promise<boolean> {
  try {
    await panel.deleteItem('profiles', profile, false);
  } catch (json) {
    log.debug('A profile was not deleted', json);
    alerts.push({
      type: 'error',
      text: 'Error occurred when attempting to Delete a profile from the system.',
      json,
    });
    return false;
  }
  alerts.push({ type: 'success', text: `Profile ${profile.number} was deleted from the system` });
  return true;
}
