/*
 * Decides who may edit or add profiles, and deletes a profile after asking about what would be
 * lost with it.
 */
import { namedDeletion } from '@/common/programming/deleting';
import type { Panel } from '@/common/programming/panel';
import { askForLosses } from '@/common/programming/identity/holders';
import { isLinked } from '@/common/programming/sending/sequence';
import type { Item } from '@/common/programming/types';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';

/**
 * A linked profile can't be edited, whatever rights the user has.
 */
export const mayEditProfile = (profile: Item): boolean =>
  UserService.canEditProgramming() && UserService.canEditProfiles() && !isLinked(profile);

/**
 * The empty object stands for a profile that does not exist yet, so the rights for editing are
 * needed as well.
 */
export const mayAddProfiles = (): boolean => mayEditProfile({}) && UserService.canAddProgramming();

export async function deleteProfile(panel: Panel, profile: Item): Promise<void> {
  // If this rejects, the deletion below is never started.
  await askForLosses(panel, 'profiles', profile);
  const deleting = panel.deleteItem('profiles', profile, false);
  const text = 'Error occurred when attempting to Delete a profile from the system.';
  // Waits for the deletion begun above. A failure skips the message of success.
  await namedDeletion(panel, 'profiles', profile, text, deleting);
  alerts.push({ type: 'success', text: `Profile ${profile.number} was deleted from the system` });
}
