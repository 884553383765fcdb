import type { MasterIdentifier } from '@/common/api/dealers';
import { makePrimary, settle } from '@/common/customers/dealer-secure-ids';
import type { DealerService } from '@/common/customers/dealer-service';
import { copy } from '@/common/lib/model';

/** The secure ids, with which a central station sees the video of an alarm without signing in. */
export function useSecureIds(dealer: DealerService) {
  const ids = (): MasterIdentifier[] => {
    dealer.master_identifiers ??= [];
    return dealer.master_identifiers;
  };
  /** The ids as they were before video verification was switched off. */
  let before: readonly MasterIdentifier[] = [];

  function generateId(): void {
    const list = ids();
    const name = `${dealer.name ?? ''} Secure ID ${list.length + 1}`;
    // The cloud adds the missing fields.
    const added = { dealer_id: dealer.id, name, active: true, primary: !list.length };
    list.push(added as MasterIdentifier);
  }

  return {
    generateId,
    /** To be called after the main switch was changed. Off deactivates all ids; on restores each of them as it was. */
    makeActive(): void {
      if (dealer.video_verification) {
        for (const [index, { active, primary }] of before.entries()) Object.assign(ids()[index], { active, primary });
        settle(ids());
        return;
      }
      before = copy(ids());
      for (const one of ids()) Object.assign(one, { active: false, primary: false });
    },
    changeVideoVerificationStrategy(): void {
      if (dealer.video_verification_strategy === 'master_identifier' && !ids().length) generateId();
    },
    activeCheckboxClicked: () => settle(ids()),
    updatePrimary: (chosen: MasterIdentifier) => makePrimary(ids(), chosen),
  };
}
