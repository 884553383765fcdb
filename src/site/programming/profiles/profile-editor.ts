/*
 * Connects the general item editor with profiles: it looks up the profile, decides whether it may
 * be edited, and adds the steps around sending and deleting. The profile number in the address
 * separates the two cases, as without it the editor makes a new profile.
 */
import type { Form } from '@/common/forms/form';
import { findItem } from '@/common/programming/compare';
import { PanelCapabilitiesService } from '@/common/programming/capabilities';
import { dropLostDoors } from '@/common/programming/profiles/memberships';
import { useParams } from '@/common/router/router';
import { useStates } from '@/common/router/use-states';
import { endSearch } from '@/common/widgets/table/table-state';
import { reactive } from 'vue';
import { useItemEditor } from '../session/item-editor';
import { useProgrammingSession } from '../session/session';
import { deleteProfile, mayAddProfiles, mayEditProfile } from './profiles';

/** Edits the profile in the address, or a new one. */
export function useProfileEditor(form: Form) {
  const { panel, entry } = useProgrammingSession();
  const { profile_number } = useParams<{ profile_number?: string }>();
  const states = useStates();
  // Undefined both for a new profile and for an unknown number. The `missing` text below is set
  // only if there is a number, which tells the two apart.
  const found = profile_number ? findItem(panel.profiles, 'number', profile_number) : undefined;

  const editor = useItemEditor(form, {
    what: 'profile',
    concept: 'profiles',
    list: 'app.panel_programming.profiles',
    found,
    missing: profile_number && `This system has no profile ${profile_number}`,
    mayEdit: found ? mayEditProfile(found) : mayAddProfiles(),
    notBegun: 'Error occurred when creating new Profile template.',
    async send(profile, sendOwn) {
      // Has to come before sending, so that the profile goes out without the lost doors.
      if (PanelCapabilitiesService.supportsPrivateDoors(entry)) dropLostDoors(panel, profile);
      await sendOwn({ toasts: true });
      // Reached only if sending succeeded, and only for a new profile.
      if (!profile_number) endSearch(`profiles of ${panel.panel_id}`);
    },
    failed: 'error sending programming to system',
    // Replaces the entry in the browser history, so going back does not lead to the previous
    // address of this editor.
    address: (number) =>
      states.go('app.panel_programming.profiles_edit', { profile_number: number }, { replace: true }),
  });

  return reactive({
    ...editor,
    panel,
    entry,
    isNew: !profile_number,
    destroy: () => editor.remove((profile) => deleteProfile(panel, profile)),
  });
}
